#include "fbxkit/scene/scene.h"

#include "fbxkit/animation/anim_eval_classic.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/documents/object_cloner.h"
#include "fbxkit/documents/thumbnail.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {

// Life

void FbxScene::Construct(FbxObject* prototype) {
    FbxDocument::Construct(prototype);
    MakeOwnMembers();
    if (const FbxScene* scene = prototype ? prototype->As<FbxScene>() : nullptr) {
        CopySettings(*scene);
    }
}

/// Makes the members that every scene has, where they are missing.
void FbxScene::MakeOwnMembers() {
    if (!rootNode) rootNode = FbxNode::CreateInContainer(this, "RootNode");
    if (!GetGlobalSettings()) FbxGlobalSettings::CreateInContainer(this, "GlobalSettings");
    if (!evaluator) evaluator = FbxAnimEvalClassic::CreateInContainer(this, "FbxKitSceneEvaluator");
}

/// By now the members are gone, so their pointers are only forgotten.
void FbxScene::Destruct(bool recursive) {
    evaluator = nullptr;
    currentAnimStack = nullptr;
    cameraSettings.DestroyCameras();
    ForgetTimeWarpCurves();
    // A preview image that others use as well outlives the scene.
    FbxThumbnail* thumbnail = GetDocumentInfo() ? GetDocumentInfo()->GetThumbnail() : nullptr;
    if (thumbnail) {
        const FbxPropertyRef root = thumbnail->RootProperty();
        if (root.GetSrcCount() + root.GetDstCount() <= 1) thumbnail->Destroy();
    }
    FbxDocument::Destruct(recursive);
}

bool FbxScene::Clear() {
    ForgetTimeWarpCurves();
    // The root node and the evaluator stay the same objects. Others may take further members along.
    for (int i = GetSrcObjectCount() - 1; i >= 0; --i) {
        FbxObject* member = GetSrcObject(i);
        if (member && member != rootNode && member != evaluator) member->Destroy();
    }
    turn = {};
    lightSettings.RestoreDefaultSettings();
    cameraSettings.RestoreDefaultSettings();
    ActiveAnimStackName().Set({});
    RemoveAllTakeRecords();
    SetDocumentInfo(nullptr);
    if (evaluator) evaluator->Reset();
    MakeOwnMembers();
    return true;
}

FbxObject& FbxScene::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxDocument::Copy(other);
    const auto& scene = static_cast<const FbxScene&>(other);
    CopySettings(scene);
    timeWarpSets.Clear();
    for (const auto& [takeName, timeWarps] : scene.timeWarpSets) {
        timeWarpSets.Add(takeName, {.set = timeWarps.set});
    }
    return *this;
}

FbxObject* FbxScene::Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap) const {
    if (kind != kDeepClone) return FbxDocument::Clone(kind, container, cloneMap);
    FbxScene* const clone = Create(&GetContext(), GetNameAsString());
    clone->Copy(*this);
    FbxCloneMap ownMap;
    FbxCloneMap& map = cloneMap ? *cloneMap : ownMap;
    const auto self = const_cast<FbxScene*>(this);
    // Whoever clones the scene as one of many objects also clones its members.
    const bool isPartOfSet = map.contains(self);
    const auto record = [&](FbxObject* object, FbxObject* itsClone) {
        if (object) map[object].clone = itsClone;
    };
    record(self, clone);
    record(GetGlobalSettings(), clone->GetGlobalSettings());
    record(evaluator, clone->evaluator);
    record(rootNode, clone->rootNode);
    if (rootNode) clone->rootNode->Copy(*rootNode);
    if (container) container->ConnectSrcObject(clone);
    if (isPartOfSet) return clone;

    FbxObjectSet members;
    for (FbxObject* member : GetSrcObjects()) {
        if (members.insert(member).second) FbxCollectConnectedObjects(members, member);
    }
    for (FbxObject* member : members) map.try_emplace(member);
    FbxObjectCloner::RemoveBoundToGeometry(map);
    if (FbxObjectCloner::CloneSet(map, clone)) return clone;
    map.clear();
    clone->Destroy();
    return nullptr;
}

void FbxScene::CopySettings(const FbxScene& other) {
    turn = other.turn;
    lightSettings = other.lightSettings;
    cameraSettings = other.cameraSettings;
    FbxGlobalSettings* settings = GetGlobalSettings();
    const FbxGlobalSettings* otherSettings = other.GetGlobalSettings();
    if (settings && otherSettings) settings->Copy(*otherSettings);
}

/// Forgets the pointers to an object that leaves the scene.
bool FbxScene::ConnectNotify(const FbxConnectEvent& event) {
    if (event.type == FbxConnectEvent::kAfterDisconnect && event.destination == RootProperty() &&
        event.source.IsRoot()) {
        const FbxObject* member = event.source.GetOwner();
        if (member == rootNode) rootNode = nullptr;
        if (member == evaluator) evaluator = nullptr;
        if (member == currentAnimStack) currentAnimStack = nullptr;
        cameraSettings.Forget(member);
    }
    return FbxDocument::ConnectNotify(event);
}

FbxGlobalSettings* FbxScene::GetGlobalSettings() const {
    return GetSrcObject<FbxGlobalSettings>();
}

// Animation

FbxAnimStack* FbxScene::GetCurrentAnimStack() const {
    if (!currentAnimStack && GetSrcObjectCount<FbxAnimStack>() > 1) {
        currentAnimStack = FindAnimStackByName(ActiveAnimStackName().Get());
    }
    if (!currentAnimStack) currentAnimStack = GetSrcObject<FbxAnimStack>();
    return currentAnimStack;
}

void FbxScene::SetCurrentAnimationStack(FbxAnimStack* stack) {
    if (stack == currentAnimStack) return;
    if (stack) ConnectSrcObject(stack);  // members tell when they end
    currentAnimStack = stack;
    if (evaluator) evaluator->Reset();
}

void FbxScene::SetEvaluator(FbxAnimEvaluator* newEvaluator) {
    if (newEvaluator) ConnectSrcObject(newEvaluator);
    evaluator = newEvaluator;
}

FbxTimeWarpSet& FbxScene::CreateTimeWarpSet(std::string_view takeName) {
    auto set = std::allocate_shared<FbxTimeWarpSet>(Allocator<FbxTimeWarpSet>());
    timeWarpSets.Add(takeName, {.set = set, .isOwn = true});
    return *set;
}

FbxTimeWarpSet* FbxScene::FindTimeWarpSet(std::string_view takeName) const {
    return timeWarpSets.Find(takeName).set.get();
}

void FbxScene::ForgetTimeWarpCurves() {
    for (const auto& [takeName, timeWarps] : timeWarpSets) {
        if (timeWarps.isOwn) timeWarps.set->Clear();
    }
}

}  // namespace fbxkit
