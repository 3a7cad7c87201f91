// Where the eyes of a stereo rig are.
#include <gtest/gtest.h>

#include "fbxkit/attributes/camera_stereo.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

using Mode = FbxCameraStereo::Mode;

class AttributeCameraStereo : public testing::Test {
protected:
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxCameraStereo* rig = FbxCameraStereo::Create(manager.get(), "rig");
    FbxCamera* left = FbxCamera::Create(manager.get(), "left");
    FbxCamera* right = FbxCamera::Create(manager.get(), "right");
};

TEST_F(AttributeCameraStereo, ModeSaysHowTheEyesStand) {
    struct Row {
        Mode mode;
        double x;
        double angle;
        double filmOffset;
    };
    constexpr double kShift = 50.8 / 25.4;
    constexpr Row kRows[] = {
        {Mode::kNone, 0, 0, 0},
        {Mode::kConverged, 3, 45 + 5, 0.25},
        {Mode::kOffAxis, 3, 5, 0.25 - kShift},
        {Mode::kParallel, 3, 0, 0},
        {static_cast<Mode>(9), 3, 0, 7},
    };
    rig->InteraxialSeparation().Set(6);
    rig->ZeroParallax().Set(3);
    rig->ToeInAdjust().Set(5);
    rig->FocalLength().Set(50.8);
    rig->FilmOffsetRightCam().Set(0.25);
    right->FilmOffsetX().Set(7);
    EXPECT_EQ(rig->ComputeRightFilmOffsetX(), 0);
    rig->SetRightCamera(right);
    for (const Row& row : kRows) {
        rig->Stereo().Set(row.mode);
        const FbxTransformMatrix rightEye = rig->GetRightCameraLocalMatrix();
        const FbxTransformMatrix leftEye = rig->GetLeftCameraLocalMatrix();
        EXPECT_EQ(rightEye.GetTranslation().x, row.x);
        EXPECT_EQ(leftEye.GetTranslation().x, -row.x);
        EXPECT_NEAR(rightEye.GetRotationEuler().y, row.angle, 1e-9);
        EXPECT_NEAR(leftEye.GetRotationEuler().y, -row.angle, 1e-9);
        EXPECT_NEAR(rig->ComputeRightFilmOffsetX(), row.filmOffset, 1e-12);
        EXPECT_EQ(rig->ComputeLeftFilmOffsetX(), 0);
    }
}

TEST_F(AttributeCameraStereo, NewRigConvergesWithoutTurning) {
    rig->Stereo().Set(Mode::kConverged);
    EXPECT_EQ(rig->GetRightCameraLocalMatrix().GetRotationEuler().y, 0);
}

TEST_F(AttributeCameraStereo, EyesFollowTheNodeOfTheRig) {
    rig->Stereo().Set(Mode::kParallel);
    rig->InteraxialSeparation().Set(6);
    EXPECT_EQ(rig->GetLeftCameraGlobalMatrix().GetTranslation().x, 0);
    FbxNode* node = FbxNode::Create(manager.get(), "node");
    node->SetNodeAttribute(rig);
    EXPECT_EQ(node->GetCameraStereo(), rig);
    node->LclTranslation().Set({0, 10, 0});
    node->LclRotation().Set({0, 0, 90});
    const FbxVec4 position = rig->GetLeftCameraGlobalMatrix().GetTranslation();
    EXPECT_NEAR(position.x, 0, 1e-9);
    EXPECT_NEAR(position.y, 7, 1e-9);
}

TEST_F(AttributeCameraStereo, EyesShareTheLensOfTheRig) {
    EXPECT_FALSE(rig->ConnectProperties());
    rig->SetLeftCamera(left);
    rig->SetRightCamera(right);
    EXPECT_EQ(rig->GetLeftCamera(), left);
    EXPECT_TRUE(rig->ConnectProperties());
    EXPECT_TRUE(left->FocalLength().IsConnectedSrc(rig->FocalLength()));
    EXPECT_TRUE(right->FilmSqueezeRatio().IsConnectedSrc(rig->FilmSqueezeRatio()));
}

}  // namespace
}  // namespace fbxkit
