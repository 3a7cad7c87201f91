#include "fbxkit/conversion/legacy_scene.h"
#include "fbxkit/fileio/clash_codes.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/object_readers.h"
#include "fbxkit/fileio/fbx/post_read.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// Names had to differ within the file. What was added to them is taken away again.
void RestoreNames(const FbxScene& scene) {
    for (FbxObject* object : scene.GetSrcObjects()) {
        const FbxUtf8String& name = object->GetNameAsString();
        if (FbxHasClashCodes(name)) object->SetName(FbxStripClashCodes(name));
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
