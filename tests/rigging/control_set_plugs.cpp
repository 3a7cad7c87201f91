#include <gtest/gtest.h>

#include "fbxkit/registration/kit.h"
#include "fbxkit/rigging/control_set_plug.h"

namespace fbxkit {
namespace {

/// Files refer to the properties by name.
TEST(ControlSetPlugs, HaveAPropertyForWhatARigControls) {
    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    const FbxControlSetPlug& plug = *FbxControlSetPlug::Create(manager.get(), "");
    EXPECT_TRUE(plug.UseAxis().Get());
    EXPECT_EQ(plug.ControlSetType().Get(), 0);
    EXPECT_STREQ(plug.ControlSetType().GetEnumValue(2), "IK Only");

    EXPECT_EQ(plug.LinkProperty(0), plug.FindProperty("Hips"));
    EXPECT_EQ(plug.LinkProperty(67), plug.FindProperty("Reference"));
    EXPECT_EQ(plug.EffectorProperty(0), plug.FindProperty("HipsEffector"));
    EXPECT_EQ(plug.EffectorProperty(43), plug.FindProperty("RightFootExtraFingerEffector"));
    EXPECT_EQ(plug.LinkProperty(240).GetUserTag(), 1240);

    int linkCount = 0;
    for (int id = -1; id <= 241; ++id) linkCount += plug.LinkProperty(id).IsValid();
    EXPECT_EQ(linkCount, 221);
    for (const int id : {70, 87, 96, 97}) EXPECT_FALSE(plug.LinkProperty(id).IsValid()) << id;
    for (const int id : {-1, 44}) EXPECT_FALSE(plug.EffectorProperty(id).IsValid()) << id;
}

}  // namespace
}  // namespace fbxkit
