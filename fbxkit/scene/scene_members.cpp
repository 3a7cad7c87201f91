// The members of a scene by their kind.
#include "fbxkit/deformation/pose.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/manager/manager.h"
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

// Characters go by the names of their classes: nothing else here needs to know them.
int CountMembers(const FbxScene& scene, const char* className) {
    return scene.RootProperty().CountSrcObjects(ClassNamed(scene, className));
}
int CreateMember(FbxScene& scene, const char* className, std::string_view name) {
    FbxCreateObjectIn(ClassNamed(scene, className), &scene, name);
    return CountMembers(scene, className) - 1;
}
void DestroyMember(FbxScene& scene, const char* className, int index) {
    FbxObject* member = scene.RootProperty().SrcObjectAt(ClassNamed(scene, className), index);
    if (member) member->Destroy();
}

constexpr const char* kCharacter = "FbxCharacter";
constexpr const char* kCharacterPose = "FbxCharacterPose";
constexpr const char* kControlSetPlug = "FbxControlSetPlug";

/// By FbxNodeAttributeType. Number 12 has no type; files mean a marker by it.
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
    return CountMembers(*this, kCharacter);
}
int FbxScene::CreateCharacter(std::string_view name) {
    return CreateMember(*this, kCharacter, name);
}
void FbxScene::DestroyCharacterAt(int index) {
    DestroyMember(*this, kCharacter, index);
}

int FbxScene::GetCharacterPoseCount() const {
    return CountMembers(*this, kCharacterPose);
}
int FbxScene::CreateCharacterPose(std::string_view name) {
    return CreateMember(*this, kCharacterPose, name);
}
void FbxScene::DestroyCharacterPoseAt(int index) {
    DestroyMember(*this, kCharacterPose, index);
}

int FbxScene::GetControlSetPlugCount() const {
    return CountMembers(*this, kControlSetPlug);
}
int FbxScene::CreateControlSetPlug(std::string_view name) {
    return CreateMember(*this, kControlSetPlug, name);
}
void FbxScene::DestroyControlSetPlugAt(int index) {
    DestroyMember(*this, kControlSetPlug, index);
}

FbxClassHandle FbxScene::GetAttributeClassForType(FbxNodeAttributeType type) const {
    const auto number = static_cast<std::size_t>(type);
    return ClassNamed(*this, kAttributeClasses[number < std::size(kAttributeClasses) ? number : 0]);
}

}  // namespace fbxkit
