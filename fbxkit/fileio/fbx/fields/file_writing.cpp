// Adding a section to a binary file.
#include <chrono>
#include <cstdio>
#include <limits>

#include "fbxkit/fileio/fbx/fields/engine.h"
#include "fbxkit/platform/local_time.h"

namespace fbxkit {
namespace {

constexpr const char* kCreator = "FBX Kit/FBX Plugins version 2020.2 build=71821dbdf";

/// As "2024-05-17 08:30:00:250".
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

std::string_view AsText(const FbxFieldFileId& id) {
    return {reinterpret_cast<const char*>(id.data()), id.size()};
}

}  // namespace

// --- The section -----------------------------------------------------------------

bool FbxFieldEngine::BeginWriting() {
    if (section >= 0 || !source.isBinary || !stream.CanAppend() || !status.IsSuccess()) return false;
    writer = MakeOwned<FbxSectionWriter>(
        FbxSectionWriter::Layout{source.hasWideOffsets, source.isBigEndian, stream.GetSize()});
    // Sections are found by their trailers, from the last to the first.
    if (!ReadTrailer(stream.GetSize())) writer->AppendTrailer(0, version);
    section = static_cast<int>(sections.size());
    sections.push_back({writer->GetEnd(), version});

    const FbxUtf8String time = GetCreationTime();
    const FbxFieldFileId fileId = FbxMakeFileId(time.GetText());
    writtenCode = FbxMakeSectionCode(fileId, time.GetText());
    writer->BeginField("FileId");
    writer->AddBlob(AsText(fileId));
    writer->EndField();
    file.WriteStringField("CreationTime", time);
    file.WriteStringField("Creator", kCreator);
    return true;
}

void FbxFieldEngine::FinishWriting() {
    const Owned<FbxSectionWriter> written = std::move(writer);
    const bool isWhole = !written->HasOpenField() && !written->IsInBlock();
    written->AppendEndOfFields();
    written->AppendBytes(AsText(writtenCode));
    written->AppendTrailer(sections.back().begin, version);

    const bool isReachable =
        source.hasWideOffsets || written->GetEnd() <= std::numeric_limits<std::uint32_t>::max();
    if (status.IsSuccess() && isWhole && isReachable && stream.Append(written->GetBytes())) return;
    if (status.IsSuccess()) status.SetCode(kStatusFailure);
    sections.pop_back();
}

bool FbxFieldFile::BeginWriteSection() {
    return engine->BeginWriting();
}

// --- Fields and values -----------------------------------------------------------

FbxSectionWriter* FbxFieldFile::GetWriter() const {
    return engine->status.IsSuccess() ? engine->writer.get() : nullptr;
}

FbxSectionWriter* FbxFieldFile::GetWriterOfField() const {
    FbxSectionWriter* const writer = GetWriter();
    if (!writer || writer->HasOpenField()) return writer;
    engine->status.SetCodeFormatted(kStatusInvalidParameter, "Write field error : Field not opened");
    return nullptr;
}

void FbxFieldFile::WriteFieldBegin(std::string_view name) {
    FbxSectionWriter* const writer = GetWriter();
    if (!writer) return;
    if (writer->HasOpenField()) {
        engine->status.SetCodeFormatted(kStatusFailure, "Begin Field error: last field not closed");
        return;
    }
    writer->BeginField(name);
}

void FbxFieldFile::WriteFieldEnd() {
    if (FbxSectionWriter* const writer = GetWriterOfField()) writer->EndField();
}

void FbxFieldFile::WriteBlockBegin() {
    if (FbxSectionWriter* const writer = GetWriterOfField()) writer->BeginBlock();
}

void FbxFieldFile::WriteBlockEnd() {
    FbxSectionWriter* const writer = GetWriter();
    if (writer && writer->IsInBlock()) writer->EndBlock();
}

void FbxFieldFile::WriteStringValue(std::string_view text) {
    if (FbxSectionWriter* const writer = GetWriterOfField()) writer->AddString(text);
}

void FbxFieldFile::WriteIntValue(std::int32_t number) {
    if (FbxSectionWriter* const writer = GetWriterOfField()) writer->AddNumber('I', number);
}

void FbxFieldFile::WriteTimeValue(FbxTimeValue time) {
    FbxSectionWriter* const writer = GetWriterOfField();
    if (!writer) return;
    if (CurrentSectionVersion() <= 2000) {
        writer->AddNumber('D', time.GetSeconds());
    } else {
        const std::int64_t ticks = time.GetTicks();
        writer->AddNumber('L', NeedsLegacyTimeConversion() ? FbxTimeTicksToLegacy(ticks) : ticks);
    }
}

void FbxFieldFile::WriteStringField(std::string_view name, std::string_view text) {
    WriteFieldBegin(name);
    WriteStringValue(text);
    WriteFieldEnd();
}

void FbxFieldFile::WriteIntField(std::string_view name, std::int32_t number) {
    WriteFieldBegin(name);
    WriteIntValue(number);
    WriteFieldEnd();
}

void FbxFieldFile::WriteTimeRangeField(std::string_view name, const FbxTimeRange& range) {
    WriteFieldBegin(name);
    WriteTimeValue(range.start);
    WriteTimeValue(range.stop);
    WriteFieldEnd();
}

}  // namespace fbxkit
