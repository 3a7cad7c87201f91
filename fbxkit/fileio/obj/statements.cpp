#include "fbxkit/fileio/obj/statements.h"

#include <algorithm>

#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

FbxObjStatements::FbxObjStatements(std::string_view text) : rest(FbxWithoutByteOrderMark(text)) {
    // Old files have nothing but CR. That of CR LF counts as white space.
    lineEnd = rest.find('\n') == rest.npos ? '\r' : '\n';
}

bool FbxObjStatements::Next() {
    // No keyword is as long. What is cut off from other words would only make notices long.
    constexpr std::size_t kLongestKeyword = 20;

    FbxTrimStart(rest);
    std::size_t length = 0;
    while (length < std::min(rest.size(), kLongestKeyword) && !FbxIsSpace(rest[length])) ++length;
    keyword = rest.substr(0, length);
    rest.remove_prefix(length);
    // Comments may end in a folder's name, and its backslash must not take the next statement away.
    arguments = keyword.starts_with('#') ? TakeLine() : TakeArguments();
    return !keyword.empty();
}

std::string_view FbxObjStatements::TakeLine() {
    const std::size_t end = rest.find(lineEnd);
    std::string_view line = rest.substr(0, end);
    rest.remove_prefix(end == rest.npos ? rest.size() : end + 1);
    FbxTrimStart(line);
    FbxTrimEnd(line);
    return line;
}

std::string_view FbxObjStatements::TakeArguments() {
    std::string_view line = TakeLine();
    if (!line.ends_with('\\')) return line;
    joined.clear();
    for (; line.ends_with('\\'); line = TakeLine()) {
        joined.insert(joined.end(), line.begin(), line.end() - 1);
        joined.push_back(' ');
    }
    joined.insert(joined.end(), line.begin(), line.end());
    line = {joined.data(), joined.size()};
    FbxTrimEnd(line);
    return line;
}

std::string_view FbxObjNextWord(std::string_view& text) {
    FbxTrimStart(text);
    std::size_t length = 0;
    while (length < text.size() && !FbxIsSpace(text[length])) ++length;
    const std::string_view word = text.substr(0, length);
    text.remove_prefix(length);
    return word;
}

int FbxObjReadNumbers(std::string_view text, std::span<double> numbers) {
    int count = 0;
    for (double& place : numbers) {
        double number;
        const char* const end = FbxReadNumber(text, number);
        if (end == text.data()) break;
        place = number;
        text.remove_prefix(static_cast<std::size_t>(end - text.data()));
        ++count;
    }
    return count;
}

}  // namespace fbxkit
