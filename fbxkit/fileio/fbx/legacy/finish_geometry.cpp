#include "fbxkit/conversion/legacy_scene.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/object_readers.h"
#include "fbxkit/fileio/fbx/objects/legacy_shapes.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/sub_div.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/material_converter.h"

namespace fbxkit {
namespace {

/// Version 5 leaves the type of the name out.
FbxNode* FindModel(const FbxLegacyReadEngine& engine, const FbxUtf8String& name) {
    if (name.IsEmpty()) return nullptr;
    auto* const node = engine.FindObject<FbxNode>(name);
    return node ? node : engine.FindObject<FbxNode>("Model::" + name);
}

/// The levels follow the subdivision surface among the attributes of its node.
void FindLevels(FbxSubDiv& subDiv) {
    const FbxNode* const node = subDiv.GetNode();
    if (!node) return;
    const auto findMesh = [&](int index) {
        FbxNodeAttribute* const attribute = node->GetNodeAttributeAt(index);
        return attribute ? attribute->As<FbxMesh>() : nullptr;
    };
    subDiv.SetBaseMesh(findMesh(1));
    const int count = node->GetNodeAttributeCount();
    if (count > 2) subDiv.SetFinestMesh(findMesh(count - 1));
}

}  // namespace

void ConnectJoints(FbxLegacyReadEngine& engine) {
    for (FbxCluster* cluster : engine.document.GetSrcObjects<FbxCluster>()) {
        if (cluster->GetLinkNode()) continue;
        if (FbxNode* const joint = FindModel(engine, cluster->GetLinkName())) cluster->ConnectLinkNode(joint);
        FbxNode* const model = FindModel(engine, cluster->GetAssociateModelName());
        if (model) cluster->ConnectAssociateModel(model);
    }
}

void FinishGeometry(FbxLegacyReadEngine& engine) {
    FbxScene& scene = *engine.scene;
    if (!engine.isBefore58) FbxConvertTextureElements(scene);
    for (FbxTrimNurbsSurface* surface : scene.GetSrcObjects<FbxTrimNurbsSurface>()) {
        surface->RebuildTrimRegions();
    }
    for (FbxSubDiv* subDiv : scene.GetSrcObjects<FbxSubDiv>()) FindLevels(*subDiv);
    if (engine.options.shapes) ConvertLegacyShapes(engine);
    FbxMaterialConverter().ConnectTexturesToMaterials(scene);
}

}  // namespace fbxkit
