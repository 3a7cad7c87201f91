#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/text_lines.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// Reads the text files of motion capture: one significant line at a time, and the tokens of the current line
/// one after the other. Blank lines and comment lines are passed over.
///
/// A read that finds something else answers false and stays where it is. Separators behind a token are
/// skipped together with the token. Behind the last line, every read fails.
class FbxMotionTextFile {
public:
    /// Words to choose from. The first one that fits counts, in any letter case; the beginning of a longer
    /// word fits too.
    using Keywords = std::span<const std::string_view>;

    /// A line that begins with the comment character is a comment.
    explicit FbxMotionTextFile(std::string_view separators, char comment = '\0');

    // Lines.

    /// Reads the whole file and stands at the first significant line. False when the file can't be opened.
    bool Open(std::string_view path);
    /// Moves back to the first significant line. False when there is none.
    bool Rewind();
    /// Moves to the next significant line, past all tokens that are left of the current one. False at the
    /// end.
    bool NextToken();
    bool IsAtEnd() const { return isAtEnd; }
    /// The length of the lines to come: a limit for what they can hold.
    std::size_t GetBytesLeft() const { return nextLines.GetBytesLeft(); }

    // Tokens.

    /// Reads one of the keywords. Answers its place among them, or -1.
    int MatchKeyword(Keywords keywords);
    bool ReadKeyword(std::string_view keyword) { return MatchKeyword({&keyword, 1}) == 0; }
    /// Answers what MatchKeyword would, without reading the keyword.
    int FindKeyword(Keywords keywords) const;
    /// Reads a character if it is the expected one.
    bool GetChar(char expected);
    /// Reads up to the next separator. Empty at the end of the line. The text stays valid until another file
    /// is opened.
    std::string_view ReadWord();
    /// Reads all words that are left of the line, as one text.
    std::string_view ReadRest();
    /// Reads a whole word if it is the expected one, in any letter case.
    bool ReadExactWord(std::string_view expected);
    bool ReadInt(std::int32_t& value);
    /// Reads a number, which may be "inf" or "-inf".
    bool ReadDouble(double& value);
    /// Reads a number of a size that scenes can hold.
    bool ReadCoordinate(double& value);
    bool ReadVec3(FbxVec4& value);
    /// Whether the next token begins like a number. "inf" doesn't.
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
    Vector<char> content;
    std::string_view line;  // what is left of the current one
    FbxTextLines nextLines;
    bool isAtEnd = true;
};

}  // namespace fbxkit
