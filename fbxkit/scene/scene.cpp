#include "fbxkit/scene/scene.h"

#include "fbxkit/animation/anim_eval_classic.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/scene/document_info.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/thumbnail.h"

namespace fbxkit {
namespace {

constexpr const char* kSettingsName = "GlobalSettings";

}  // namespace

// Life

void FbxScene::Construct(FbxObject* prototype) {
    FbxDocument::Construct(prototype);
    rootNode = FbxNode::CreateInContainer(this, "RootNode");
    FbxGlobalSettings* settings = FbxGlobalSettings::CreateInContainer(this, kSettingsName);
    evaluator = FbxAnimEvalClassic::CreateInContainer(this, "FbxKitSceneEvaluator");
    if (const FbxScene* scene = prototype ? prototype->As<FbxScene>() : nullptr) {
        lightSettings = scene->lightSettings;
        cameraSettings = scene->cameraSettings;
        settings->Copy(*scene->GetGlobalSettings());
    }
}

/// The members went before.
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
    // These two stay the same objects. The scene forgets what leaves it.
    FbxNode* const root = rootNode;
    FbxAnimEvaluator* const oldEvaluator = evaluator;
    if (root) DisconnectSrcObject(root);
    if (oldEvaluator) DisconnectSrcObject(oldEvaluator);

    ForgetTimeWarpCurves();
    while (FbxObject* member = GetSrcObject()) member->Destroy();
    lightSettings.RestoreDefaultSettings();
    cameraSettings.RestoreDefaultSettings();
    ActiveAnimStackName().Set({});
    RemoveAllTakeRecords();
    FbxDocument::Clear();

    if (root) ConnectSrcObject(root);
    rootNode = root;
    if (oldEvaluator) {
        oldEvaluator->Reset();
        ConnectSrcObject(oldEvaluator);
        evaluator = oldEvaluator;
    } else {
        evaluator = FbxAnimEvalClassic::CreateInContainer(this, "FbxKitSceneEvaluator");
    }
    FbxGlobalSettings::CreateInContainer(this, kSettingsName);
    return true;
}

FbxObject& FbxScene::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxDocument::Copy(other);
    const auto& scene = static_cast<const FbxScene&>(other);
    lightSettings = scene.lightSettings;
    cameraSettings = scene.cameraSettings;
    GetGlobalSettings()->Copy(*scene.GetGlobalSettings());
    timeWarpSets.Clear();
    for (const auto& [takeName, timeWarps] : scene.timeWarpSets) {
        timeWarpSets.Add(takeName, {.set = timeWarps.set});
    }
    return *this;
}

/// No pointer of the scene outlives the membership of what it points to.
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
    currentAnimStack = stack;
    if (evaluator) evaluator->Reset();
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
