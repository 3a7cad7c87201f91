// The members of a scene by their kind.
#include "fbxkit/deformation/pose.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/character_pose.h"
#include "fbxkit/rigging/control_set_plug.h"
#include "fbxkit/scene/generic_node.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/surface_material.h"
#include "fbxkit/shading/texture.h"
#include "fbxkit/shading/video.h"

namespace fbxkit {
namespace {

FbxClassHandle ClassNamed(const FbxScene& scene, std::string_view name) {
    const FbxKitManager* manager = scene.GetManager();
    return manager ? manager->FindClassByName(name) : FbxClassHandle();
}

void DestroyMember(FbxObject* member) {
    if (member) member->Destroy();
}

/// The class for each FbxNodeAttributeType. Number 12 has no type; files mean a marker by it.
constexpr const char* kAttributeClasses[] = {
    "FbxNodeAttribute",  "FbxNull",         "FbxMarker",
    "FbxSkeleton",       "FbxMesh",         "FbxNurbs",
    "FbxPatch",          "FbxCamera",       "FbxCameraStereo",
    "FbxCameraSwitcher", "FbxLight",        "FbxOpticalReference",
    "FbxMarker",         "FbxNurbsCurve",   "FbxTrimNurbsSurface",
    "FbxBoundary",       "FbxNurbsSurface", "FbxShape",
    "FbxLODGroup",       "FbxSubDiv",       "FbxCachedEffect",
    "FbxLine",
};

}  // namespace

int FbxScene::GetNodeCount() const {
    return GetSrcObjectCount<FbxNode>();
}
FbxNode* FbxScene::GetNodeAt(int index) const {
    return GetSrcObject<FbxNode>(index);
}
FbxNode* FbxScene::FindNodeMemberByName(std::string_view name) const {
    return FindSrcObject<FbxNode>(name);
}
bool FbxScene::AddNode(FbxNode* node) {
    return ConnectSrcObject(node);
}
bool FbxScene::RemoveNode(FbxNode* node) {
    return DisconnectSrcObject(node);
}

int FbxScene::GetGeometryCount() const {
    return GetSrcObjectCount<FbxGeometry>();
}
FbxGeometry* FbxScene::GetGeometryAt(int index) const {
    return GetSrcObject<FbxGeometry>(index);
}
bool FbxScene::AddGeometry(FbxGeometry* geometry) {
    return ConnectSrcObject(geometry);
}
bool FbxScene::RemoveGeometry(FbxGeometry* geometry) {
    return DisconnectSrcObject(geometry);
}

int FbxScene::GetMaterialCount() const {
    return GetSrcObjectCount<FbxSurfaceMaterial>();
}
FbxSurfaceMaterial* FbxScene::GetMaterialAt(int index) const {
    return GetSrcObject<FbxSurfaceMaterial>(index);
}
FbxSurfaceMaterial* FbxScene::FindMaterialByName(std::string_view name) const {
    return FindSrcObject<FbxSurfaceMaterial>(name);
}
bool FbxScene::AddMaterial(FbxSurfaceMaterial* material) {
    return ConnectSrcObject(material);
}
bool FbxScene::RemoveMaterial(FbxSurfaceMaterial* material) {
    return DisconnectSrcObject(material);
}

int FbxScene::GetTextureCount() const {
    return GetSrcObjectCount<FbxTexture>();
}
FbxTexture* FbxScene::GetTextureAt(int index) const {
    return GetSrcObject<FbxTexture>(index);
}
FbxTexture* FbxScene::FindTextureByName(std::string_view name) const {
    return FindSrcObject<FbxTexture>(name);
}
bool FbxScene::AddTexture(FbxTexture* texture) {
    return ConnectSrcObject(texture);
}
bool FbxScene::RemoveTexture(FbxTexture* texture) {
    return DisconnectSrcObject(texture);
}

int FbxScene::GetVideoCount() const {
    return GetSrcObjectCount<FbxVideo>();
}
FbxVideo* FbxScene::GetVideoAt(int index) const {
    return GetSrcObject<FbxVideo>(index);
}
bool FbxScene::AddVideo(FbxVideo* video) {
    return ConnectSrcObject(video);
}
bool FbxScene::RemoveVideo(FbxVideo* video) {
    return DisconnectSrcObject(video);
}

int FbxScene::GetPoseCount() const {
    return GetSrcObjectCount<FbxPose>();
}
FbxPose* FbxScene::GetPoseAt(int index) const {
    return GetSrcObject<FbxPose>(index);
}
bool FbxScene::AddPose(FbxPose* pose) {
    return ConnectSrcObject(pose);
}
bool FbxScene::RemovePose(FbxPose* pose) {
    return DisconnectSrcObject(pose);
}

int FbxScene::GetGenericNodeCount() const {
    return GetSrcObjectCount<FbxGenericNode>();
}
FbxGenericNode* FbxScene::GetGenericNodeAt(int index) const {
    return GetSrcObject<FbxGenericNode>(index);
}
FbxGenericNode* FbxScene::FindGenericNodeByName(std::string_view name) const {
    return FindSrcObject<FbxGenericNode>(name);
}
bool FbxScene::AddGenericNode(FbxGenericNode* node) {
    return ConnectSrcObject(node);
}
bool FbxScene::RemoveGenericNode(FbxGenericNode* node) {
    return DisconnectSrcObject(node);
}

std::vector<FbxPose*> FbxScene::CollectPoses() const {
    return GetSrcObjects<FbxPose>();
}
bool FbxScene::RemovePoseAt(int index) {
    return RemovePose(GetPoseAt(index));
}

int FbxScene::GetNurbsSurfaceNodeSum() const {
    int sum = 0;
    for (const FbxNurbsSurface* surface : GetSrcObjects<FbxNurbsSurface>()) {
        sum += surface->GetSrcObjectCount<FbxNode>();
    }
    return sum;
}

int FbxScene::GetCharacterCount() const {
    return GetSrcObjectCount<FbxCharacter>();
}
FbxCharacter* FbxScene::GetCharacterAt(int index) const {
    return GetSrcObject<FbxCharacter>(index);
}
int FbxScene::CreateCharacter(std::string_view name) {
    FbxCharacter::CreateInContainer(this, name);
    return GetCharacterCount() - 1;
}
void FbxScene::DestroyCharacterAt(int index) {
    DestroyMember(GetCharacterAt(index));
}

int FbxScene::GetCharacterPoseCount() const {
    return GetSrcObjectCount<FbxCharacterPose>();
}
FbxCharacterPose* FbxScene::GetCharacterPoseAt(int index) const {
    return GetSrcObject<FbxCharacterPose>(index);
}
int FbxScene::CreateCharacterPose(std::string_view name) {
    FbxCharacterPose::CreateInContainer(this, name);
    return GetCharacterPoseCount() - 1;
}
void FbxScene::DestroyCharacterPoseAt(int index) {
    DestroyMember(GetCharacterPoseAt(index));
}

int FbxScene::GetControlSetPlugCount() const {
    return GetSrcObjectCount<FbxControlSetPlug>();
}
FbxControlSetPlug* FbxScene::GetControlSetPlugAt(int index) const {
    return GetSrcObject<FbxControlSetPlug>(index);
}
int FbxScene::CreateControlSetPlug(std::string_view name) {
    FbxControlSetPlug::CreateInContainer(this, name);
    return GetControlSetPlugCount() - 1;
}
void FbxScene::DestroyControlSetPlugAt(int index) {
    DestroyMember(GetControlSetPlugAt(index));
}

FbxClassHandle FbxScene::GetAttributeClassForType(FbxNodeAttributeType type) const {
    const auto number = static_cast<std::size_t>(type);
    return ClassNamed(*this, kAttributeClasses[number < std::size(kAttributeClasses) ? number : 0]);
}

}  // namespace fbxkit
