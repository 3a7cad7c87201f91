#include "fbxkit/fileio/fbx/legacy/finish_geometry.h"

#include "fbxkit/conversion/legacy_scene.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/objects/legacy_shapes.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/sub_div.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/material_converter.h"

namespace fbxkit {
namespace {

/// Connects a subdivision surface with its coarsest and finest mesh, which follow it among the attributes of
/// its node.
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
