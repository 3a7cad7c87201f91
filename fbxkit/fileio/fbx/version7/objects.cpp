#include <algorithm>

#include "fbxkit/documents/document.h"
#include "fbxkit/fileio/fbx/version7/dispatcher.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/fileio/fbx/version7/sections.h"
#include "fbxkit/fileio/importer.h"

namespace fbxkit {
namespace {

// Readers of these types find what they refer to, or are themselves found by others.
constexpr std::string_view kFirstTypes[] = {"NodeAttribute",     "Model",   "Material",
                                            "ProceduralTexture", "Texture", "Video"};
constexpr std::string_view kLastTypes[] = {"Constraint", "TimelineX", "TimelineXTrack", "Clip", "Folder"};

/// A type in neither list comes between them.
int RankOf(std::string_view type) {
    const auto first = std::ranges::find(kFirstTypes, type);
    if (first != std::end(kFirstTypes)) return static_cast<int>(first - std::end(kFirstTypes));
    const auto last = std::ranges::find(kLastTypes, type);
    return last == std::end(kLastTypes) ? 0 : static_cast<int>(last - std::begin(kLastTypes)) + 1;
}

FbxObject* FindReference(const FbxV7ReadEngine& engine, const FbxReaderNameRecordList& references,
                         std::string_view name) {
    const FbxReaderNameRecord* record = references.Find(name);
    if (!record) return nullptr;
    return record->isExternal ? record->resolvedObject : engine.FindObject(record->objectId);
}

/// False for a damaged entry.
bool ReadEntry(FbxV7ReadEngine& engine, std::string_view typeName,
               const FbxReaderNameRecordList& references) {
    FbxFieldFile& file = engine.file;
    FbxV7ObjectEntry entry;
    entry.typeName = typeName;
    entry.document = &engine.document;
    entry.id = file.NextInt64();
    entry.name = FbxObject::StripTypePrefix(file.NextString());
    entry.subType = file.NextString();
    std::string_view keyword = file.NextString();
    if (keyword == "ReferenceTo") entry.reference = FindReference(engine, references, file.NextString());
    if (!keyword.empty() && keyword != "Doc") keyword = file.NextString();
    if (keyword == "Doc") {
        if (auto* document = engine.FindObject<FbxDocument>(file.NextInt64())) entry.document = document;
    }
    if (const FbxFieldBlock block(file); block) ReadObject(engine, entry);
    engine.importer.GetProgress().Advance(1, entry.name);
    if (engine.status.GetCode() != kStatusInvalidFile) return true;
    engine.status.SetCodeFormatted(kStatusInvalidFile, "File is corrupted %s", file.FileName());
    return false;
}

}  // namespace

bool ReadObjects(FbxV7ReadEngine& engine, Vector<FbxUtf8String> types,
                 const FbxReaderNameRecordList& references) {
    const FbxFieldBlock section(engine.file, "Objects");
    if (!section) return true;
    AddTypesOfObjects(engine.file, types);
    std::ranges::stable_sort(types, {}, [](const FbxUtf8String& type) { return RankOf(type); });
    const FbxProgressTracker& progress = engine.importer.GetProgress();
    return std::ranges::all_of(types, [&](const FbxUtf8String& type) {
        return engine.file.ForEachField(
            type, [&] { return ReadEntry(engine, type, references) && !progress.IsCancelled(); });
    });
}

}  // namespace fbxkit
