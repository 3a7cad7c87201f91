#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <string_view>

#include "fbxkit/fileio/fbx/fields/block_arena.h"
#include "fbxkit/fileio/fbx/fields/stored_text.h"
#include "fbxkit/fileio/fbx/fields/stream.h"
#include "fbxkit/fileio/fbx/fields/text.h"
#include "fbxkit/fileio/fbx/fields/values.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// A stretch of the file: from one offset up to another.
struct FbxFieldRange {
    std::int64_t begin = 0;
    std::int64_t end = 0;

    std::int64_t GetSize() const { return end - begin; }
    bool Contains(FbxFieldRange other) const { return begin <= other.begin && other.end <= end; }
};

/// An open file as its blocks see it.
struct FbxFieldSource {
    FbxFieldStream stream;
    FbxBlockArena arena;
    FbxStoredText text{stream};
    bool isBinary = true;
    bool isBigEndian = false;
    bool hasWideOffsets = false;
    /// Binary blocks up to this size are read at once, with all that is in them. Of larger ones only their
    /// own fields are read.
    std::int64_t largestLoad = 262'144'000;
};

/// The fixed part of a binary field.
struct FbxFieldHead {
    std::int64_t end = 0;  // 0 closes the block
    std::uint32_t valueCount = 0;
    std::uint32_t valuesSize = 0;
    std::string_view name;
    std::int64_t valuesBegin = 0;
};
/// Reads the head of the field at the begin of the range, from memory or, when `bytes` is null, from the
/// file. False unless the field lies inside the range.
bool FbxReadFieldHead(FbxFieldSource& source, FbxFieldRange range, const char* bytes, FbxFieldHead& head);

/// One parsed block: its fields in file order and by name. Nested blocks are passed over; each is parsed when
/// it is entered.
///
/// Binary files hold a field as the offset behind its end, the number and the length of its values (32 bits
/// each, or 64 from version 7500 on), a name with a length byte, the values, and the nested fields. A field
/// of zeros closes a block.
class FbxFieldScope {
public:
    static constexpr std::uint32_t kNone = ~std::uint32_t{0};

    /// Parses the block in this range, in place of the one before. The top level reaches to the end of the
    /// file. `around` is the block that this one is in, or one without fields. False for a damaged block,
    /// which leaves no fields.
    bool Parse(FbxFieldSource& source, FbxFieldRange range, const FbxFieldScope& around);
    /// Where the closing field of the block ends in the file, or its text.
    std::int64_t GetEnd() const { return end; }

    Vector<std::string_view> GetNames() const;
    std::uint32_t GetCount(std::string_view name) const;
    /// Opens the next field of the name. False when all of them were closed.
    bool Open(std::string_view name);
    bool OpenAt(std::string_view name, std::uint32_t index);
    /// Opens the field behind the one that the last such call has opened, whatever its name.
    bool OpenNextInFile();
    /// Closes the open field and lets every name start over.
    void Rewind();

    // The open field, if any.
    struct Place {
        std::uint32_t name = kNone;  // none when the field was opened in file order
        std::uint32_t index = 0;
    };
    std::string_view GetName() const;
    /// The values of the open field; none without an open field.
    FbxFieldValues& GetValues() { return values; }
    /// Where the open field has its nested fields. Begins at 0 when there are none.
    FbxFieldRange GetBlock() const {
        return openRecord == kNone ? FbxFieldRange() : records[openRecord].block;
    }
    /// The size of the open field's block when this block holds its bytes in memory; 0 for text files.
    std::int64_t GetLoadedBlockSize() const {
        const FbxFieldRange block = GetBlock();
        const bool isLoaded = bytes != nullptr && source->isBinary && loaded.Contains(block);
        return isLoaded ? block.GetSize() : 0;
    }
    /// The nested fields of the open field as a text file has them.
    FbxTextPieces GetBlockText() const;
    Place GetPlace() const { return openPlace; }
    /// Closes the open field. The next field of the name is the one behind this place.
    void Close(Place place);

private:
    struct Record {
        const char* values = nullptr;  // in memory
        std::uint32_t valuesSize = 0;  // binary only
        std::uint32_t valueCount = 0;
        FbxFieldRange block;  // begins at 0 when the field has none
        std::uint32_t name = 0;
    };
    struct Name {
        std::string_view text;
        std::uint32_t count = 0;
        std::uint32_t first = 0;  // in recordsByName
        std::uint32_t cursor = 0;
    };
    struct LessNoCase {
        bool operator()(std::string_view a, std::string_view b) const { return FbxCompareNoCase(a, b) < 0; }
    };
    // Blocks with more names than these are rare, and may be there to make the search slow.
    static constexpr std::size_t kMostListedNames = 16;

    void Clear();
    bool Load(FbxFieldRange range, const FbxFieldScope& around);
    bool ParseBinary(FbxFieldRange range);
    bool ParseText(FbxFieldRange range);
    std::uint32_t FindName(std::string_view name) const;
    Record& AddRecord(std::string_view name);
    void SortByName();
    bool OpenRecord(std::uint32_t record, Place place);
    std::size_t GetPlaceInText(std::int64_t offset) const {
        return static_cast<std::size_t>(offset - loaded.begin);
    }
    FbxTextScanner ScanText(std::int64_t begin, std::int64_t end) const;

    Vector<Record> records;
    Vector<Name> names;
    std::map<std::string_view, std::uint32_t, LessNoCase,
             Allocator<std::pair<const std::string_view, std::uint32_t>>>
        nameIndex;
    Vector<std::uint32_t> recordsByName;

    // The stretch of the file in memory, which may be that of the block around.
    FbxFieldRange loaded;
    const char* bytes = nullptr;
    FbxFieldSource* source = nullptr;
    std::int64_t end = 0;

    std::uint32_t openRecord = kNone;
    Place openPlace;
    std::uint32_t nextInFile = 0;
    FbxFieldValues values;
};

}  // namespace fbxkit
