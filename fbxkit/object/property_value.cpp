#include "fbxkit/object/property_value.h"

#include <cstring>

#include "fbxkit/foundation/value_convert.h"

namespace fbxkit {

FbxPropertyValue::FbxPropertyValue(const FbxPropertyValue& other) : code(other.code), exists(other.exists) {
    if (exists) FbxValueCopyInPlace(GetTypeCode(), buffer, sizeof buffer, other.GetData());
}

FbxPropertyValue& FbxPropertyValue::operator=(FbxPropertyValue&& other) noexcept {
    if (this != &other) {
        Clear();
        TakeFrom(other);
    }
    return *this;
}

bool FbxPropertyValue::Assign(const void* source, FbxTypeCode sourceCode) {
    return exists && FbxValueConvert(GetData(), GetTypeCode(), source, sourceCode);
}

bool FbxPropertyValue::IsEqual(const FbxPropertyValue& other) const {
    return exists && other.exists && code == other.code &&
           FbxValueIsEqual(GetData(), other.GetData(), GetTypeCode());
}

// No kind of value refers to its own address, so its bytes may simply move.
void FbxPropertyValue::TakeFrom(FbxPropertyValue& other) noexcept {
    std::memcpy(buffer, other.buffer, sizeof buffer);
    code = other.code;
    exists = std::exchange(other.exists, false);
}

}  // namespace fbxkit
