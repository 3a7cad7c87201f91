#include "fbxkit/conversion/legacy_scene.h"
#include "fbxkit/deformation/deformer.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/sub_deformer.h"
#include "fbxkit/fileio/clash_codes.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/object_readers.h"
#include "fbxkit/fileio/fbx/post_read.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/surface_material.h"
#include "fbxkit/shading/texture.h"
#include "fbxkit/shading/video.h"

namespace fbxkit {
namespace {

template <class... Classes>
bool IsAnyOf(const FbxObject& object) {
    return (object.Is<Classes>() || ...);
}

/// Names had to differ within the file. What was added to them is taken away again. Takes were never changed.
void RestoreNames(const FbxScene& scene) {
    for (FbxObject* object : scene.GetSrcObjects()) {
        const FbxUtf8String& name = object->GetNameAsString();
        if (FbxHasClashCodes(name) &&
            IsAnyOf<FbxNode, FbxNodeAttribute, FbxPose, FbxSurfaceMaterial, FbxTexture, FbxVideo, FbxDeformer,
                    FbxSubDeformer, FbxConstraint>(*object)) {
            object->SetName(FbxStripClashCodes(name));
        }
    }
}

}  // namespace

void FbxLegacyReadEngine::FinishScene() {
    TakeOverViewers(*this);
    FbxFixSkeletonInheritTypes(*scene);
    RenumberSwitchedCameras(*scene);
    FinishGeometry(*this);
    MoveTextureAlphas(*scene);
    RestoreNames(*scene);
    RenameLightAngles(*scene, true);
    for (FbxCharacter* character : scene->GetSrcObjects<FbxCharacter>()) {
        character->SetVersion(0);
        character->UpgradeVersion();
    }
    FbxTurnConstraintLinks(*scene);
}

}  // namespace fbxkit
