#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/attributes/camera_stereo.h"
#include "fbxkit/attributes/camera_switcher.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/attributes/marker.h"
#include "fbxkit/attributes/null.h"
#include "fbxkit/attributes/skeleton.h"
#include "tests/support/loaded_scene.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using test::FbxField;
using test::LoadedScene;
using test::Numbers;
using test::Properties;
using test::SceneFields;
using test::SceneObject;
using testing::ElementsAre;

/// A scene with one node attribute.
struct AttributeScene : LoadedScene {
    explicit AttributeScene(const std::string& subType, std::vector<FbxField> fields = {})
        : LoadedScene(SceneFields({SceneObject("NodeAttribute", 1, "It", subType, std::move(fields))})) {
        EXPECT_TRUE(isRead) << Message();
    }
    template <class T>
    const T& Get() const {
        const T* const attribute = Find<T>("It");
        if (!attribute) throw std::runtime_error("no attribute of that class");
        return *attribute;
    }
};

FbxField OldProperties(std::vector<FbxField> fields) {
    return {.name = "Properties", .block = std::move(fields)};
}

TEST(Fbx7Attributes, AreOfTheClassThatTheirSubtypeNames) {
    struct Case {
        const char* subType;
        FbxNodeAttributeType type;
    };
    using enum FbxNodeAttributeType;
    constexpr Case kCases[] = {
        {"Null", kNull},
        {"Light", kLight},
        {"Camera", kCamera},
        {"CameraStereo", kCameraStereo},
        {"CameraSwitcher", kCameraSwitcher},
        {"LodGroup", kLodGroup},
        {"CachedEffect", kCachedEffect},
        {"Optical", kOpticalReference},
        {"OpticalMarker", kMarker},
        {"Effector", kSkeleton},
        {"null", kUnknown},
    };
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.subType);
        EXPECT_EQ(AttributeScene(c.subType).Get<FbxNodeAttribute>().GetAttributeType(), c.type);
    }
}

TEST(Fbx7Attributes, OfOldSkeletonsHaveTheirSizesInPlainFields) {
    const FbxField block = OldProperties({{"Size", {0.33}}, {"Color", {0.1, 0.2, 0.3}}});
    struct Case {
        const char* subType;
        std::vector<FbxField> fields;
        FbxSkeletonType type;
        double size;
        double red;
    };
    const double white = FbxSkeleton::GetLimbNodeColorDefault().GetRed();
    const Case cases[] = {
        {"LimbNode", {{"Size", {0.33}}}, FbxSkeletonType::kLimbNode, 33, white},
        {"LimbNode", {block, {"Size", {5.0}}}, FbxSkeletonType::kLimbNode, 0.33, 0.1},
        {"Limb", {block, {"LimbLength", {2.5}}}, FbxSkeletonType::kLimb, 0.33, 0.1},
        {"Root", {block}, FbxSkeletonType::kRoot, 0.33, white},
        {"Effector", {block}, FbxSkeletonType::kEffector, FbxSkeleton::GetSizeDefault(), white},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.subType);
        const AttributeScene scene(c.subType, c.fields);
        const auto& skeleton = scene.Get<FbxSkeleton>();
        EXPECT_EQ(skeleton.GetSkeletonType(), c.type);
        EXPECT_DOUBLE_EQ(skeleton.Size().Get(), c.size);
        EXPECT_EQ(skeleton.GetLimbNodeColor().GetRed(), c.red);
        EXPECT_EQ(skeleton.LimbLength().Get(), c.type == FbxSkeletonType::kLimb ? 2.5 : 1.0);
    }
}

TEST(Fbx7Attributes, PropertiesOverruleOlderFields) {
    const AttributeScene scene("Camera",
                               {{"Position", {1.0, 2.0, 3.0}},
                                {"LookAt", {4.0, 5.0, 6.0}},
                                {"ShowAudio", {1}},
                                {"CameraOrthoZoom", {3.0}},
                                Properties({{"P", {"Position", "Vector", "", "A", 7.0, 8.0, 9.0}}})});
    const auto& camera = scene.Get<FbxCamera>();
    EXPECT_THAT(Numbers(camera.Position().Get()), ElementsAre(7, 8, 9));
    EXPECT_THAT(Numbers(camera.InterestPosition().Get()), ElementsAre(4, 5, 6));
    EXPECT_TRUE(camera.ShowAudio().Get());
    EXPECT_EQ(camera.OrthoZoom().Get(), 3);
}

TEST(Fbx7Attributes, StereoCamerasHaveTheirFileWrittenOut) {
    const TemporaryFolder folder;
    const LoadedScene loaded(folder.Write(
        "scene.fbx", test::WriteFbxFile(SceneFields({SceneObject(
                         "NodeAttribute", 1, "Eyes", "CameraStereo",
                         {Properties({{"P", {"PrecompFileName", "KString", "", "", "/gone/eyes.bin"}},
                                      {"P", {"RelativePrecompFileName", "KString", "", "", "eyes.bin"}}}),
                          {"PrecompFileContent", {test::FbxBlob(4, std::byte{'x'})}}})}))));
    const auto* camera = loaded.Find<FbxCameraStereo>("Eyes");
    ASSERT_NE(camera, nullptr) << loaded.Message();
    EXPECT_EQ(camera->PrecompFileName().Get(), folder.Path("scene.fbm/eyes.bin"));
    EXPECT_EQ(camera->RelativePrecompFileName().Get(), "scene.fbm/eyes.bin");
    EXPECT_EQ(folder.Read("scene.fbm/eyes.bin"), "xxxx");
}

TEST(Fbx7Attributes, SwitchersKnowTheirCamerasByName) {
    const AttributeScene scene("CameraSwitcher",
                               {{"CameraId", {2}}, {"CameraIndexName", {"Model::Front", "Side"}}});
    const auto& switcher = scene.Get<FbxCameraSwitcher>();
    EXPECT_EQ(switcher.GetDefaultCameraIndex(), 2);
    ASSERT_EQ(switcher.GetCameraNameCount(), 2);
    EXPECT_STREQ(switcher.GetCameraName(0), "Front");
    EXPECT_STREQ(switcher.GetCameraName(1), "Side");
}

TEST(Fbx7Attributes, MarkersOfAllAges) {
    const AttributeScene effector("IKEffector",
                                  {OldProperties({{"Look", {3}}, {"Size", {7.0}}}), {"IKPull", {0.5}}});
    const auto& ik = effector.Get<FbxMarker>();
    EXPECT_EQ(ik.GetType(), FbxMarkerType::kIKEffector);
    EXPECT_EQ(ik.Look().Get(), FbxMarker::Shape::kSphere);
    EXPECT_EQ(ik.Size().Get(), 7);
    EXPECT_EQ(ik.GetIKPullValue(), 0.5);

    const auto channel = [](const char* name, double value) {
        return FbxField{"Channel", {name}, {{"Default", {value}}}};
    };
    const AttributeScene oldest(
        "Marker", {channel("Size", 1),
                   {"Channel", {"Color"}, {channel("X", 0.1), channel("Y", 0.2), channel("Z", 0.3)}}});
    EXPECT_THAT(Numbers(oldest.Get<FbxMarker>().Color().Get()), ElementsAre(0.1, 0.2, 0.3));
}

}  // namespace
}  // namespace fbxkit
