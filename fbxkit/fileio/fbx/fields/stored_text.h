#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string_view>

#include "fbxkit/fileio/fbx/fields/stream.h"
#include "fbxkit/fileio/fbx/fields/text.h"
#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// The content of a text file, in memory but for its large arrays.
///
/// Large arrays are most of a large file, and are read only once. So they stay in the file, as gaps in the
/// memory that the system never has to provide, and pass through a small buffer when their numbers are
/// wanted. Until a gap is filled, zeros stand there.
class FbxStoredText {
public:
    explicit FbxStoredText(FbxFieldStream& stream) : stream(stream) {}

    /// Loads a stretch of the file in place of the one before. False when it can't be read.
    bool Load(std::int64_t begin, std::int64_t end);
    void Clear();

    std::string_view GetText() const { return {memory.get(), size}; }
    const FbxTextBlocks& GetBlocks() const { return blocks; }

    /// Fills the gaps in a block, but not those in the blocks inside it. A block begins behind its brace.
    /// False when the file can't be read.
    bool FillBlock(std::size_t begin, std::size_t end);
    /// Fills all gaps between these positions. False when the file can't be read.
    bool Fill(std::size_t begin, std::size_t end);

private:
    friend class FbxTextPieces;
    struct Gap {
        std::size_t begin;
        std::size_t end;
        std::size_t block;  // where the innermost block around it begins
        bool isFilled = false;
    };
    struct Release {
        void operator()(char* text) const noexcept { FbxRelease(text); }
    };

    void AddGap(std::size_t begin, std::size_t end);
    template <class Condition>
    bool FillWhere(std::size_t begin, std::size_t end, Condition condition);
    Vector<Gap>::iterator FindGap(std::size_t position);
    bool Read(std::size_t position, char* target, std::size_t count) {
        return stream.ReadAllAt(offset + static_cast<std::int64_t>(position), target, count);
    }

    FbxFieldStream& stream;
    std::int64_t offset = 0;
    std::unique_ptr<char[], Release> memory;
    std::size_t size = 0;
    FbxTextBlocks blocks;
    Vector<Gap> gaps;
    Vector<char> buffer;
};

/// Passes once over a stretch of a stored text. A stretch with gaps comes in pieces that are cut anywhere.
class FbxTextPieces {
public:
    FbxTextPieces() = default;
    FbxTextPieces(FbxStoredText& text, std::size_t begin, std::size_t end)
        : text(&text), position(begin), end(end) {}

    /// The number of characters that are still to come.
    std::size_t GetRest() const { return end - position; }
    /// The next piece, which takes the memory of the piece before. It begins with the last `unread`
    /// characters of that one. Empty at the end, and when the file can't be read.
    std::string_view Next(std::size_t unread = 0);

private:
    FbxStoredText* text = nullptr;
    std::size_t position = 0;
    std::size_t end = 0;
    std::size_t length = 0;  // of the piece in the buffer
};

}  // namespace fbxkit
