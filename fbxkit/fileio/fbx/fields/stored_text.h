#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string_view>

#include "fbxkit/fileio/fbx/fields/stream.h"
#include "fbxkit/fileio/fbx/fields/text.h"
#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// The text of an ASCII file, in memory but for its large arrays.
///
/// These are most of a large file, and are read only once. So they stay in the file, as
/// gaps in the memory that the system never has to provide, and pass through a small
/// buffer when their numbers are wanted. Until it is filled, a gap holds zeros.
class FbxStoredText {
public:
    explicit FbxStoredText(FbxFieldStream& stream) : stream(stream) {}

    /// A stretch of the file. False when it can't be read.
    bool Load(std::int64_t begin, std::int64_t end);
    void Clear();

    std::string_view GetText() const { return {memory.get(), size}; }
    const FbxTextBlocks& GetBlocks() const { return blocks; }

    /// Fills the gaps in a block, but not those in the blocks inside it. The block begins behind its brace.
    bool FillBlock(std::size_t begin, std::size_t end);
    /// Fills all gaps there.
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

/// Passes once over a stretch of the text. What has gaps comes in pieces that are cut anywhere.
class FbxTextPieces {
public:
    FbxTextPieces() = default;
    FbxTextPieces(FbxStoredText& text, std::size_t begin, std::size_t end)
        : text(&text), position(begin), end(end) {}

    /// How much is still to come.
    std::size_t GetRest() const { return end - position; }
    /// The next piece, which replaces the one before. So many last characters of that one are put before it.
    /// Nothing more comes after an empty piece that should have been longer: the file can't be read.
    std::string_view Next(std::size_t unread = 0);

private:
    FbxStoredText* text = nullptr;
    std::size_t position = 0;
    std::size_t end = 0;
    std::size_t length = 0;  // of the piece in the buffer
};

}  // namespace fbxkit
