#include "fbxkit/fileio/fbx/version7/documents.h"

#include "fbxkit/fileio/fbx/scene_info.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

constexpr std::int64_t kNoId = -1;

/// Makes a document within the one that is read. Null when the type name belongs to a class that is no
/// document.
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

}  // namespace fbxkit
