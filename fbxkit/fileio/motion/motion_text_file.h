#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// Reads the text files of motion capture: one significant line at a time, and the
/// tokens of the current line one after the other. Blank lines and comment lines
/// are passed over.
///
/// A read that finds something else answers false and stays where it is. Separators
/// behind a token are skipped with it. Behind the last line, every read fails.
class FbxMotionTextFile {
public:
    /// Tried in their order, in any letter case. A keyword also matches the beginning of a longer word.
    using Keywords = std::span<const std::string_view>;

    /// A line that begins with the comment character is a comment.
    explicit FbxMotionTextFile(std::string_view separators, char comment = '\0');

    // Lines. Opening stands at the first one.

    bool Open(std::string_view path);
    /// False when there is no significant line.
    bool Rewind();
    /// Moves to the next one.
    bool NextToken();
    bool IsAtEnd() const { return isAtEnd; }
    /// The length of the lines to come: a limit for what they can hold.
    std::size_t GetBytesLeft() const { return nextLines.size(); }

    // Tokens.

    /// Answers the keyword's index, or -1.
    int MatchKeyword(Keywords keywords);
    bool ReadKeyword(std::string_view keyword) { return MatchKeyword({&keyword, 1}) == 0; }
    int FindKeyword(Keywords keywords) const;
    bool GetChar(char expected);
    /// Empty at the end of the line. The text lasts as long as the file is open.
    std::string_view ReadWord();
    /// All words that are left of the line, as one text.
    std::string_view ReadRest();
    /// All of the next word, in any letter case.
    bool ReadExactWord(std::string_view expected);
    bool ReadInt(std::int32_t& value);
    /// Also "inf" and "-inf".
    bool ReadDouble(double& value);
    /// Of a size that scenes can hold.
    bool ReadCoordinate(double& value);
    bool ReadVec3(FbxVec4& value);
    /// Not true for words that stand for numbers.
    bool IsAtNumber() const;
    /// What is left of the line, for formats in which each separator counts.
    std::string_view GetLine() const { return line; }

private:
    bool IsSeparator(char c) const { return isSeparator[static_cast<unsigned char>(c)]; }
    /// Passes over the token of that length and the separators behind it.
    void Skip(std::size_t length);
    template <class T>
    bool ReadNumber(T& value);

    std::array<bool, 256> isSeparator{};
    char comment;
    char newline = '\n';
    Vector<char> content;
    std::string_view line;  // what is left of it
    std::string_view nextLines;
    bool isAtEnd = true;
};

}  // namespace fbxkit
