#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/text_lines.h"
#include "fbxkit/foundation/utf8_string.h"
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

    /// A line that begins with the comment character is a comment. Messages begin with the name of the
    /// format.
    explicit FbxMotionTextFile(std::string_view separators, char comment = '\0',
                               std::string_view formatName = {});

    /// Takes a text such as "ASF read warning (line 12): Unknown bonedata token".
    using MessageCallback = std::function<void(std::string_view text)>;
    /// Sets who is told what is wrong in the file. Without a callback nobody is.
    void SetMessageCallback(MessageCallback newCallback) { tell = std::move(newCallback); }

    // Lines.

    /// Reads the whole file and stands at the first significant line. False when the file can't be opened.
    bool Open(std::string_view path);
    /// Moves back to the first significant line. False when there is none.
    bool Rewind();
    /// Moves to the next significant line, past all tokens that are left of the current one. False at the
    /// end.
    bool NextToken();
    bool IsAtEnd() const { return isAtEnd; }
    /// Changes which characters separate tokens from here on.
    void SetSeparators(std::string_view separators);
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

protected:
    // Both tell the callback what is wrong at the current line, and answer false.

    /// Tells of something that is passed over.
    template <class... Pieces>
    bool Warning(const Pieces&... pieces) const {
        if (tell) Tell("warning", FbxUtf8StringConcat(pieces...));
        return false;
    }
    /// Tells why the file can't be read.
    template <class... Pieces>
    bool Error(const Pieces&... pieces) const {
        if (tell) Tell("error", FbxUtf8StringConcat(pieces...));
        return false;
    }

private:
    void Tell(std::string_view kind, std::string_view text) const;
    bool IsSeparator(char c) const { return isSeparator[static_cast<unsigned char>(c)]; }
    /// Passes over the token of that length and the separators behind it.
    void Skip(std::size_t length);
    template <class T>
    bool ReadNumber(T& value);

    std::array<bool, 256> isSeparator{};
    char comment;
    std::string_view formatName;
    MessageCallback tell;
    Vector<char> content;
    std::string_view line;  // what is left of the current one
    FbxTextLines nextLines;
    int lineNumber = 0;
    bool isAtEnd = true;
};

}  // namespace fbxkit
