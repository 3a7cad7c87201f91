#include <gtest/gtest.h>

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/camera_switcher.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

class SceneSettings : public testing::Test {
protected:
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene* scene = FbxScene::Create(manager.get(), "scene");
    FbxGlobalSettings& settings = *scene->GetGlobalSettings();
    FbxGlobalLightSettings& lights = scene->GetLightSettings();
    FbxGlobalCameraSettings& cameras = scene->GetCameraSettings();
    FbxResultStatus status;
};

TEST_F(SceneSettings, GlobalDefaults) {
    EXPECT_EQ(settings.GetAxisConvention(), FbxAxisConvention());
    EXPECT_EQ(settings.GetOriginalUpAxis(), -1);
    EXPECT_EQ(settings.GetTimeMode(), FbxTimeMode::kFps30);
    EXPECT_EQ(settings.GetTimeProtocol(), FbxTimeProtocol::kFrameCount);
    EXPECT_EQ(settings.GetCustomFrameRate(), -1.0);
    EXPECT_EQ(settings.GetDefaultCamera(), "Producer Perspective");
    EXPECT_EQ(settings.GetTimelineDefaultTimeSpan().stop.GetTicks(), kTicksPerSecond);
    EXPECT_STREQ(settings.TimeMode().GetEnumValue(18), "TimeModeCount");
}

TEST_F(SceneSettings, GlobalValuesFromFilesAreMadeUsable) {
    settings.FindProperty("UpAxis").Set(5);
    settings.FindProperty("UpAxisSign").Set(0);
    settings.FindProperty("FrontAxisSign").Set(-7);
    EXPECT_EQ(settings.GetAxisConvention().upAxis, 0);
    EXPECT_EQ(settings.GetAxisConvention().upSign, 1);
    EXPECT_EQ(settings.GetAxisConvention().frontSign, -1);
    settings.SetCustomFrameRate(12.5);
    EXPECT_EQ(settings.GetCustomFrameRate(), -1.0);
    settings.SetTimeMode(FbxTimeMode::kCustom);
    EXPECT_EQ(settings.GetCustomFrameRate(), 12.5);
}

TEST_F(SceneSettings, TimeMarkers) {
    const FbxTimeMarker marker{"A|B", FbxTimeValue((std::int64_t{1} << 60) + 1), true};
    settings.AddTimeMarker(marker);
    EXPECT_EQ(settings.FindPropertyHierarchical("TimeMarker|0").Get<FbxUtf8String>(),
              "A|B|1152921504606846977|1");
    EXPECT_EQ(settings.GetTimeMarker(0), marker);

    settings.ReplaceTimeMarker(1, marker, &status);
    EXPECT_EQ(status.GetCode(), kStatusIndexOutOfRange);
    settings.ReplaceTimeMarker(0, {"B"}, &status);
    EXPECT_EQ(settings.GetTimeMarker(0), FbxTimeMarker{"B"});
    EXPECT_FALSE(settings.SetCurrentTimeMarker(1, &status));
    EXPECT_TRUE(settings.SetCurrentTimeMarker(0, &status));
    settings.RemoveAllTimeMarkers();
    EXPECT_EQ(settings.GetTimeMarkerCount(), 0);
    EXPECT_EQ(settings.GetCurrentTimeMarker(), -1);
}

TEST_F(SceneSettings, TimeMarkersOfAFile) {
    struct Case {
        const char* text;
        FbxTimeMarker marker;
        int code = kStatusSuccess;
    };
    const Case cases[] = {
        {"Start|141120000|1", {"Start", FbxTimeValue(kTicksPerSecond), true}},
        {"a|2.5|0", {"a", FbxTimeValue(2)}},
        {"a|1e300|0", {"a", FbxTimeInfinite}},
        {"a|nan|0", {"a"}},
        {"a|1", {}, kStatusFailure},
        {"abc", {}, kStatusFailure},
    };
    int index = 0;
    for (const Case& c : cases) {
        settings.TimeMarker().CreateChild(FbxUtf8String(index++), kKStringType).Set(c.text);
    }
    index = 0;
    for (const Case& c : cases) {
        EXPECT_EQ(settings.GetTimeMarker(index++, &status), c.marker) << c.text;
        EXPECT_EQ(status.GetCode(), c.code) << c.text;
    }
    settings.GetTimeMarker(index, &status);
    EXPECT_EQ(status.GetCode(), kStatusIndexOutOfRange);
}

TEST_F(SceneSettings, CopyResolvesWhatDependsOnTheProcess) {
    settings.AmbientColor().Set({2, -1, 0.5});
    settings.AddTimeMarker({"one"});
    settings.AddTimeMarker({"two"});
    settings.SetCurrentTimeMarker(1);
    auto* copy = FbxGlobalSettings::Create(manager.get(), "");
    for (int i = 0; i < 3; ++i) copy->AddTimeMarker({"old"});
    copy->Copy(settings);
    EXPECT_EQ(copy->TimeMode().Get(), FbxTimeMode::kFps30);
    EXPECT_EQ(copy->AmbientColor().Get().x, 1);
    EXPECT_EQ(copy->GetTimeMarkerCount(), 2);
    EXPECT_EQ(copy->GetTimeMarker(1).name, "two");
    EXPECT_EQ(copy->GetCurrentTimeMarker(), 1);
}

TEST_F(SceneSettings, LightsStayInRange) {
    EXPECT_EQ(lights.GetAmbientColor(), FbxColorValue(0.4, 0.4, 0.4, 0));
    lights.SetFogStart(2000);
    EXPECT_EQ(lights.GetFogStart(), 1000);
    lights.SetFogEnd(0.1);
    EXPECT_EQ(lights.GetFogEnd(), 1000);
    lights.SetFogStart(-5);
    EXPECT_EQ(lights.GetFogStart(), 0);
    lights.SetShadowIntensity(500);
    EXPECT_EQ(lights.GetShadowIntensity(), 300);

    lights.AddShadowPlane({});
    lights.GetShadowPlane(0)->enable = false;
    EXPECT_FALSE(lights.GetShadowPlane(0, &status)->enable);
    EXPECT_EQ(lights.GetShadowPlane(1, &status), nullptr);
    EXPECT_EQ(status.GetCode(), kStatusIndexOutOfRange);
    lights.RestoreDefaultSettings();
    EXPECT_EQ(lights.GetShadowPlaneCount(), 0);
}

TEST_F(SceneSettings, ProducerCameras) {
    FbxCamera* top = cameras.GetCameraProducerTop();
    EXPECT_STREQ(top->GetNode()->GetName(), "Producer Top");
    EXPECT_EQ(top->Position().Get().y, 10000);
    EXPECT_EQ(top->UpVector().Get().z, -1);
    EXPECT_FALSE(top->GetNode()->Show().Get());
    EXPECT_EQ(top->FindScene(), nullptr);
    EXPECT_TRUE(cameras.IsProducerCamera(top));
    EXPECT_EQ(cameras.GetCameraProducerTop(), top);

    FbxNode* node = FbxNode::CreateInContainer(scene, "Producer Top");
    FbxCamera* read = FbxCamera::CreateInContainer(scene, "read");
    node->SetNodeAttribute(read);
    FbxObject* extra = FbxObject::CreateInContainer(scene, "extra");
    node->ConnectSrcObject(extra);
    read->Position().Set({1, 2, 3});
    EXPECT_FALSE(cameras.IsProducerCamera(read));
    EXPECT_FALSE(cameras.CopyProducerCamera("Camera Switcher", read, true));
    EXPECT_TRUE(cameras.CopyProducerCamera("Producer Top", read, true));
    EXPECT_EQ(top->Position().Get().y, 2);
    EXPECT_TRUE(top->GetNode()->IsConnectedSrcObject(extra));
    EXPECT_FALSE(top->GetNode()->IsConnectedSrcObject(read));

    cameras.RestoreDefaultSettings();
    EXPECT_EQ(top->Position().Get().y, 10000);
}

TEST_F(SceneSettings, CopiesHaveTheirOwnTimeMarkers) {
    auto* original = FbxGlobalSettings::Create(manager.get(), "");
    original->AddTimeMarker({"Start", FbxTimeValue(5), false});
    FbxObject* heir = manager->CreateObjectOfClass(FbxGlobalSettings::ClassId(), "", {.prototype = original});
    auto* other = FbxGlobalSettings::Create(manager.get(), "");
    for (int i = 0; i < 3; ++i) other->AddTimeMarker({"Other", FbxTimeValue(i), false});
    for (FbxGlobalSettings* copy : {static_cast<FbxGlobalSettings*>(heir), other}) {
        copy->Copy(*original);
        for (const FbxGlobalSettings* both : {original, copy}) {
            EXPECT_EQ(both->GetTimeMarkerCount(), 1);
            EXPECT_EQ(both->GetTimeMarker(0).name, "Start");
        }
    }
}

TEST_F(SceneSettings, DefaultCamera) {
    struct Case {
        const char* name;
        int code;
    };
    FbxNode::CreateInContainer(scene, "mine");
    for (const Case& c :
         {Case{"Producer Top", 0}, {"Camera Switcher", 0}, {"mine", 0}, {"", 3}, {"producer top", 1}}) {
        EXPECT_EQ(cameras.SetDefaultCamera(c.name, &status), c.code == 0) << c.name;
        EXPECT_EQ(status.GetCode(), c.code) << c.name;
    }
    EXPECT_EQ(cameras.GetDefaultCamera(), "mine");
}

TEST_F(SceneSettings, ANewCameraSwitcherEndsTheNodeOfTheOldOne) {
    const auto addSwitcher = [&](const char* name) {
        auto* switcher = FbxCameraSwitcher::CreateInContainer(scene, name);
        FbxNode::CreateInContainer(scene, name)->SetNodeAttribute(switcher);
        cameras.SetCameraSwitcher(switcher);
        return switcher;
    };
    FbxCameraSwitcher* first = addSwitcher("first");
    cameras.SetCameraSwitcher(first);
    EXPECT_TRUE(scene->FindSrcObject<FbxNode>("first"));
    FbxCameraSwitcher* second = addSwitcher("second");
    EXPECT_FALSE(scene->FindSrcObject<FbxNode>("first"));
    EXPECT_EQ(cameras.GetCameraSwitcher(), second);
}

}  // namespace
}  // namespace fbxkit
