// The thresholds and display modes of level-of-detail groups.
#include <gtest/gtest.h>

#include "fbxkit/attributes/lod_group.h"
#include "fbxkit/registration/kit.h"

namespace fbxkit {
namespace {

class AttributeLodGroup : public testing::Test {
protected:
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxLODGroup* group = FbxLODGroup::Create(manager.get(), "group");

    static FbxDistanceValue Metres(float value) { return {value, FbxUnitScale::Meter}; }
    static float GetThreshold(const FbxLODGroup& from, int level) {
        FbxDistanceValue distance;
        return from.GetThreshold(level, distance) ? distance.GetValue() : -1.0f;
    }
};

TEST_F(AttributeLodGroup, ThresholdsHaveNoGaps) {
    EXPECT_EQ(group->GetThresholdCount(), 0);
    EXPECT_TRUE(group->AddThreshold(Metres(1)));
    EXPECT_TRUE(group->AddThreshold(Metres(2)));
    EXPECT_FALSE(group->SetThreshold(5, Metres(9)));
    EXPECT_FALSE(group->SetThreshold(-1, Metres(9)));
    EXPECT_TRUE(group->SetThreshold(2, Metres(3)));
    EXPECT_TRUE(group->SetThreshold(0, Metres(4)));
    EXPECT_EQ(group->GetThresholdCount(), 3);
    EXPECT_TRUE(group->FindPropertyHierarchical("Thresholds|Level2").IsValid());
    EXPECT_EQ(GetThreshold(*group, 0), 4);
    EXPECT_EQ(GetThreshold(*group, 3), -1);

    // As a reader adds one.
    group->FindProperty("Thresholds").CreateChild("Level3", kDistanceType).Set(Metres(7));
    EXPECT_EQ(group->GetThresholdCount(), 4);
    EXPECT_EQ(GetThreshold(*group, 3), 7);
}

TEST_F(AttributeLodGroup, ThresholdsAreDistancesOrPercentages) {
    double percentage = 0;
    EXPECT_FALSE(group->AddThresholdPercentage(25));
    group->ThresholdsUsedAsPercentage().Set(true);
    EXPECT_FALSE(group->AddThreshold(Metres(1)));
    EXPECT_TRUE(group->AddThresholdPercentage(25));
    EXPECT_TRUE(group->GetThresholdPercentage(0, percentage));
    EXPECT_EQ(percentage, 25);

    FbxDistanceValue distance;
    EXPECT_FALSE(group->GetThreshold(0, distance));
    EXPECT_EQ(distance.GetValue(), 25);
    EXPECT_EQ(distance.GetUnitName(), "cm");
}

TEST_F(AttributeLodGroup, DisplayLevelsAreAppended) {
    std::int32_t mode = 0;
    EXPECT_TRUE(group->AddDisplayLevel(2));
    EXPECT_TRUE(group->GetDisplayLevel(0, mode));
    EXPECT_EQ(mode, 2);
    EXPECT_FALSE(group->GetDisplayLevel(1, mode));
    EXPECT_FALSE(group->SetDisplayLevel(2, 1));
}

TEST_F(AttributeLodGroup, CopiesOutliveTheirSource) {
    group->AddThreshold(Metres(1));
    group->AddThreshold(Metres(2));
    FbxLODGroup* copy = FbxLODGroup::Create(manager.get(), "copy");
    for (int i = 0; i < 4; ++i) copy->AddThreshold(Metres(9));
    copy->Copy(*group);
    copy->SetThreshold(0, Metres(5));
    EXPECT_EQ(GetThreshold(*group, 0), 1);
    group->Destroy();
    EXPECT_EQ(copy->GetThresholdCount(), 2);
    EXPECT_EQ(GetThreshold(*copy, 0), 5);
    EXPECT_EQ(GetThreshold(*copy, 1), 2);
}

}  // namespace
}  // namespace fbxkit
