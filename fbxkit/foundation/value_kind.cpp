#include "fbxkit/foundation/value_kind.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <memory>
#include <new>
#include <utility>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {
namespace {

// Calls the action with a null pointer of the type for the kinds that have a constructor, an equality or a
// destructor of their own; false for the others.
template <class Action>
bool VisitClassKind(FbxTypeCode code, Action action) {
    switch (code) {
        case FbxTypeCode::kText:
            action(static_cast<FbxUtf8String*>(nullptr));
            return true;
        case FbxTypeCode::kBlob:
            action(static_cast<FbxBlobValue*>(nullptr));
            return true;
        case FbxTypeCode::kDistance:
            action(static_cast<FbxDistanceValue*>(nullptr));
            return true;
        case FbxTypeCode::kDateTime:
            action(static_cast<FbxDateTimeValue*>(nullptr));
            return true;
        default:
            return false;
    }
}

void ConstructZero(FbxTypeCode code, void* value) {
    const bool isDone = VisitClassKind(code, [value]<class T>(T*) { ::new (value) T(); });
    if (!isDone) std::memset(value, 0, FbxValueTypeByteSize(code));
}

void ConstructCopy(FbxTypeCode code, void* value, const void* source) {
    const bool isDone =
        VisitClassKind(code, [=]<class T>(T*) { ::new (value) T(*static_cast<const T*>(source)); });
    if (!isDone) std::memcpy(value, source, FbxValueTypeByteSize(code));
}

void EndLife(FbxTypeCode code, void* value) {
    if (FbxGetValueTraits(code).isTrivial) return;
    VisitClassKind(code, [value]<class T>(T*) { std::destroy_at(static_cast<T*>(value)); });
}

// Where the value of a buffer is to be made: in it, or on the heap.
void* PlaceInBuffer(FbxTypeCode code, void* buffer, std::size_t bufferSize) {
    const std::size_t size = FbxValueTypeByteSize(code);
    if (size <= bufferSize) return buffer;
    void* heapValue = FbxAllocate(size);
    std::memcpy(buffer, &heapValue, sizeof heapValue);
    return heapValue;
}

template <class T>
bool AreComponentsEqual(const void* a, const void* b, int count) {
    const T* first = static_cast<const T*>(a);
    return std::equal(first, first + count, static_cast<const T*>(b));
}

}  // namespace

// Values known by their code

bool FbxValueIsEqual(const void* a, const void* b, FbxTypeCode code) {
    using enum FbxTypeCode;
    switch (code) {
        case kNone:
        case kReference:
            return false;
        case kFloat:
            return AreComponentsEqual<float>(a, b, 1);
        case kNumber:
        case kVector2:
        case FbxTypeCode::kVector:
        case kVector4:
        case kMatrix:
            return AreComponentsEqual<double>(a, b, FbxValueTypeComponentCount(code));
        case kText:
            return *static_cast<const FbxUtf8String*>(a) == *static_cast<const FbxUtf8String*>(b);
        case kBlob:
            return static_cast<const FbxBlobValue*>(a)->IsEqual(*static_cast<const FbxBlobValue*>(b));
        case kDistance:
            return static_cast<const FbxDistanceValue*>(a)->IsEqual(*static_cast<const FbxDistanceValue*>(b));
        case kDateTime:
            return *static_cast<const FbxDateTimeValue*>(a) == *static_cast<const FbxDateTimeValue*>(b);
        default: {
            const std::size_t size = FbxValueTypeByteSize(code);
            return size != 0 && std::memcmp(a, b, size) == 0;
        }
    }
}

void* FbxValueAllocate(FbxTypeCode code) {
    if (FbxValueTypeByteSize(code) == 0) return nullptr;
    void* value = FbxAllocate(FbxValueTypeByteSize(code));
    ConstructZero(code, value);
    return value;
}

bool FbxValueDestroy(FbxTypeCode code, void* value) {
    if (FbxValueTypeByteSize(code) == 0) return false;
    if (value) EndLife(code, value);
    FbxRelease(value);
    return true;
}

bool FbxValueConstructInPlace(FbxTypeCode code, void* buffer, std::size_t bufferSize) {
    if (FbxValueTypeByteSize(code) == 0) return false;
    ConstructZero(code, PlaceInBuffer(code, buffer, bufferSize));
    return true;
}

bool FbxValueCopyInPlace(FbxTypeCode code, void* buffer, std::size_t bufferSize, const void* value) {
    if (FbxValueTypeByteSize(code) == 0) return false;
    ConstructCopy(code, PlaceInBuffer(code, buffer, bufferSize), value);
    return true;
}

bool FbxValueDestroy(FbxTypeCode code, void* buffer, std::size_t bufferSize) {
    const std::size_t size = FbxValueTypeByteSize(code);
    if (size == 0) return false;
    void* value = FbxValueInBuffer(code, buffer, bufferSize);
    if (size > bufferSize) return FbxValueDestroy(code, value);
    EndLife(code, value);
    return true;
}

// Colour and half

bool FbxColorValue::operator==(const FbxColorValue& other) const {
    return std::equal(channels, channels + 4, other.channels,
                      [](double a, double b) { return std::fabs(a - b) <= 1e-6; });
}

namespace {
constexpr std::uint32_t kFloatSign = 0x80000000, kFloatInfinity = 0x7f800000, kFloatMantissa = 0x7fffff;
constexpr std::uint32_t kFloatHidden = 0x800000;
constexpr std::uint32_t kHalfInfinity = 0x7c00, kHalfMantissa = 0x3ff, kHalfHidden = 0x400;
constexpr std::uint32_t kMantissaShift = 13;  // a half has 10 bits of mantissa, a float 23
constexpr std::uint32_t kBiasDifference = 127 - 15;
}  // namespace

FbxHalfValue::FbxHalfValue(float value) {
    const auto floatBits = std::bit_cast<std::uint32_t>(value);
    const std::uint32_t exponent = (floatBits & kFloatInfinity) >> 23;
    const std::uint32_t mantissa = floatBits & kFloatMantissa;
    std::uint32_t magnitude = 0;
    if (std::isnan(value)) {
        magnitude = kHalfInfinity | kHalfMantissa;
    } else if (exponent > kBiasDifference + 30) {
        magnitude = kHalfInfinity;
    } else if (exponent > kBiasDifference) {
        magnitude = (exponent - kBiasDifference) << 10 | mantissa >> kMantissaShift;
    } else if (exponent >= kBiasDifference - 10) {
        // Below the normal range of a half the leading bit is written out.
        magnitude = (mantissa | kFloatHidden) >> (kBiasDifference + kMantissaShift + 1 - exponent);
    }
    bits = static_cast<std::uint16_t>((floatBits & kFloatSign) >> 16 | magnitude);
}

float FbxHalfValue::ToFloat() const {
    const std::uint32_t sign = std::uint32_t{bits} >> 15 << 31;
    std::uint32_t exponent = (bits & kHalfInfinity) >> 10;
    std::uint32_t mantissa = bits & kHalfMantissa;
    if (exponent == 31) return std::bit_cast<float>(sign | kFloatInfinity | (mantissa ? kFloatMantissa : 0));
    if (exponent == 0) {
        if (mantissa == 0) return std::bit_cast<float>(sign);
        for (exponent = 1; !(mantissa & kHalfHidden); mantissa <<= 1) --exponent;
        mantissa &= kHalfMantissa;
    }
    return std::bit_cast<float>(sign | (exponent + kBiasDifference) << 23 | mantissa << kMantissaShift);
}

// Blob

FbxBlobValue::FbxBlobValue(std::int32_t newSize) {
    if (newSize <= 0) return;
    Owned<std::int32_t> count = MakeOwned<std::int32_t>(1);
    bytes = FbxAllocate(newSize);
    shareCount = count.release();
    size = newSize;
}

FbxBlobValue::FbxBlobValue(const FbxBlobValue& other) noexcept
    : shareCount(other.shareCount), bytes(other.bytes), size(other.size) {
    if (shareCount) ++*shareCount;
}

FbxBlobValue& FbxBlobValue::operator=(const FbxBlobValue& other) noexcept {
    FbxBlobValue(other).Swap(*this);
    return *this;
}

FbxBlobValue& FbxBlobValue::operator=(FbxBlobValue&& other) noexcept {
    FbxBlobValue(std::move(other)).Swap(*this);
    return *this;
}

void FbxBlobValue::Assign(const void* newBytes, std::int32_t newSize) {
    FbxBlobValue copy(newSize);
    if (copy.size > 0) std::memcpy(copy.bytes, newBytes, copy.size);
    copy.Swap(*this);
}

void FbxBlobValue::Reset() noexcept {
    if (shareCount && --*shareCount == 0) {
        FbxRelease(bytes);
        FbxRelease(shareCount);
    }
    shareCount = nullptr;
    bytes = nullptr;
    size = 0;
}

void FbxBlobValue::Swap(FbxBlobValue& other) noexcept {
    std::swap(shareCount, other.shareCount);
    std::swap(bytes, other.bytes);
    std::swap(size, other.size);
}

void* FbxBlobValue::GetWritable() {
    if (GetShareCount() > 1) Assign(bytes, size);
    return bytes;
}

bool FbxBlobValue::IsEqual(const FbxBlobValue& other) const {
    return size == other.size && (size == 0 || std::memcmp(bytes, other.bytes, size) == 0);
}

// Date and time

namespace {

struct DatePart {
    std::int32_t first, last;
    int digits;
    char separator;  // in front of it
};
// Day, month, year, hour, minute, second, millisecond.
constexpr std::array<DatePart, 7> kDateParts{{
    {1, 31, 2, '\0'},
    {1, 12, 2, '/'},
    {0, INT16_MAX, 4, '/'},
    {0, 23, 2, ' '},
    {0, 59, 2, ':'},
    {0, 59, 2, ':'},
    {0, 999, 3, '.'},
}};
using DateNumbers = std::array<std::int32_t, kDateParts.size()>;

DateNumbers NumbersOf(const FbxDateTimeValue& date) {
    return {date.day, date.month, date.year, date.hour, date.minute, date.second, date.millisecond};
}

bool IsInRange(const DateNumbers& numbers) {
    return std::equal(
        numbers.begin(), numbers.end(), kDateParts.begin(),
        [](int number, const DatePart& part) { return number >= part.first && number <= part.last; });
}

}  // namespace

bool FbxDateTimeValue::IsValid() const {
    return IsInRange(NumbersOf(*this));
}

FbxUtf8String FbxDateTimeValue::ToText() const {
    FbxUtf8String text;
    if (!IsValid()) return text;
    const DateNumbers numbers = NumbersOf(*this);
    for (std::size_t i = 0; i < numbers.size(); ++i) {
        if (i > 0) text.Append(kDateParts[i].separator);
        FbxAppendPadded(text, numbers[i], kDateParts[i].digits);
    }
    return text;
}

bool FbxDateTimeValue::FromText(const char* text) {
    if (!text) return false;
    std::string_view rest = text;
    DateNumbers numbers{};
    for (std::size_t i = 0; i < numbers.size(); ++i) {
        const char separator = kDateParts[i].separator;
        if (separator != '\0' && separator != ' ') {
            if (rest.empty() || rest.front() != separator) return false;
            rest.remove_prefix(1);
        }
        FbxTrimStart(rest);
        const char* end = FbxReadNumber(rest.substr(0, kDateParts[i].digits), numbers[i]);
        if (end == rest.data()) return false;
        rest.remove_prefix(end - rest.data());
    }
    if (!IsInRange(numbers)) return false;
    const auto byte = [&numbers](std::size_t i) { return static_cast<std::uint8_t>(numbers[i]); };
    *this = {static_cast<std::uint16_t>(numbers[6]),
             static_cast<std::int16_t>(numbers[2]),
             byte(1),
             byte(0),
             byte(3),
             byte(4),
             byte(5)};
    return true;
}

// Distance

FbxDistanceValue::FbxDistanceValue(float newValue, const char* unitName)
    : value(newValue), unit(FbxParseUnitName(unitName)) {}

FbxUtf8String FbxDistanceValue::GetUnitName() const {
    return unit.GetUnitName(true);
}
float FbxDistanceValue::GetValueInInches() const {
    return GetValueInUnit(FbxUnitScale::Inch);
}
float FbxDistanceValue::GetValueInUnit(const FbxUnitScale& target) const {
    return static_cast<float>(value * unit.GetConversionFactorTo(target));
}
bool FbxDistanceValue::IsEqual(const FbxDistanceValue& other) const {
    return value == other.value && unit.IsEqual(other.unit);
}

FbxUnitScale FbxParseUnitName(const char* name) {
    struct Unit {
        FbxUnitScale scale;
        std::array<std::string_view, 5> names;
    };
    static constexpr Unit kUnits[] = {
        {FbxUnitScale::Millimeter, {"mm", "millimeter", "millimetre", "millimeters", "millimetres"}},
        {FbxUnitScale::Decimeter, {"dm", "decimeter", "decimetre", "decimeters", "decimetres"}},
        {FbxUnitScale::Meter, {"m", "meter", "metre", "meters", "metres"}},
        {FbxUnitScale::Kilometer, {"km", "kilometer", "kilometre", "kilometers", "kilometres"}},
        {FbxUnitScale::Inch, {"in", "inch", "\"", "inches"}},
        {FbxUnitScale::Foot, {"ft", "foot", "'", "feet"}},
        {FbxUnitScale::Yard, {"yd", "yard", "yards"}},
        {FbxUnitScale::Mile, {"mi", "mile", "miles"}},
    };
    const FbxTextView wanted(name);
    for (const Unit& unit : kUnits) {
        for (std::string_view unitName : unit.names) {
            if (!wanted.empty() && FbxEqualNoCase(unitName, wanted)) return unit.scale;
        }
    }
    return FbxUnitScale::Centimeter;
}

int FbxAxisLetterToCode(char letter) {
    if (letter >= 'x' && letter <= 'z') return letter - 'x' + 1;
    if (letter >= 'X' && letter <= 'Z') return 'X' - letter - 1;
    return 0;
}

}  // namespace fbxkit
