// The sections that come before the objects.

#include "fbxkit/fileio/fbx/sections.h"

#include <algorithm>

#include "fbxkit/documents/document.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/fileio/import_events.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/manager/manager.h"

namespace fbxkit {
namespace {

// References

struct DocumentPath {
    FbxUtf8String path;  // the names joined with "::"
    FbxUtf8String name;  // the last of them

    void Add(std::string_view next) {
        if (!path.IsEmpty()) path += "::";
        path += next;
        name = next;
    }
};

/// Reads the path of the document that an entry refers to. Files before version 7 nest a field for each
/// document. The result stays as it is for an entry without a path: from version 7 on it has the path of the
/// entry before.
void ReadDocumentPath(FbxFieldFile& file, DocumentPath& result) {
    DocumentPath found;
    if (file.OpenField("DocumentPath")) {
        while (file.RemainingValueCount() > 0) found.Add(file.NextString());
        file.CloseField();
    } else {
        int depth = 0;
        while (file.OpenField("Document")) {
            const std::string_view name = file.NextString();
            if (!file.EnterBlock()) {
                file.CloseField();
                continue;
            }
            found.Add(name);
            ++depth;
        }
        for (; depth > 0; --depth) {
            file.LeaveBlock();
            file.CloseField();
        }
    }
    if (!found.path.IsEmpty()) result = std::move(found);
}

void ReadReference(FbxFieldFile& file, DocumentPath& path, FbxReaderNameRecordList& references) {
    FbxReaderNameRecord record;
    record.referenceName = file.NextString();
    record.isExternal = file.NextString() == "External";
    const FbxFieldBlock block(file);
    if (!block) return;
    const bool isLegacy = file.GetVersionNumber() < 7000;
    if (file.OpenField("Object")) {
        if (!record.isExternal && !isLegacy) record.objectId = file.NextInt64();
        record.objectName = file.NextString();
        file.CloseField();
    }
    if (isLegacy) path = {};
    ReadDocumentPath(file, path);
    record.documentPath = path.path;
    references.Add(std::move(record));
}

void ReadFilePath(FbxReadEngine& engine, DocumentPath& path, const FbxReaderNameRecordList& references) {
    FbxFieldFile& file = engine.file;
    FbxEventReferencedDocument event;
    event.filePath = file.NextString();
    const bool isLegacy = file.GetVersionNumber() < 7000;
    if (isLegacy) path = {};
    if (const FbxFieldBlock block(file); block) {
        event.objectType = file.ReadStringField("ObjectType");
        ReadDocumentPath(file, path);
        event.documentName = path.name;
        const std::size_t outerLength = path.path.GetLength() - path.name.GetLength();
        event.parentPath = path.path.Head(outerLength - std::min<std::size_t>(outerLength, 2));
    }
    if (isLegacy || references.HasExternalIn(path.path)) engine.document.GetEventHandlers().Send(event);
}

// Definitions

void ReadTemplate(FbxReadEngine& engine) {
    const FbxClassHandle objectClass = engine.manager.FindClassByName(engine.file.NextString());
    const FbxFieldBlock block(engine.file);
    if (!block || !objectClass.IsValid()) return;
    FbxObject* fileTemplate = engine.manager.CreateObjectOfClass(
        objectClass, FbxUtf8StringConcat(objectClass.GetName(), "_TemplateObject"));
    if (!fileTemplate) return;
    if (engine.ReadObjectProperties(*fileTemplate)) {
        engine.AddTemplate(*fileTemplate);
    } else {
        fileTemplate->Destroy();
    }
}

}  // namespace

FbxReaderNameRecordList ReadReferences(FbxReadEngine& engine) {
    FbxFieldFile& file = engine.file;
    FbxReaderNameRecordList references;
    if (const FbxFieldBlock section(file, "References"); section) {
        DocumentPath path;
        file.ForEachField("Reference", [&] { ReadReference(file, path, references); });
        file.ForEachField("FilePathUrl", [&] { ReadFilePath(engine, path, references); });
    }
    if (!references.ResolveExternal(engine.document)) {
        engine.status.SetCodeFormatted(kStatusFailure, "Unresolved external references");
    }
    return references;
}

Vector<FbxUtf8String> ReadDefinitions(FbxReadEngine& engine) {
    FbxFieldFile& file = engine.file;
    Vector<FbxUtf8String> types;
    HashSet<FbxUtf8String> known;
    const FbxFieldBlock section(file, "Definitions");
    if (!section) return types;
    file.ForEachField("ObjectType", [&] {
        FbxUtf8String type = file.NextString();
        if (type == "Character") type = "Constraint";
        if (!known.insert(type).second) return;
        types.push_back(type);
        if (const FbxFieldBlock block(file); block) {
            file.ForEachField("PropertyTemplate", [&] { ReadTemplate(engine); });
        }
    });
    return types;
}

void AddTypesOfObjects(const FbxFieldFile& file, Vector<FbxUtf8String>& types) {
    for (const std::string_view name : file.GetFieldNames()) types.emplace_back(name);
}

bool ReadEntries(FbxReadEngine& engine, const Vector<FbxUtf8String>& types,
                 const std::function<std::string_view(std::string_view typeName)>& readEntry) {
    FbxProgressTracker& progress = engine.importer.GetProgress();
    return std::ranges::all_of(types, [&](const FbxUtf8String& type) {
        return engine.file.ForEachField(type, [&] {
            progress.Advance(1, readEntry(type));
            if (engine.status.GetCode() != kStatusInvalidFile) return !progress.IsCancelled();
            engine.status.SetCodeFormatted(kStatusInvalidFile, "File is corrupted %s",
                                           engine.file.FileName());
            return false;
        });
    });
}

}  // namespace fbxkit
