#include "fbxkit/rigging/character_pose.h"

#include "fbxkit/object/clone_map.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// A link of the pose's character; null for an empty one.
const FbxCharacterLinkEntry* FindLink(const FbxCharacterPose& pose, int linkId) {
    const FbxCharacter* character = pose.GetCharacter();
    return character ? character->GetLink(linkId) : nullptr;
}

FbxNode* FindLinkNode(const FbxCharacterPose& pose, int linkId) {
    const FbxCharacterLinkEntry* link = FindLink(pose, linkId);
    return link ? link->node : nullptr;
}

}  // namespace

// Life

void FbxCharacterPose::Construct(FbxObject* prototype) {
    FbxObject::Construct(prototype);
    poseScene = FbxScene::Create(&GetContext(), {});
    ResetPoseScene();
}

/// Ends the pose's scene, except in wipe mode: then the manager ends all scenes itself.
void FbxCharacterPose::Destruct(bool recursive) {
    if (!GetContext().GetWipeMode()) DestroyPoseScene();
    FbxObject::Destruct(recursive);
}

void FbxCharacterPose::DestroyPoseScene() {
    if (poseScene) poseScene->Destroy();
    poseScene = nullptr;
}

// The scene

FbxCharacter* FbxCharacterPose::GetCharacter() const {
    return poseScene ? poseScene->GetCharacterAt(0) : nullptr;
}

FbxNode* FbxCharacterPose::GetRootNode() const {
    return poseScene ? poseScene->GetRootNode() : nullptr;
}

int FbxCharacterPose::ResetPoseScene() {
    if (!poseScene) return -1;
    poseScene->Clear();
    return poseScene->CreateCharacter("PoseCharacter");
}

void FbxCharacterPose::SetPoseSceneFrom(const FbxScene* scene, CloneKind kind, FbxObject* container,
                                        FbxCloneMap* cloneMap) {
    FbxObject* clone = scene ? scene->Clone(kind, container, cloneMap) : nullptr;
    DestroyPoseScene();
    poseScene = clone ? clone->As<FbxScene>() : nullptr;
}

// Links

bool FbxCharacterPose::GetLinkOffset(int linkId, FbxTransformMatrix& offset) const {
    const FbxCharacterLinkEntry* link = FindLink(*this, linkId);
    if (link) offset.Compose(link->translationOffset, link->rotationOffset, link->scalingOffset);
    return link != nullptr;
}

bool FbxCharacterPose::GetLinkLocalTransform(int linkId, FbxVec4& translation, FbxVec4& rotation,
                                             FbxVec4& scaling) const {
    const FbxNode* node = FindLinkNode(*this, linkId);
    if (!node) return false;
    translation = node->GetLocalTranslationAt();
    rotation = node->GetLocalRotationAt();
    scaling = node->GetLocalScalingAt();
    return true;
}

bool FbxCharacterPose::GetLinkGlobalTransform(int linkId, FbxTransformMatrix& transform) const {
    FbxNode* node = FindLinkNode(*this, linkId);
    if (node) transform = node->ComputeGlobalTransformAt();
    return node != nullptr;
}

// Copies

FbxObject& FbxCharacterPose::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxObject::Copy(other);
    DestroyPoseScene();
    return *this;
}

FbxObject* FbxCharacterPose::Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap) const {
    if (kind != kDeepClone) return FbxObject::Clone(kind, container, cloneMap);
    const auto entry =
        cloneMap ? cloneMap->find(const_cast<FbxCharacterPose*>(this)) : FbxCloneMap::iterator();
    const bool isMapped = cloneMap && entry != cloneMap->end();
    if (isMapped && entry->second.clone && entry->second.clone->Is<FbxCharacterPose>()) {
        return entry->second.clone;
    }
    auto* clone = static_cast<FbxCharacterPose*>(FbxObject::Clone(kind, container));
    if (!clone) return nullptr;
    if (isMapped) entry->second.clone = clone;
    clone->SetPoseSceneFrom(poseScene);
    return clone;
}

}  // namespace fbxkit
