#include "fbxkit/fileio/fbx/legacy/reader.h"

#include <algorithm>

#include "fbxkit/documents/document_info.h"
#include "fbxkit/documents/thumbnail.h"
#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/fields/section_writer.h"
#include "fbxkit/fileio/fbx/file_facts.h"
#include "fbxkit/fileio/fbx/options.h"
#include "fbxkit/fileio/fbx/scene_info.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/manager/io_settings.h"

namespace fbxkit {
namespace {

struct SummaryField {
    const char* name;
    std::string_view option;
};
constexpr SummaryField kSwitches[] = {{"Template", fbx_options::kTemplate},
                                      {"PasswordProtection", fbx_options::kPasswordEnable}};
constexpr SummaryField kCounts[] = {
    {"Model", fbx_options::kModelCount},           {"Device", fbx_options::kDeviceCount},
    {"Character", fbx_options::kCharacterCount},   {"Actor", fbx_options::kActorCount},
    {"Constraint", fbx_options::kConstraintCount}, {"Media", fbx_options::kMediaCount},
};

/// The first version of a summary that also describes the document.
constexpr int kVersionWithInfo = 101;

/// Whether the definitions count objects of this kind already.
bool IsCounted(const FbxNamedIndexList& counts, std::string_view name) {
    FbxUtf8String known;
    std::int32_t count = 0;
    for (int i = 0; counts.GetAt(i, known, count); ++i) {
        if (count > 0 && (known == name || (name == "Media" && known == "Video"))) return true;
    }
    return false;
}

void WriteThumbnail(FbxSectionWriter& writer, const FbxThumbnail* thumbnail) {
    if (!thumbnail || !thumbnail->GetImageData()) return;
    writer.WriteFieldBegin("Thumbnail");
    writer.WriteBlockBegin();
    writer.WriteIntField("Version", 100);
    writer.WriteIntField("Format", thumbnail->GetDataFormat());
    writer.WriteIntField("Size", thumbnail->GetSize());
    writer.WriteIntField("ImageEncoding", 0);
    writer.WriteFieldBegin("ImageData");
    const std::uint8_t* const pixels = thumbnail->GetImageData();
    std::for_each(pixels, pixels + thumbnail->GetSizeInBytes(),
                  [&](std::uint8_t pixel) { writer.WriteIntValue(pixel); });
    writer.WriteFieldEnd();
    writer.WriteBlockEnd();
    writer.WriteFieldEnd();
}

}  // namespace

void FbxLegacyFormatReader::PrepareReadOptions() {
    if (ReadSummary()) return;
    SelectSection();
    PrepareReadOptionsFromFile(*fieldFile);
    fieldFile->CloseSection();
    WriteSummary();
}

void FbxLegacyFormatReader::CountContent(FbxFieldFile& file) {
    FbxFieldFileReader::CountContent(file);
    if (!ReadSummary()) return;
    for (const auto& [name, option] : kCounts) {
        const std::int32_t count = GetSettings().ReadInt(option, 0);
        if (count > 0 && !IsCounted(facts.contentCounts, name)) facts.contentCounts.Add(name, count);
    }
}

// Reading

/// Reads the last summary: applications that changed a file left a new one behind the old one. False when
/// there is none. No section is selected afterwards.
bool FbxLegacyFormatReader::ReadSummary() {
    fieldFile->CloseSection();
    for (int section = fieldFile->ExtraSectionCount(); section >= 0; --section) {
        if (!fieldFile->SelectSection(section)) {
            status.Clear();  // another one may be whole
            continue;
        }
        bool isThere = false;
        if (const FbxFieldBlock summary(*fieldFile, "Summary"); summary) {
            isThere = true;
            ReadSummaryFields();
        }
        fieldFile->CloseSection();
        if (isThere) return true;
    }
    return false;
}

void FbxLegacyFormatReader::ReadSummaryFields() {
    FbxFieldFile& file = *fieldFile;
    const int version = file.ReadIntField("Version", 100);
    for (const auto& [name, option] : kSwitches) GetSettings().WriteBool(option, file.ReadBoolField(name));
    if (const FbxFieldBlock counts(file, "ContentCount"); counts) {
        for (const auto& [name, option] : kCounts) GetSettings().WriteInt(option, file.ReadIntField(name));
    }
    if (version >= kVersionWithInfo) SetFileDocumentInfo(ReadSceneInfo(file, manager, status));
    ReadTakeRecords(file, GetSettings(), facts);
}

// Writing

void FbxLegacyFormatReader::WriteSummary() {
    // Nobody would find it in a file that only is in memory.
    const FbxFile* const fileObject = importer.GetFileObject();
    if (!fileObject || fileObject->GetPath().IsEmpty()) return;
    FbxSectionWriter* const section = fieldFile->BeginWriteSection();
    if (!section) return;
    FbxSectionWriter& writer = *section;
    writer.WriteFieldBegin("Summary");
    writer.WriteBlockBegin();
    writer.WriteIntField("Version", kVersionWithInfo);
    for (const auto& [name, option] : kSwitches)
        writer.WriteBoolField(name, GetSettings().ReadBool(option, false));
    writer.WriteFieldBegin("ContentCount");
    writer.WriteBlockBegin();
    writer.WriteStringField("Version", "100");
    for (const auto& [name, option] : kCounts) writer.WriteIntField(name, GetSettings().ReadInt(option, 0));
    writer.WriteBlockEnd();
    writer.WriteFieldEnd();
    if (facts.documentInfo) WriteDocumentInfo(writer);
    WriteTakes(writer);
    writer.WriteBlockEnd();
    writer.WriteFieldEnd();
    fieldFile->CloseSection();
}

void FbxLegacyFormatReader::WriteDocumentInfo(FbxSectionWriter& writer) const {
    const FbxDocumentInfo& info = *facts.documentInfo;
    writer.WriteFieldBegin("SceneInfo");
    writer.WriteStringValue("SceneInfo::GlobalInfo");
    writer.WriteBlockBegin();
    writer.WriteStringField("Type", "UserData");
    writer.WriteIntField("Version", 100);
    WriteThumbnail(writer, info.GetThumbnail());
    writer.WriteFieldBegin("MetaData");
    writer.WriteBlockBegin();
    writer.WriteIntField("Version", 100);
    for (const FbxInfoText& entry : kInfoTexts) writer.WriteStringField(entry.field, info.*entry.text);
    writer.WriteBlockEnd();
    writer.WriteFieldEnd();
    writer.WriteBlockEnd();
    writer.WriteFieldEnd();
}

void FbxLegacyFormatReader::WriteTakes(FbxSectionWriter& writer) {
    writer.WriteFieldBegin("Takes");
    writer.WriteBlockBegin();
    writer.WriteIntField("Version", 101);
    writer.WriteStringField("Current", GetSettings().ReadString(fbx_options::kCurrentTakeName, ""));
    for (const FbxTakeRecord& take : facts.takeRecords) {
        writer.WriteFieldBegin("Take");
        writer.WriteStringValue(take.name);
        writer.WriteBlockBegin();
        if (!take.comments.IsEmpty()) writer.WriteStringField("Comments", take.comments);
        writer.WriteTimeRangeField("LocalTime", take.localTimeSpan);
        writer.WriteTimeRangeField("ReferenceTime", take.referenceTimeSpan);
        if (facts.documentInfo) WriteThumbnail(writer, facts.documentInfo->GetThumbnail());
        writer.WriteBlockEnd();
        writer.WriteFieldEnd();
    }
    writer.WriteBlockEnd();
    writer.WriteFieldEnd();
}

}  // namespace fbxkit
