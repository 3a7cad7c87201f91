#include "fbxkit/fileio/clash_codes.h"

#include <cstdint>

#include "fbxkit/foundation/numbers.h"

namespace fbxkit {
namespace {

constexpr std::string_view kClashMark = "_ncl1_";
constexpr std::string_view kCaseMark = "_ncl2_";

/// Where the number begins that tells the name from others: "_ncl1_2" or "(2)".
std::size_t FindClashNumber(std::string_view name) {
    const std::size_t mark = name.find(kClashMark);
    if (mark != std::string_view::npos || !name.ends_with(')')) return std::min(mark, name.size());
    const std::size_t digits = name.find_last_not_of("0123456789", name.size() - 2);
    const bool hasName = digits != std::string_view::npos && digits > 0;  // "(2)" is a name itself
    const bool isNumber = hasName && name[digits] == '(' && digits + 2 < name.size();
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

FbxUtf8String FbxStripClashCodes(std::string_view name) {
    const std::size_t caseCode = std::min(name.find(kCaseMark), name.size());
    const std::string_view numbered = name.substr(0, caseCode);
    FbxUtf8String result = numbered.substr(0, FindClashNumber(numbered));
    RestoreCase(result, name.substr(caseCode));
    return result;
}

bool FbxHasClashCodes(std::string_view name) {
    return name.find(kCaseMark) != std::string_view::npos || FindClashNumber(name) != name.size();
}

}  // namespace fbxkit
