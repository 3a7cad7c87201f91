#include "fbxkit/foundation/value_convert.h"

#include <algorithm>
#include <array>
#include <concepts>
#include <tuple>
#include <utility>

#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/time_value.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {
namespace {

// What each row of kValueTraits holds. Vectors and matrices are seen as runs of doubles, whatever class their
// owner keeps in them.
template <std::size_t kCount>
using Doubles = std::array<double, kCount>;
struct BoolByte {  // any byte but 0 is true
    std::uint8_t byte;
};
struct NoValue {};
using StoredTypes =
    std::tuple<NoValue, std::int8_t, std::uint8_t, std::int16_t, std::uint16_t, std::uint32_t, std::int64_t,
               std::uint64_t, FbxHalfValue, BoolByte, std::int32_t, float, double, Doubles<2>, Doubles<3>,
               Doubles<4>, Doubles<16>, std::int32_t, FbxUtf8String, FbxTimeValue, NoValue, FbxBlobValue,
               FbxDistanceValue, FbxDateTimeValue>;
constexpr std::size_t kRows = std::tuple_size_v<StoredTypes>;
static_assert(kRows == kValueTraits.size());

// Numbers

// Every kind that holds one number passes through a plain C++ number.
template <class T>
requires std::integral<T> || std::floating_point<T> T ToPlain(T value) {
    return value;
}
bool ToPlain(BoolByte value) {
    return value.byte != 0;
}
float ToPlain(FbxHalfValue value) {
    return value.ToFloat();
}

template <class T>
concept OneNumber = requires(const T& value) {
    ToPlain(value);
};
template <class T>
concept Vector = std::same_as<T, Doubles<2>> || std::same_as<T, Doubles<3>> || std::same_as<T, Doubles<4>>;

template <class From>
void StorePlain(BoolByte& to, From from) {
    to.byte = from != From(0);
}
template <class From>
void StorePlain(FbxHalfValue& to, From from) {
    to = FbxHalfValue(static_cast<float>(from));
}
template <class To, class From>
void StorePlain(To& to, From from) {
    to = FbxCastNumber<To>(from);
}

void Convert(OneNumber auto& to, const OneNumber auto& from) {
    StorePlain(to, ToPlain(from));
}

// Vectors

void Convert(Vector auto& to, const OneNumber auto& from) {
    to.fill(static_cast<double>(ToPlain(from)));
    if (to.size() == 4) to.back() = 1.0;
}
void Convert(OneNumber auto& to, const Vector auto& from) {
    StorePlain(to, from[0]);
}
void Convert(Vector auto& to, const Vector auto& from) {
    constexpr std::array<double, 4> kMissing = {0.0, 0.0, 0.0, 1.0};
    for (std::size_t i = 0; i < to.size(); ++i) to[i] = i < from.size() ? from[i] : kMissing[i];
}

// Text

void Convert(FbxUtf8String& to, const OneNumber auto& from) {
    to = FbxNumberText(ToPlain(from));
}
void Convert(FbxUtf8String& to, const BoolByte& from) {
    to = ToPlain(from) ? "true" : "false";
}
template <std::size_t kCount>
void Convert(FbxUtf8String& to, const Doubles<kCount>& from) {
    to = FbxNumberText(from[0]);
    for (std::size_t i = 1; i < kCount; ++i) to.Append(',').Append(std::string_view(FbxNumberText(from[i])));
}
void Convert(FbxUtf8String& to, const FbxBlobValue&) {
    to = "<blob>";
}
void Convert(FbxUtf8String& to, const FbxTimeValue& from) {
    to = FbxNumberText(from.GetTicks());
}
void Convert(FbxUtf8String& to, const FbxDistanceValue& from) {
    to = FbxUtf8StringConcat(std::string_view(FbxNumberText(from.GetValue())), ' ', from.GetUnitName());
}
void Convert(FbxUtf8String& to, const FbxDateTimeValue& from) {
    to = from.ToText();
}

void Convert(BoolByte& to, const FbxUtf8String& from) {
    to.byte = from == "true";
}
void Convert(FbxHalfValue& to, const FbxUtf8String& from) {
    to = FbxHalfValue(FbxNumberFromText<float>(from));
}
void Convert(OneNumber auto& to, const FbxUtf8String& from) {
    to = FbxNumberFromText<std::remove_reference_t<decltype(to)>>(from);
}

// The table

using Converter = void (*)(void* destination, const void* source);

// Plain values are copied in and out as bytes: the storage may be of another class than the types above.
template <class T>
decltype(auto) Load(const void* source) {
    if constexpr (std::is_trivially_copyable_v<T>) {
        T value;
        std::memcpy(&value, source, sizeof value);
        return value;
    } else {
        return *static_cast<const T*>(source);
    }
}

template <class To, class From>
void ConvertStored(void* destination, const void* source) {
    if constexpr (std::is_trivially_copyable_v<To>) {
        To to;
        Convert(to, Load<From>(source));
        std::memcpy(destination, &to, sizeof to);
    } else {
        Convert(*static_cast<To*>(destination), Load<From>(source));
    }
}

template <class T>
void CopyStored(void* destination, const void* source) {
    if constexpr (std::is_trivially_copyable_v<T>) {
        std::memmove(destination, source, sizeof(T));
    } else {
        *static_cast<T*>(destination) = *static_cast<const T*>(source);
    }
}

template <class To, class From>
constexpr Converter PickConverter() {
    if constexpr (std::same_as<To, NoValue> || std::same_as<From, NoValue>) {
        return nullptr;
    } else if constexpr (std::same_as<To, From>) {
        return CopyStored<To>;
    } else if constexpr (requires(To & to, const From& from) { Convert(to, from); }) {
        return ConvertStored<To, From>;
    } else {
        return nullptr;
    }
}

// By destination, then by source; null where nothing converts.
using ConverterRow = std::array<Converter, kRows>;
template <class To, class... From>
constexpr ConverterRow MakeRow(std::tuple<From...>*) {
    return {PickConverter<To, From>()...};
}
template <class... To>
constexpr std::array<ConverterRow, kRows> MakeTable(std::tuple<To...>* types) {
    return {MakeRow<To>(types)...};
}
constexpr std::array<ConverterRow, kRows> kConverters = MakeTable(static_cast<StoredTypes*>(nullptr));

}  // namespace

bool FbxValueConvert(void* destination, FbxTypeCode destinationCode, const void* source,
                     FbxTypeCode sourceCode) {
    const Converter convert = kConverters[FbxValueRow(destinationCode)][FbxValueRow(sourceCode)];
    if (!convert) return false;
    convert(destination, source);
    return true;
}

}  // namespace fbxkit
