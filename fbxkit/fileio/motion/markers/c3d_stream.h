#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// A group of parameters, or one parameter. The texts and data point into the bytes of the file.
struct FbxC3dParameterRecord {
    enum ValueType : std::int8_t { kText = -1, kNone = 0, kByte = 1, kWord = 2, kReal = 4 };

    std::string_view name;
    int group = 0;
    bool isParameter = false;
    bool isLocked = false;  // shall not be changed
    std::string_view description;

    ValueType type = kNone;
    /// How many values there are along each dimension, the one that varies fastest first: for a table of
    /// labels, the length of a label and then the number of labels.
    std::size_t dimensions[2] = {1, 1};
    std::span<const std::byte> data;

    /// The value as a text; empty when it is none.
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
        std::int32_t largestGap;  // in frames, that was filled with interpolated points
        std::int32_t analogSamplesPerFrame;
        float scaleFactor;  // negative when points are stored as real numbers
        float frameRate;
    };
    /// Reads the first block, and finds out which processor wrote the file. False when this is no C3D file.
    bool ReadHeaderBlock(Header& header);

    // Reading on from a block.

    /// Moves to the start of a block. The first one has the number 1.
    void SeekBlock(std::int32_t block);
    /// Takes the next bytes; fewer when the file ends before.
    std::span<const std::byte> Take(std::size_t size);
    /// Reads a record of the block of parameters, whose first four bytes must have been taken before. False
    /// behind the last record.
    bool NextRecord(FbxC3dParameterRecord& record);

    // Numbers in what was taken.

    std::int16_t GetWord(const std::byte* bytes) const;
    float GetReal(const std::byte* bytes) const;

private:
    enum class Processor { kIntel = 1, kDec = 2, kMips = 3 };

    /// Reads the value of a parameter. Answers what stands behind it.
    std::span<const std::byte> ReadValue(std::span<const std::byte> bytes,
                                         FbxC3dParameterRecord& record) const;

    Vector<char> file;
    std::span<const std::byte> content;  // of the file
    std::span<const std::byte> rest;
    Processor processor = Processor::kIntel;
};

}  // namespace fbxkit
