#include "fbxkit/object/value_type.h"

#include <array>
#include <cstdint>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {
namespace {

using value_type_detail::kRecords;
constexpr std::size_t kCount = value_type_detail::kRowCount;

constexpr std::uint32_t HashIgnoringCase(std::string_view name) {
    std::uint32_t hash = 2166136261u;
    for (const char character : name) {
        hash = (hash ^ static_cast<std::uint8_t>(FbxToLower(character))) * 16777619u;
    }
    return hash ^ (hash >> 15);
}

// Readers look up a type name or two for each property of a file. Slots hold a row + 1.
constexpr std::size_t kSlotCount = 512;
constexpr auto kSlots = [] {
    std::array<std::uint8_t, kSlotCount> slots{};
    for (std::size_t row = 0; row < kCount; ++row) {
        std::size_t slot = HashIgnoringCase(kRecords[row].name) % kSlotCount;
        while (slots[slot] != 0) slot = (slot + 1) % kSlotCount;
        slots[slot] = static_cast<std::uint8_t>(row + 1);
    }
    return slots;
}();

struct OtherName {
    std::string_view name;
    FbxValueType type;
};
constexpr OtherName kOtherNames[] = {
    {"int", kIntegerType},        {"double", kNumberType},    {"ColorRGB", kColorType},
    {"Vector3D", kVectorType},    {"KTime", kTimeType},       {"ColorRGBA", kColorAndAlphaType},
    {"KTimeCode", kTimeCodeType}, {"Vector2D", kVector2Type}, {"Vector4D", kVector4Type},
    {"matrix4x4", kMatrixType},
};

constexpr FbxValueType kPlainTypes[] = {
    {},
    kByteType,
    kUByteType,
    kShortType,
    kUShortType,
    kUIntegerType,
    kLongLongType,
    kULongLongType,
    kHalfFloatType,
    kBoolType,
    kIntegerType,
    kFloatType,
    kNumberType,
    kVector2Type,
    kVectorType,
    kVector4Type,
    kMatrixType,
    kEnumType,
    kKStringType,
    kTimeType,
    kReferenceType,
    kBlobType,
    kDistanceType,
    kDateTimeType,
};

}  // namespace

FbxValueType FbxValueType::FromTypeCode(FbxTypeCode code) {
    return kPlainTypes[FbxValueRow(code)];
}

FbxValueType FbxFindValueTypeByName(std::string_view name) {
    std::size_t slot = HashIgnoringCase(name) % kSlotCount;
    for (; kSlots[slot] != 0; slot = (slot + 1) % kSlotCount) {
        const FbxValueType type = FbxValueTypeAt(kSlots[slot] - 1u);
        if (FbxEqualNoCase(name, type.GetName())) return type;
    }
    for (const OtherName& other : kOtherNames) {
        if (other.name == name) return other.type;
    }
    return {};
}

std::size_t FbxValueTypeCount() {
    return kCount;
}

FbxValueType FbxValueTypeAt(std::size_t index) {
    return index < kCount ? FbxValueType(&kRecords[index]) : FbxValueType();
}

}  // namespace fbxkit
