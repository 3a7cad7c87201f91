#include "fbxkit/foundation/numbers.h"

#include <algorithm>
#include <limits>
#include <type_traits>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {
namespace {

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

struct NumberStart {
    const char* first;  // behind blanks and sign
    bool isNegative;
};

NumberStart SkipBlanksAndSign(const char* first, const char* last) {
    while (first != last && FbxIsSpace(*first)) ++first;
    const bool isNegative = first != last && *first == '-';
    if (first != last && (*first == '-' || *first == '+')) ++first;
    return {first, isNegative};
}

// Whether a decimal number that no floating type can hold is too large for it rather than too small.
bool IsHuge(const char* first, const char* last) {
    std::int64_t exponent = 0;
    const char* mantissaEnd = first;
    while (mantissaEnd != last && *mantissaEnd != 'e' && *mantissaEnd != 'E') ++mantissaEnd;
    if (mantissaEnd != last) {
        std::int32_t written;
        FbxReadNumber({mantissaEnd + 1, last}, written);
        exponent = written;
    }
    const char* point = first;
    while (point != mantissaEnd && *point != '.') ++point;
    const char* leading = first;
    while (leading != mantissaEnd && (*leading == '0' || *leading == '.')) ++leading;
    return point - leading + exponent > 0;
}

template <class T>
const char* ReadFloating(std::string_view text, T& value) {
    value = 0;
    const char* last = text.data() + text.size();
    const auto [first, isNegative] = SkipBlanksAndSign(text.data(), last);
    if (first != last && *first == '-') return text.data();  // a second sign
    const auto [end, error] = std::from_chars(first, last, value);
    if (error == std::errc::invalid_argument) return text.data();
    if (error == std::errc::result_out_of_range)
        value = IsHuge(first, end) ? std::numeric_limits<T>::infinity() : T(0);
    if (isNegative) value = -value;
    return end;
}

template <class T>
const char* ReadInteger(std::string_view text, T& value) {
    constexpr std::uint64_t kLargest = std::numeric_limits<T>::max();
    value = 0;
    const char* last = text.data() + text.size();
    const auto [first, isNegative] = SkipBlanksAndSign(text.data(), last);
    const std::uint64_t limit = kLargest + (std::is_signed_v<T> && isNegative);
    constexpr std::uint64_t kRoomForOneMore = 1'000'000'000'000'000'000;
    std::uint64_t magnitude = 0;
    const char* end = first;
    for (; end != last && IsDigit(*end); ++end) {
        const auto digit = static_cast<std::uint64_t>(*end - '0');
        if (magnitude >= kRoomForOneMore && magnitude > (limit - digit) / 10) {
            magnitude = limit;
        } else {
            magnitude = magnitude * 10 + digit;
        }
    }
    magnitude = std::min(magnitude, limit);
    if (end == first) return text.data();
    value = static_cast<T>(isNegative ? 0 - magnitude : magnitude);
    return end;
}

}  // namespace

const char* FbxReadNumber(std::string_view text, double& value) {
    return ReadFloating(text, value);
}
const char* FbxReadNumber(std::string_view text, float& value) {
    return ReadFloating(text, value);
}
const char* FbxReadNumber(std::string_view text, std::int32_t& value) {
    return ReadInteger(text, value);
}
const char* FbxReadNumber(std::string_view text, std::uint32_t& value) {
    return ReadInteger(text, value);
}
const char* FbxReadNumber(std::string_view text, std::int64_t& value) {
    return ReadInteger(text, value);
}
const char* FbxReadNumber(std::string_view text, std::uint64_t& value) {
    return ReadInteger(text, value);
}

}  // namespace fbxkit
