#include "fbxkit/fileio/fbx/legacy/engine.h"

#include "fbxkit/conversion/legacy_scene.h"
#include "fbxkit/deformation/deformer.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/sub_deformer.h"
#include "fbxkit/fileio/clash_codes.h"
#include "fbxkit/fileio/fbx/legacy/connections.h"
#include "fbxkit/fileio/fbx/legacy/dispatcher.h"
#include "fbxkit/fileio/fbx/legacy/finish_geometry.h"
#include "fbxkit/fileio/fbx/legacy/scene_settings.h"
#include "fbxkit/fileio/fbx/legacy/takes.h"
#include "fbxkit/fileio/fbx/legacy/texture_files.h"
#include "fbxkit/fileio/fbx/post_read.h"
#include "fbxkit/fileio/format_reader.h"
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

/// Gives objects back the names that they had before the file was written. Names had to differ within the
/// file, so writers added codes to all but those of takes.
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

FbxObject* FbxLegacyReadEngine::FindObjectOfAnyClass(std::string_view fullName) const {
    const auto found = objectsByName.find(fullName);
    return found == objectsByName.end() ? nullptr : found->second;
}

void FbxLegacyReadEngine::RegisterObject(std::string_view fullName, FbxObject& object) {
    objectsByName.emplace(fullName, &object);
}

void FbxLegacyReadEngine::AddObject(const FbxLegacyObjectEntry& entry, FbxObject& object) {
    RegisterObject(entry.fullName, object);
    document.ConnectSrcObject(&object);
}

FbxObject* FbxLegacyReadEngine::FindReference(std::string_view referenceName) const {
    const FbxReaderNameRecord* record = references.Find(referenceName);
    if (!record) return nullptr;
    return record->isExternal ? record->resolvedObject : FindObjectOfAnyClass(record->objectName);
}

bool FbxLegacyReadEngine::ReadSections(const FbxFileFacts& facts) {
    if (scene) RegisterObject("Model::Scene", *scene->GetRootNode());
    document.SetInitialName("");
    file.ForEachBlock("Document", [&] { document.SetInitialName(file.ReadStringField("Name")); });
    references = ReadReferences(*this);
    if (!ReadObjects(*this, ReadDefinitions(*this))) return false;
    if (options.textures) ResolveTextureFileNames(*this);
    if (scene && options.globalSettings) file.ForEachBlock("Version5", [&] { ReadSceneSettings(*this); });
    ReadConnections(*this);
    ConnectJoints(*this);
    return ReadTakes(*this, facts.takeRecords);
}

void FbxLegacyReadEngine::FinishScene() {
    TakeOverViewers(*this);
    FbxFixSkeletonInheritTypes(*scene);
    RenumberSwitchedCameras(*scene);
    FinishGeometry(*this);
    MoveTextureAlphas(*scene);
    RestoreNames(*scene);
    for (FbxCharacter* character : scene->GetSrcObjects<FbxCharacter>()) {
        character->SetVersion(0);
        character->UpgradeVersion();
    }
    FbxTurnConstraintLinks(*scene);
}

}  // namespace fbxkit
