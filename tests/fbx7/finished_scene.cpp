#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/camera_switcher.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit {
namespace {

using test::FbxField;
using test::Link;
using test::LoadedScene;
using test::Numbers;
using test::Properties;
using test::SceneFields;
using test::SceneObject;
using testing::ElementsAre;

/// A node with an attribute.
FbxField Viewer(std::int64_t id, const std::string& name) {
    return SceneObject("Model", id, name, "Camera",
                       {Properties({{"P", {"DefaultAttributeIndex", "int", "Integer", "", 0}}})});
}

TEST(Fbx7FinishedScene, HasTheProducerCamerasOfTheFile) {
    const FbxField place = Properties({{"P", {"Position", "Vector", "", "A", 1.0, 2.0, 3.0}}});
    const LoadedScene loaded(SceneFields(
        {SceneObject("NodeAttribute", 1, "Producer Top", "Camera", {place}), Viewer(2, "Producer Top"),
         SceneObject("NodeAttribute", 3, "Producer Front", "Camera", {place}), Viewer(4, "Producer Front")},
        {Link("OO", 1, 2), Link("OO", 3, 4), Link("OO", 4, 0)}));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    const FbxGlobalCameraSettings& cameras = loaded.scene->GetCameraSettings();
    EXPECT_THAT(Numbers(cameras.GetCameraProducerTop()->Position().Get()), ElementsAre(1, 2, 3));
    EXPECT_THAT(Numbers(cameras.GetCameraProducerTop()->GetNode()->LclTranslation().Get()),
                ElementsAre(1, 2, 3));
    EXPECT_EQ(loaded.Find<FbxNode>("Producer Top"), nullptr);
    EXPECT_NE(loaded.Find<FbxNode>("Producer Front"), nullptr) << "a node of the scene's tree stays there";
}

/// The switcher counts the cameras that it names, the scene those that it has.
TEST(Fbx7FinishedScene, SwitchesToTheCamerasThatWereMeant) {
    const LoadedScene loaded(
        SceneFields({SceneObject("NodeAttribute", 1, "camB", "Camera"), Viewer(2, "camB"),
                     SceneObject("NodeAttribute", 3, "camA", "Camera"), Viewer(4, "camA"),
                     SceneObject("NodeAttribute", 5, "Switch", "CameraSwitcher",
                                 {{"CameraIndexName", {"Model::camA", "Model::gone", "camB"}}}),
                     Viewer(6, "Camera Switcher"), SceneObject("AnimationStack", 10, "Stack"),
                     SceneObject("AnimationLayer", 11, "Layer"),
                     SceneObject("AnimationCurveNode", 12, "Index", "",
                                 {Properties({{"P", {"d|Camera Index", "Number", "", "A", 1.0}}})}),
                     SceneObject("AnimationCurve", 13, "", "",
                                 {{"KeyTime", {std::vector<std::int64_t>{0, 10, 20, 30, 40}}},
                                  {"KeyValueFloat", {std::vector<float>{1, 2, 3, 4, 0}}},
                                  {"KeyAttrFlags", {std::vector<std::int32_t>{2}}},
                                  {"KeyAttrDataFloat", {std::vector<float>(4)}},
                                  {"KeyAttrRefCount", {std::vector<std::int32_t>{5}}}})},
                    {Link("OO", 1, 2), Link("OO", 2, 0), Link("OO", 3, 4), Link("OO", 4, 0), Link("OO", 5, 6),
                     Link("OO", 11, 10), Link("OO", 12, 11), Link("OP", 12, 5, "Camera Index"),
                     Link("OP", 13, 12, "d|Camera Index")}));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    ASSERT_NE(loaded.scene->GetCameraSettings().GetCameraSwitcher(), nullptr);
    const auto* curve = loaded.scene->GetSrcObject<FbxAnimCurve>();
    ASSERT_NE(curve, nullptr);
    EXPECT_THAT(std::vector<float>(curve->GetKeyValues().begin(), curve->GetKeyValues().end()),
                ElementsAre(2, 2, 1, 4, 0))
        << "numbers without a camera stay";
}

/// Files can have several switchers, and connect one of them with several nodes, of which one is the root.
TEST(Fbx7FinishedScene, KeepsTheLastSwitcher) {
    for (const std::vector<FbxField>& links :
         {std::vector{Link("OO", 1, 0), Link("OO", 1, 3), Link("OO", 2, 4)},
          std::vector{Link("OO", 1, 5), Link("OO", 1, 3), Link("OO", 2, 4)},
          std::vector{Link("OO", 1, 3), Link("OO", 2, 3), Link("OO", 1, 4)}}) {
        const LoadedScene loaded(SceneFields({SceneObject("NodeAttribute", 1, "a", "CameraSwitcher"),
                                              SceneObject("NodeAttribute", 2, "b", "CameraSwitcher"),
                                              Viewer(3, "A"), Viewer(4, "B"), Viewer(5, "C")},
                                             links));
        ASSERT_TRUE(loaded.isRead) << loaded.Message();
        EXPECT_NE(loaded.scene->GetRootNode(), nullptr);
        const FbxCameraSwitcher* switcher = loaded.scene->GetCameraSettings().GetCameraSwitcher();
        ASSERT_NE(switcher, nullptr);
        EXPECT_NE(switcher->GetNode(), nullptr);
    }
}

TEST(Fbx7FinishedScene, LightsOfOldFilesHaveTheirAngles) {
    const std::vector<FbxField> fields =
        SceneFields({SceneObject("NodeAttribute", 1, "Lamp", "Light",
                                 {Properties({{"P", {"HotSpot", "double", "Number", "A", 12.0}},
                                              {"P", {"Cone angle", "double", "Number", "A", 34.0}},
                                              {"P", {"OuterAngle", "double", "Number", "A", 56.0}}})})});
    for (const int version : {7200, 7300}) {
        const LoadedScene loaded(fields, {.version = version});
        const auto* lamp = loaded.Find<FbxLight>("Lamp");
        ASSERT_NE(lamp, nullptr) << loaded.Message();
        EXPECT_EQ(lamp->InnerAngle().Get() == 12, version == 7200);
        EXPECT_EQ(lamp->OuterAngle().Get(), 56) << "what the light says by the new name counts";
    }
}

/// How a rotation gets from key to key is a matter of the node.
TEST(Fbx7FinishedScene, CurveNodesKnowWhatTheyTurn) {
    const LoadedScene loaded(
        SceneFields({SceneObject("Model", 1, "Arm", "",
                                 {Properties({{"P", {"QuaternionInterpolate", "enum", "", "", 1}}})}),
                     SceneObject("AnimationLayer", 2, "Layer"), SceneObject("AnimationCurveNode", 3, "R")},
                    {Link("OO", 3, 2), Link("OP", 3, 1, "Lcl Rotation")}));
    const auto* curveNode = loaded.Find<FbxAnimCurveNode>("R");
    ASSERT_NE(curveNode, nullptr) << loaded.Message();
    EXPECT_EQ(curveNode->GetAnimatedTransform(), FbxAnimatedTransform::kRotation);
    EXPECT_EQ(curveNode->GetQuaternionInterpolation(), 1);
}

TEST(Fbx7FinishedScene, FirstJointsOfOldModelsAreScaledByTheirParents) {
    for (const int version : {231, 232}) {
        const FbxField inheritance = Properties({{"P", {"InheritType", "enum", "", "", 2}}});
        const LoadedScene loaded(
            SceneFields({SceneObject("Model", 1, "Hip", "", {{"Version", {version}}, inheritance}),
                         SceneObject("NodeAttribute", 2, "", "LimbNode")},
                        {Link("OO", 1, 0), Link("OO", 2, 1)}));
        EXPECT_EQ(loaded.Find<FbxNode>("Hip")->GetInheritType(), version == 231 ? 1 : 2);
    }
}

TEST(Fbx7FinishedScene, TrimmedSurfacesKnowTheirRegions) {
    const auto boundary = [](std::int64_t id, int isOuter) {
        return SceneObject("Geometry", id, "", "Boundary",
                           {Properties({{"P", {"Outer", "bool", "", "U", isOuter}}})});
    };
    const LoadedScene loaded(
        SceneFields({SceneObject("Geometry", 1, "Sail", "TrimNurbsSurface", {{"FlipNormals", {0}}}),
                     boundary(2, 1), boundary(3, 0), boundary(4, 1)},
                    {Link("OO", 2, 1), Link("OO", 3, 1), Link("OO", 4, 1)}));
    const auto* sail = loaded.Find<FbxTrimNurbsSurface>("Sail");
    ASSERT_NE(sail, nullptr) << loaded.Message();
    EXPECT_THAT(sail->GetTrimRegionStarts(), ElementsAre(0, 2));
}

TEST(Fbx7FinishedScene, HasNoSkinThatPointsNowhere) {
    const auto cluster = [](std::int64_t id, std::int32_t point) {
        return SceneObject(
            "Deformer", id, "Bone", "Cluster",
            {{"Indexes", {std::vector<std::int32_t>{0, point}}}, {"Weights", {std::vector<double>{1, 1}}}});
    };
    const std::vector<FbxField> fields =
        SceneFields({SceneObject("Geometry", 1, "Body", "Mesh"), SceneObject("Deformer", 2, "Good", "Skin"),
                     cluster(3, 1), SceneObject("Deformer", 4, "Bad", "Skin"), cluster(5, -1)},
                    {Link("OO", 2, 1), Link("OO", 3, 2), Link("OO", 4, 1), Link("OO", 5, 4)});
    const LoadedScene loaded(fields);
    EXPECT_TRUE(loaded.isRead) << "the rest of the scene is fine";
    EXPECT_EQ(loaded.Message(), "Mesh(Body) [Skin(1) Cluster(0)]: Bad value in index array");
    EXPECT_NE(loaded.Find<FbxSkin>("Good"), nullptr);
    EXPECT_EQ(loaded.Find<FbxSkin>("Bad"), nullptr);
}

TEST(Fbx7FinishedScene, IsGivenUpWhenTheHostSaysSo) {
    std::vector<FbxField> objects;
    for (int i = 1; i <= 100; ++i) objects.push_back(SceneObject("Model", i, "N" + std::to_string(i)));
    std::vector<FbxField> fields = SceneFields(objects);
    fields[0].block = {{"ObjectType", {"Model"}, {{"Count", {100}}}}};
    LoadedScene loaded(fields);
    ASSERT_TRUE(loaded.isRead);
    EXPECT_EQ(loaded.importer->GetProgress().GetPercent(), 100);
    loaded.importer->GetProgress().SetCallback([](void*, float percent, const char*) { return percent < 50; },
                                               nullptr);
    EXPECT_FALSE(loaded.importer->Import(loaded.scene));
    EXPECT_NE(loaded.Find<FbxNode>("N40"), nullptr);
    EXPECT_EQ(loaded.Find<FbxNode>("N60"), nullptr);
}

}  // namespace
}  // namespace fbxkit
