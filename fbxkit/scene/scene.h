#pragma once

#include <memory>

#include "fbxkit/documents/document.h"
#include "fbxkit/foundation/sorted_maps.h"
#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/object/object_handle.h"
#include "fbxkit/scene/camera_settings.h"
#include "fbxkit/scene/light_settings.h"

namespace fbxkit {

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

/// The curves that warp the time of a take, by the numbers with which old files refer to them.
using FbxTimeWarpSet = FbxPointerMap<std::int32_t, FbxObjectHandle>;

/// The document that a load builds: a tree of nodes with all that belongs to it.
///
///     FbxScene* scene = FbxScene::Create(manager.get(), "Shot");
///     FbxNode* crate = FbxNode::CreateInContainer(scene, "Crate");
///     scene->GetRootNode()->AddChildNode(crate);
///     for (FbxNodeWalk walk(*scene->GetRootNode()); FbxNode* node = walk.Next();) ...
///
/// Every object of a scene is its member, in the order of creation, and ends with the scene: create objects
/// with the scene as their container. A new scene has three members: the root node, the global settings
/// (axes, unit, time line) and the evaluator.
class FbxScene : public FbxDocument {
    FBX_OBJECT_CLASS(FbxScene, FbxDocument)
public:
    /// The node above all others. Null only after somebody took it out of the scene.
    FbxNode* GetRootNode() const { return rootNode; }
    /// Axes, unit of length and time line (global_settings.h).
    FbxGlobalSettings* GetGlobalSettings() const;
    /// Ambient light, fog and shadows (light_settings.h).
    FbxGlobalLightSettings& GetLightSettings() { return lightSettings; }
    const FbxGlobalLightSettings& GetLightSettings() const { return lightSettings; }
    /// The cameras through which applications show the scene (camera_settings.h).
    FbxGlobalCameraSettings& GetCameraSettings() { return cameraSettings; }
    const FbxGlobalCameraSettings& GetCameraSettings() const { return cameraSettings; }

    /// The rotation of the scene as a whole since its nodes were made: the product of all conversions to
    /// other axes.
    const FbxTransformMatrix& GetTurn() const { return turn; }
    /// Records that the scene was turned further; nodes stay where they are.
    void AddTurn(const FbxTransformMatrix& rotation) { turn = rotation.Product(turn); }

    /// Destroys all members but the root node and the evaluator, and resets all settings. Afterwards the
    /// scene is as new, but has no document information.
    bool Clear() override;

    // Animation.

    /// The stack that nodes are evaluated with; null when the scene has none. Unless one was set, this is the
    /// stack that the property "ActiveAnimStackName" names, or else the first one. The choice stays until
    /// another stack is set or the present one leaves the scene.
    FbxAnimStack* GetCurrentAnimStack() const;
    /// Makes the stack a member if need be. Null goes back to the choice by name.
    void SetCurrentAnimationStack(FbxAnimStack* stack);
    /// What computes transforms and values at a time, for all nodes of the scene.
    FbxAnimEvaluator* GetEvaluator() const { return evaluator; }
    void SetEvaluator(FbxAnimEvaluator* newEvaluator);

    /// Makes an empty set of time warps, which readers fill with curves of this scene. Of several sets for
    /// one take, the latest is found.
    FbxTimeWarpSet& CreateTimeWarpSet(std::string_view takeName);
    /// The time warps of a take, whose name may be in any letter case; null when there are none.
    FbxTimeWarpSet* FindTimeWarpSet(std::string_view takeName) const;

    // Members by class, in the order in which they joined; objects of derived classes count too. An index
    // outside the list, and a name that no member has, give null. Adding an object that is a member already
    // answers false, and so does removing one that isn't. Removed objects stay alive.

    int GetNodeCount() const;
    FbxNode* GetNodeAt(int index) const;
    FbxNode* FindNodeMemberByName(std::string_view name) const;
    bool AddNode(FbxNode* node);
    bool RemoveNode(FbxNode* node);

    int GetGeometryCount() const;
    FbxGeometry* GetGeometryAt(int index) const;
    bool AddGeometry(FbxGeometry* geometry);
    bool RemoveGeometry(FbxGeometry* geometry);
    /// The number of nodes that are sources of NURBS surfaces, over all surfaces.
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

    // Characters, their poses and their control sets. Creating answers the index of the new member;
    // destroying one that doesn't exist does nothing.

    int GetCharacterCount() const;
    FbxCharacter* GetCharacterAt(int index) const;
    int CreateCharacter(std::string_view name);
    void DestroyCharacterAt(int index);

    int GetCharacterPoseCount() const;
    FbxCharacterPose* GetCharacterPoseAt(int index) const;
    int CreateCharacterPose(std::string_view name);
    void DestroyCharacterPoseAt(int index);

    int GetControlSetPlugCount() const;
    FbxControlSetPlug* GetControlSetPlugAt(int index) const;
    int CreateControlSetPlug(std::string_view name);
    void DestroyControlSetPlugAt(int index);

    /// The class of the attributes of a type; FbxNodeAttribute for an unknown type.
    FbxClassHandle GetAttributeClassForType(FbxNodeAttributeType type) const;

    /// Takes over the settings, takes and time warps of another scene, not its members.
    FbxObject& Copy(const FbxObject& other) override;
    /// A deep clone also clones all members; the map then leads from each member to its clone. Null, with an
    /// empty map, when a member can't be cloned.
    FbxObject* Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap = nullptr) const override;

    bool ConnectNotify(const FbxConnectEvent& event) override;

protected:
    void Construct(FbxObject* prototype) override;
    void Destruct(bool recursive) override;

private:
    /// The time warps of one take. Copies of a scene share the sets of the original, which alone empties them
    /// when its curves end (`isOwn`).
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
