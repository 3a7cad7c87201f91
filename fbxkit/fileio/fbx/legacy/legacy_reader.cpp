#include "fbxkit/fileio/fbx/legacy/legacy_reader.h"

#include <algorithm>

#include "fbxkit/documents/document_info.h"
#include "fbxkit/documents/thumbnail.h"
#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/file_facts.h"
#include "fbxkit/fileio/fbx/scene_info.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/manager/io_settings.h"

namespace fbxkit {
namespace {

#define FBX_OPTION(name) "Import|AdvOptGrp|FileFormat|Fbx|" name

struct SummaryField {
    const char* name;
    const char* option;
};
constexpr SummaryField kSwitches[] = {{"Template", FBX_OPTION("Template")},
                                      {"PasswordProtection", FBX_OPTION("Password_Enable")}};
constexpr SummaryField kCounts[] = {
    {"Model", FBX_OPTION("Model_Count")},           {"Device", FBX_OPTION("Device_Count")},
    {"Character", FBX_OPTION("Character_Count")},   {"Actor", FBX_OPTION("Actor_Count")},
    {"Constraint", FBX_OPTION("Constraint_Count")}, {"Media", FBX_OPTION("Media_Count")},
};
constexpr const char* kCurrentTake = FBX_OPTION("Current_Take_Name");

#undef FBX_OPTION

/// From this version on a summary also describes the document.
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

void WriteThumbnail(FbxFieldFile& file, const FbxThumbnail* thumbnail) {
    if (!thumbnail || !thumbnail->GetImageData()) return;
    file.WriteFieldBegin("Thumbnail");
    file.WriteBlockBegin();
    file.WriteIntField("Version", 100);
    file.WriteIntField("Format", thumbnail->GetDataFormat());
    file.WriteIntField("Size", thumbnail->GetSize());
    file.WriteIntField("ImageEncoding", 0);
    file.WriteFieldBegin("ImageData");
    const std::uint8_t* const pixels = thumbnail->GetImageData();
    std::for_each(pixels, pixels + thumbnail->GetSizeInBytes(),
                  [&](std::uint8_t pixel) { file.WriteIntValue(pixel); });
    file.WriteFieldEnd();
    file.WriteBlockEnd();
    file.WriteFieldEnd();
}

}  // namespace

bool FbxLegacyFormatReader::PrepareReadOptions() {
    if (ReadSummary()) return true;
    if (!SelectSection()) return false;
    PrepareReadOptionsFromFile(*fieldFile);
    fieldFile->CloseSection();
    WriteSummary();
    return true;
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

/// Applications that changed a file left a new summary behind the old one. Leaves no section selected.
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
    FbxFieldFile& file = *fieldFile;
    if (!file.BeginWriteSection()) return;
    file.WriteFieldBegin("Summary");
    file.WriteBlockBegin();
    file.WriteIntField("Version", kVersionWithInfo);
    for (const auto& [name, option] : kSwitches)
        file.WriteBoolField(name, GetSettings().ReadBool(option, false));
    file.WriteFieldBegin("ContentCount");
    file.WriteBlockBegin();
    file.WriteStringField("Version", "100");
    for (const auto& [name, option] : kCounts) file.WriteIntField(name, GetSettings().ReadInt(option, 0));
    file.WriteBlockEnd();
    file.WriteFieldEnd();
    if (facts.documentInfo) WriteDocumentInfo();
    WriteTakes();
    file.WriteBlockEnd();
    file.WriteFieldEnd();
    file.CloseSection();
}

void FbxLegacyFormatReader::WriteDocumentInfo() {
    FbxFieldFile& file = *fieldFile;
    const FbxDocumentInfo& info = *facts.documentInfo;
    file.WriteFieldBegin("SceneInfo");
    file.WriteStringValue("SceneInfo::GlobalInfo");
    file.WriteBlockBegin();
    file.WriteStringField("Type", "UserData");
    file.WriteIntField("Version", 100);
    WriteThumbnail(file, info.GetThumbnail());
    file.WriteFieldBegin("MetaData");
    file.WriteBlockBegin();
    file.WriteIntField("Version", 100);
    for (const FbxInfoText& entry : kInfoTexts) file.WriteStringField(entry.field, info.*entry.text);
    file.WriteBlockEnd();
    file.WriteFieldEnd();
    file.WriteBlockEnd();
    file.WriteFieldEnd();
}

void FbxLegacyFormatReader::WriteTakes() {
    FbxFieldFile& file = *fieldFile;
    file.WriteFieldBegin("Takes");
    file.WriteBlockBegin();
    file.WriteIntField("Version", 101);
    file.WriteStringField("Current", GetSettings().ReadString(kCurrentTake, ""));
    for (const FbxTakeRecord& take : facts.takeRecords) {
        file.WriteFieldBegin("Take");
        file.WriteStringValue(take.name);
        file.WriteBlockBegin();
        if (!take.comments.IsEmpty()) file.WriteStringField("Comments", take.comments);
        file.WriteTimeRangeField("LocalTime", take.localTimeSpan);
        file.WriteTimeRangeField("ReferenceTime", take.referenceTimeSpan);
        if (facts.documentInfo) WriteThumbnail(file, facts.documentInfo->GetThumbnail());
        file.WriteBlockEnd();
        file.WriteFieldEnd();
    }
    file.WriteBlockEnd();
    file.WriteFieldEnd();
}

}  // namespace fbxkit
