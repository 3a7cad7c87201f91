// Scenes in other axes and units: everything stays where it was, in other numbers.
#include <gtest/gtest.h>

#include <limits>

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/conversion/scene_axis_conversion.h"
#include "fbxkit/conversion/scene_unit_conversion.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/foundation/unit_scale.h"
#include "fbxkit/geometry/mesh.h"
#include "tests/conversion/scene_in_axes.h"

namespace fbxkit {
namespace {

using test::ExpectNear;
using test::kYUpLeftHanded;
using test::kZUp;
using test::Scaling;
using AxesAndUnits = test::SceneInAxes;
using AnimatedAxesAndUnits = test::AnimatedSceneInAxes;

// Whole scenes

TEST_F(AxesAndUnits, EveryNodeTurnsWithTheAxes) {
    for (int tree = 0; tree < 60; ++tree) {
        for (int preset = 0; preset < 7; ++preset) {
            SCOPED_TRACE(testing::Message() << "tree " << tree << ", preset " << preset);
            scene.Clear();
            const FbxAxisConvention source(static_cast<int>(Number(0, 7))), target(preset);
            Settings().SetAxisConvention(source);
            FillRandomly(12);
            const std::vector<FbxMatrix4> places = GetPlaces();
            for (int time = 0; time < 2; ++time) {
                FbxConvertSceneAxis(&scene, target);
                for (FbxNode* node : scene.GetSrcObjects<FbxNode>())
                    node->UpdateTransformDataFromProperties();
                ASSERT_NO_FATAL_FAILURE(ExpectPlaces(places, target.GetConversionMatrix(source)));
            }
            EXPECT_EQ(Settings().GetAxisConvention(), target);
        }
    }
}

TEST_F(AxesAndUnits, EveryNodeGrowsWithTheUnit) {
    for (int tree = 0; tree < 60; ++tree) {
        for (const FbxUnitScale& target : FbxUnitScale::PredefinedUnits) {
            SCOPED_TRACE(testing::Message() << "tree " << tree << ", unit " << target.GetScaleFactor());
            scene.Clear();
            const FbxUnitScale source = FbxUnitScale::PredefinedUnits[static_cast<std::size_t>(Number(0, 9))];
            Settings().SetUnitScale(source);
            FillRandomly(12);
            const std::vector<FbxMatrix4> places = GetPlaces();
            FbxConvertSceneUnit(&scene, target);
            EXPECT_EQ(Settings().GetOriginalUnitScale().GetScaleFactor(), source.GetScaleFactor());
            FbxConvertSceneUnit(&scene, target);
            ASSERT_NO_FATAL_FAILURE(ExpectPlaces(places, Scaling(source.GetConversionFactorTo(target))));
            EXPECT_EQ(Settings().GetUnitScale().GetScaleFactor(), target.GetScaleFactor());
        }
    }
}

TEST_F(AxesAndUnits, UnusableSettingsCountAsTheDefaults) {
    FbxNode* node = MakeNode();
    node->LclTranslation().Set({100, 200, 300});
    Settings().UpAxis().Set(5);
    Settings().FrontAxis().Set(0);
    FbxConvertSceneAxis(&scene, kZUp);
    ExpectNear(node->ComputeGlobalTransformAt(),
               kZUp.GetConversionMatrix({}).Product({{100, 200, 300, 0}, {}, {1, 1, 1, 0}}));
    EXPECT_EQ(Settings().GetAxisConvention(), kZUp);

    constexpr double kInfinity = std::numeric_limits<double>::infinity();
    for (const double unit : {0.0, -1.0, std::nan(""), kInfinity, 1e300}) {
        node->LclTranslation().Set({100, 0, 0});
        node->LclScaling().Set({1, 1, 1});
        Settings().UnitScaleFactor().Set(unit);
        FbxConvertSceneUnit(&scene, FbxUnitScale::Meter);
        EXPECT_DOUBLE_EQ(node->LclTranslation().Get().x, 1) << unit;
        EXPECT_DOUBLE_EQ(node->LclScaling().Get().x, 0.01) << unit;
        EXPECT_EQ(Settings().GetOriginalUnitScale().GetScaleFactor(), 1) << unit;
    }
}

TEST_F(AxesAndUnits, OneNodeCanCarryTheConversion) {
    FbxNode* carrier = MakeNode(scene.GetRootNode(), "Fbx_Root");
    FbxNode* child = MakeNode(carrier);
    child->LclTranslation().Set({1, 2, 3});
    child->SetInheritType(kInheritRrs);
    MakeNode(child)->LclTranslation().Set({4, 5, 6});
    const std::vector<FbxMatrix4> places = GetPlaces();

    FbxConvertSceneAxisUnderRoot(&scene, child, kYUpLeftHanded);
    FbxConvertSceneUnitUnderRoot(&scene, child, FbxUnitScale::Meter);
    ExpectPlaces(places, {});
    EXPECT_EQ(Settings().GetAxisConvention(), FbxAxisConvention());

    FbxConvertSceneAxisUnderRoot(&scene, carrier, kYUpLeftHanded);
    FbxConvertSceneUnitUnderRoot(&scene, carrier, FbxUnitScale::Meter);
    ExpectPlaces(places, Scaling(0.01).Product(kYUpLeftHanded.GetConversionMatrix({})));
    EXPECT_EQ(child->LclTranslation().Get().x, 1);
    EXPECT_EQ(Settings().GetAxisConvention(), kYUpLeftHanded);
    EXPECT_EQ(Settings().GetUnitScale().GetScaleFactor(), 100);
}

// Animation

TEST_F(AnimatedAxesAndUnits, NodesMoveAsBefore) {
    FbxNode *top = MakeNode(), *child = MakeNode(top), *other = MakeNode();
    child->SetInheritType(kInheritRrs);
    for (FbxAnimLayer* layer : layers) {
        Animate(top->LclTranslation(), layer, -10, 10);
        Animate(top->LclScaling(), layer, 0.5, 2);
    }
    top->RotationOrder().Set(kEulerZYX);  // counts only while the rotation is active
    top->UpdateTransformDataFromProperties();
    for (FbxAnimLayer* layer : layers) Animate(top->LclRotation(), layer, -90, 90);
    Animate(child->LclTranslation(), layers[1], -10, 10);
    Animate(child->LclScaling(), layers[1], 0.5, 2);
    // One curve for all axes, and for a node that doesn't change.
    FbxAnimCurve* shared = MakeCurve(-5, 5);
    for (FbxNode* node : {other, MakeNode(other)}) {
        FbxAnimCurveNode* curveNode = FbxGetCurveNode(node->LclTranslation(), layers[0], true);
        for (int axis = 0; axis < 3; ++axis) curveNode->ConnectToChannel(shared, axis);
    }
    const FbxTimeValue times[] = {Seconds(0), Seconds(0.7), Seconds(1.5)};
    std::vector<FbxMatrix4> places[3];
    for (int i = 0; i < 3; ++i) places[i] = GetPlaces(times[i]);
    FbxMatrix4 change;
    for (const FbxAxisConvention& target : {kZUp, kYUpLeftHanded, FbxAxisConvention()}) {
        change = target.GetConversionMatrix(Settings().GetAxisConvention()).Product(change);
        FbxConvertSceneAxis(&scene, target);
        FbxConvertSceneUnit(&scene, target == kZUp ? FbxUnitScale::Meter : FbxUnitScale::Centimeter);
        const FbxMatrix4 unit = Scaling(target == kZUp ? 0.01 : 1);
        for (int i = 0; i < 3; ++i) ExpectPlaces(places[i], unit.Product(change), times[i]);
    }
}

// A lamp that gets weaker with the distance has to be brighter where distances are larger numbers.
TEST_F(AnimatedAxesAndUnits, LightsShineAsFar) {
    struct Case {
        FbxLight::Decay decay;
        float factor;
    };
    for (const auto& [decay, factor] :
         {Case{FbxLight::Decay::kNone, 1}, Case{FbxLight::Decay::kLinear, 10},
          Case{FbxLight::Decay::kQuadratic, 100}, Case{FbxLight::Decay::kCubic, 1000},
          Case{static_cast<FbxLight::Decay>(9), 1}}) {
        Settings().SetUnitScale(FbxUnitScale::Centimeter);
        FbxLight* light = MakeAttribute<FbxLight>(MakeNode());
        light->DecayType().Set(decay);
        light->RootProperty().CreateChild("disc_radius", kNumberType).Set(3.0);
        std::vector<FbxAnimCurve*> curves;
        for (FbxAnimLayer* layer : layers) {
            curves.push_back(MakeCurve(2, 2));
            FbxGetCurveNode(light->Intensity(), layer, true)->ConnectToChannel(curves.back(), 0);
        }
        FbxConvertSceneUnit(&scene, FbxUnitScale::Millimeter);
        for (const FbxAnimCurve* curve : curves) EXPECT_FLOAT_EQ(curve->KeyGetValue(1), 2 * factor);
        EXPECT_EQ(light->Intensity().Get(), 100);
        EXPECT_DOUBLE_EQ(light->FindProperty("disc_radius").Get<double>(), 30);
        light->Destroy();
    }
}

// Attributes and poses

TEST_F(AxesAndUnits, SharedAttributesChangeOnce) {
    FbxNode *first = MakeNode(), *second = MakeNode(MakeNode());
    FbxMesh* mesh = MakeAttribute<FbxMesh>(first);
    second->AddNodeAttribute(mesh);
    FbxSkin* skin = FbxSkin::CreateInContainer(&scene, "");
    mesh->AddDeformer(skin);
    FbxCluster* cluster = FbxCluster::CreateInContainer(&scene, "");
    skin->AddCluster(cluster);
    const FbxTransformMatrix bound({1, 2, 3, 0}, {10, 20, 30, 0}, {1, 1, 1, 0});
    cluster->SetTransform(bound);
    cluster->SetTransformLink(bound);

    FbxNode* cameraNode = MakeNode(second);
    FbxCamera* camera = MakeAttribute<FbxCamera>(cameraNode);
    MakeNode()->AddNodeAttribute(camera);
    camera->Position().Set({1, 2, 3});
    camera->SetFarPlane(5000);

    FbxConvertSceneAxis(&scene, kZUp);
    FbxConvertSceneUnit(&scene, FbxUnitScale::Meter);
    const FbxMatrix4 change = Scaling(0.01).Product(kZUp.GetConversionMatrix({}));
    ExpectNear(cluster->GetTransform(), change.Product(bound));
    ExpectNear(cluster->GetTransformLink(), change.Product(bound));
    EXPECT_EQ(camera->Position().Get().y, -3);
    EXPECT_EQ(camera->Position().Get().z, 2);
    EXPECT_DOUBLE_EQ(camera->GetFarPlane(), 50);
}

TEST_F(AxesAndUnits, PosesFollow) {
    FbxNode *top = MakeNode(), *child = MakeNode(top), *other = MakeNode(top);
    const FbxMatrix4 place({1, 2, 3, 0}, {}, {1, 1, 1, 0});
    FbxPose* pose = FbxPose::CreateInContainer(&scene, "");
    pose->AddNodeMatrix(top, place, true);
    pose->AddNodeMatrix(other, place);
    pose->AddNodeMatrix(child, place, true);
    FbxConvertSceneAxis(&scene, kYUpLeftHanded);
    FbxConvertSceneUnit(&scene, FbxUnitScale::Meter);
    const FbxMatrix4 change = Scaling(0.01).Product(kYUpLeftHanded.GetConversionMatrix({}));
    ASSERT_EQ(pose->GetEntryNode(0), child);
    ExpectNear(pose->GetEntryMatrix(0), place);
    for (const int i : {1, 2}) ExpectNear(pose->GetEntryMatrix(i), change.Product(place));
}

}  // namespace
}  // namespace fbxkit
