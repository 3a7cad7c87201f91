// The sections that tell how the document and others belong together.

#include "fbxkit/fileio/fbx/fbx7_engine.h"
#include "fbxkit/fileio/fbx/fbx7_scene_info.h"
#include "fbxkit/fileio/fbx/fbx7_sections.h"
#include "fbxkit/fileio/import_events.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

constexpr std::int64_t kNoId = -1;

// Documents

/// Null when files call something else by the type name.
FbxDocument* CreateDocument(FbxV7ReadEngine& engine, std::string_view name, std::string_view typeName,
                            bool hasRootNode) {
    FbxClassHandle objectClass = engine.manager.FindClassByTypeName(typeName, "");
    if (!objectClass.IsValid()) objectClass = engine.manager.FindClassByName(typeName);
    if (!objectClass.IsValid()) objectClass = hasRootNode ? FbxScene::ClassId() : FbxDocument::ClassId();
    FbxObject* object = engine.manager.CreateObjectOfClass(objectClass, name);
    if (!object || object->Is<FbxDocument>()) return static_cast<FbxDocument*>(object);
    object->Destroy();
    return nullptr;
}

void RegisterRootNode(FbxV7ReadEngine& engine, FbxDocument& document, std::int64_t id) {
    const FbxScene* scene = document.As<FbxScene>();
    engine.RegisterObject(id,
                          scene ? *scene->GetRootNode() : *FbxNode::CreateInContainer(&document, "RootNode"));
}

bool ReadDocument(FbxV7ReadEngine& engine, bool isFirst) {
    FbxFieldFile& file = engine.file;
    const std::int64_t id = file.NextInt64();
    const std::string_view name = file.NextString();
    const std::string_view typeName = file.NextString();
    const FbxFieldBlock block(file);
    if (!block) return true;

    const std::int64_t rootNodeId = file.ReadInt64Field("RootNode", kNoId);
    FbxDocument* document =
        isFirst ? &engine.document : CreateDocument(engine, name, typeName, rootNodeId != kNoId);
    if (!document) return false;
    if (isFirst) document->SetInitialName(name);
    engine.RegisterObject(id, *document);
    if (rootNodeId != kNoId) RegisterRootNode(engine, *document, rootNodeId);
    engine.ReadObjectProperties(*document);
    if (FbxDocumentInfo* info = ReadSceneInfo(file, engine.manager, engine.status)) {
        document->SetDocumentInfo(info);
    }
    return true;
}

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

/// Older files nest a field for each document. An entry without a path has that of the entry before it.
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
    if (file.OpenField("Object")) {
        if (!record.isExternal) record.objectId = file.NextInt64();
        record.objectName = file.NextString();
        file.CloseField();
    }
    ReadDocumentPath(file, path);
    record.documentPath = path.path;
    references.Add(std::move(record));
}

void ReadFilePath(FbxV7ReadEngine& engine, DocumentPath& path, const FbxReaderNameRecordList& references) {
    FbxFieldFile& file = engine.file;
    FbxEventReferencedDocument event;
    event.filePath = file.NextString();
    if (const FbxFieldBlock block(file); block) {
        event.objectType = file.ReadStringField("ObjectType");
        ReadDocumentPath(file, path);
        event.documentName = path.name;
        const std::size_t outerLength = path.path.GetLength() - path.name.GetLength();
        event.parentPath = path.path.Head(outerLength - std::min<std::size_t>(outerLength, 2));
    }
    if (references.HasExternalIn(path.path)) engine.document.GetEventHandlers().Send(event);
}

}  // namespace

bool ReadDocuments(FbxV7ReadEngine& engine) {
    FbxFieldFile& file = engine.file;
    const FbxFieldBlock section(file, "Documents");
    if (!section) return true;
    if (file.ReadIntField("Count") < 1) {
        engine.status.SetCodeFormatted(kStatusInvalidFile, "File is corrupted %s", file.FileName());
        return false;
    }
    bool isFirst = true;
    return file.ForEachField("Document", [&] { return ReadDocument(engine, std::exchange(isFirst, false)); });
}

FbxReaderNameRecordList ReadReferences(FbxV7ReadEngine& engine) {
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

}  // namespace fbxkit
