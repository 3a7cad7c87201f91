#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxResultStatus;

/// Writes fields as text files have them. The calls are those of FbxSectionWriter, which writes binary files.
///
///     FbxTextWriter writer({file.GetVersionNumber(), file.NeedsLegacyTimeConversion()}, status);
///     writer.WriteFieldBegin("Summary");
///     writer.WriteBlockBegin();
///     writer.WriteIntField("Version", 101);
///     writer.WriteBlockEnd();
///     writer.WriteFieldEnd();
///     file.AppendText(writer);
///
/// After a failure, which is told by the status, calls write nothing.
class FbxTextWriter {
public:
    struct Layout {
        int version;
        bool hasLegacyTimes;  // times count ticks of the old length
    };
    FbxTextWriter(const Layout& layout, FbxResultStatus& status) : layout(layout), status(status) {}

    void WriteFieldBegin(std::string_view name);
    void WriteFieldEnd();
    void WriteBlockBegin();
    void WriteBlockEnd();
    void WriteStringValue(std::string_view value);
    void WriteIntValue(std::int32_t number);
    void WriteTimeValue(FbxTimeValue time);
    /// Adds bytes to the open field, as base64 text.
    void WriteBytesValue(std::span<const std::byte> bytes);

    // Whole fields

    void WriteStringField(std::string_view name, std::string_view value);
    void WriteIntField(std::string_view name, std::int32_t number);
    void WriteBoolField(std::string_view name, bool value) { WriteIntField(name, value); }
    void WriteTimeRangeField(std::string_view name, const FbxTimeRange& range);

    std::string_view GetText() const { return text; }

private:
    void AddValue(std::string_view value);
    void AddQuoted(std::string_view value);

    const Layout layout;
    FbxResultStatus& status;
    FbxUtf8String text;
    int level = 0;           // of blocks around the place
    int valueCount = -1;     // of the open field; -1 when none is open
    std::size_t column = 0;  // in the list of values
};

}  // namespace fbxkit
