#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numbers>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/geometry/mesh.h"
#include "tests/studio3ds/loaded_file.h"

namespace fbxkit::test {
namespace {

using enum Fbx3dsTag;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::Pointwise;

/// A triangle around (5, 0, 0), whose own space begins there and is turned by 90 degrees.
const std::string kTurned = Chunk(MESH_MATRIX, Floats({0, 1, 0, -1, 0, 0, 0, 0, 1, 5, 0, 0}));
std::string Mesh(std::string_view name, const std::string& matrix = kTurned) {
    return Chunk(NAMED_OBJECT, Text(name),
                 Chunk(N_TRI_OBJECT, Chunk(POINT_ARRAY, Shorts({3}), Floats({5, 0, 0, 6, 0, 0, 5, 1, 0})),
                       matrix, Chunk(FACE_ARRAY, Shorts({1, 0, 1, 2, 0}))));
}

std::vector<double> Place(const FbxNode& node, int point) {
    const FbxVec4 place =
        node.ComputeGeometryTransformAt().TransformPoint(node.GetMesh()->GetControlPointAt(point));
    return {place.x, place.y, place.z};
}

FbxAnimCurve* Curve(const Loaded3ds& file, const FbxPropertyRef& property, std::string_view channel) {
    return FbxGetCurve(property, file.loaded.Find<FbxAnimLayer>("Base Layer"), "curve", channel);
}

TEST(Studio3dsMotions, PutMeshesWhereTheyWereModelled) {
    // 90 degrees the other way round, as files count them.
    const std::string placed = Track(POS_TRACK_TAG, {{0, {5, 0, 0}}}) +
                               Track(ROT_TRACK_TAG, {{0, {-std::numbers::pi / 2, 0, 0, 1}}});
    const std::string pivot = Chunk(PIVOT, Floats({0, 1, 0}));
    const Loaded3ds file(
        Chunk(MDATA, Mesh("Sail"), Mesh("Flag")) +
            Chunk(KFDATA, Node(OBJECT_NODE_TAG, 0, -1, "Sail", placed),
                  Node(OBJECT_NODE_TAG, 1, -1, "Sail", placed + pivot + Chunk(INSTANCE_NAME, Text("Two")))),
        {"Rescaling"});
    ASSERT_TRUE(file.loaded.isRead) << file.loaded.Message();
    EXPECT_THAT(Place(*file.Node("Sail"), 1), Pointwise(DoubleNear(1e-5), {6.0, 0.0, 0.0}));
    EXPECT_THAT(Place(*file.Node("Sail"), 2), Pointwise(DoubleNear(1e-5), {5.0, 0.0, -1.0}));
    // Without a node.
    EXPECT_THAT(Place(*file.Node("Flag"), 2), Pointwise(DoubleNear(1e-5), {5.0, 0.0, -1.0}));
    // What was mirrored when it was modelled.
    const std::string mirror = Chunk(MESH_MATRIX, Floats({-1, 0, 0, 0, 1, 0, 0, 0, 1, 5, 0, 0}));
    const Loaded3ds mirrored(
        Chunk(MDATA, Mesh("Sail", mirror)) +
            Chunk(KFDATA, Node(OBJECT_NODE_TAG, 0, -1, "Sail", Track(POS_TRACK_TAG, {{0, {5, 0, 0}}}))),
        {"Rescaling"});
    EXPECT_THAT(Place(*mirrored.Node("Sail"), 1), Pointwise(DoubleNear(1e-5), {6.0, 0.0, 0.0}));
    // An instance with a pivot of its own: the pivot comes to the node's place.
    EXPECT_EQ(file.Node("Sail.Two")->GetMesh(), file.Node("Sail")->GetMesh());
    EXPECT_THAT(Place(*file.Node("Sail.Two"), 1), Pointwise(DoubleNear(1e-5), {7.0, 0.0, 0.0}));
}

TEST(Studio3dsMotions, BuildTheTree) {
    const Loaded3ds file(Chunk(KFDATA,
                               Node(OBJECT_NODE_TAG, 7, 3, "$$$DUMMY", Chunk(INSTANCE_NAME, Text("Hand"))),
                               Node(OBJECT_NODE_TAG, 3, -1, "Arm"), Node(OBJECT_NODE_TAG, 4, 99, "Lost"),
                               Node(OBJECT_NODE_TAG, 5, 6, "Ring1"), Node(OBJECT_NODE_TAG, 6, 5, "Ring2"),
                               Node(CAMERA_NODE_TAG, 8, 7, "Eye"), Node(TARGET_NODE_TAG, 9, 3, "Eye")));
    const auto parentOf = [&](std::string_view name) {
        return std::string(file.Node(name)->GetParentNode()->GetName());
    };
    EXPECT_EQ(parentOf("$$$DUMMY.Hand"), "Arm");
    EXPECT_EQ(parentOf("Arm"), "Fbx_Root");
    EXPECT_EQ(parentOf("Lost"), "Fbx_Root");
    EXPECT_EQ(parentOf("Eye"), "$$$DUMMY.Hand");
    EXPECT_EQ(parentOf("Eye.Target"), "Arm");
    // A ring is cut.
    EXPECT_EQ(parentOf("Ring1"), "Fbx_Root");
    EXPECT_EQ(parentOf("Ring2"), "Ring1");

    const auto oldNode = [](std::string_view name, int parent) {
        return Chunk(OBJECT_NODE_TAG, Chunk(NODE_HDR, Text(name), Shorts({0, 0, parent})));
    };
    const Loaded3ds old(Chunk(KFDATA, oldNode("Arm", -1), oldNode("Hand", 0)));
    EXPECT_EQ(old.Node("Hand")->GetParentNode(), old.Node("Arm"));
}

TEST(Studio3dsMotions, PassOnUnevenScales) {
    const std::string turned = Track(ROT_TRACK_TAG, {{0, {std::numbers::pi / 4, 0, 0, 1}}});
    const Loaded3ds file(
        Chunk(KFDATA, Node(OBJECT_NODE_TAG, 0, -1, "Wide", Track(SCL_TRACK_TAG, {{0, {4, 1, 1}}})),
              Node(OBJECT_NODE_TAG, 1, 0, "Leaf", turned)),
        {"Rescaling"});
    const double half = std::sqrt(0.5);
    const FbxVec4 x = file.Node("Leaf")->ComputeGlobalTransformAt().TransformPoint({1, 0, 0, 1});
    EXPECT_THAT((std::vector{x.x, x.y, x.z}), Pointwise(DoubleNear(1e-5), {4 * half, 0.0, half}));
}

/// Records have places in the scene, tracks those below the parent.
TEST(Studio3dsMotions, LeaveLightsAndCamerasWhereTheirRecordsAre) {
    const std::string objects =
        Chunk(NAMED_OBJECT, Text("Lamp"), Chunk(N_DIRECT_LIGHT, Floats({7, 1, 0}))) +
        Chunk(NAMED_OBJECT, Text("Eye"), Chunk(N_CAMERA, Floats({7, 1, 0, 0, 0, 0, 0, 48})));
    const std::string car =
        Track(POS_TRACK_TAG, {{0, {9, 0, 0}}}) + Track(ROT_TRACK_TAG, {{0, {std::numbers::pi / 2, 0, 0, 1}}});
    const Loaded3ds file(Chunk(MDATA, objects) + Chunk(KFDATA, Node(OBJECT_NODE_TAG, 0, -1, "Car", car),
                                                       Node(LIGHT_NODE_TAG, 1, 0, "Lamp"),
                                                       Node(CAMERA_NODE_TAG, 2, 0, "Eye")));
    for (const char* name : {"Lamp", "Eye"}) {
        ASSERT_EQ(file.Node(name)->GetParentNode(), file.Node("Car"));
        const FbxVec4 place = file.Node(name)->ComputeGlobalTransformAt().GetTranslation();
        EXPECT_THAT((std::vector{place.x, place.y, place.z}),
                    Pointwise(DoubleNear(1e-4), {7 * 2.54, 0.0, -2.54}));
    }
}

TEST(Studio3dsMotions, LeaveMeshesWithoutTracksWhereTheyWereModelled) {
    const std::string car = Track(POS_TRACK_TAG, {{0, {9, 0, 0}}}) +
                            Track(ROT_TRACK_TAG, {{0, {std::numbers::pi / 2, 0, 0, 1}}}) +
                            Track(SCL_TRACK_TAG, {{0, {2, 2, 2}}});
    const std::string pivot = Chunk(PIVOT, Floats({0, 1, 0}));
    // The flag stands before its parent.
    const Loaded3ds file(
        Chunk(MDATA, Mesh("Sail"), Mesh("Flag")) + Chunk(KFDATA, Node(OBJECT_NODE_TAG, 2, 1, "Flag", pivot),
                                                         Node(OBJECT_NODE_TAG, 1, 0, "Sail", pivot),
                                                         Node(OBJECT_NODE_TAG, 0, -1, "Car", car)),
        {"Rescaling"});
    for (const char* name : {"Sail", "Flag"}) {
        EXPECT_THAT(Place(*file.Node(name), 1), Pointwise(DoubleNear(1e-5), {6.0, 0.0, 0.0})) << name;
        EXPECT_THAT(Place(*file.Node(name), 2), Pointwise(DoubleNear(1e-5), {5.0, 0.0, -1.0})) << name;
    }
}

TEST(Studio3dsMotions, LeaveTargetsInTheScene) {
    const std::string camera =
        Chunk(NAMED_OBJECT, Text("Eye"), Chunk(N_CAMERA, Floats({0, 0, 0, 7, 0, 0, 0, 48})));
    const std::string car = Node(OBJECT_NODE_TAG, 0, -1, "Car", Track(POS_TRACK_TAG, {{0, {9, 0, 0}}})) +
                            Node(CAMERA_NODE_TAG, 1, 0, "Eye");
    for (const std::string& target : {std::string(), Node(TARGET_NODE_TAG, 2, -1, "Eye")}) {
        const Loaded3ds file(Chunk(MDATA, camera) + Chunk(KFDATA, car, target), {"Rescaling"});
        EXPECT_EQ(file.Node("Eye.Target")->ComputeGlobalTransformAt().GetTranslation().x, 7);
    }
}

TEST(Studio3dsMotions, BecomeCurves) {
    const double quarter = std::numbers::pi / 2;
    const std::string tracks =
        Track(POS_TRACK_TAG, {{0, {1, 2, 3}},
                              {10, {9, 0, 0}, 5, {0.5, -1}},
                              {10, {8, 0, 0}},
                              {5, {7, 0, 0}},
                              {20, {0, 0, 0}}}) +
        Track(ROT_TRACK_TAG,
              {{0, {quarter, 1, 0, 0}}, {30, {quarter, 1, 0, 0}}, {60, {8 * quarter, 1, 0, 0}}}) +
        Track(SCL_TRACK_TAG, {{0, {1, 2, 3}}});
    const std::string sections = Chunk(KFDATA, Node(OBJECT_NODE_TAG, 0, -1, "Box", tracks));
    const Loaded3ds file(sections, {"Filter"});
    const FbxNode& box = *file.Node("Box");
    EXPECT_THAT(Numbers(box.LclTranslation().Get()), ElementsAre(1, 3, -2));
    EXPECT_THAT(Numbers(box.LclRotation().Get()), Pointwise(DoubleNear(1e-4), {-90.0, 0.0, 0.0}));
    EXPECT_THAT(Numbers(box.LclScaling().Get()), ElementsAre(1, 3, 2));

    const FbxAnimCurve* x = Curve(file, box.LclTranslation(), "X");
    EXPECT_THAT(x->GetKeyValues(), ElementsAre(1, 9, 0));
    EXPECT_EQ(x->KeyGetTime(1), FbxTimeValue(kTicksPerSecond / 3));
    EXPECT_EQ(x->KeyGet(1).GetDataFloat(kKeyTension), 0.5F);
    EXPECT_EQ(x->KeyGet(1).GetDataFloat(kKeyBias), -1);
    // Each key turns on, here by two whole turns at the end.
    const FbxAnimCurve* turn = Curve(file, box.LclRotation(), "X");
    EXPECT_NEAR(turn->KeyGetValue(1), -180, 1e-3);
    EXPECT_NEAR(turn->KeyGetValue(2), -900, 1e-3);
    const FbxTakeRecord* take = file.loaded.scene->GetTakeRecord("Take 001");
    ASSERT_NE(take, nullptr);
    EXPECT_EQ(take->localTimeSpan.stop, FbxTimeValue(2 * kTicksPerSecond));

    const Loaded3ds still(sections, {"Animation"});
    EXPECT_THAT(Numbers(still.Node("Box")->LclTranslation().Get()), ElementsAre(1, 3, -2));
    EXPECT_EQ(still.loaded.scene->GetCurrentAnimStack(), nullptr);
}

TEST(Studio3dsMotions, LoseOnlyKeysThatDontShow) {
    // Brightness goes up in a straight line and down again.
    std::vector<Key> keys;
    for (int frame = 0; frame <= 40; ++frame) {
        const double value = frame <= 20 ? frame / 20.0 : 2 - frame / 20.0;
        keys.push_back({frame, {value, value, value}});
    }
    const Loaded3ds file(
        Chunk(MDATA, Chunk(NAMED_OBJECT, Text("Bulb"), Chunk(N_DIRECT_LIGHT, Floats({0, 0, 0})))) +
        Chunk(KFDATA, Node(LIGHT_NODE_TAG, 0, -1, "Bulb", Track(COL_TRACK_TAG, keys))));
    const FbxAnimCurve* red = Curve(file, file.Node("Bulb")->GetLight()->Color(), "X");
    EXPECT_LT(red->KeyGetCount(), 10);
    for (const Key& key : keys) {
        const FbxTimeValue time(key.frame * FbxTimeModeTicksPerFrame(FbxTimeMode::kFps30));
        EXPECT_NEAR(red->Evaluate(time), key.value[0], 0.011) << key.frame;
    }
}

}  // namespace
}  // namespace fbxkit::test
