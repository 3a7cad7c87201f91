#pragma once

#include <memory>

#include "fbxkit/documents/document.h"
#include "fbxkit/foundation/sorted_maps.h"
#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/scene/camera_settings.h"
#include "fbxkit/scene/light_settings.h"

namespace fbxkit {

class FbxAnimCurve;
class FbxAnimEvaluator;
class FbxCharacter;
class FbxCharacterPose;
class FbxControlSetPlug;
class FbxGenericNode;
class FbxGeometry;
class FbxGlobalSettings;
class FbxNode;
class FbxPose;
class FbxSurfaceMaterial;
class FbxTexture;
class FbxVideo;
enum class FbxNodeAttributeType : std::int32_t;

/// The time warps of a take: curves by the numbers that old files refer to them with.
using FbxTimeWarpSet = FbxPointerMap<std::int32_t, FbxAnimCurve*>;

/// The document that a load builds: a tree of nodes with all that belongs to it.
///
/// Every object of the scene is a member, in the order of creation: create it
/// with the scene as its container. A new scene has three: the root node, the
/// global settings and the evaluator.
class FbxScene : public FbxDocument {
    FBX_OBJECT_CLASS(FbxScene, FbxDocument)
public:
    FbxNode* GetRootNode() const { return rootNode; }
    FbxGlobalSettings* GetGlobalSettings() const;
    FbxGlobalLightSettings& GetLightSettings() { return lightSettings; }
    const FbxGlobalLightSettings& GetLightSettings() const { return lightSettings; }
    FbxGlobalCameraSettings& GetCameraSettings() { return cameraSettings; }
    const FbxGlobalCameraSettings& GetCameraSettings() const { return cameraSettings; }

    /// How the scene was turned, as a whole, since its nodes were made: conversions to other axes add to it.
    const FbxTransformMatrix& GetTurn() const { return turn; }
    void AddTurn(const FbxTransformMatrix& rotation) { turn = rotation.Product(turn); }

    /// Destroys all content: the scene is as new, but has no document information.
    bool Clear() override;

    // Animation.

    /// The stack that was set; else the only one, or of several the one that "ActiveAnimStackName" names, or
    /// the first. The choice stays until another stack is set or this one leaves the scene.
    FbxAnimStack* GetCurrentAnimStack() const;
    void SetCurrentAnimationStack(FbxAnimStack* stack);
    FbxAnimEvaluator* GetEvaluator() const { return evaluator; }
    void SetEvaluator(FbxAnimEvaluator* newEvaluator);

    /// An empty set for readers to fill with curves of this scene. It goes before others of that name.
    FbxTimeWarpSet& CreateTimeWarpSet(std::string_view takeName);
    /// In any letter case; null when there is none.
    FbxTimeWarpSet* FindTimeWarpSet(std::string_view takeName) const;

    // Members of a kind, in the order in which they joined. Classes derived from it count too. An index
    // outside the list gives null. Removed objects stay alive.

    int GetNodeCount() const;
    FbxNode* GetNodeAt(int index) const;
    FbxNode* FindNodeMemberByName(std::string_view name) const;
    bool AddNode(FbxNode* node);
    bool RemoveNode(FbxNode* node);

    int GetGeometryCount() const;
    FbxGeometry* GetGeometryAt(int index) const;
    bool AddGeometry(FbxGeometry* geometry);
    bool RemoveGeometry(FbxGeometry* geometry);
    /// How many nodes are connected to NURBS surfaces as their sources.
    int GetNurbsSurfaceNodeSum() const;

    int GetMaterialCount() const;
    FbxSurfaceMaterial* GetMaterialAt(int index) const;
    FbxSurfaceMaterial* FindMaterialByName(std::string_view name) const;
    bool AddMaterial(FbxSurfaceMaterial* material);
    bool RemoveMaterial(FbxSurfaceMaterial* material);

    int GetTextureCount() const;
    FbxTexture* GetTextureAt(int index) const;
    FbxTexture* FindTextureByName(std::string_view name) const;
    bool AddTexture(FbxTexture* texture);
    bool RemoveTexture(FbxTexture* texture);

    int GetVideoCount() const;
    FbxVideo* GetVideoAt(int index) const;
    bool AddVideo(FbxVideo* video);
    bool RemoveVideo(FbxVideo* video);

    int GetPoseCount() const;
    FbxPose* GetPoseAt(int index) const;
    std::vector<FbxPose*> CollectPoses() const;
    bool AddPose(FbxPose* pose);
    bool RemovePose(FbxPose* pose);
    bool RemovePoseAt(int index);

    int GetGenericNodeCount() const;
    FbxGenericNode* GetGenericNodeAt(int index) const;
    FbxGenericNode* FindGenericNodeByName(std::string_view name) const;
    bool AddGenericNode(FbxGenericNode* node);
    bool RemoveGenericNode(FbxGenericNode* node);

    // The same of characters, where callers include the header of the class. Creating answers the index of
    // the new member.

    int GetCharacterCount() const;
    template <class T = FbxCharacter>
    T* GetCharacterAt(int index) const {
        return GetSrcObject<T>(index);
    }
    int CreateCharacter(std::string_view name);
    void DestroyCharacterAt(int index);

    int GetCharacterPoseCount() const;
    template <class T = FbxCharacterPose>
    T* GetCharacterPoseAt(int index) const {
        return GetSrcObject<T>(index);
    }
    int CreateCharacterPose(std::string_view name);
    void DestroyCharacterPoseAt(int index);

    int GetControlSetPlugCount() const;
    template <class T = FbxControlSetPlug>
    T* GetControlSetPlugAt(int index) const {
        return GetSrcObject<T>(index);
    }
    int CreateControlSetPlug(std::string_view name);
    void DestroyControlSetPlugAt(int index);

    /// The class of a kind of attribute; that of all attributes for an unknown kind.
    FbxClassHandle GetAttributeClassForType(FbxNodeAttributeType type) const;

    /// Takes over settings, takes and time warps, not the members.
    FbxObject& Copy(const FbxObject& other) override;
    /// A deep clone has clones of all members, of which the map tells. Null, with an empty map, when one
    /// can't be cloned.
    FbxObject* Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap = nullptr) const override;

    bool ConnectNotify(const FbxConnectEvent& event) override;

protected:
    void Construct(FbxObject* prototype) override;
    void Destruct(bool recursive) override;

private:
    /// Copies of a scene share its sets, but only this scene knows when their curves go.
    struct TakeTimeWarps {
        std::shared_ptr<FbxTimeWarpSet> set;
        bool isOwn = false;
    };
    void MakeOwnMembers();
    void CopySettings(const FbxScene& other);
    void ForgetTimeWarpCurves();

    FbxNode* rootNode = nullptr;
    FbxAnimEvaluator* evaluator = nullptr;
    mutable FbxAnimStack* currentAnimStack = nullptr;
    FbxTransformMatrix turn;
    FbxGlobalLightSettings lightSettings;
    FbxGlobalCameraSettings cameraSettings{*this};
    FbxStringMap<TakeTimeWarps> timeWarpSets;
};

}  // namespace fbxkit
