#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "fbxkit/fileio/fbx/fields/section_trailer.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/time_value.h"

namespace fbxkit {

class FbxResultStatus;

/// Writes a section of a binary file, for readers that leave a summary in an old file. The bytes go to the
/// file as a whole when the section is closed (FbxFieldFile::CloseSection), so a section that fails leaves no
/// trace there. After a failure, which is told by the status, calls write nothing.
class FbxSectionWriter {
public:
    struct Layout {
        int version;
        bool hasWideOffsets;
        bool isBigEndian;
        bool hasLegacyTimes;  // times count ticks of the old length
        std::int64_t begin;   // of the bytes, in the file
    };
    FbxSectionWriter(const Layout& layout, FbxResultStatus& status) : layout(layout), status(status) {}

    /// Begins a field, which ends with WriteFieldEnd even when it has a block.
    void WriteFieldBegin(std::string_view name);
    void WriteFieldEnd();
    /// Begins the block of the open field, behind the field's values.
    void WriteBlockBegin();
    void WriteBlockEnd();
    /// Adds a text to the open field. "Class::Name" is the name of an object.
    void WriteStringValue(std::string_view text);
    void WriteIntValue(std::int32_t number);
    void WriteTimeValue(FbxTimeValue time);

    // Whole fields

    void WriteStringField(std::string_view name, std::string_view text);
    void WriteIntField(std::string_view name, std::int32_t number);
    void WriteBoolField(std::string_view name, bool value) { WriteIntField(name, value); }
    void WriteTimeRangeField(std::string_view name, const FbxTimeRange& range);

    // For the file

    /// Ends the first section of a file that has no trailer yet: sections are found by these.
    void EndFirstSection() { AppendTrailer(0); }
    /// Writes what every section begins with.
    void BeginSection();
    /// False, with the status set, for a section that can't go to the file.
    bool EndSection();
    /// Where the bytes begin in the file.
    std::int64_t GetBegin() const { return layout.begin; }
    /// Where the bytes written so far end in the file.
    std::int64_t GetEnd() const { return layout.begin + std::ssize(bytes); }
    std::span<const char> GetBytes() const { return bytes; }

private:
    struct Field {
        bool isOpen = false;
        std::size_t head = 0;
        std::size_t valuesBegin = 0;
        std::size_t valuesEnd = 0;
        std::int64_t valueCount = 0;
    };

    /// Whether there is an open field to write to. Without one the status tells of a mistake.
    bool IsInField();

    template <class T>
    void Store(std::size_t place, T number);
    template <class T>
    void Append(T number);
    template <class T>
    void AddNumber(char typeCode, T number);
    void AppendText(std::string_view text) { bytes.insert(bytes.end(), text.begin(), text.end()); }
    void AppendId(const FbxFieldFileId& id) { bytes.insert(bytes.end(), id.begin(), id.end()); }
    void AppendEndOfFields();
    void AppendTrailer(std::int64_t begin);
    void CountValue();

    const Layout layout;
    FbxResultStatus& status;
    Vector<char> bytes;
    Vector<Field> fields = Vector<Field>(1);  // the last one of each block around the place
    std::int64_t sectionBegin = 0;
    FbxFieldFileId code = {};  // to stand behind the fields
};

}  // namespace fbxkit
