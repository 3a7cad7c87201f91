#include "fbxkit/conversion/scene_axis_conversion.h"

#include "fbxkit/attributes/camera.h"
#include "fbxkit/conversion/conversion_nodes.h"
#include "fbxkit/conversion/scene_objects.h"
#include "fbxkit/conversion/scene_remapping.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/mathematics/axis_convention.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

void ConvertCamera(const FbxCamera& camera, const FbxVectorMap& map) {
    for (FbxPropertyT<FbxVec3> place : {camera.Position(), camera.UpVector(), camera.InterestPosition()}) {
        place.Set(map.Apply(place.Get()));
    }
}

void ConvertAttributes(const FbxNode& root, FbxSceneRemapper& remapper) {
    if (!FbxHasObjectsOf<FbxCamera, FbxSkin>(root)) return;
    for (const FbxNodeAttribute* attribute : FbxCollectAttributesBelow(root)) {
        if (attribute->GetAttributeType() == FbxNodeAttributeType::kCamera) {
            ConvertCamera(static_cast<const FbxCamera&>(*attribute), remapper.GetMap());
        }
        remapper.RemapSkins(*attribute);
    }
}

void ConvertScene(FbxScene& scene, const FbxAxisConvention& wanted, FbxNode* carrier) {
    FbxGlobalSettings& settings = *scene.GetGlobalSettings();
    const FbxAxisConvention stated = settings.GetAxisConvention(), target = wanted.GetUsable();
    if (stated == target) return;
    settings.SetAxisConvention(target);
    const FbxAxisConvention source = stated.GetUsable();
    if (source == target) return;
    FbxSceneRemapper remapper(FbxVectorMap::BetweenAxes(source, target));
    remapper.RemapScene(scene, carrier);
    ConvertAttributes(carrier ? *carrier : *scene.GetRootNode(), remapper);
}

}  // namespace

void FbxConvertSceneAxis(FbxScene* scene, const FbxAxisConvention& target) {
    if (scene && scene->GetRootNode()) ConvertScene(*scene, target, nullptr);
}

void FbxConvertSceneAxisUnderRoot(FbxScene* scene, FbxNode* fbxRoot, const FbxAxisConvention& target) {
    if (scene && FbxIsFbxRootNode(fbxRoot)) ConvertScene(*scene, target, fbxRoot);
}

void FbxConvertChildrenAxis(FbxNode& root, const FbxAxisConvention& source, const FbxAxisConvention& target) {
    if (source == target) return;
    FbxSceneRemapper remapper(FbxVectorMap::BetweenAxes(source, target));
    remapper.RemapChildren(root);
    ConvertAttributes(root, remapper);
}

}  // namespace fbxkit
