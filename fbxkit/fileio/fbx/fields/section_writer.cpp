#include "fbxkit/fileio/fbx/fields/section_writer.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <limits>

#include "fbxkit/foundation/result_status.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/platform/local_time.h"

namespace fbxkit {
namespace {

constexpr const char* kCreator = "FBX Kit/FBX Plugins version 2020.2 build=71821dbdf";

/// The local time as "2024-05-17 08:30:00:250".
FbxUtf8String GetCreationTime() {
    const auto now = std::chrono::system_clock::now();
    const auto sinceEpoch = std::chrono::duration_cast<std::chrono::milliseconds>(now.time_since_epoch());
    const std::tm time = platform::GetLocalTime(std::chrono::system_clock::to_time_t(now));
    char text[80];
    std::snprintf(text, sizeof text, "%04d-%02d-%02d %02d:%02d:%02d:%03d", time.tm_year + 1900,
                  time.tm_mon + 1, time.tm_mday, time.tm_hour, time.tm_min, time.tm_sec,
                  static_cast<int>(sinceEpoch.count() % 1000));
    return text;
}

}  // namespace

// --- Bytes -----------------------------------------------------------------------

template <class T>
void FbxSectionWriter::Store(std::size_t place, T number) {
    char* const begin = bytes.data() + place;
    std::memcpy(begin, &number, sizeof number);
    if (layout.isBigEndian) std::reverse(begin, begin + sizeof number);
}

template <class T>
void FbxSectionWriter::Append(T number) {
    bytes.resize(bytes.size() + sizeof number);
    Store(bytes.size() - sizeof number, number);
}

template <class T>
void FbxSectionWriter::AddNumber(char typeCode, T number) {
    bytes.push_back(typeCode);
    Append(number);
    CountValue();
}

void FbxSectionWriter::CountValue() {
    ++fields.back().valueCount;
    fields.back().valuesEnd = bytes.size();
}

// A field without an end, a name and anything else.
void FbxSectionWriter::AppendEndOfFields() {
    bytes.resize(bytes.size() + (layout.hasWideOffsets ? 25 : 13));
}

// --- Fields ----------------------------------------------------------------------

bool FbxSectionWriter::IsInField() {
    if (!status.IsSuccess() || fields.back().isOpen) return status.IsSuccess();
    status.SetCodeFormatted(kStatusInvalidParameter, "Write field error : Field not opened");
    return false;
}

void FbxSectionWriter::WriteFieldBegin(std::string_view name) {
    if (!status.IsSuccess()) return;
    Field& field = fields.back();
    if (field.isOpen) {
        status.SetCodeFormatted(kStatusFailure, "Begin Field error: last field not closed");
        return;
    }
    // Only text files need the quotes.
    if (name.starts_with('"')) name.remove_prefix(1);
    if (name.ends_with('"')) name.remove_suffix(1);
    if (name.size() > std::numeric_limits<std::uint8_t>::max()) {
        status.SetCode(kStatusFailure);
        return;
    }
    field = {.isOpen = true, .head = bytes.size()};
    bytes.resize(bytes.size() + (layout.hasWideOffsets ? 24 : 12));
    bytes.push_back(static_cast<char>(name.size()));
    AppendText(name);
    field.valuesBegin = field.valuesEnd = bytes.size();
}

void FbxSectionWriter::WriteFieldEnd() {
    if (!IsInField()) return;
    Field& field = fields.back();
    std::size_t place = field.head;
    const auto valuesSize = static_cast<std::int64_t>(field.valuesEnd - field.valuesBegin);
    for (const std::int64_t number : {GetEnd(), field.valueCount, valuesSize}) {
        if (layout.hasWideOffsets) {
            Store(place, number);
            place += sizeof(std::uint64_t);
        } else {
            Store(place, static_cast<std::uint32_t>(number));
            place += sizeof(std::uint32_t);
        }
    }
    field.isOpen = false;
}

void FbxSectionWriter::WriteBlockBegin() {
    if (IsInField()) fields.emplace_back();
}

void FbxSectionWriter::WriteBlockEnd() {
    if (!status.IsSuccess() || fields.size() == 1) return;
    AppendEndOfFields();
    fields.pop_back();
}

// --- Values ----------------------------------------------------------------------

// The name of an object comes first in the file, then the bytes 0 and 1, then its class.
void FbxSectionWriter::WriteStringValue(std::string_view text) {
    if (!IsInField()) return;
    constexpr std::string_view kSeparator = "::";
    const std::size_t classEnd = text.find(kSeparator);
    bytes.push_back('S');
    Append(static_cast<std::uint32_t>(text.size()));
    if (classEnd == std::string_view::npos) {
        AppendText(text);
    } else {
        AppendText(text.substr(classEnd + kSeparator.size()));
        AppendText({"\0\1", kSeparator.size()});
        AppendText(text.substr(0, classEnd));
    }
    CountValue();
}

void FbxSectionWriter::WriteIntValue(std::int32_t number) {
    if (IsInField()) AddNumber('I', number);
}

void FbxSectionWriter::WriteTimeValue(FbxTimeValue time) {
    if (!IsInField()) return;
    if (layout.version <= 2000) {
        AddNumber('D', time.GetSeconds());
    } else {
        const std::int64_t ticks = time.GetTicks();
        AddNumber('L', layout.hasLegacyTimes ? FbxTimeTicksToLegacy(ticks) : ticks);
    }
}

void FbxSectionWriter::WriteStringField(std::string_view name, std::string_view text) {
    WriteFieldBegin(name);
    WriteStringValue(text);
    WriteFieldEnd();
}

void FbxSectionWriter::WriteIntField(std::string_view name, std::int32_t number) {
    WriteFieldBegin(name);
    WriteIntValue(number);
    WriteFieldEnd();
}

void FbxSectionWriter::WriteTimeRangeField(std::string_view name, const FbxTimeRange& range) {
    WriteFieldBegin(name);
    WriteTimeValue(range.start);
    WriteTimeValue(range.stop);
    WriteFieldEnd();
}

// --- The section -----------------------------------------------------------------

void FbxSectionWriter::BeginSection() {
    sectionBegin = GetEnd();
    const FbxUtf8String time = GetCreationTime();
    const FbxFieldFileId fileId = FbxMakeFileId(time.GetText());
    code = FbxMakeSectionCode(fileId, time.GetText());

    WriteFieldBegin("FileId");
    bytes.push_back('R');
    Append(static_cast<std::uint32_t>(fileId.size()));
    AppendId(fileId);
    CountValue();
    WriteFieldEnd();
    WriteStringField("CreationTime", time);
    WriteStringField("Creator", kCreator);
}

bool FbxSectionWriter::EndSection() {
    const bool isWhole = fields.size() == 1 && !fields.back().isOpen;
    AppendEndOfFields();
    AppendId(code);
    AppendTrailer(sectionBegin);

    const bool isReachable = layout.hasWideOffsets || GetEnd() <= std::numeric_limits<std::uint32_t>::max();
    if (status.IsSuccess() && !(isWhole && isReachable)) status.SetCode(kStatusFailure);
    return status.IsSuccess();
}

void FbxSectionWriter::AppendTrailer(std::int64_t begin) {
    constexpr std::int64_t kAlignment = 16;
    constexpr std::size_t kReserved = 120;
    bytes.resize(bytes.size() + static_cast<std::size_t>(kAlignment - GetEnd() % kAlignment));
    Append(static_cast<std::uint32_t>(begin == 0 ? 0 : GetEnd() - begin));
    Append(static_cast<std::uint32_t>(layout.version));
    bytes.resize(bytes.size() + kReserved);
    AppendId(kFbxFooterId);
}

}  // namespace fbxkit
