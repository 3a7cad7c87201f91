#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/attributes/marker.h"
#include "fbxkit/attributes/null.h"
#include "fbxkit/attributes/skeleton.h"
#include "fbxkit/geometry/mesh.h"
#include "tests/fbx6/text_scene.h"

namespace fbxkit {
namespace {

using test::LoadObjects;
using test::Numbers;
using testing::ElementsAre;

TEST(Fbx6Models, HaveTheAttributeOfTheirSubtype) {
    struct Case {
        const char* model;
        FbxNodeAttributeType type;
    };
    using enum FbxNodeAttributeType;
    constexpr Case kCases[] = {
        {R"("Model::It", "Null")", kNull},
        {R"("Model::It", "LimbNode")", kSkeleton},
        {R"("Model::It", "Light")", kLight},
        {R"("Model::It", "Camera")", kCamera},
        {R"("Model::It", "CameraStereo")", kCameraStereo},
        {R"("Model::It", "IKEffector")", kMarker},
        {R"("Model::It", "Optical")", kOpticalReference},
        {R"("Model::It", "LodGroup")", kLodGroup},
        {R"("Model::Camera Switcher", "")", kCameraSwitcher},
    };
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.model);
        const auto loaded = LoadObjects(std::string("Model: ") + c.model + " { Version: 232 }");
        const auto* attribute = loaded->scene->GetSrcObject<FbxNodeAttribute>();
        ASSERT_NE(attribute, nullptr);
        EXPECT_EQ(attribute->GetAttributeType(), c.type);
        EXPECT_TRUE(attribute->GetNode());
    }
    const auto unknown = LoadObjects(R"(Model: "Model::It", "NurbsCurve" { Version: 232 })");
    EXPECT_EQ(unknown->Find<FbxNode>("It")->GetNodeAttribute(), nullptr);
}

TEST(Fbx6Models, StateTheirAttributesProperties) {
    const auto loaded = LoadObjects(R"(
        Model: "Model::Lamp", "Light" {
            Version: 231
            Culling: "CullingOnCW"
            Shading: T
            LightTypeVersion: 202
            Color: 0.1,0.2,0.3
            CastLight: 0
            Properties60: {
                Property: "Lcl Translation", "Lcl Translation", "A+",1,2,3
                Property: "Intensity", "Intensity", "AN",80
                Property: "LightType", "enum", "N",2
                Property: "Fuel", "double", "AU",7,0,9
            }
        })");
    const auto* node = loaded->Find<FbxNode>("Lamp");
    ASSERT_TRUE(node && node->GetLight());
    EXPECT_TRUE(node->IsLegacyModel());
    EXPECT_EQ(node->GetCullingMode(), FbxNodeCullingMode::kClockwise);
    EXPECT_EQ(node->GetShadingMode(), FbxNodeShadingMode::kLetterT);
    EXPECT_THAT(Numbers(node->LclTranslation().Get()), ElementsAre(1, 2, 3));
    EXPECT_EQ(node->FindProperty("Fuel").Get<double>(), 7);
    const FbxLight& light = *node->GetLight();
    EXPECT_EQ(light.Intensity().Get(), 80);
    EXPECT_EQ(light.LightType().Get(), FbxLight::Type::kSpot);
    EXPECT_FALSE(light.CastLightOnObject().Get());
    EXPECT_THAT(Numbers(light.Color().Get()), ElementsAre(0.1, 0.2, 0.3));
}

TEST(Fbx6Models, ShareAttributesByName) {
    const auto loaded = LoadObjects(R"(
        Model: "Model::A", "Null" {
            NodeAttributeName: "NodeAttribute::Cross"
            Properties60: { Property: "Size", "double", "N",5 }
        }
        Model: "Model::B", "Null" {
            NodeAttributeName: "NodeAttribute::Cross"
            Properties60: { Property: "Size", "double", "N",6 }
        }
        Model: "Model::C", "Null" { NodeAttributeName: "Model::A" })");
    const auto* shared = loaded->Find<FbxNull>("Cross");
    ASSERT_NE(shared, nullptr);
    EXPECT_EQ(loaded->Find<FbxNode>("A")->GetNodeAttribute(), shared);
    EXPECT_EQ(loaded->Find<FbxNode>("B")->GetNodeAttribute(), shared);
    EXPECT_EQ(shared->Size().Get(), 5) << "the first model describes it";
    EXPECT_EQ(loaded->Find<FbxNode>("C")->GetNodeAttribute(), nullptr) << "what it names is no attribute";
}

TEST(Fbx6Models, FindAttributesThatStandAlone) {
    const auto loaded = LoadObjects(R"(
        Model: "Model::Joint", "LimbNode" { NodeAttributeName: "NodeAttribute::Bone" }
        NodeAttribute: "NodeAttribute::Bone", "LimbNode" {
            Size: 2.5
            Properties60: { Property: "LimbLength", "double", "",3 }
        })");
    const auto* bone = loaded->Find<FbxSkeleton>("Bone");
    ASSERT_NE(bone, nullptr);
    EXPECT_EQ(loaded->Find<FbxNode>("Joint")->GetNodeAttribute(), bone);
    EXPECT_EQ(bone->Size().Get(), 250);
    EXPECT_EQ(bone->LimbLength().Get(), 3);
}

/// Where the definitions give nodes a property, the model's value goes there first.
TEST(Fbx6Models, PassOnWhatTheirAttributesHaveToo) {
    const auto loaded = test::LoadText(R"(
Definitions: {
    ObjectType: "Model" {
        PropertyTemplate: "FbxNode" { Properties60: { Property: "Size", "double", "",1 } }
    }
}
Objects: {
    Model: "Model::A", "Null" { Properties60: { Property: "Size", "double", "",42 } }
})");
    const auto* node = loaded->Find<FbxNode>("A");
    EXPECT_EQ(node->FindProperty("Size").Get<double>(), 42);
    EXPECT_EQ(node->GetNodeAttribute()->As<FbxNull>()->Size().Get(), 42);
}

TEST(Fbx6Models, OfProducerCamerasAreWhereTheirPlainFieldsSay) {
    const std::string block = R"(", "Camera" {
            Position: 1,2,3
            Up: 0,0,1
            LookAt: 4,5,6
            Properties60: { Property: "Position", "Vector", "AN",7,8,9 }
        })";
    const auto loaded =
        LoadObjects("Model: \"Model::Producer Top" + block + "\nModel: \"Model::Mine" + block);
    const FbxCamera& producer = *loaded->scene->GetCameraSettings().GetCameraProducerTop();
    EXPECT_THAT(Numbers(producer.Position().Get()), ElementsAre(1, 2, 3));
    EXPECT_THAT(Numbers(producer.UpVector().Get()), ElementsAre(0, 0, 1));
    const FbxCamera& mine = *loaded->Find<FbxNode>("Mine")->GetCamera();
    EXPECT_THAT(Numbers(mine.Position().Get()), ElementsAre(7, 8, 9));
    EXPECT_THAT(Numbers(mine.InterestPosition().Get()), ElementsAre(4, 5, 6));
}

}  // namespace
}  // namespace fbxkit
