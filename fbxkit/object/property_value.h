#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

#include "fbxkit/foundation/value_kind.h"

namespace fbxkit {

/// A value of any kind, or none. Everything up to four doubles lies in the object itself; only a matrix goes
/// to the heap.
class FbxPropertyValue {
public:
    constexpr FbxPropertyValue() noexcept = default;
    /// The zero value of a kind. Kinds without stored values (compounds, references) give a value that exists
    /// but converts to nothing.
    explicit FbxPropertyValue(FbxTypeCode code) : code(static_cast<std::int8_t>(code)), exists(true) {
        if (!IsNumbers()) FbxValueConstructInPlace(code, buffer, sizeof buffer);
    }
    FbxPropertyValue(const FbxPropertyValue& other);
    FbxPropertyValue(FbxPropertyValue&& other) noexcept { TakeFrom(other); }
    FbxPropertyValue& operator=(const FbxPropertyValue& other) { return *this = FbxPropertyValue(other); }
    FbxPropertyValue& operator=(FbxPropertyValue&& other) noexcept;
    ~FbxPropertyValue() { Clear(); }

    bool Exists() const { return exists; }
    FbxTypeCode GetTypeCode() const { return static_cast<FbxTypeCode>(code); }
    const void* GetData() const { return FbxValueInBuffer(GetTypeCode(), buffer, sizeof buffer); }
    void* GetData() { return FbxValueInBuffer(GetTypeCode(), buffer, sizeof buffer); }

    /// Converts another value into the kind of this one. False, and no change, when that isn't possible.
    bool Assign(const void* source, FbxTypeCode sourceCode);
    /// Whether both values have the same kind and are equal. A NaN equals nothing.
    bool IsEqual(const FbxPropertyValue& other) const;
    void Clear() noexcept {
        if (exists && !IsNumbers()) FbxValueDestroy(GetTypeCode(), buffer, sizeof buffer);
        exists = false;
    }

private:
    /// Whether the value is a number or vector that lies in the buffer as it is, begins as zero bytes and
    /// needs no end: true for the most common kinds.
    bool IsNumbers() const {
        const FbxValueTraits& traits = FbxGetValueTraits(GetTypeCode());
        return traits.components > 0 && traits.byteSize <= sizeof buffer;
    }
    void TakeFrom(FbxPropertyValue& other) noexcept;

    alignas(8) std::byte buffer[32] = {};
    std::int8_t code = 0;
    bool exists = false;
};

}  // namespace fbxkit
