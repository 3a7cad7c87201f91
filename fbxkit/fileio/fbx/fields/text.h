/// The syntax of text files.
///
///     ; a comment takes its whole line
///     Name: value, "text", value {     names may have spaces, values end at ',' or white space
///         Inner: *3 {                  an array of three
///             a: 1,2,3
///         }
///     }
#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <string_view>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

class FbxTextPieces;

/// Where the blocks of a text begin and end.
///
/// The blocks are found once for a whole file, so that a parse passes over a nested block in one step,
/// however much is in it. Braces inside a pair of quotes on one line and in comments don't count.
class FbxTextBlocks {
public:
    /// Adds the next piece of the text, which can be cut anywhere. Answers whether the piece has any braces
    /// or quotes, even if they don't count.
    bool Add(std::string_view piece);
    void Finish();
    void Clear() { *this = FbxTextBlocks(); }

    /// The position of the brace that closes the block opening here, or the end of the text when no brace
    /// does. Answers the position itself when no block opens here.
    std::size_t FindEnd(std::size_t position) const;
    /// Where the top level ends: at a closing brace too many, else at the end of the text added so far.
    std::size_t GetTopLevelEnd() const { return position; }
    bool IsTopLevelOver() const { return isOver; }
    /// Where the innermost block that is still open begins, behind its brace. 0 on the top level.
    std::size_t GetInnermostBegin() const { return open.empty() ? 0 : blocks[open.back()].begin + 1; }
    /// Whether the text ends before its last block does.
    bool AreCutOff() const { return !open.empty(); }

private:
    struct Block {
        std::size_t begin;
        std::size_t end;
    };
    struct Brace {
        std::size_t position;
        bool opens;
    };
    enum Place : std::uint8_t { kLineStart, kComment, kLine, kQuoted };

    void TakeBrace(Brace brace);
    void TakeQuoted();

    Vector<Block> blocks;      // by begin
    Vector<std::size_t> open;  // indices of the blocks around the position
    Vector<Brace> quoted;      // count after all when the line ends without another quote
    std::size_t position = 0;
    Place place = kLineStart;
    bool isOver = false;
};

/// A name, a value or a whole nested block.
struct FbxTextToken {
    enum Kind : std::uint8_t { End, Name, Value, Block };

    Kind kind = End;
    bool isQuoted = false;
    std::string_view text;  // without its quotes, still with entities
    std::size_t begin = 0;  // of a block: behind its opening brace
    std::size_t end = 0;    // of a block: its closing brace
};

/// Walks the names, values and nested blocks of one block.
class FbxTextScanner {
public:
    FbxTextScanner() = default;
    FbxTextScanner(std::string_view text, const FbxTextBlocks& blocks, std::size_t begin, std::size_t end)
        : text(text.data()), blocks(&blocks), position(begin), limit(end) {}

    FbxTextToken Next();
    /// Passes over plain numbers, many at a time, and answers how many. Stops at anything else, or some
    /// numbers before.
    std::size_t SkipNumbers();
    /// Takes up to `count` plain numbers and answers how many. Stops at anything else.
    template <class T>
    std::size_t TakeNumbers(T* numbers, std::size_t count);
    std::size_t GetPosition() const { return position; }
    std::string_view GetRest() const { return {text + position, limit - position}; }

private:
    void SkipToToken();
    bool FindNameEnd(std::size_t& end);
    FbxTextToken TakeToken();

    const char* text = nullptr;
    const FbxTextBlocks* blocks = nullptr;
    std::size_t position = 0;
    std::size_t limit = 0;
    std::size_t noNameBefore = 0;  // what was looked through for a ':' in vain
};

/// Writes a text to `target` with the entities for the quote and the two line ends replaced by these
/// characters. Answers the new length, which is never more than that of the text.
std::size_t FbxUnescapeText(std::string_view text, char* target);

/// Reads the elements of an array block ("a: 1,2,3") as the type that a type code of binary arrays stands
/// for. False unless the block holds one field with exactly `count` values.
bool FbxReadTextArray(FbxTextPieces block, char typeCode, void* elements, std::size_t count);

/// The number, or zero for one that is so tiny that older software read it as zero.
template <class T>
constexpr T FbxFlushTinyNumber(T value) {
    constexpr T kSmallest = std::numeric_limits<T>::min() * 2;
    return value < kSmallest && value > -kSmallest ? T(0) : value;
}

}  // namespace fbxkit
