#include "fbxkit/fileio/collada/restored_name.h"

#include <charconv>
#include <cstdint>

#include "fbxkit/fileio/clash_codes.h"

namespace fbxkit {
namespace {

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
            const char32_t text[] = {character, 0};
            result.Append(FbxWideToUtf8(text));
        }
        name.remove_prefix(digits);
    }
    return result.Append(name);
}

}  // namespace

FbxUtf8String FbxColladaRestoreName(std::string_view name) {
    return FbxStripClashCodes(DecodeCharacters(name));
}

}  // namespace fbxkit
