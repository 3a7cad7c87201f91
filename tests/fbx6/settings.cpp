#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/deformation/pose.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/character_pose.h"
#include "fbxkit/scene/global_settings.h"
#include "tests/fbx6/text_scene.h"

namespace fbxkit {
namespace {

using test::LoadText;
using test::Numbers;
using testing::ElementsAre;

TEST(Fbx6Settings, OfLight) {
    const auto loaded = LoadText(R"(
Version5: {
    AmbientRenderSettings: {
        Version: 101
        AmbientLightColor: 2,0.5,-1,1
    }
    FogOptions: {
        FlogEnable: 1
        FogMode: 2
        FogDensity: 0.5
        FogStart: 2000
        FogEnd: 3000
        FogColor: 0.5,0.5,0.5,0
    }
    ShadowPlanes: {
        Count: 2
        Plane: 1,2,3,0,1,0,1
        Plane: 4,5,6,0,1,0,0
        Plane: 7,8,9,0,1,0,0
        UseShadow: 1
        ShadowIntensity: 500
    }
})");
    FbxGlobalLightSettings& light = loaded->scene->GetLightSettings();
    EXPECT_EQ(light.GetAmbientColor(), FbxColorValue(1, 0.5, 0, 1));
    EXPECT_THAT(Numbers(loaded->scene->GetGlobalSettings()->AmbientColor().Get()), ElementsAre(2, 0.5, -1));
    EXPECT_TRUE(light.GetFogEnable());
    EXPECT_EQ(light.GetFogStart(), 2000);
    EXPECT_EQ(light.GetFogEnd(), 3000);
    EXPECT_EQ(light.GetFogColor(), FbxColorValue(0.5, 0.5, 0.5, 1));
    ASSERT_EQ(light.GetShadowPlaneCount(), 2);
    EXPECT_EQ(light.GetShadowPlane(1)->origin.y, 5);
    EXPECT_FALSE(light.GetShadowPlane(1)->enable);
    EXPECT_TRUE(light.GetShadowEnable());
    EXPECT_EQ(light.GetShadowIntensity(), 300);
}

TEST(Fbx6Settings, OfTimeAndCamera) {
    const auto loaded = LoadText(R"(
Version5: {
    Settings: {
        FrameRate: "24"
        TimeFormat: 1
        SnapOnFrames: 0
        ReferenceTimeIndex: 1
        TimeLineStartTime: 46186158000
        TimeLineStopTime: 92372316000
        TimeMarker: "TimeMarker::Jump" {
            Time: 46186158000
            Loop: 0
        }
        TimeMarker: "TimeMarker::Land" {
            Time: 92372316000
            Loop: 1
        }
    }
    RendererSetting: {
        DefaultCamera: "Model::Producer Top"
        DefaultViewingMode: 2
    }
})");
    const FbxGlobalSettings& settings = *loaded->scene->GetGlobalSettings();
    EXPECT_EQ(settings.GetTimeMode(), FbxTimeMode::kFps24);
    EXPECT_EQ(settings.GetTimeProtocol(), FbxTimeProtocol::kFrameCount);
    EXPECT_EQ(settings.GetTimelineDefaultTimeSpan().start.GetSeconds(), 1);
    EXPECT_EQ(settings.GetTimelineDefaultTimeSpan().stop.GetSeconds(), 2);
    ASSERT_EQ(settings.GetTimeMarkerCount(), 2);
    EXPECT_EQ(settings.GetTimeMarker(1), (FbxTimeMarker{"Land", FbxTimeValue(2 * kTicksPerSecond), true}));
    EXPECT_EQ(settings.GetCurrentTimeMarker(), 1);
    EXPECT_EQ(settings.GetDefaultCamera(), "Producer Top");
    EXPECT_EQ(loaded->scene->GetCameraSettings().GetDefaultCamera(), "Producer Top");
    EXPECT_EQ(loaded->scene->GetCameraSettings().GetDefaultViewingMode(), 2);
}

TEST(Fbx6Poses, HaveTheirNodesByName) {
    const auto loaded = test::LoadObjects(R"(
        Model: "Model::Joint", "LimbNode" { Version: 232 }
        Pose: "Pose::BIND_POSES", "BindPose" {
            Type: "BindPose"
            Version: 100
            NbPoseNodes: 2
            PoseNode:  {
                Node: "Model::Joint"
                Matrix: 1,0,0,0,0,1,0,0,0,0,1,0,7,8,9,1
                Local: 1
            }
            PoseNode:  {
                Node: "Model::Gone"
                Matrix: 1,0,0,0,0,1,0,0,0,0,1,0,7,8,9,1
            }
        }
        Pose: "Pose::Rest", "RestPose" {
            NbPoseNodes: 1
            PoseNode: {
                Node: "Model::Joint"
                Local: 1
            }
        })");
    ASSERT_EQ(loaded->scene->GetPoseCount(), 2);
    const FbxPose& bind = *loaded->scene->GetPoseAt(0);
    ASSERT_TRUE(bind.IsBindPose());
    ASSERT_EQ(bind.GetEntryCount(), 1);
    EXPECT_EQ(bind.GetEntryNode(0), loaded->Find<FbxNode>("Joint"));
    EXPECT_EQ(bind.GetEntryMatrix(0).AsDoubles()[13], 8);
    EXPECT_FALSE(bind.IsEntryLocal(0));
    const FbxPose& rest = *loaded->scene->GetPoseAt(1);
    EXPECT_FALSE(rest.IsBindPose());
    EXPECT_TRUE(rest.IsEntryLocal(0));
    EXPECT_EQ(rest.GetEntryMatrix(0).AsDoubles()[0], 1);
}

TEST(Fbx6Poses, OfCharactersAreScenes) {
    const auto loaded = test::LoadObjects(R"(
        Pose: "Pose::Stand", "CharacterPose" {
            PoseScene: {
                Model: "Model::Hips" {
                    Type: "Limb"
                    Children: "Model::Leg"
                    Pivots: { Package: { PreRotation: 90,0,0 } }
                }
                Model: "Model::Leg" {
                    Vertices: 0,0,0
                    Material: "Material::Skin" { Diffuse: 1,0,0 }
                }
                CHARACTER: {
                    FILTERSET: {
                        PARAM: {
                            NAME: "LeftLegRoll"
                            VALUE0: 30
                        }
                    }
                }
            }
        }
        Pose: "Pose::Empty", "CharacterPose" {
            PoseScene: {
            }
        })");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    ASSERT_EQ(loaded->scene->GetCharacterPoseCount(), 1);
    const auto* pose = loaded->Find<FbxCharacterPose>("Stand");
    ASSERT_TRUE(pose && pose->GetCharacter());
    EXPECT_EQ(pose->GetCharacter()->FindProperty("LeftLegRoll").Get<double>(), 70) << "up to date";
    const FbxNode* hips = pose->GetPoseScene()->GetRootNode()->GetChildNodeAt(0);
    ASSERT_NE(hips, nullptr);
    EXPECT_STREQ(hips->GetName(), "Hips");
    EXPECT_EQ(hips->GetChildNodeCount(), 1);
    EXPECT_THAT(Numbers(hips->PreRotation().Get()), ElementsAre(0, 0, 0)) << "poses have no pivots";
    EXPECT_EQ(pose->GetPoseScene()->GetMaterialCount(), 0);
}

}  // namespace
}  // namespace fbxkit
