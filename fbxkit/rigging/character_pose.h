#pragma once

#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxCharacter;
class FbxNode;
class FbxScene;

/// A pose of a character: a scene of its own that has one character and the nodes of its links, as they stand
/// in the pose.
class FbxCharacterPose : public FbxObject {
    FBX_OBJECT_CLASS(FbxCharacterPose, FbxObject)
public:
    /// The scene that holds the pose; null for a copy until one is given to it. It belongs to the pose, not
    /// to the scene that the pose is in.
    FbxScene* GetPoseScene() const { return poseScene; }
    FbxCharacter* GetCharacter() const;
    FbxNode* GetRootNode() const;

    /// Empties the pose's scene but for a new character, and answers the character's index. -1 for a pose
    /// without a scene.
    int ResetPoseScene();
    /// Replaces the pose's scene by a clone of this one. Null leaves none.
    void SetPoseSceneFrom(const FbxScene* scene, CloneKind kind = kDeepClone, FbxObject* container = nullptr,
                          FbxCloneMap* cloneMap = nullptr);

    // Where links are. False, with nothing written, for an empty link; the transforms also need its node.

    bool GetLinkOffset(int linkId, FbxTransformMatrix& offset) const;
    bool GetLinkLocalTransform(int linkId, FbxVec4& translation, FbxVec4& rotation, FbxVec4& scaling) const;
    bool GetLinkGlobalTransform(int linkId, FbxTransformMatrix& transform) const;

    /// Takes over names and values, but no scene.
    FbxObject& Copy(const FbxObject& other) override;
    FbxObject* Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap = nullptr) const override;

protected:
    void Construct(FbxObject* prototype) override;
    void Destruct(bool recursive) override;

private:
    void DestroyPoseScene();

    FbxScene* poseScene = nullptr;
};

}  // namespace fbxkit
