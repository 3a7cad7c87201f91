// What OBJ and MTL files have in common.
#pragma once

#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/text_lines.h"

namespace fbxkit {

/// Splits a text into its statements: a keyword and what stands behind it. A statement is a line; a backslash
/// at its end takes the next line in, except behind a comment.
class FbxObjStatements {
public:
    explicit FbxObjStatements(const FbxTextLines& lines) : lines(lines) {}

    /// Moves to the next statement. False behind the last one.
    bool Next();

    // Of the current statement, until the next one.

    std::string_view GetKeyword() const { return keyword; }
    /// What stands behind the keyword, without white space at either end.
    std::string_view GetArguments() const { return arguments; }
    /// The lines behind the statement.
    const FbxTextLines& GetRest() const { return lines; }

private:
    std::string_view JoinLines(std::string_view line);

    FbxTextLines lines;
    std::string_view keyword;
    std::string_view arguments;
    Vector<char> joined;
};

/// Takes the next word off the text; empty when there is none left.
std::string_view FbxObjNextWord(std::string_view& text);

/// Reads numbers until the text has no more, or there is no place for them. Answers how many there were.
int FbxObjReadNumbers(std::string_view text, std::span<double> numbers);

}  // namespace fbxkit
