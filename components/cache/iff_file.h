#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/buffered_file.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// Four characters that say what a chunk is. All zero for none.
struct awIffTag {
    constexpr awIffTag() = default;
    constexpr explicit awIffTag(std::uint32_t value) : value(value) {}
    constexpr awIffTag(const char (&text)[5]) {
        for (int i = 0; i < 4; ++i) value = value << 8 | static_cast<unsigned char>(text[i]);
    }
    friend constexpr bool operator==(awIffTag, awIffTag) = default;
    explicit constexpr operator bool() const { return value != 0; }

    std::uint32_t value = 0;
};

/// A file of tagged chunks in groups, which may hold groups themselves. There are files with 32-bit sizes and
/// files with 64-bit sizes.
///
/// Every size is held against the group around it and the file. Where one is wrong, the group ends.
class awIffFile {
public:
    /// Opens any file that can be read. Whether it holds chunks shows at the first group.
    bool Open(std::string_view path);

    /// Goes into the group that comes next and answers its type. No tag, and no step, when something else
    /// comes next.
    awIffTag EnterGroup();
    /// Continues behind the current group, wherever in it the reading was.
    void LeaveGroup();

    /// Goes to the next chunk of data in the group and answers its tag; no tag when there are no more. Data
    /// in groups below this one counts as its own.
    awIffTag NextChunk();

    // Of the current chunk.

    /// The text of the current chunk without its last byte, the terminator. Ends at a zero byte and behind
    /// the first line.
    FbxUtf8String ReadText();
    /// Reads the number of the current chunk. False when the chunk isn't just a 32-bit number.
    bool ReadNumber(std::int32_t& number);

private:
    enum class Kind : std::uint8_t { kData, kGroup, kList, kProperties, kGroupEnd, kUnsupported };
    struct KindRow;
    struct Chunk {
        awIffTag tag;
        Kind kind = Kind::kData;
        bool hasSize = true;
        std::int64_t alignment = 1;
        std::int64_t start = 0;  // of the data
        std::int64_t size = 0;
        awIffTag type = {};  // of a group

        bool IsGroup() const { return type != awIffTag(); }
    };
    struct Group {
        std::int64_t end;
        std::int64_t alignment;
        Kind kind;
        bool hasSize;
    };

    static const KindRow& FindKind(awIffTag tag);
    std::int64_t GetSmallestSize() const { return hasWideSizes ? INT64_MIN : INT32_MIN; }
    bool ReadBytes(std::int64_t position, void* bytes, std::int64_t size);
    awIffTag ReadHeader(std::int64_t position, std::int64_t& size);
    Chunk PeekChunk();
    bool CheckSize(Chunk& chunk);
    bool FindEnd(Chunk& chunk);
    void StepOver(const Chunk& chunk);
    void SkipToGroupEnd();

    FbxBufferedFile file;
    bool hasWideSizes = false;
    std::int64_t headerSize = 0;
    Vector<Group> groups;  // the file itself, and those that were entered
    std::int64_t position = 0;
    Chunk current;
};

}  // namespace fbxkit
