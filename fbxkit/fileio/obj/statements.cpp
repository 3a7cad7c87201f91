#include "fbxkit/fileio/obj/statements.h"

#include <algorithm>

#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

bool FbxObjStatements::Next() {
    // No keyword is as long. What is cut off from other words would only make notices long.
    constexpr std::size_t kLongestKeyword = 20;

    std::string_view line;
    while (line.empty()) {
        if (!lines.Next(line)) return false;
        FbxTrimStart(line);
    }
    std::size_t length = 0;
    while (length < std::min(line.size(), kLongestKeyword) && !FbxIsSpace(line[length])) ++length;
    keyword = line.substr(0, length);
    arguments = line.substr(length);
    FbxTrimStart(arguments);
    FbxTrimEnd(arguments);
    // Comments may end in a folder's name, and its backslash must not take the next statement away.
    if (arguments.ends_with('\\') && !keyword.starts_with('#')) arguments = JoinLines(arguments);
    return true;
}

/// Answers the line together with those that its backslash, and theirs, take in.
std::string_view FbxObjStatements::JoinLines(std::string_view line) {
    joined.clear();
    while (line.ends_with('\\')) {
        joined.insert(joined.end(), line.begin(), line.end() - 1);
        joined.push_back(' ');
        if (!lines.Next(line)) line = {};
        FbxTrimStart(line);
        FbxTrimEnd(line);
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
