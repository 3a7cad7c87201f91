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
    /// It belongs to the pose, not to the scene that the pose is in. A copy of a pose has none before it is
    /// given one; a clone has its own.
    FbxScene* GetPoseScene() const { return poseScene; }
    FbxCharacter* GetCharacter() const;
    FbxNode* GetRootNode() const;

    /// Leaves only a new character, and answers its index.
    int ResetPoseScene();
    /// Takes a clone of the scene; null leaves none.
    void SetPoseSceneFrom(const FbxScene* scene, CloneKind kind = kDeepClone, FbxObject* container = nullptr,
                          FbxCloneMap* cloneMap = nullptr);

    // Where links are. False, with nothing written, for an empty link; the transforms also need its node.

    bool GetLinkOffset(int linkId, FbxTransformMatrix& offset) const;
    bool GetLinkLocalTransform(int linkId, FbxVec4& translation, FbxVec4& rotation, FbxVec4& scaling) const;
    bool GetLinkGlobalTransform(int linkId, FbxTransformMatrix& transform) const;

    /// Takes no scene over.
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
