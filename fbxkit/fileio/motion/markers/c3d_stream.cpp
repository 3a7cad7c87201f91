#include "fbxkit/fileio/motion/markers/c3d_stream.h"

#include <algorithm>
#include <bit>
#include <cstdlib>

#include "fbxkit/foundation/file_content.h"

namespace fbxkit {
namespace {

constexpr std::size_t kBlockSize = 512;

std::string_view AsText(std::span<const std::byte> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

std::size_t SizeOf(FbxC3dParameterRecord::ValueType type) {
    return static_cast<std::size_t>(std::abs(type));
}

}  // namespace

std::string_view FbxC3dParameterRecord::GetText() const {
    return type == kText ? AsText(data) : std::string_view();
}

bool FbxC3dStream::Open(std::string_view path) {
    if (!FbxReadFileContent(path, file)) return false;
    content = std::as_bytes(std::span(file));
    rest = content;
    return true;
}

// Numbers

std::int16_t FbxC3dStream::GetWord(const std::byte* bytes) const {
    const bool isBigEndian = processor == Processor::kMips;
    const auto low = std::to_integer<unsigned>(bytes[isBigEndian ? 1 : 0]);
    const auto high = std::to_integer<unsigned>(bytes[isBigEndian ? 0 : 1]);
    return static_cast<std::int16_t>(high << 8 | low);
}

float FbxC3dStream::GetReal(const std::byte* bytes) const {
    const auto word = [&](int index) -> std::uint32_t {
        return static_cast<std::uint16_t>(GetWord(bytes + 2 * index));
    };
    if (processor == Processor::kIntel) return std::bit_cast<float>(word(1) << 16 | word(0));
    const std::uint32_t bits = word(0) << 16 | word(1);
    if (processor == Processor::kMips) return std::bit_cast<float>(bits);
    // DEC's numbers are those of IEEE times 4. The smallest have no such counterpart.
    constexpr std::uint32_t kExponent = 0x7f80'0000, kFour = 0x0100'0000;
    return (bits & kExponent) > kFour ? std::bit_cast<float>(bits - kFour) : 0.0f;
}

// Header

bool FbxC3dStream::ReadHeaderBlock(Header& header) {
    constexpr std::byte kKey{0x50}, kKeyMask{0xf0};
    if (content.size() < kBlockSize || (content[1] & kKeyMask) != kKey) return false;
    header.parameterBlock = std::to_integer<std::int32_t>(content[1] & ~kKeyMask) << 8 |
                            std::to_integer<std::int32_t>(content[0]);

    SeekBlock(header.parameterBlock);
    constexpr int kIntelCode = 84;
    const int code = rest.size() < 4 ? kIntelCode : std::to_integer<int>(rest[3]);
    const bool isKnown = code >= kIntelCode && code < kIntelCode + 3;
    processor = isKnown ? Processor(code - kIntelCode + 1) : Processor::kIntel;

    // Numbered from 1, as all descriptions of the format do.
    const auto word = [&](int number) -> std::int32_t {
        return static_cast<std::uint16_t>(GetWord(&content[static_cast<std::size_t>(2 * number - 2)]));
    };
    const auto real = [&](int number) { return GetReal(&content[static_cast<std::size_t>(2 * number - 2)]); };
    const auto isSensible = [](float value, float end) { return value > 0.001f && value < end; };
    header.pointCount = word(2);
    header.analogCount = word(3);
    header.firstFrame = word(4);
    header.lastFrame = word(5);
    header.largestGap = word(6);
    header.scaleFactor = real(7);
    if (!(header.scaleFactor < 0) && !isSensible(header.scaleFactor, 1000)) header.scaleFactor = 0.1449f;
    header.dataBlock = word(9);
    header.analogSamplesPerFrame = word(10);
    header.frameRate = real(11);
    // Fast cameras take thousands of frames a second.
    if (!isSensible(header.frameRate, 1e5f)) header.frameRate = 30;
    return header.firstFrame <= header.lastFrame;
}

// Blocks

void FbxC3dStream::SeekBlock(std::int32_t block) {
    const std::size_t skipped = static_cast<std::size_t>(std::max(block - 1, 0)) * kBlockSize;
    rest = content.subspan(std::min(skipped, content.size()));
}

std::span<const std::byte> FbxC3dStream::Take(std::size_t size) {
    const std::span<const std::byte> taken = rest.first(std::min(size, rest.size()));
    rest = rest.subspan(taken.size());
    return taken;
}

// Parameters

bool FbxC3dStream::NextRecord(FbxC3dParameterRecord& record) {
    constexpr std::size_t kLongestName = 31;
    const std::span<const std::byte> start = Take(2);
    if (start.size() < 2) return false;
    const int lockedLength = std::to_integer<std::int8_t>(start[0]);  // negative for a locked record
    const int nameLength = std::abs(lockedLength);
    const int group = std::to_integer<std::int8_t>(start[1]);
    if (nameLength == 0 || group == 0) return false;

    record = {};
    record.name = AsText(Take(static_cast<std::size_t>(nameLength))).substr(0, kLongestName);
    record.group = std::abs(group);
    record.isParameter = group > 0;
    record.isLocked = lockedLength < 0;
    // From itself to the next record.
    const std::span<const std::byte> offset = Take(2);
    const std::size_t size = offset.size() < 2 ? 0 : static_cast<std::uint16_t>(GetWord(offset.data()));
    // The last record may have none behind it to point to.
    std::span<const std::byte> body = Take(size < 2 ? rest.size() : size - 2);
    if (record.isParameter) body = ReadValue(body, record);
    if (!body.empty()) {
        const auto length = std::to_integer<std::size_t>(body[0]);
        record.description = AsText(body.subspan(1, std::min(length, body.size() - 1)));
    }
    return true;
}

std::span<const std::byte> FbxC3dStream::ReadValue(std::span<const std::byte> bytes,
                                                   FbxC3dParameterRecord& record) const {
    if (bytes.size() < 2) return {};
    const auto type = FbxC3dParameterRecord::ValueType(std::to_integer<std::int8_t>(bytes[0]));
    const auto dimensionCount = std::to_integer<std::size_t>(bytes[1]);
    const bool isKnown =
        type == record.kText || type == record.kByte || type == record.kWord || type == record.kReal;
    if (!isKnown || dimensionCount > bytes.size() - 2) return {};
    record.type = type;
    const std::span<const std::byte> data = bytes.subspan(2 + dimensionCount);
    std::size_t size = SizeOf(type);
    for (std::size_t i = 0; i < dimensionCount; ++i) {
        const auto dimension = std::to_integer<std::size_t>(bytes[2 + i]);
        if (i < std::size(record.dimensions)) record.dimensions[i] = dimension;
        size = std::min(size * dimension, data.size());
    }
    record.data = data.first(std::min(size, data.size()));
    return data.subspan(record.data.size());
}

}  // namespace fbxkit
