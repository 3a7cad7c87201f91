#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/conversion/legacy_scene.h"
#include "fbxkit/fileio/fbx/fbx7_engine.h"
#include "fbxkit/fileio/fbx/legacy_shapes.h"
#include "fbxkit/fileio/fbx/post_read.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

void ResolveAnimatedTransforms(FbxScene& scene) {
    for (FbxAnimCurveNode* curveNode : scene.GetSrcObjects<FbxAnimCurveNode>()) {
        if (curveNode->RootProperty().GetDstPropertyCount() != 1) continue;
        curveNode->SetTransformKindFromProperty(curveNode->RootProperty().GetDstProperty());
    }
}

void AddMissingLayers(FbxScene& scene) {
    for (FbxAnimStack* stack : scene.GetSrcObjects<FbxAnimStack>()) {
        if (stack->GetSrcObjectCount<FbxAnimLayer>() != 0) continue;
        stack->ConnectSrcObject(FbxAnimLayer::CreateInContainer(&scene, "Base Layer"));
    }
}

}  // namespace

void FbxV7ReadEngine::FinishScene() {
    ResolveAnimatedTransforms(*scene);
    AddMissingLayers(*scene);
    TakeOverViewers(*this);
    RenumberSwitchedCameras(*scene);
    FbxFixSkeletonInheritTypes(*scene);
    for (FbxTrimNurbsSurface* surface : scene->GetSrcObjects<FbxTrimNurbsSurface>()) {
        surface->RebuildTrimRegions();
    }
    if (options.shapes) ConvertLegacyShapes(*this);
    const int version = file.GetVersionNumber();
    if (version < 7200) MoveTextureAlphas(*scene);
    if (version <= 7200) {
        RenameLightAngles(*scene, false);
        for (FbxCharacter* character : scene->GetSrcObjects<FbxCharacter>()) character->UpgradeVersion();
    }
    if (version <= 7400) FbxTurnConstraintLinks(*scene);
}

}  // namespace fbxkit
