// The closed set of value kinds that properties and layer elements hold, each known by a type code. Storage
// that knows only the code allocates, compares and destroys values with the functions below.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <type_traits>

#include "fbxkit/foundation/unit_scale.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

class FbxObjectHandle;

struct FbxMatrix4;
struct FbxQuat;
struct FbxTransformMatrix;
class FbxTimeValue;
class FbxUtf8String;
class FbxHalfValue;
class FbxColorValue;
class FbxBlobValue;
class FbxDistanceValue;
struct FbxDateTimeValue;

/// The kinds of values, by the numbers that property types use.
enum class FbxTypeCode : std::int32_t {
    kStringList = -17,  // an index into a list of names, stored as Enum is
    kNone = 0,          // events and compounds: no value
    kByte = 1,
    kUByte = 2,
    kShort = 3,
    kUShort = 4,
    kUInteger = 5,
    kLongLong = 6,
    kULongLong = 7,
    kHalfFloat = 8,
    kBool = 9,
    kInteger = 10,
    kFloat = 11,
    kNumber = 12,  // double
    kVector2 = 13,
    kVector = 14,
    kVector4 = 15,
    kMatrix = 16,
    kEnum = 17,
    kText = 18,
    kTime = 19,
    kReference = 20,  // the value is a connection; only layer arrays store the pointer itself
    kBlob = 21,
    kDistance = 22,
    kDateTime = 23,
};

/// The type code that stores a C++ type; no kind for a type that can't be stored.
template <class T>
constexpr FbxTypeCode FbxTypeCodeOf();

// Facts about each kind

/// What storage has to know of a kind.
struct FbxValueTraits {
    std::uint8_t byteSize;
    std::uint8_t alignment;
    std::uint8_t components;  // numbers in it; 0 for a kind that is no plain number
    bool isTrivial;           // copied as bytes, destroyed by forgetting it
};

/// The traits of all kinds, by type code. String lists share the row of enumerations.
inline constexpr std::array<FbxValueTraits, 24> kValueTraits{{
    {0, 1, 0, true},  {1, 1, 1, true},    {1, 1, 1, true},  {2, 2, 1, true},  {2, 2, 1, true},
    {4, 4, 1, true},  {8, 8, 1, true},    {8, 8, 1, true},  {2, 2, 1, true},  {1, 1, 1, true},
    {4, 4, 1, true},  {4, 4, 1, true},    {8, 8, 1, true},  {16, 8, 2, true}, {24, 8, 3, true},
    {32, 8, 4, true}, {128, 8, 16, true}, {4, 4, 1, true},  {8, 8, 0, false}, {8, 8, 0, true},
    {8, 8, 0, true},  {24, 8, 0, false},  {24, 8, 0, true}, {10, 2, 0, true},
}};

/// The row of a type code in a table by type code; 0 for a code outside the set.
constexpr std::size_t FbxValueRow(FbxTypeCode code) {
    const auto number =
        static_cast<std::uint32_t>(code == FbxTypeCode::kStringList ? FbxTypeCode::kEnum : code);
    return number < kValueTraits.size() ? number : 0;
}
constexpr const FbxValueTraits& FbxGetValueTraits(FbxTypeCode code) {
    return kValueTraits[FbxValueRow(code)];
}
constexpr std::size_t FbxValueTypeByteSize(FbxTypeCode code) {
    return FbxGetValueTraits(code).byteSize;
}
constexpr int FbxValueTypeComponentCount(FbxTypeCode code) {
    return FbxGetValueTraits(code).components;
}

// Values known by their code
// None and codes outside the set have no value: these answer null or false.

/// Whether two values are equal as their kind defines it. A NaN equals nothing, and neither does a reference.
bool FbxValueIsEqual(const void* a, const void* b, FbxTypeCode code);

/// Makes a zero value on the heap. Null for a kind without values.
void* FbxValueAllocate(FbxTypeCode code);
/// Destroys and frees a value that FbxValueAllocate made. False for a kind without values.
bool FbxValueDestroy(FbxTypeCode code, void* value);

/// Makes a zero value in a buffer of at least 8 bytes, aligned to 8. False for a kind without values.
///
/// A value that is larger than the buffer lives on the heap, and the buffer holds its address: 32 bytes keep
/// everything but a matrix inside.
bool FbxValueConstructInPlace(FbxTypeCode code, void* buffer, std::size_t bufferSize);
/// Makes a copy of a value in an empty buffer, as FbxValueConstructInPlace makes a zero value.
bool FbxValueCopyInPlace(FbxTypeCode code, void* buffer, std::size_t bufferSize, const void* value);
bool FbxValueDestroy(FbxTypeCode code, void* buffer, std::size_t bufferSize);
/// The address of a value that FbxValueConstructInPlace or FbxValueCopyInPlace made.
inline void* FbxValueInBuffer(FbxTypeCode code, void* buffer, std::size_t bufferSize) {
    if (FbxValueTypeByteSize(code) <= bufferSize) return buffer;
    void* heapValue;
    std::memcpy(&heapValue, buffer, sizeof heapValue);
    return heapValue;
}
inline const void* FbxValueInBuffer(FbxTypeCode code, const void* buffer, std::size_t bufferSize) {
    return FbxValueInBuffer(code, const_cast<void*>(buffer), bufferSize);
}

// Kinds that are more than a plain number

/// Red, green, blue and alpha, each kept within 0 and 1 (a NaN passes). Stored as a four-number vector. A new
/// colour is opaque white.
class FbxColorValue {
public:
    constexpr FbxColorValue() = default;  // opaque white
    constexpr FbxColorValue(double red, double green, double blue, double alpha = 1.0) {
        Set(red, green, blue, alpha);
    }
    constexpr explicit FbxColorValue(const FbxVec3& color, double alpha = 1.0)
        : FbxColorValue(color.x, color.y, color.z, alpha) {}
    constexpr explicit FbxColorValue(const FbxVec4& color)
        : FbxColorValue(color.x, color.y, color.z, color.w) {}

    constexpr void Set(double red, double green, double blue, double alpha = 1.0) {
        channels[0] = Clamp(red);
        channels[1] = Clamp(green);
        channels[2] = Clamp(blue);
        channels[3] = Clamp(alpha);
    }

    constexpr double GetRed() const { return channels[0]; }
    constexpr double GetGreen() const { return channels[1]; }
    constexpr double GetBlue() const { return channels[2]; }
    constexpr double GetAlpha() const { return channels[3]; }
    const double* ChannelPointer(int index) const { return channels + index; }
    double* ChannelPointer(int index) { return channels + index; }

    /// Whether no channel differs by more than 1e-6.
    bool operator==(const FbxColorValue& other) const;

private:
    static constexpr double Clamp(double channel) {
        return channel < 0.0 ? 0.0 : channel > 1.0 ? 1.0 : channel;
    }

    double channels[4] = {1.0, 1.0, 1.0, 1.0};
};

/// An IEEE 754 half-precision number; narrowing rounds toward zero.
class FbxHalfValue {
public:
    constexpr FbxHalfValue() = default;
    explicit FbxHalfValue(float value);
    static constexpr FbxHalfValue FromBits(std::uint16_t bits) {
        FbxHalfValue half;
        half.bits = bits;
        return half;
    }

    float ToFloat() const;
    constexpr std::uint16_t GetBits() const { return bits; }
    constexpr bool IsEqual(FbxHalfValue other) const { return bits == other.bits; }

private:
    std::uint16_t bits = 0;
};

/// A block of bytes that copies share until one of them asks to write. The share count is not atomic: copies
/// stay on one thread.
class FbxBlobValue {
public:
    FbxBlobValue() = default;
    explicit FbxBlobValue(std::int32_t size);  // uninitialised bytes
    FbxBlobValue(const void* bytes, std::int32_t size) { Assign(bytes, size); }
    FbxBlobValue(const FbxBlobValue& other) noexcept;
    FbxBlobValue(FbxBlobValue&& other) noexcept { Swap(other); }
    FbxBlobValue& operator=(const FbxBlobValue& other) noexcept;
    FbxBlobValue& operator=(FbxBlobValue&& other) noexcept;
    ~FbxBlobValue() { Reset(); }

    void Assign(const void* bytes, std::int32_t size);
    void Reset() noexcept;
    void Swap(FbxBlobValue& other) noexcept;

    std::int32_t GetSize() const { return size; }
    const void* GetBytes() const { return bytes; }
    void* GetWritable();  // makes the bytes private first
    std::int32_t GetShareCount() const { return shareCount ? *shareCount : 0; }
    bool IsEqual(const FbxBlobValue& other) const;

private:
    std::int32_t* shareCount = nullptr;
    void* bytes = nullptr;
    std::int32_t size = 0;
};

/// A point in calendar time. All fields 0 is the cleared value, which is not valid.
struct FbxDateTimeValue {
    std::uint16_t millisecond = 0;
    std::int16_t year = 0;
    std::uint8_t month = 0;
    std::uint8_t day = 0;
    std::uint8_t hour = 0;
    std::uint8_t minute = 0;
    std::uint8_t second = 0;

    bool IsValid() const;
    bool operator==(const FbxDateTimeValue& other) const = default;
    bool IsEqual(const FbxDateTimeValue& other) const { return *this == other; }
    void Clear() { *this = {}; }

    /// The date and time as "07/03/2019 14:05:09.042", day first; "" when not valid.
    FbxUtf8String ToText() const;
    /// Reads a text that `ToText` wrote. False, and no change, for any text but a valid date.
    bool FromText(const char* text);
};

/// A length with the unit it was given in.
class FbxDistanceValue {
public:
    FbxDistanceValue() = default;  // 0 cm
    FbxDistanceValue(float value, const FbxUnitScale& unit) : value(value), unit(unit) {}
    FbxDistanceValue(float value, const char* unitName);

    float GetValue() const { return value; }
    const FbxUnitScale& GetUnit() const { return unit; }
    FbxUtf8String GetUnitName() const;  // abbreviated: "cm"
    float GetValueInInches() const;
    float GetValueInUnit(const FbxUnitScale& target) const;
    bool IsEqual(const FbxDistanceValue& other) const;

private:
    float value = 0.0f;
    FbxUnitScale unit{1.0, 1.0};
};

/// The unit of a name or abbreviation, in any letter case; centimetres for an unknown name.
FbxUnitScale FbxParseUnitName(const char* name);

/// The axis that a letter names: 'x', 'y', 'z' give 1, 2, 3; 'X', 'Y', 'Z' the negative axes, -1, -2, -3;
/// anything else 0.
int FbxAxisLetterToCode(char letter);

// ----------------------------------------------------------------------------

template <class T>
constexpr FbxTypeCode FbxTypeCodeOf() {
    using enum FbxTypeCode;
    if constexpr (std::is_same_v<T, bool>) return kBool;
    if constexpr (std::is_enum_v<T>) return kEnum;
    if constexpr (std::is_pointer_v<T> && !std::is_convertible_v<T, const char*>) return kReference;
    if constexpr (std::is_same_v<T, FbxObjectHandle>) return kReference;
    if constexpr (std::is_integral_v<T>) {
        constexpr bool isSigned = std::is_signed_v<T>;
        if constexpr (sizeof(T) == 1) return isSigned ? kByte : kUByte;
        if constexpr (sizeof(T) == 2) return isSigned ? kShort : kUShort;
        if constexpr (sizeof(T) == 4) return isSigned ? kInteger : kUInteger;
        if constexpr (sizeof(T) == 8) return isSigned ? kLongLong : kULongLong;
    }
    if constexpr (std::is_same_v<T, float>) return kFloat;
    if constexpr (std::is_same_v<T, double>) return kNumber;
    if constexpr (std::is_same_v<T, FbxHalfValue>) return kHalfFloat;
    if constexpr (std::is_same_v<T, FbxVec2>) return kVector2;
    if constexpr (std::is_same_v<T, FbxVec3>) return kVector;
    if constexpr (std::is_same_v<T, FbxVec4> || std::is_same_v<T, FbxColorValue> ||
                  std::is_same_v<T, FbxQuat>)
        return kVector4;
    if constexpr (std::is_same_v<T, FbxMatrix4> || std::is_same_v<T, FbxTransformMatrix>) return kMatrix;
    if constexpr (std::is_same_v<T, FbxUtf8String>) return kText;
    if constexpr (std::is_same_v<T, FbxTimeValue>) return kTime;
    if constexpr (std::is_same_v<T, FbxBlobValue>) return kBlob;
    if constexpr (std::is_same_v<T, FbxDistanceValue>) return kDistance;
    if constexpr (std::is_same_v<T, FbxDateTimeValue>) return kDateTime;
    return kNone;
}

}  // namespace fbxkit
