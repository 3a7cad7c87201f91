// The life of a scene: created, filled, cleared, filled again, copied, destroyed.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_eval_classic.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/camera_switcher.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/documents/library.h"
#include "fbxkit/documents/thumbnail.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/surface_material.h"
#include "tests/support/failing_allocator.h"

namespace fbxkit {
namespace {

FbxTakeRecord Take(const char* name, const char* comments = "") {
    FbxTakeRecord record;
    record.name = name;
    record.comments = comments;
    return record;
}

class SceneLife : public testing::Test {
protected:
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene* scene = FbxScene::Create(manager.get(), "My Scene");

    /// Gives the scene one of each kind of object that it has a pointer to.
    void Fill() {
        FbxNode* parent = FbxNode::CreateInContainer(scene, "parent");
        scene->GetRootNode()->AddChildNode(parent);
        for (int i = 0; i < 20; ++i) parent->AddChildNode(FbxNode::CreateInContainer(scene, "child"));
        auto* switcher = FbxCameraSwitcher::CreateInContainer(scene, "switcher");
        parent->SetNodeAttribute(switcher);
        scene->GetCameraSettings().SetCameraSwitcher(switcher);
        scene->GetCameraSettings().SetDefaultCamera("Producer Top");
        scene->GetLightSettings().SetFogEnable(true);
        ASSERT_TRUE(scene->ConstructAnimStackWithLayer("walk"));
        scene->StoreTakeRecord(Take("walk"));
        scene->ActiveAnimStackName().Set("walk");
        scene->CreateTimeWarpSet("walk").Add(1, nullptr);
        scene->GetGlobalSettings()->SetUnitScale(FbxUnitScale::Meter);
        ASSERT_TRUE(scene->GetCurrentAnimStack());
    }
    void ExpectAsNew() {
        EXPECT_THAT(scene->GetSrcObjects(),
                    testing::UnorderedElementsAre(scene->GetRootNode(), scene->GetEvaluator(),
                                                  scene->GetGlobalSettings()));
        EXPECT_EQ(scene->GetRootNode()->GetSrcObjectCount(), 0);
        EXPECT_EQ(scene->GetGlobalSettings()->GetUnitScale().GetScaleFactor(), 1.0);
        EXPECT_EQ(scene->GetCameraSettings().GetCameraSwitcher(), nullptr);
        EXPECT_EQ(scene->GetCameraSettings().GetDefaultCamera(), "Producer Perspective");
        EXPECT_FALSE(scene->GetLightSettings().GetFogEnable());
        EXPECT_EQ(scene->GetCurrentAnimStack(), nullptr);
        EXPECT_EQ(scene->GetTakeRecord("walk"), nullptr);
        EXPECT_EQ(scene->ActiveAnimStackName().Get(), "");
    }
};

TEST_F(SceneLife, StartsWithThreeMembers) {
    EXPECT_THAT(scene->GetSrcObjects(), testing::ElementsAre(scene->GetRootNode(), scene->GetGlobalSettings(),
                                                             scene->GetEvaluator()));
    EXPECT_STREQ(scene->GetRootNode()->GetName(), "RootNode");
    EXPECT_STREQ(scene->GetGlobalSettings()->GetName(), "GlobalSettings");
    EXPECT_STREQ(scene->GetEvaluator()->GetName(), "FbxKitSceneEvaluator");
    ASSERT_TRUE(scene->GetDocumentInfo());
    ExpectAsNew();
}

TEST_F(SceneLife, ClearsToTheCreatedStateAndFillsAgain) {
    FbxNode* const root = scene->GetRootNode();
    for (int i = 0; i < 2; ++i) {
        Fill();
        scene->Clear();
        ExpectAsNew();
        EXPECT_EQ(scene->GetRootNode(), root);
        EXPECT_EQ(scene->GetDocumentInfo(), nullptr);
        ASSERT_TRUE(scene->FindTimeWarpSet("WALK"));
        EXPECT_TRUE(scene->FindTimeWarpSet("WALK")->IsEmpty());  // its curves went with the scene
    }
    Fill();
    scene->Destroy();
    EXPECT_EQ(manager->DocumentCount(), 3);  // the libraries
}

TEST_F(SceneLife, ClearsNodesInARing) {
    FbxNode* first = FbxNode::CreateInContainer(scene, "first");
    FbxNode* second = FbxNode::CreateInContainer(scene, "second");
    first->ConnectSrcObject(second);
    second->ConnectSrcObject(first);
    scene->Clear();
    ExpectAsNew();
}

TEST_F(SceneLife, ClearsANestedSceneThatTakesItsRootAlong) {
    FbxScene* nested = FbxScene::CreateInContainer(scene, "nested");
    EXPECT_TRUE(nested->ConnectSrcObject(scene->GetRootNode()));
    scene->Clear();
    ExpectAsNew();
}

TEST_F(SceneLife, LosesNothingWhenMemoryRunsOut) {
    const int failures = test::RunWithEachAllocationFailing([] {
        const auto ownManager = FbxCreateKitManager();
        FbxScene* ownScene = FbxScene::Create(ownManager.get(), "scene");
        ownScene->ConstructAnimStackWithLayer("walk");
        ownScene->GetCameraSettings().GetCameraProducerTop();
        ownScene->Clear();
    });
    EXPECT_GT(failures, 0);
}

TEST_F(SceneLife, ForgetsWhatIsDestroyed) {
    Fill();
    ASSERT_TRUE(scene->ConstructAnimStackWithLayer("run"));
    ASSERT_STREQ(scene->GetCurrentAnimStack()->GetName(), "walk");
    EXPECT_TRUE(scene->DestroyAnimStackNamed("walk"));
    EXPECT_STREQ(scene->GetCurrentAnimStack()->GetName(), "run");

    scene->GetCameraSettings().GetCameraSwitcher()->Destroy();
    EXPECT_EQ(scene->GetCameraSettings().GetCameraSwitcher(), nullptr);
    scene->GetRootNode()->Destroy();
    EXPECT_EQ(scene->GetRootNode(), nullptr);
    scene->Clear();
    EXPECT_TRUE(scene->GetEvaluator());
    EXPECT_TRUE(scene->GetRootNode());
}

TEST_F(SceneLife, ForgetsWhatWasMadeElsewhere) {
    auto* stack = FbxAnimStack::Create(manager.get(), "stack");
    scene->SetCurrentAnimationStack(stack);
    stack->Destroy();
    EXPECT_EQ(scene->GetCurrentAnimStack(), nullptr);
    auto* evaluator = FbxAnimEvalClassic::Create(manager.get(), "evaluator");
    scene->SetEvaluator(evaluator);
    evaluator->Destroy();
    EXPECT_EQ(scene->GetEvaluator(), nullptr);

    FbxGlobalCameraSettings& cameras = scene->GetCameraSettings();
    auto* switcher = FbxCameraSwitcher::Create(manager.get(), "switcher");
    cameras.SetCameraSwitcher(switcher);
    switcher->Destroy();
    EXPECT_EQ(cameras.GetCameraSwitcher(), nullptr);
    // Whoever looks through a producer camera makes it a member of the scene.
    FbxNode::CreateInContainer(scene, "viewer")->SetNodeAttribute(cameras.GetCameraProducerTop());
    scene->Clear();
    EXPECT_EQ(cameras.GetCameraProducerTop()->Position().Get().y, 10000);
}

TEST_F(SceneLife, ChoosesTheCurrentStackByName) {
    struct Case {
        const char* activeName;
        int stackCount;
        const char* current;
    };
    for (const Case& c : {Case{"two", 2, "two"}, {"TWO", 2, "one"}, {"two", 1, "one"}, {"", 2, "one"}}) {
        scene->Clear();
        scene->ActiveAnimStackName().Set(c.activeName);
        FbxAnimStack::CreateInContainer(scene, "one");
        if (c.stackCount > 1) FbxAnimStack::CreateInContainer(scene, "two");
        ASSERT_TRUE(scene->GetCurrentAnimStack());
        EXPECT_STREQ(scene->GetCurrentAnimStack()->GetName(), c.current) << c.activeName;
    }
    FbxAnimStack* other = FbxAnimStack::CreateInContainer(scene, "three");
    scene->SetCurrentAnimationStack(other);
    EXPECT_EQ(scene->GetCurrentAnimStack(), other);
}

TEST_F(SceneLife, CopiesSettingsAndSharesTimeWarps) {
    Fill();
    FbxTimeWarpSet& timeWarps = scene->CreateTimeWarpSet("Take 001");
    scene->GetCameraSettings().GetCameraProducerFront()->Position().Set({1, 2, 3});
    FbxScene* copy = FbxScene::Create(manager.get(), "copy");
    copy->Copy(*scene);
    EXPECT_EQ(copy->GetSrcObjectCount(), 3);
    EXPECT_TRUE(copy->GetLightSettings().GetFogEnable());
    EXPECT_EQ(copy->GetCameraSettings().GetCameraProducerFront()->Position().Get().z, 3);
    EXPECT_EQ(copy->GetGlobalSettings()->GetUnitScale().GetScaleFactor(), 100);
    EXPECT_TRUE(copy->GetTakeRecord("walk"));
    EXPECT_EQ(copy->FindTimeWarpSet("take 001"), &timeWarps);

    timeWarps.Add(7, nullptr);
    copy->Destroy();
    EXPECT_EQ(timeWarps.GetCount(), 1);
    copy = FbxScene::Create(manager.get(), "copy");
    copy->Copy(*scene);
    scene->Destroy();
    EXPECT_TRUE(copy->FindTimeWarpSet("take 001")->IsEmpty());
}

TEST_F(SceneLife, EndsAThumbnailThatNobodyElseUses) {
    auto* own = FbxThumbnail::Create(manager.get(), "own");
    scene->GetDocumentInfo()->SetThumbnail(own);
    auto* other = FbxScene::Create(manager.get(), "other");
    auto* shared = FbxThumbnail::Create(manager.get(), "shared");
    other->GetDocumentInfo()->SetThumbnail(shared);
    manager->GetRootLibrary()->GetDocumentInfo()->SetThumbnail(shared);
    scene->Destroy();
    other->Destroy();
    EXPECT_EQ(manager->GetRootLibrary()->GetDocumentInfo()->GetThumbnail(), shared);
}

TEST_F(SceneLife, ListsMembersByKind) {
    auto* first = FbxSurfaceMaterial::CreateInContainer(scene, "wood");
    auto* second = FbxSurfaceMaterial::Create(manager.get(), "wood");
    EXPECT_TRUE(scene->AddMaterial(second));
    EXPECT_FALSE(scene->AddMaterial(second));
    EXPECT_EQ(scene->GetMaterialCount(), 2);
    EXPECT_EQ(scene->GetMaterialAt(1), second);
    EXPECT_EQ(scene->GetMaterialAt(2), nullptr);
    EXPECT_EQ(scene->FindMaterialByName("wood"), first);
    EXPECT_TRUE(scene->RemoveMaterial(first));
    EXPECT_EQ(scene->FindMaterialByName("wood"), second);
    EXPECT_STREQ(first->GetName(), "wood");
    EXPECT_EQ(scene->GetNodeCount(), 1);
    EXPECT_FALSE(scene->RemovePoseAt(0));
}

TEST_F(SceneLife, KnowsTheClassesOfAttributes) {
    const auto nameOf = [&](int type) {
        return std::string(
            scene->GetAttributeClassForType(static_cast<FbxNodeAttributeType>(type)).GetName());
    };
    EXPECT_EQ(nameOf(4), "FbxMesh");
    EXPECT_EQ(nameOf(12), "FbxMarker");
    EXPECT_EQ(nameOf(21), "FbxLine");
    EXPECT_EQ(nameOf(22), "FbxNodeAttribute");
    EXPECT_EQ(nameOf(-1), "FbxNodeAttribute");
}

// Documents

TEST_F(SceneLife, KeepsOneTakeRecordForEachStack) {
    EXPECT_FALSE(scene->StoreTakeRecord(Take("walk")));
    ASSERT_TRUE(scene->ConstructAnimStackWithLayer("walk"));
    FbxResultStatus status;
    EXPECT_FALSE(scene->ConstructAnimStackWithLayer("walk", &status));
    EXPECT_EQ(status.GetMessage(), "An AnimStack with this name already exists: walk");
    EXPECT_THAT(scene->CollectAnimStackNames(), testing::ElementsAre("walk"));
    EXPECT_STREQ(scene->FindAnimStackByName("walk")->GetSrcObject()->GetName(), "Layer0");

    EXPECT_TRUE(scene->StoreTakeRecord(Take("walk", "slow")));
    EXPECT_TRUE(scene->StoreTakeRecord(Take("walk", "fast")));
    ASSERT_TRUE(scene->GetTakeRecord("walk"));
    EXPECT_EQ(scene->GetTakeRecord("walk")->comments, "fast");
    EXPECT_EQ(scene->GetTakeRecord("run"), nullptr);
}

TEST_F(SceneLife, RefusesDocumentsThatContainThemselves) {
    FbxDocument* top = FbxDocument::Create(manager.get(), "Top");
    FbxDocument* sub = FbxDocument::CreateInContainer(top, "Sub");
    FbxDocument* lowest = FbxDocument::CreateInContainer(sub, "Lowest");
    EXPECT_FALSE(lowest->ConnectSrcObject(top));
    EXPECT_FALSE(top->ConnectDstObject(lowest));
    EXPECT_FALSE(top->ConnectSrcObject(top));
    EXPECT_FALSE(top->ConnectSrcObject(sub));  // a member already

    FbxObject* cube = FbxObject::CreateInContainer(sub, "Cube");
    EXPECT_EQ(FbxDocument::GetDocumentPathName(*cube), "Top::Sub::Cube");
    sub->SetDocument(scene);
    EXPECT_EQ(FbxDocument::GetDocumentPathName(*lowest), "My Scene::Sub::Lowest");
    EXPECT_FALSE(top->IsMember(sub));
}

/// Each connection looks at all documents around, so a crafted chain of them would take long.
TEST_F(SceneLife, NestsDocumentsSomeHundredsDeep) {
    FbxDocument* inner = scene;
    int depth = 0;
    for (; depth < 5000; ++depth) {
        FbxDocument* const next = FbxDocument::Create(manager.get(), "");
        if (!inner->ConnectSrcObject(next)) break;
        inner = next;
    }
    EXPECT_GT(depth, 100);
    EXPECT_LT(depth, 1000);
}

TEST_F(SceneLife, FindsWhatDerivesFromItsMembers) {
    FbxDocument* library = FbxDocument::Create(manager.get(), "library");
    FbxNode* prototype = FbxNode::CreateInContainer(library, "prototype");
    FbxDocument* nested = FbxDocument::CreateInContainer(scene, "nested");
    FbxObject* derived = prototype->Clone(FbxObject::kReferenceClone, nested);
    EXPECT_THAT(library->ListDerivingDocuments(), testing::ElementsAre(nested));
    EXPECT_THAT(library->ListDerivingObjects(*scene), testing::ElementsAre(derived));
    EXPECT_THAT(scene->ListDerivingDocuments(), testing::IsEmpty());
    FbxObject* copy = library->Clone(FbxObject::kReferenceClone, nested);
    EXPECT_THAT(library->ListDerivingObjects(*scene), testing::ElementsAre(derived, copy));
}

TEST_F(SceneLife, OwnsItsDocumentInformation) {
    FbxDocumentInfo* info = FbxDocumentInfo::CreateInContainer(scene, "");
    scene->SetDocumentInfo(info);
    info->title = "title";
    FbxDocument* other = FbxDocument::Create(manager.get(), "other");
    other->SetDocumentInfo(info);
    EXPECT_EQ(scene->GetDocumentInfo(), nullptr);
    scene->Clear();  // destroys it as a member
    EXPECT_EQ(other->GetDocumentInfo(), nullptr);
}

TEST_F(SceneLife, MovesContentThroughThePeripheral) {
    struct Store : FbxContentStore {
        bool LoadContent(FbxObject&) override { return true; }
        bool UnloadContent(FbxObject& object) override { return !object.Is<FbxNode>(); }
    } store;
    FbxResultStatus status;
    EXPECT_EQ(scene->OffloadMembers(&status), 0);
    EXPECT_EQ(status.GetMessage(), "There is no Off-load peripheral associated to the Document");
    scene->SetOffloadPeripheral(&store);
    EXPECT_EQ(scene->OffloadMembers(&status), 2);
    EXPECT_EQ(status.GetMessage(), "Failed to off-load one or more objects");
    EXPECT_EQ(scene->ReloadMembers(&status), 2);
    EXPECT_TRUE(status.IsSuccess());
}

TEST_F(SceneLife, LibrariesOfAManager) {
    FbxLibrary* root = manager->GetRootLibrary();
    ASSERT_EQ(root->GetSubLibraryCount(), 2);
    EXPECT_EQ(root->GetSubLibrary(0), manager->GetSystemLibrary());
    EXPECT_EQ(manager->GetUserLibrary()->GetParentLibrary(), root);
    EXPECT_FALSE(root->IsSystemLibrary());
    root->SetSystemLibrary(true);
    EXPECT_TRUE(root->IsSystemLibrary());
}

}  // namespace
}  // namespace fbxkit
