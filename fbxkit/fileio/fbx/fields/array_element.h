/// Which C++ types the elements of a file's arrays can be read as.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <utility>

#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// How a C++ type is read from an array: the element type, its type code in files, and the number of elements
/// that make one value of the C++ type.
template <class ScalarType, char Code, int Count>
struct FbxFieldElementOf {
    using Scalar = ScalarType;
    static constexpr char typeCode = Code;
    static constexpr int componentCount = Count;
};

template <class T>
struct FbxFieldElement;
template <>
struct FbxFieldElement<bool> : FbxFieldElementOf<bool, 'b', 1> {};
template <>
struct FbxFieldElement<std::uint8_t> : FbxFieldElementOf<std::uint8_t, 'c', 1> {};
template <>
struct FbxFieldElement<std::int16_t> : FbxFieldElementOf<std::int16_t, 'h', 1> {};
template <>
struct FbxFieldElement<std::uint16_t> : FbxFieldElementOf<std::uint16_t, 'h', 1> {};
template <>
struct FbxFieldElement<std::int32_t> : FbxFieldElementOf<std::int32_t, 'i', 1> {};
template <>
struct FbxFieldElement<std::uint32_t> : FbxFieldElementOf<std::uint32_t, 'i', 1> {};
template <>
struct FbxFieldElement<std::int64_t> : FbxFieldElementOf<std::int64_t, 'l', 1> {};
template <>
struct FbxFieldElement<std::uint64_t> : FbxFieldElementOf<std::uint64_t, 'l', 1> {};
template <>
struct FbxFieldElement<float> : FbxFieldElementOf<float, 'f', 1> {};
template <>
struct FbxFieldElement<double> : FbxFieldElementOf<double, 'd', 1> {};
template <>
struct FbxFieldElement<FbxVec2> : FbxFieldElementOf<double, 'd', 2> {};
template <>
struct FbxFieldElement<FbxVec3> : FbxFieldElementOf<double, 'd', 3> {};
template <>
struct FbxFieldElement<FbxVec4> : FbxFieldElementOf<double, 'd', 4> {};

/// Calls `visit` with the elements as a pointer to the C++ type that the type code stands for. Answers what
/// the visit answers; false for an unknown type code.
template <class Visit>
bool FbxVisitElements(char typeCode, void* elements, Visit&& visit) {
    switch (typeCode) {
        case 'b':
            return visit(static_cast<bool*>(elements));
        case 'c':
            return visit(static_cast<std::uint8_t*>(elements));
        case 'h':
            return visit(static_cast<std::int16_t*>(elements));
        case 'i':
            return visit(static_cast<std::int32_t*>(elements));
        case 'l':
            return visit(static_cast<std::int64_t*>(elements));
        case 'f':
            return visit(static_cast<float*>(elements));
        case 'd':
            return visit(static_cast<double*>(elements));
        default:
            return false;
    }
}

/// The item type of a container.
template <class C>
using FbxFieldContainerItem = std::remove_cvref_t<decltype(*std::declval<C&>().data())>;
/// A container that array reads can fill, such as std::vector and FbxDynArray.
template <class C>
concept FbxFieldContainer = requires(C c) {
    typename FbxFieldElement<FbxFieldContainerItem<C>>::Scalar;
    c.size();
};

template <FbxFieldContainer C>
void FbxResizeContainer(C& items, std::size_t count) {
    if constexpr (requires { items.resize(count); }) {
        items.resize(count);
    } else {
        items.Resize(static_cast<std::int64_t>(count));
    }
}

}  // namespace fbxkit
