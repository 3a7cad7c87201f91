#include "fbxkit/fileio/fbx/version7/engine.h"

#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

FbxObject* FbxV7ReadEngine::FindObjectOfAnyClass(std::int64_t id) const {
    if (id == 0 && scene) return scene->GetRootNode();
    const auto found = objectsById.find(id);
    return found == objectsById.end() ? nullptr : found->second;
}

void FbxV7ReadEngine::AddObject(const FbxV7ObjectEntry& entry, FbxObject& object) {
    RegisterObject(entry.id, object);
    entry.document->ConnectSrcObject(&object);
}

}  // namespace fbxkit
