#include "fbxkit/fileio/motion/motion_text_file.h"

#include <algorithm>

#include "fbxkit/fileio/motion/motion_scene.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

FbxMotionTextFile::FbxMotionTextFile(std::string_view separators, char comment, std::string_view formatName)
    : comment(comment), formatName(formatName) {
    SetSeparators(separators);
}

void FbxMotionTextFile::SetSeparators(std::string_view separators) {
    isSeparator.fill(false);
    for (const char separator : separators) isSeparator[static_cast<unsigned char>(separator)] = true;
}

// Lines

bool FbxMotionTextFile::Open(std::string_view path) {
    if (!FbxReadFileContent(path, content)) return false;
    Rewind();
    return true;
}

bool FbxMotionTextFile::Rewind() {
    nextLines = FbxTextLines({content.data(), content.size()});
    lineNumber = 0;
    isAtEnd = false;
    return NextToken();
}

bool FbxMotionTextFile::NextToken() {
    while (nextLines.Next(line)) {
        ++lineNumber;
        Skip(0);
        if (!line.empty() && line.front() != comment) return true;
    }
    line = {};
    isAtEnd = true;
    return false;
}

void FbxMotionTextFile::Tell(std::string_view kind, std::string_view text) const {
    constexpr std::size_t kLongest = 1000;  // damaged files have endless lines
    tell(FbxUtf8StringConcat(formatName, " read ", kind, " (line ", lineNumber,
                             "): ", text.substr(0, kLongest)));
}

// Tokens

void FbxMotionTextFile::Skip(std::size_t length) {
    while (length < line.size() && IsSeparator(line[length])) ++length;
    line.remove_prefix(length);
}

int FbxMotionTextFile::FindKeyword(Keywords keywords) const {
    const auto found = std::find_if(keywords.begin(), keywords.end(), [&](std::string_view keyword) {
        return FbxEqualNoCase(line.substr(0, keyword.size()), keyword);
    });
    return found == keywords.end() ? -1 : static_cast<int>(found - keywords.begin());
}

int FbxMotionTextFile::MatchKeyword(Keywords keywords) {
    const int index = FindKeyword(keywords);
    if (index >= 0) Skip(keywords[static_cast<std::size_t>(index)].size());
    return index;
}

bool FbxMotionTextFile::GetChar(char expected) {
    if (line.empty() || line.front() != expected) return false;
    Skip(1);
    return true;
}

std::string_view FbxMotionTextFile::ReadWord() {
    std::size_t length = 0;
    while (length < line.size() && !IsSeparator(line[length])) ++length;
    const std::string_view word = line.substr(0, length);
    Skip(length);
    return word;
}

std::string_view FbxMotionTextFile::ReadRest() {
    std::string_view rest = line;
    while (!rest.empty() && IsSeparator(rest.back())) rest.remove_suffix(1);
    line = {};
    return rest;
}

bool FbxMotionTextFile::ReadExactWord(std::string_view expected) {
    const std::string_view start = line;
    if (FbxEqualNoCase(ReadWord(), expected)) return true;
    line = start;
    return false;
}

template <class T>
bool FbxMotionTextFile::ReadNumber(T& value) {
    T number;
    const char* const end = FbxReadNumber(line, number);
    if (end == line.data()) return false;
    value = number;
    Skip(static_cast<std::size_t>(end - line.data()));
    return true;
}

bool FbxMotionTextFile::ReadInt(std::int32_t& value) {
    return ReadNumber(value);
}

bool FbxMotionTextFile::ReadDouble(double& value) {
    return ReadNumber(value);
}

bool FbxMotionTextFile::ReadCoordinate(double& value) {
    const std::string_view start = line;
    double number;
    if (ReadDouble(number) && FbxIsMotionCoordinate(number)) {
        value = number;
        return true;
    }
    line = start;
    return false;
}

bool FbxMotionTextFile::ReadVec3(FbxVec4& value) {
    const std::string_view start = line;
    double x, y, z;
    const bool isRead = ReadCoordinate(x) && ReadCoordinate(y) && ReadCoordinate(z);
    if (isRead) {
        value = {x, y, z, 0};
    } else {
        line = start;
    }
    return isRead;
}

bool FbxMotionTextFile::IsAtNumber() const {
    constexpr std::string_view kNumberStarts = "0123456789.+-";
    double number;
    return !line.empty() && kNumberStarts.find(line.front()) != kNumberStarts.npos &&
           FbxReadNumber(line, number) != line.data();
}

}  // namespace fbxkit
