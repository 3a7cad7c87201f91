// Scenes whose every number is written in other axes.
#include "fbxkit/conversion/deep_axis_conversion.h"

#include <gmock/gmock.h>

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/conversion/axis_rewriter.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/rigging/channel_constraints.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/constraint_aim.h"
#include "fbxkit/rigging/constraint_parent.h"
#include "tests/conversion/scene_in_axes.h"

namespace fbxkit {
namespace {

using test::ExpectNear;
using test::kYUpLeftHanded;
using test::kZUp;
using testing::ElementsAre;

std::vector<double> Numbers(const FbxVec3& v) {
    return {v.x, v.y, v.z};
}

class DeepAxes : public test::AnimatedSceneInAxes {
protected:
    /// All nodes do what they did, but in the new axes.
    void ExpectSameInNewAxes(const std::vector<FbxMatrix4>& old, const FbxMatrix4& change,
                             FbxTimeValue time = FbxTimeInfinite) const {
        const std::vector<FbxMatrix4> places = GetPlaces(time);
        for (std::size_t i = 1; i < old.size(); ++i) {
            SCOPED_TRACE(testing::Message() << "node " << i);
            ASSERT_NO_FATAL_FAILURE(ExpectNear(places[i], change.Product(old[i]).Product(change.Transposed()),
                                               time == FbxTimeInfinite ? 1e-9 : 1e-5));
        }
    }
};

TEST_F(DeepAxes, EveryNodeDoesTheSame) {
    for (int tree = 0; tree < 60; ++tree) {
        for (int preset = 0; preset < 7; ++preset) {
            SCOPED_TRACE(testing::Message() << "tree " << tree << ", preset " << preset);
            scene.Clear();
            const FbxAxisConvention source(static_cast<int>(Number(0, 7))), target(preset);
            Settings().SetAxisConvention(source);
            FillRandomly(12);
            for (FbxNode* node : scene.GetSrcObjects<FbxNode>()) {
                // Evaluation takes sheared nodes apart axis by axis.
                if (node->GetChildNodeCount() == 0) continue;
                const double scaling = node->LclScaling().Get().x;
                node->LclScaling().Set({scaling, scaling, scaling});
                node->SetLimits(kScalingKind, {});
            }
            const std::vector<FbxMatrix4> places = GetPlaces();
            FbxConvertSceneAxisDeep(&scene, target);
            ASSERT_NO_FATAL_FAILURE(ExpectSameInNewAxes(places, target.GetConversionMatrix(source)));
            EXPECT_EQ(Settings().GetAxisConvention(), target);
        }
    }
}

TEST_F(DeepAxes, NodesMoveAsBefore) {
    FbxNode *top = MakeNode(), *child = MakeNode(top);
    top->RotationOrder().Set(kEulerZXY);
    top->RotationActive().Set(true);
    top->UpdateTransformDataFromProperties();
    for (FbxNode* node : {top, child}) {
        Animate(node->LclTranslation(), layers[0], -10, 10);
        Animate(node->LclRotation(), layers[0], -60, 60);
        Animate(node->LclScaling(), layers[0], 0.5, 2);
    }
    const std::vector<FbxMatrix4> places = GetPlaces(Seconds(1.3));
    FbxMatrix4 change;
    for (const FbxAxisConvention& target : {kZUp, kYUpLeftHanded}) {
        change = target.GetConversionMatrix(Settings().GetAxisConvention()).Product(change);
        FbxConvertSceneAxisDeep(&scene, target);
        ExpectSameInNewAxes(places, change, Seconds(1.3));
    }
}

TEST_F(DeepAxes, SphericAnglesStaySpheric) {
    const FbxRotationOrderValue spheric(kSphericXYZ);
    const FbxAxisRewriter rewriter({}, kYUpLeftHanded);
    EXPECT_EQ(rewriter.ApplyToRotationOrder(kSphericXYZ), kSphericXYZ);
    const FbxVec3 angles = Vector(-60, 60);
    const FbxMatrix4 change = kYUpLeftHanded.GetConversionMatrix({});
    ExpectNear(spheric.AnglesToMatrix(rewriter.ApplyToRotation(angles, kSphericXYZ, kSphericXYZ)),
               change.Product(spheric.AnglesToMatrix(angles)).Product(change.Transposed()));
}

/// Cameras and lights have no geometry that would turn with them.
TEST_F(DeepAxes, CamerasAndLightsLookWhereTheyDid) {
    for (const FbxAxisConvention& target : {kZUp, kYUpLeftHanded}) {
        scene.Clear();
        Settings().SetAxisConvention({});
        FbxNode *cameraNode = MakeNode(), *lightNode = MakeNode(cameraNode), *child = MakeNode(lightNode);
        MakeAttribute<FbxCamera>(cameraNode)->Position().Set({1, 2, 3});
        MakeAttribute<FbxLight>(lightNode)->LightType().Set(FbxLight::Type::kSpot);
        for (FbxNode* node : {cameraNode, lightNode, child}) {
            node->LclTranslation().Set(Vector(-10, 10));
            node->LclRotation().Set(Vector(-180, 180));
        }
        const FbxMatrix4 camera = cameraNode->ComputeGlobalTransformAt(),
                         light = lightNode->ComputeGlobalTransformAt(),
                         place = child->ComputeGlobalTransformAt();
        FbxConvertSceneAxisDeep(&scene, target);
        const FbxMatrix4 change = target.GetConversionMatrix({});
        const double side = target == kZUp ? 1 : -1;
        ExpectNear(cameraNode->ComputeGlobalTransformAt(),
                   change.Product(camera).Product({{}, {}, {1, 1, side, 0}}));
        ExpectNear(lightNode->ComputeGlobalTransformAt(),
                   change.Product(light).Product({{}, {}, {side, 1, 1, 0}}));
        ExpectNear(child->ComputeGlobalTransformAt(), change.Product(place).Product(change.Transposed()));
    }
}

TEST_F(DeepAxes, FacesKeepTheirFronts) {
    for (const FbxAxisConvention& target : {kZUp, kYUpLeftHanded}) {
        Settings().SetAxisConvention({});
        FbxMesh* mesh = MakeAttribute<FbxMesh>(MakeNode());
        mesh->GetControlPointArray().Assign(std::vector<FbxVec4>{
            FbxVec3{0, 0, 1}, FbxVec3{1, 0, 1}, FbxVec3{1, 1, 5}, FbxVec3{0, 1, 1}, FbxVec3{2, 1, 1}});
        mesh->SetPolygonsInFileOrder({0, 1, 2, ~3, 1, 4, ~2});
        mesh->UpdateBoundingBoxProperties();
        mesh->BuildMeshEdgeArray();
        std::vector<std::pair<int, int>> edges(static_cast<std::size_t>(mesh->GetMeshEdgeCount()));
        for (int i = 0; i < mesh->GetMeshEdgeCount(); ++i) {
            mesh->GetMeshEdgeVertices(i, edges[static_cast<std::size_t>(i)].first,
                                      edges[static_cast<std::size_t>(i)].second);
        }
        FbxLayerElementUV* uvs = mesh->CreateUVSet("map", FbxLayerElement::kDiffuse);
        uvs->mappingMode = FbxMappingMode::kByPolygonVertex;
        uvs->referenceMode = FbxReferenceMode::kIndexToDirect;
        uvs->indexArray.Assign(std::vector<std::int32_t>{0, 1, 2, 3, 4, 5, 6});
        FbxLayerElementNormal* normals = mesh->CreateNormalElement();
        normals->RequireDirectArray().Assign(std::vector<FbxVec4>(7, FbxVec3{0, 1, 0}));

        FbxConvertSceneAxisDeep(&scene, target);
        const bool isMirrored = target == kYUpLeftHanded;
        const std::vector<std::int32_t> corners(mesh->GetPolygonVertices().begin(),
                                                mesh->GetPolygonVertices().end());
        EXPECT_EQ(corners,
                  isMirrored ? std::vector({0, 3, 2, 1, 1, 2, 4}) : std::vector({0, 1, 2, 3, 1, 4, 2}));
        EXPECT_EQ(uvs->indexArray.Get(1), isMirrored ? 3 : 1);
        EXPECT_EQ(uvs->indexArray.Get(5), isMirrored ? 6 : 5);
        for (int i = 0; i < mesh->GetMeshEdgeCount(); ++i) {
            auto [start, end] = edges[static_cast<std::size_t>(i)];
            if (isMirrored) std::swap(start, end);
            int newStart = 0, newEnd = 0;
            mesh->GetMeshEdgeVertices(i, newStart, newEnd);
            EXPECT_EQ(std::pair(newStart, newEnd), std::pair(start, end)) << i;
        }
        if (isMirrored) continue;
        EXPECT_THAT(Numbers(FbxToVec3(normals->RequireDirectArray().Get(0))), ElementsAre(0, 0, 1));
        EXPECT_THAT(Numbers(mesh->BBoxMin().Get()), ElementsAre(0, -5, 0));
        EXPECT_THAT(Numbers(mesh->BBoxMax().Get()), ElementsAre(2, -1, 1));
    }
}

TEST_F(DeepAxes, ConstraintsKeepTheirMeaning) {
    FbxNode* parent = MakeNode(scene.GetRootNode(), "Parent");
    auto* aim = FbxConstraintAim::CreateInContainer(&scene, "");
    auto* position = FbxConstraintPosition::CreateInContainer(&scene, "");
    auto* tie = FbxConstraintParent::CreateInContainer(&scene, "");
    for (const int axis : {0, 2}) position->Affect(axis).Set(false);
    position->Offset().Set({1, 2, 3});
    tie->AddConstraintSource(parent, 100);
    tie->SetTranslationOffset(parent, {1, 2, 3, 1});
    tie->SetRotationOffset(parent, {0, 90, 0, 1});
    Animate(tie->GetRotationOffsetProperty(*parent), layers[0], -60, 60);
    const FbxMatrix4 change = kZUp.GetConversionMatrix({});
    const auto rotation = [&] {
        FbxVec4 angles;
        FbxAnimCurveNode* curveNode = FbxGetCurveNode(tie->GetRotationOffsetProperty(*parent), layers[0]);
        for (int i = 0; i < 3; ++i) angles[i] = curveNode->GetCurve(i)->Evaluate(Seconds(1));
        return FbxMatrix4({}, angles, {1, 1, 1, 0});
    };
    const FbxMatrix4 old = rotation();

    FbxConvertSceneAxisDeep(&scene, kZUp);
    EXPECT_THAT(Numbers(aim->AimVector().Get()), ElementsAre(1, 0, 0));
    EXPECT_THAT(Numbers(aim->UpVector().Get()), ElementsAre(0, 0, 1));
    EXPECT_THAT(Numbers(position->Offset().Get()), ElementsAre(1, -3, 2));
    EXPECT_TRUE(position->Affect(2).Get());
    EXPECT_FALSE(position->Affect(1).Get());
    EXPECT_EQ(tie->GetTranslationOffset(parent).y, -3);
    EXPECT_NEAR(tie->GetRotationOffset(parent).z, 90, 1e-9);
    ExpectNear(rotation(), change.Product(old).Product(change.Transposed()), 1e-5);
}

TEST_F(DeepAxes, CharactersAndPosesFollow) {
    FbxNode* node = MakeNode();
    auto* character = FbxCharacter::CreateInContainer(&scene, "");
    FbxCharacterLinkEntry link;
    link.node = node;
    link.translationOffset = {1, 2, 3};
    link.scalingOffset = {1, 2, 3};
    link.preRotation = {10, 20, 30};
    character->AssignLink(kReferenceLink, link);
    auto* pose = FbxPose::CreateInContainer(&scene, "");
    const FbxMatrix4 place({1, 2, 3, 0}, {10, 20, 30, 0}, {1, 1, 1, 0});
    pose->AddNodeMatrix(node, place, true);

    FbxConvertSceneAxisDeep(&scene, kZUp);
    const FbxMatrix4 change = kZUp.GetConversionMatrix({});
    ExpectNear(pose->GetEntryMatrix(0), change.Product(place).Product(change.Transposed()));
    const FbxCharacterLinkEntry& written = *character->GetLink(kReferenceLink);
    EXPECT_EQ(written.node, node);
    EXPECT_THAT(Numbers(written.translationOffset), ElementsAre(1, -3, 2));
    EXPECT_THAT(Numbers(written.scalingOffset), ElementsAre(1, 3, 2));
    EXPECT_EQ(written.rotationOrder, kEulerXZY);
    EXPECT_THAT(Numbers(written.preRotation), ElementsAre(10, -30, 20));
    EXPECT_EQ(character->GetLink(kHipsLink), nullptr);
}

}  // namespace
}  // namespace fbxkit
