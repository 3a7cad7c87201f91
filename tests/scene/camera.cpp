#include "fbxkit/attributes/camera.h"

#include <gtest/gtest.h>

#include "fbxkit/attributes/camera_switcher.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/shading/file_texture.h"

namespace fbxkit {
namespace {

class Camera : public testing::Test {
protected:
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxCamera& camera = *FbxCamera::Create(manager.get(), "camera");
};

TEST_F(Camera, Defaults) {
    struct Case {
        const char* property;
        double value;
    };
    for (const Case& c : {Case{"FieldOfView", 25.114999771118164},
                          {"FieldOfViewX", 40},
                          {"FilmAspectRatio", 4.0 / 3.0},
                          {"NearPlane", 10},
                          {"FarPlane", 4000},
                          {"ApertureMode", 2},
                          {"2D Magnifier Zoom", 100},
                          {"FrameSamplingType", 1}}) {
        EXPECT_DOUBLE_EQ(camera.FindProperty(c.property).Get<double>(), c.value) << c.property;
    }
    EXPECT_DOUBLE_EQ(camera.FocalLength().Get(), camera.ComputeFocalLength(25.115));
    EXPECT_DOUBLE_EQ(camera.ComputeFieldOfView(camera.ComputeFocalLength(60)), 60);
    EXPECT_EQ(camera.ComputeFieldOfView(0), 0);
    EXPECT_EQ(camera.ComputeFocalLength(0), 0);
    // The last one shows that the names in the code and the table have the same order.
    EXPECT_STREQ(camera.FrameSamplingType().GetName(), "FrameSamplingType");
    EXPECT_STREQ(camera.CameraProjectionType().GetEnumValue(1), "Orthogonal");
}

TEST_F(Camera, PlanesNeverPassEachOther) {
    camera.SetNearPlane(5000);
    EXPECT_EQ(camera.GetFarPlane(), 5000);
    camera.SetFarPlane(1);
    EXPECT_EQ(camera.GetNearPlane(), 1);
    camera.SetNearPlane(0);
    EXPECT_EQ(camera.GetNearPlane(), 0.001);
    camera.SetNearPlane(1e9);
    EXPECT_EQ(camera.GetNearPlane(), 600000);
}

TEST_F(Camera, FormatsKeepTheAspectMode) {
    using Aspect = FbxCamera::Aspect;
    struct Case {
        Aspect before;
        int format;
        double width, height;
        Aspect after;
    };
    const Case cases[] = {
        {Aspect::kWindowSize, 9, 128, 128, Aspect::kFixedResolution},
        {Aspect::kFixedRatio, 9, 1.3333333333, 1, Aspect::kFixedRatio},
        {Aspect::kFixedWidth, 5, 1920, 0.5625, Aspect::kFixedWidth},
        {Aspect::kFixedHeight, 6, 4.0 / 3.0, 480, Aspect::kFixedHeight},
    };
    for (const Case& c : cases) {
        camera.SetAspect(c.before, 300, 200);
        camera.SetFormat(c.format);
        EXPECT_DOUBLE_EQ(camera.AspectWidth().Get(), c.width) << c.format;
        EXPECT_DOUBLE_EQ(camera.AspectHeight().Get(), c.height) << c.format;
        EXPECT_EQ(camera.GetAspectRatioMode(), c.after);
        EXPECT_EQ(camera.GetFormat(), c.format);
    }
    camera.SetPixelRatio(camera.GetPixelRatio());
    EXPECT_EQ(camera.GetFormat(), 6);
    camera.SetPixelRatio(100);
    EXPECT_EQ(camera.GetPixelRatio(), 20);
    EXPECT_EQ(camera.GetFormat(), 0);
    camera.SetFormat(11);
    EXPECT_EQ(camera.GetFormat(), 0);
}

TEST_F(Camera, AspectSizesNeverVanish) {
    using Aspect = FbxCamera::Aspect;
    struct Case {
        Aspect mode;
        double width, height;
    };
    const Case cases[] = {
        {Aspect::kWindowSize, 0, 0},      {Aspect::kFixedRatio, 0.001, 1},
        {Aspect::kFixedResolution, 1, 1}, {Aspect::kFixedWidth, 1, 0.001},
        {Aspect::kFixedHeight, 0.001, 1}, {static_cast<Aspect>(7), 0.001, 1},  // unknown: the size stays
    };
    for (const Case& c : cases) {
        camera.CameraFormat().Set(3);
        camera.SetAspect(c.mode, 0, 0);
        EXPECT_EQ(camera.AspectWidth().Get(), c.width);
        EXPECT_EQ(camera.AspectHeight().Get(), c.height);
        EXPECT_EQ(camera.GetAspectRatioMode(), c.mode);
        EXPECT_EQ(camera.GetFormat(), 0);
    }
}

TEST_F(Camera, LengthsFollowPixelCounts) {
    EXPECT_EQ(FbxCamera::ScaleByPixelCounts(200, 100, 3), 1.5);
    EXPECT_EQ(FbxCamera::ScaleByPixelCounts(0, 4, 3), 12);
    EXPECT_EQ(FbxCamera::ScaleByPixelCounts(4, 0, 3), 0.75);
}

TEST_F(Camera, ForegroundShowsTexturesOnly) {
    auto* texture = FbxFileTexture::Create(manager.get(), "texture");
    camera.SetForegroundTexture(&camera);
    EXPECT_EQ(camera.GetForegroundTexture(), nullptr);
    camera.SetForegroundTexture(texture);
    EXPECT_EQ(camera.GetForegroundTexture(), texture);
    EXPECT_EQ(camera.ForegroundTexture().GetSrcObjectCount(), 1);
}

TEST_F(Camera, Film) {
    camera.SetApertureFormat(7);
    EXPECT_EQ(camera.GetSqueezeRatio(), 2);
    EXPECT_EQ(camera.FilmAspectRatio().Get(), 0.864 / 0.732);
    camera.SetApertureWidth(0);
    EXPECT_EQ(camera.GetApertureWidth(), 0.0001);
    EXPECT_EQ(camera.GetApertureFormat(), 0);
    EXPECT_EQ(camera.FilmAspectRatio().Get(), 0.0001 / 0.732);
}

TEST_F(Camera, SwitcherCopiesReplaceNames) {
    auto* from = FbxCameraSwitcher::Create(manager.get(), "");
    auto* to = FbxCameraSwitcher::Create(manager.get(), "");
    EXPECT_EQ(from->GetDefaultCameraIndex(), 1);
    EXPECT_EQ(from->AddCameraName("front"), 0);
    EXPECT_EQ(to->AddCameraName("old"), 0);
    EXPECT_EQ(to->AddCameraName("older"), 1);
    to->Copy(*from);
    EXPECT_EQ(to->GetCameraNameCount(), 1);
    EXPECT_STREQ(to->GetCameraName(0), "front");
    EXPECT_EQ(to->GetCameraName(1), nullptr);
}

}  // namespace
}  // namespace fbxkit
