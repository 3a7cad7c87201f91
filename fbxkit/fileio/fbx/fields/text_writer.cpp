#include "fbxkit/fileio/fbx/fields/text_writer.h"

#include "fbxkit/fileio/fbx/fields/base64.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/result_status.h"

namespace fbxkit {
namespace {

/// The name with quotes when it would end too early without them.
FbxUtf8String QuoteName(std::string_view name) {
    const bool isQuoted = name.starts_with('"') || name.ends_with('"');
    if (!isQuoted && name.find_first_of("@:;, \t\n\r") == name.npos) return name;
    if (name.starts_with('"')) name.remove_prefix(1);
    if (name.ends_with('"')) name.remove_suffix(1);
    return FbxUtf8StringConcat("\"", name, "\"");
}

}  // namespace

void FbxTextWriter::WriteFieldBegin(std::string_view name) {
    if (!status.IsSuccess()) return;
    if (valueCount >= 0) {
        status.SetCodeFormatted(kStatusFailure, "Begin Field error: last field not closed");
        return;
    }
    for (int i = 0; i < level; ++i) text += '\t';
    text.Append(QuoteName(name)).Append(": ");
    valueCount = 0;
    column = 0;
}

void FbxTextWriter::WriteFieldEnd() {
    if (!status.IsSuccess()) return;
    text += '\n';
    valueCount = -1;
}

void FbxTextWriter::WriteBlockBegin() {
    if (!status.IsSuccess()) return;
    text += " {\n";
    ++level;
    valueCount = -1;
}

void FbxTextWriter::WriteBlockEnd() {
    if (!status.IsSuccess() || level == 0) return;
    --level;
    for (int i = 0; i < level; ++i) text += '\t';
    text += '}';
}

/// Adds a value to the open field, on a new line when the last one is full.
void FbxTextWriter::AddValue(std::string_view value) {
    if (!status.IsSuccess()) return;
    if (valueCount < 0) {
        status.SetCodeFormatted(kStatusInvalidParameter, "Write field error : Field not opened");
        return;
    }
    const std::size_t lineWidth = layout.version >= 7000 ? 256 : 120;
    if (valueCount++ > 0) text += ',';
    if (column > lineWidth) {
        text += "\n    ";
        column = 0;
    }
    text += value;
    column += value.size() + 1;
}

void FbxTextWriter::AddQuoted(std::string_view value) {
    AddValue(FbxUtf8StringConcat(valueCount > 0 ? " \"" : "\"", value, "\""));
}

void FbxTextWriter::WriteStringValue(std::string_view value) {
    FbxUtf8String escaped;
    for (const char character : value) {
        if (character == '"') {
            escaped += "&quot;";
        } else if (character == '\n') {
            escaped += "&lf;";
        } else if (character == '\r') {
            escaped += "&cr;";
        } else {
            escaped += character;
        }
    }
    AddQuoted(escaped);
}

void FbxTextWriter::WriteIntValue(std::int32_t number) {
    AddValue(FbxNumberText(number));
}

void FbxTextWriter::WriteTimeValue(FbxTimeValue time) {
    if (layout.version <= 2000) {
        AddValue(FbxNumberText(time.GetSeconds()));
    } else {
        const std::int64_t ticks = time.GetTicks();
        AddValue(FbxNumberText(layout.hasLegacyTimes ? FbxTimeTicksToLegacy(ticks) : ticks));
    }
}

void FbxTextWriter::WriteBytesValue(std::span<const std::byte> bytes) {
    FbxUtf8String encoded;
    FbxBase64EncodeToString(bytes, encoded);
    AddQuoted(encoded);
}

void FbxTextWriter::WriteStringField(std::string_view name, std::string_view value) {
    WriteFieldBegin(name);
    WriteStringValue(value);
    WriteFieldEnd();
}

void FbxTextWriter::WriteIntField(std::string_view name, std::int32_t number) {
    WriteFieldBegin(name);
    WriteIntValue(number);
    WriteFieldEnd();
}

void FbxTextWriter::WriteTimeRangeField(std::string_view name, const FbxTimeRange& range) {
    WriteFieldBegin(name);
    WriteTimeValue(range.start);
    WriteTimeValue(range.stop);
    WriteFieldEnd();
}

}  // namespace fbxkit
