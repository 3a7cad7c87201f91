// Conversion between value kinds known by their type codes. Every typed read and write of a property comes
// through here.
#pragma once

#include <cstring>

#include "fbxkit/foundation/value_kind.h"

namespace fbxkit {

/// Converts a value into the kind of the destination, which must hold a live value. False, and no change, for
/// kinds that don't convert into each other.
///
/// Numbers (bool and enum included) convert among themselves; a fraction is cut off, a floating value outside
/// an integer's range gives the nearest end of it, and a NaN gives 0. A number fills every component of a
/// vector (w becomes 1), a vector gives its first component. Numbers, vectors, times, distances, dates and
/// blobs turn into text; text turns into numbers.
bool FbxValueConvert(void* destination, FbxTypeCode destinationCode, const void* source,
                     FbxTypeCode sourceCode);

/// Converts a value as FbxValueConvert does, into a variable whose type the compiler knows.
template <class T>
bool FbxValueConvertTo(T& destination, const void* source, FbxTypeCode sourceCode) {
    constexpr FbxTypeCode code = FbxTypeCodeOf<T>();
    static_assert(code != FbxTypeCode::kNone && code != FbxTypeCode::kReference,
                  "no value kind stores this type");
    static_assert(sizeof(T) == FbxValueTypeByteSize(code));
    if constexpr (std::is_trivially_copyable_v<T>) {
        if (sourceCode == code) {
            std::memcpy(&destination, source, sizeof destination);
            return true;
        }
    }
    return FbxValueConvert(&destination, code, source, sourceCode);
}

}  // namespace fbxkit
