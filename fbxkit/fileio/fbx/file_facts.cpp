#include "fbxkit/fileio/fbx/file_facts.h"

#include <algorithm>
#include <utility>

#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/options.h"
#include "fbxkit/fileio/fbx/property_block.h"
#include "fbxkit/fileio/fbx/take_file.h"
#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/global_settings.h"

namespace fbxkit {
namespace {

void ReadGlobalSettings(FbxFieldFile& file, FbxPropertyBlockReader& properties, FbxGlobalSettings& settings) {
    if (const FbxFieldBlock block(file, "GlobalSettings"); block) properties.Read(settings);
}

void ReadTakeTimes(FbxFieldFile& file, FbxTakeRecord& take) {
    take.comments = file.ReadStringField("Comments");
    take.localTimeSpan = file.ReadTimeRangeField("LocalTime");
    take.referenceTimeSpan = file.ReadTimeRangeField("ReferenceTime");
}

FbxTakeRecord ReadTake(FbxFieldFile& file, FbxLoadBudget& budget) {
    FbxTakeRecord take;
    take.name = take.importName = file.NextString();
    if (const FbxFieldBlock block(file); block) {
        FbxResultStatus status;
        FbxFieldFile takeFile(status);
        const bool hasOwnFile = OpenTakeFile(file, file.ReadStringField("FileName"), budget, takeFile);
        ReadTakeTimes(hasOwnFile ? takeFile : file, take);
    }
    return take;
}

/// Repeats what the host chose when the takes were read before: each import reads them anew.
void KeepChoices(std::span<const FbxTakeRecord> former, std::span<FbxTakeRecord> takes) {
    for (std::size_t i = 0; i < std::min(former.size(), takes.size()); ++i) {
        if (takes[i].name != former[i].name) continue;
        takes[i].isSelected = former[i].isSelected;
        takes[i].importOffset = former[i].importOffset;
        takes[i].importOffsetMode = former[i].importOffsetMode;
    }
}

bool IsExportTemplate(std::string_view modelName) {
    return modelName.substr(modelName.rfind(':') + 1) == "~fbxexport~";
}

}  // namespace

void ReadAxesAndUnit(FbxFieldFile& file, FbxKitManager& manager, FbxResultStatus& status,
                     FbxFileFacts& facts) {
    if (!file.SelectFirstSection()) return;
    FbxPropertyBlockReader properties(file, status);
    FbxGlobalSettings* settings = FbxGlobalSettings::Create(&manager, "TempGlobalSettings");
    // Before version 7.1 they are one of the objects.
    if (file.SectionVersionAt(0) < 7100) {
        if (const FbxFieldBlock objects(file, "Objects"); objects) {
            ReadGlobalSettings(file, properties, *settings);
        }
    } else {
        ReadGlobalSettings(file, properties, *settings);
    }
    facts.axis = settings->GetAxisConvention();
    facts.unit = settings->GetUnitScale();
    facts.timeMode = static_cast<std::int32_t>(settings->GetTimeMode());
    settings->Destroy();
    file.CloseSection();
}

void ReadContentCounts(FbxFieldFile& file, FbxFileFacts& facts) {
    if (!file.SelectFirstSection()) return;
    file.ForEachBlock("Definitions", [&] {
        file.ForEachField("ObjectType", [&] {
            const std::string_view type = file.NextString();
            if (const FbxFieldBlock block(file); block) {
                facts.contentCounts.Add(type, file.ReadIntField("Count"));
            }
        });
    });
    file.CloseSection();
}

void ReadTakeRecords(FbxFieldFile& file, FbxIOSettings& settings, FbxFileFacts& facts) {
    Vector<FbxTakeRecord>& takes = facts.takeRecords;
    const Vector<FbxTakeRecord> former = std::exchange(takes, {});
    FbxUtf8String current;
    if (const FbxFieldBlock section(file, "Takes"); section) {
        current = file.ReadStringField("Current");
        auto& budget = settings.GetManager()->GetService<FbxLoadBudget>();
        file.ForEachField("Take", [&] { takes.push_back(ReadTake(file, budget)); });
    }
    KeepChoices(former, takes);
    const bool isThere =
        std::ranges::any_of(takes, [&](const FbxTakeRecord& take) { return take.name == current; });
    if (!isThere) current = takes.empty() ? FbxUtf8String() : takes.front().name;
    settings.WriteString(fbx_options::kCurrentTakeName, current);
    facts.currentTakeName = current;
}

void ReadOptionsOfFile(FbxFieldFile& file, FbxIOSettings& settings, FbxFileFacts& facts) {
    file.RewindScope();
    settings.WriteBool(fbx_options::kPasswordEnable, file.IsEncrypted());
    settings.WriteInt(fbx_options::kModelCount, file.FieldCount("Model"));
    file.ForEachField("Model", [&] {
        if (!IsExportTemplate(file.NextString())) return true;
        settings.WriteBool(fbx_options::kTemplate, true);
        return false;
    });
    settings.WriteInt(fbx_options::kDeviceCount, file.FieldCount("Device"));
    ReadTakeRecords(file, settings, facts);
    file.RewindScope();
}

}  // namespace fbxkit
