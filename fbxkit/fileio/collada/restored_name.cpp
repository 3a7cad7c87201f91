#include "fbxkit/fileio/collada/restored_name.h"

#include <charconv>
#include <cstdint>

#include "fbxkit/foundation/numbers.h"

namespace fbxkit {
namespace {

constexpr std::string_view kClashMark = "_ncl1_";
constexpr std::string_view kCaseMark = "_ncl2_";

void AppendUtf8(FbxUtf8String& text, std::uint32_t character) {
    const auto byte = [&](std::uint32_t bits) { text.Append(static_cast<char>(bits)); };
    if (character < 0x80) return byte(character);
    if (character < 0x800) {
        byte(0xC0 | character >> 6);
    } else {
        if (character < 0x10000) {
            byte(0xE0 | character >> 12);
        } else {
            byte(0xF0 | character >> 18);
            byte(0x80 | (character >> 12 & 0x3F));
        }
        byte(0x80 | (character >> 6 & 0x3F));
    }
    byte(0x80 | (character & 0x3F));
}

/// "FBXASC032" is a blank. Names with such codes have no "FBXCHR00020" in them.
FbxUtf8String DecodeCharacters(std::string_view name) {
    const bool isDecimal = name.find("FBXASC") != std::string_view::npos;
    const std::string_view mark = isDecimal ? "FBXASC" : "FBXCHR";
    const std::size_t digits = isDecimal ? 3 : 5;
    FbxUtf8String result;
    for (std::size_t found; (found = name.find(mark)) != std::string_view::npos;) {
        result.Append(name.substr(0, found));
        name.remove_prefix(found + mark.size());
        const std::string_view code = name.substr(0, digits);
        std::uint32_t character = 0;
        const auto [end, error] =
            std::from_chars(code.data(), code.data() + code.size(), character, isDecimal ? 10 : 16);
        if (error != std::errc() || end != code.data() + digits || character == 0) {
            result.Append(mark);
            continue;
        }
        if (isDecimal) {
            result.Append(static_cast<char>(character));
        } else {
            AppendUtf8(result, character);
        }
        name.remove_prefix(digits);
    }
    return result.Append(name);
}

/// Where the number begins that tells the name from others: "_ncl1_2" or "(2)".
std::size_t FindClashNumber(std::string_view name) {
    const std::size_t mark = name.find(kClashMark);
    if (mark != std::string_view::npos || !name.ends_with(')')) return std::min(mark, name.size());
    const std::size_t digits = name.find_last_not_of("0123456789", name.size() - 2);
    const bool isNumber = digits != std::string_view::npos && name[digits] == '(' && digits + 2 < name.size();
    return isNumber ? digits : name.size();
}

/// "_ncl2_ul5" means that the first and the third letter were small, "lu" that they were capitals.
void RestoreCase(FbxUtf8String& name, std::string_view code) {
    const auto change = [&](std::string_view mark, char (*convert)(char)) {
        const std::size_t found = code.find(mark);
        if (found == std::string_view::npos) return;
        const auto positions = FbxNumberFromText<std::uint64_t>(code.substr(found + mark.size()));
        for (std::size_t i = 0; i < std::min<std::size_t>(name.GetLength(), 64); ++i) {
            if (positions >> i & 1) name.GetText()[i] = convert(name.GetText()[i]);
        }
    };
    change("ul", [](char c) { return FbxToLower(c); });
    change("lu", [](char c) { return FbxToUpper(c); });
}

}  // namespace

FbxUtf8String FbxColladaRestoreName(std::string_view name) {
    const FbxUtf8String decoded = DecodeCharacters(name);
    std::string_view text = decoded;
    const std::size_t caseCode = std::min(text.find(kCaseMark), text.size());
    FbxUtf8String result = text.substr(0, std::min(FindClashNumber(text), caseCode));
    RestoreCase(result, text.substr(caseCode));
    return result;
}

}  // namespace fbxkit
