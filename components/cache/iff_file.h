#pragma once

#include <cstdint>
#include <functional>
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

/// Why an operation on an IFF file gave nothing.
enum class awIffReason : std::uint8_t {
    kNone = 0,
    kEndOfGroup = 1,         // not a failure
    kNoRoomForHeader = 5,    // bytes are left in the group, but too few for a chunk
    kReadFailed = 9,         // a part of the chunk isn't in the file
    kUnsupportedChunk = 10,  // "PATH" or "INCL"
    kNotAFile = 11,
    kMisplacedChunk = 12,     // data outside of all groups
    kChunkEnded = 13,         // more was asked for than is left of the chunk
    kMisplacedProperty = 14,  // a group of properties outside of a list
    kWrongSize = 16,          // a size that is negative or leaves the group
    kWrongEnd = 19,           // a mark that ends a group before its size does
    kNotAGroup = 32,          // a chunk of data where a group was asked for; not a failure
    kUnknownGroup = 34,       // such as "FOR2"
    kNotOpened = 40,
};

/// A file of tagged chunks in groups, which may hold groups themselves. There are files with 32-bit sizes and
/// files with 64-bit sizes.
///
/// Every size is held against the group around it and the file. Where one is wrong, the group ends.
class awIffFile {
public:
    /// Opens any file that can be read. Whether it holds chunks shows at the first group.
    bool Open(std::string_view path);
    bool HasWideSizes() const { return hasWideSizes; }
    /// Why the last operation answered nothing or false.
    awIffReason GetReason() const { return reason; }

    /// Goes into the group that comes next and answers its type. No tag, and no step, when something else
    /// comes next.
    awIffTag EnterGroup();
    /// Continues behind the current group, wherever in it the reading was.
    void LeaveGroup();

    /// Goes to the next chunk of data in the group and answers its tag; no tag when there are no more. Data
    /// in groups below this one counts as its own.
    awIffTag NextChunk();

    /// Where the next chunk or group begins, for `Seek`.
    std::int64_t GetPosition() const { return position; }
    /// Goes on at a place where a chunk or group begins. False, and no move, outside of the current group.
    bool Seek(std::int64_t newPosition);

    /// Decides over a chunk or a group in a walk. `chunk` is no tag for a group, which is only walked through
    /// when the answer is true.
    using Visitor = std::function<bool(awIffTag group, awIffTag chunk)>;
    /// Visits all chunks that follow in the current group, and the groups in it with theirs. In a visit, the
    /// chunk is the current one.
    void Walk(const Visitor& visit);

    // Of the current chunk.

    /// The number of bytes in the current chunk, without its header.
    std::int64_t GetSize() const { return current.size; }
    /// Takes the next bytes off the current chunk and answers how many there were.
    std::int64_t Read(void* bytes, std::int64_t size);
    /// Looks at the next bytes of the current chunk, which stay.
    std::int64_t Peek(void* bytes, std::int64_t size);
    /// Puts back the last bytes that were taken off the current chunk. False when it were fewer.
    bool Unread(std::int64_t size);
    /// Takes a 32-bit number off the current chunk. Some chunks begin with one, before their data.
    bool TakeNumber(std::int32_t& number);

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
        awIffTag type = {};
        std::int64_t start = 0;
    };

    static const KindRow& FindKind(awIffTag tag);
    std::int64_t GetSmallestSize() const { return hasWideSizes ? INT64_MIN : INT32_MIN; }
    bool ReadBytes(std::int64_t position, void* bytes, std::int64_t size);
    awIffTag ReadHeader(std::int64_t position, std::int64_t& size);
    Chunk PeekChunk();
    Chunk Fail(awIffReason newReason);
    awIffReason FindFault(const Chunk& chunk) const;
    std::int64_t MeasureOldChunk(std::int64_t start);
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
    std::int64_t taken = 0;  // bytes of the current chunk
    awIffReason reason = awIffReason::kNone;
};

}  // namespace fbxkit
