#include <gtest/gtest.h>

#include <array>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/camera_manipulator.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/mathematics/matrix4.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

void ExpectNear(const FbxVec4& actual, const FbxVec4& expected) {
    EXPECT_LT(actual.Distance3(expected), 1e-6)
        << actual.x << ", " << actual.y << ", " << actual.z << " instead of " << expected.x << ", "
        << expected.y << ", " << expected.z;
}

/// A camera ten units before the origin, which it looks at.
class CameraView : public testing::Test {
protected:
    CameraView() {
        node.AddNodeAttribute(&camera);
        scene.GetRootNode()->AddChildNode(&node);
        node.LclTranslation().Set({0, 0, 10});
        camera.SetNearPlane(1);
    }
    void Animate(FbxPropertyRef property) {
        FbxAnimStack* stack = FbxAnimStack::CreateInContainer(&scene, "Take");
        FbxAnimLayer* layer = FbxAnimLayer::CreateInContainer(&scene, "");
        stack->ConnectSourceMember(layer);
        FbxGetCurveNode(property, layer, true)->CreateCurve("")->AppendKey({}, 0);
    }
    FbxNode* AddTriangle(const FbxVec3& place) {
        FbxNode* triangle = FbxNode::CreateInContainer(&scene, "");
        FbxMesh* mesh = FbxMesh::CreateInContainer(&scene, "");
        const FbxVec3 points[] = {{-1, -1, 0}, {1, -1, 0}, {0, 1, 0}};
        mesh->BeginPolygon();
        for (int i = 0; i < 3; ++i) {
            mesh->SetControlPointAt(points[i], i);
            mesh->AddPolygon(i);
        }
        triangle->AddNodeAttribute(mesh);
        triangle->LclTranslation().Set(place);
        scene.GetRootNode()->AddChildNode(triangle);
        return triangle;
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene& scene = *FbxScene::Create(manager.get(), "");
    FbxNode& node = *FbxNode::CreateInContainer(&scene, "");
    FbxCamera& camera = *FbxCamera::CreateInContainer(&scene, "");
};

TEST_F(CameraView, LooksAtItsTarget) {
    ExpectNear(camera.EvaluatePosition(), {0, 0, 10, 0});
    ExpectNear(camera.EvaluateLookAtPosition(), {0, 0, 0, 0});
    Animate(node.LclRotation());
    ExpectNear(camera.EvaluateLookAtPosition(), {1, 0, 10, 0});
    FbxNode* target = FbxNode::CreateInContainer(&scene, "");
    target->LclTranslation().Set({3, 0, 0});
    node.SetLookAtTarget(target);
    ExpectNear(camera.EvaluateLookAtPosition(), {3, 0, 0, 0});
}

TEST_F(CameraView, KnowsWhatIsUp) {
    const FbxVec4 eye(0, 0, 10, 0), origin;
    ExpectNear(camera.EvaluateUpDirection(eye, origin), {0, 1, 0, 0});
    // Straight down, where "up" says nothing.
    EXPECT_NEAR(camera.EvaluateUpDirection({0, 10, 0, 0}, origin).Length3(), 1, 1e-9);
    camera.Reset();
    camera.Roll().Set(30.0);
    ExpectNear(camera.EvaluateUpDirection(eye, origin), {-0.5, std::sqrt(0.75), 0, 0});
    // It doesn't flip over from one picture to the next.
    camera.Roll().Set(0.0);
    camera.UpVector().Set({0, -1, 0});
    ExpectNear(camera.EvaluateUpDirection(eye, origin), {0, 1, 0, 0});
    FbxNode* upTarget = FbxNode::CreateInContainer(&scene, "");
    upTarget->LclTranslation().Set({5, 0, 0});
    node.SetUpVectorTarget(upTarget);
    ExpectNear(camera.EvaluateUpDirection(eye, origin), {1, 0, 0, 0});
}

TEST_F(CameraView, PicturesAndRaysAgree) {
    node.LclRotation().Set({0, 90, 0});  // along -Z
    const FbxMatrix4 toCamera = FbxMatrix4(node.ComputeGlobalTransformAt()).Inverse();
    for (const auto projection : {FbxCamera::Projection::kPerspective, FbxCamera::Projection::kOrthogonal}) {
        camera.SetProjection(projection);
        camera.OrthoZoom().Set(0.01);
        for (const double offset : {0.0, 0.1}) {
            camera.FilmOffsetX().Set(offset);
            const FbxMatrix4 toScreen = camera.ComputeWorldToScreen(400, 300, toCamera);
            const FbxVec4 point(0.5, 0.25, 2, 1);
            EXPECT_TRUE(camera.IsPointInFrustum(toScreen, toCamera, point));
            EXPECT_FALSE(camera.IsPointInFrustum(toScreen, toCamera, {0, 0, 11, 1}));
            EXPECT_FALSE(camera.IsPointInFrustum(toScreen, toCamera, {50, 0, 0, 1}));
            if (projection == FbxCamera::Projection::kOrthogonal) continue;
            const FbxVec4 place = toScreen.TransformPointProjective(point);
            const auto x = static_cast<float>((place.x + 1) * 200),
                       y = static_cast<float>((1 - place.y) * 150);
            FbxVec4 way = point.Difference({0, 0, 10, 1});
            way.Normalize3();
            ExpectNear(camera.ComputeScreenToWorldRay(x, y, 400, 300), way);
        }
    }
    ExpectNear(camera.ComputeScreenToWorldRay(9, 9, 0, 0), {0, 0, -1, 0});
    camera.FilmWidth().Set(0.0);
    EXPECT_TRUE(camera.ComputeWorldToScreen(400, 300, toCamera).IsEqual({}));
}

TEST_F(CameraView, LeavesOutOnlyBoxesBeyondOneSide) {
    node.LclRotation().Set({0, 90, 0});
    const FbxMatrix4 toCamera = FbxMatrix4(node.ComputeGlobalTransformAt()).Inverse();
    const FbxMatrix4 toScreen = camera.ComputeWorldToScreen(400, 300, toCamera);
    const auto isSeen = [&](const FbxVec3& low, const FbxVec3& high) {
        std::array<FbxVec4, 8> corners;
        for (int i = 0; i < 8; ++i) {
            corners[i] = {i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z, 1};
        }
        return camera.IsBoundingBoxInFrustum(toScreen, toCamera, corners);
    };
    EXPECT_TRUE(isSeen({-1, -1, -1}, {1, 1, 1}));
    EXPECT_TRUE(isSeen({-100, -100, -100}, {100, 100, 100}));  // around the camera
    EXPECT_FALSE(isSeen({-100, -1, -1}, {-90, 1, 1}));
    EXPECT_FALSE(isSeen({-1, -1, 20}, {1, 1, 30}));
    EXPECT_FALSE(isSeen({-1, -1, -9000}, {1, 1, -8000}));
}

class CameraManipulator : public CameraView {
protected:
    using Action = FbxCameraManipulator::Action;
    CameraManipulator() {
        manipulator.ViewportWidth().Set(1000);
        manipulator.ViewportHeight().Set(1000);
        manipulator.Smooth().Set(false);
        EXPECT_TRUE(manipulator.SetCamera(&camera));
    }
    FbxVec4 Update(double seconds = 0) {
        FbxTimeValue elapsed;
        elapsed.SetSeconds(seconds);
        manipulator.UpdateCamera(elapsed);
        return node.LclTranslation().Get();
    }
    FbxVec4 GetForward() const { return node.ComputeGlobalTransformAt().rows[0]; }
    FbxCameraManipulator& manipulator = *FbxCameraManipulator::CreateInContainer(&scene, "");
};

TEST_F(CameraManipulator, MovesTheCamera) {
    ExpectNear(GetForward(), {0, 0, -1, 0});
    manipulator.DoAction(Action::kOrbit, 270, 0);
    ExpectNear(Update(), {-10, 0, 0, 0});
    ExpectNear(GetForward(), {1, 0, 0, 0});
    manipulator.DoAction(Action::kOrbit, -270, 0);
    manipulator.DoAction(Action::kPan, 100, 50);  // the scene follows the pointer
    ExpectNear(Update(), {-1, 0.5, 10, 0});
    ExpectNear(camera.InterestPosition().Get(), {-1, 0.5, 0, 0});
    manipulator.InvertX().Set(true);
    manipulator.InvertY().Set(true);
    manipulator.DoAction(Action::kPan, 100, 50);
    ExpectNear(Update(), {0, 0, 10, 0});
    manipulator.DoAction(Action::kFreePan, 0, 0, 100);
    ExpectNear(Update(), {0, 0, 9, 0});
    manipulator.DoAction(Action::kDolly, 0, 100000);  // never past what it looks at
    ExpectNear(Update(), {0, 0, 1, 0});

    camera.SetProjection(FbxCamera::Projection::kOrthogonal);
    manipulator.BeginAction(Action::kOrbit, 0, 0);
    EXPECT_EQ(manipulator.GetCurrentAction(), Action::kFreePan);
    manipulator.NotifyAction(0, 0, 500);
    Update();
    EXPECT_DOUBLE_EQ(camera.OrthoZoom().Get(), 0.5);
}

TEST_F(CameraManipulator, TakesItsTimeWhenSmooth) {
    manipulator.Smooth().Set(true);
    manipulator.DoAction(Action::kOrbit, 540, 0);  // to the other side, around and not through
    EXPECT_NEAR(Update(0.05).Length3(), 10, 1e-6);
    for (int i = 0; i < 100; ++i) Update(0.05);
    ExpectNear(node.LclTranslation().Get(), {0, 0, -10, 0});
}

TEST_F(CameraManipulator, FramesWhatItIsAskedFor) {
    EXPECT_FALSE(manipulator.FrameAllNodes());
    AddTriangle({20, 0, 0});
    FbxNode* selected = AddTriangle({0, 30, -5});
    EXPECT_FALSE(manipulator.FrameSelectedNodes());
    selected->SetTagFlag(true);
    EXPECT_TRUE(manipulator.FrameSelectedNodes());
    const FbxVec4 position = Update();
    ExpectNear(camera.InterestPosition().Get(), {0, 30, -5, 0});
    ExpectNear({position.x, position.y, 0, 0}, {0, 30, 0, 0});
    const double size = std::sqrt(8.0) / camera.FilmAspectRatio().Get();
    const double angle = camera.ComputeFieldOfView(camera.FocalLength().Get()) * kRadiansPerDegree;
    EXPECT_NEAR(position.z, -5 + size / std::atan(angle / 2), 1e-6);

    selected->LclTranslation().Set({0, 30, -50});
    AddTriangle({0, 30, 400});  // behind the camera
    manipulator.FrameScreenPoint(500, 500);
    EXPECT_NEAR(Update().z, position.z - 45, 1e-6);
    ExpectNear(camera.InterestPosition().Get(), {0, 30, -50, 0});
}

TEST_F(CameraManipulator, GivesTheCameraBack) {
    manipulator.Restore().Set(true);
    manipulator.DoAction(Action::kPan, 100, 0);
    Update();
    manipulator.SetCamera(nullptr);
    ExpectNear(node.LclTranslation().Get(), {0, 0, 10, 0});
    manipulator.SetCamera(&camera);
    manipulator.DoAction(Action::kPan, 100, 0);
    Update();
    manipulator.Destroy();
    ExpectNear(node.LclTranslation().Get(), {0, 0, 10, 0});

    auto* other = FbxCameraManipulator::CreateInContainer(&scene, "");
    other->Restore().Set(true);
    EXPECT_TRUE(other->SetCamera(&camera));
    Animate(node.LclTranslation());
    auto* third = FbxCameraManipulator::CreateInContainer(&scene, "");
    EXPECT_FALSE(third->SetCamera(&camera));  // keys would move it
    scene.Destroy();                          // with a camera to give back
}

}  // namespace
}  // namespace fbxkit
