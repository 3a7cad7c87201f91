// Numbers from doubtful sources: casts that stay within the target's range, and text that reads the same
// under every locale.
#pragma once

#include <charconv>
#include <concepts>
#include <cstdint>
#include <limits>
#include <string_view>

namespace fbxkit {

/// Casts a number without undefined results: a floating value outside an integer's range gives the nearest
/// end of the range, and a NaN gives 0.
template <class To, class From>
constexpr To FbxCastNumber(From value) {
    if constexpr (std::integral<To> && std::floating_point<From> && !std::same_as<To, bool>) {
        using Limits = std::numeric_limits<To>;
        // Half the power of two above the largest value is exact in any floating type.
        constexpr From kEnd = static_cast<From>(Limits::max() / 2 + 1) * 2;
        if (value != value) return 0;
        if (value >= kEnd) return Limits::max();
        if (value <= static_cast<From>(Limits::min())) return Limits::min();
    }
    return static_cast<To>(value);
}

/// Reads the number at the start of a text, behind blanks and a sign. Returns the address behind the number;
/// the start of the text, and the value 0, when there is none.
///
/// A number outside the type's range gives the nearest end of the range; a negative one wraps in an unsigned
/// type.
const char* FbxReadNumber(std::string_view text, double& value);
const char* FbxReadNumber(std::string_view text, float& value);
const char* FbxReadNumber(std::string_view text, std::int32_t& value);
const char* FbxReadNumber(std::string_view text, std::uint32_t& value);
const char* FbxReadNumber(std::string_view text, std::int64_t& value);
const char* FbxReadNumber(std::string_view text, std::uint64_t& value);

/// The number at the start of a text, or 0. 8- and 16-bit types keep the low bits of a 32-bit number, as
/// files written that way expect.
template <class T>
T FbxNumberFromText(std::string_view text) {
    if constexpr (sizeof(T) < 4) {
        return static_cast<T>(FbxNumberFromText<std::int32_t>(text));
    } else {
        T value;
        FbxReadNumber(text, value);
        return value;
    }
}

/// A number as text: the shortest one that reads back to the same number.
class FbxNumberText {
public:
    template <class T>
    requires std::integral<T> || std::floating_point<T>
    explicit FbxNumberText(T number) : end(std::to_chars(text, text + sizeof text, number).ptr) {}
    operator std::string_view() const { return {text, static_cast<std::size_t>(end - text)}; }

private:
    char text[32];
    char* end;
};

}  // namespace fbxkit
