#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// A group of parameters, or one parameter. Everything points into the file's bytes.
struct FbxC3dParameterRecord {
    enum ValueType : std::int8_t { kText = -1, kNone = 0, kByte = 1, kWord = 2, kReal = 4 };

    std::string_view name;
    int group = 0;
    bool isParameter = false;

    ValueType type = kNone;
    /// The first one varies fastest: a table of labels has the length of each and then their number.
    std::size_t dimensions[2] = {1, 1};
    std::span<const std::byte> data;

    /// Of a text value.
    std::string_view GetText() const;
};

/// The bytes of a C3D file: blocks of 512, the first of which is a header, and numbers in the form of the
/// processor that wrote them.
class FbxC3dStream {
public:
    bool Open(std::string_view path);

    struct Header {
        std::int32_t parameterBlock;  // the first block is 1
        std::int32_t dataBlock;
        std::int32_t pointCount;
        std::int32_t analogCount;  // values in each frame
        std::int32_t firstFrame;
        std::int32_t lastFrame;
        float scaleFactor;  // negative when points are stored as real numbers
        float frameRate;
    };
    /// Also finds out the processor.
    bool ReadHeaderBlock(Header& header);

    // Reading on from a block.

    void SeekBlock(std::int32_t block);
    /// What is left if that is less.
    std::span<const std::byte> Take(std::size_t size);
    /// The block of parameters begins with four bytes of its own. False behind the last record.
    bool NextRecord(FbxC3dParameterRecord& record);

    // Numbers in what was taken.

    std::int16_t GetWord(const std::byte* bytes) const;
    float GetReal(const std::byte* bytes) const;

private:
    enum class Processor { kIntel = 1, kDec = 2, kMips = 3 };

    void ReadValue(std::span<const std::byte> bytes, FbxC3dParameterRecord& record) const;

    Vector<char> file;
    std::span<const std::byte> content;  // of the file
    std::span<const std::byte> rest;
    Processor processor = Processor::kIntel;
};

}  // namespace fbxkit
