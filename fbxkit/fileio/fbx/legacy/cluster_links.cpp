#include "fbxkit/deformation/cluster.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/object_readers.h"
#include "fbxkit/scene/document.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

/// Version 5 leaves the type of the name out.
FbxNode* FindModel(const FbxLegacyReadEngine& engine, const FbxUtf8String& name) {
    if (name.IsEmpty()) return nullptr;
    auto* const node = engine.FindObject<FbxNode>(name);
    return node ? node : engine.FindObject<FbxNode>("Model::" + name);
}

}  // namespace

void ConnectClusterLinks(FbxLegacyReadEngine& engine) {
    for (FbxCluster* cluster : engine.document.GetSrcObjects<FbxCluster>()) {
        if (cluster->GetLinkNode()) continue;
        if (FbxNode* const joint = FindModel(engine, cluster->GetLinkName())) cluster->ConnectLinkNode(joint);
        FbxNode* const model = FindModel(engine, cluster->GetAssociateModelName());
        if (model) cluster->ConnectAssociateModel(model);
    }
}

}  // namespace fbxkit
