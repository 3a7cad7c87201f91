#pragma once

#include <deque>
#include <map>
#include <span>
#include <string_view>
#include <utility>

#include "fbxkit/object/object.h"

namespace fbxkit {

/// A class of objects as a table of classes states it. Parents come before their children.
struct FbxClassRow {
    /// The C++ class behind the row.
    struct Implementation {
        FbxClassHandle& (*handle)() = nullptr;
        FbxClassHandle& (*handleOfObjects)() = nullptr;  // when objects are made as another class
        FbxAllocateFunction allocate = nullptr;          // null: no objects of exactly this class
    };

    const char* name;
    const char* parent = "";
    const char* fbxTypeName = "";
    const char* fbxSubTypeName = "";
    const char* objectNamePrefix = "";
    Implementation implementation = {};
};

/// The implementation of a class by T. Its objects may be made as T's child `Made`, which then goes by T's
/// identity.
template <class T, class Made = T>
constexpr FbxClassRow::Implementation FbxImplementedBy() {
    return {&FbxObjectClass<T>::Handle, &FbxObjectClass<Made>::Handle, &FbxObjectClass<Made>::Allocate};
}

/// The implementation of a class that has no objects, only derived classes.
template <class T>
constexpr FbxClassRow::Implementation FbxAbstractClass() {
    return {&FbxObjectClass<T>::Handle};
}

/// A set of classes that can be found by their names and by what files call them. The library's own set never
/// changes once it is made; each manager has another for the classes that its files declare.
class FbxClassRegistry {
public:
    FbxClassRegistry() = default;
    /// Declares the classes of a table and sets their handles.
    explicit FbxClassRegistry(std::span<const FbxClassRow> rows);

    /// Declares a class and answers its handle. Where a name, or a pair of file names, is taken, it still
    /// leads to the first class that had it: only the caller knows the new one.
    FbxClassHandle Declare(const FbxClassRecord::Names& names, FbxClassHandle parent,
                           FbxAllocateFunction allocate);

    // All names match exactly. The null handle means that there is none.

    FbxClassHandle FindByName(std::string_view name) const;
    FbxClassHandle FindByTypeName(std::string_view fbxTypeName, std::string_view fbxSubTypeName) const;
    /// The class behind this name in the order of names; the first one for an empty name.
    FbxClassHandle FindAfter(std::string_view name) const;
    std::size_t GetCount() const { return byName.size(); }

private:
    template <class Key>
    using Index =
        std::map<Key, FbxClassHandle, std::less<Key>, Allocator<std::pair<const Key, FbxClassHandle>>>;

    std::deque<FbxClassRecord, Allocator<FbxClassRecord>> records;
    Index<std::string_view> byName;
    Index<std::pair<std::string_view, std::string_view>> byTypeName;
};

}  // namespace fbxkit
