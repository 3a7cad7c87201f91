#include "fbxkit/manager/load_budget.h"

#include <gtest/gtest.h>

#include "fbxkit/manager/manager.h"

namespace fbxkit {
namespace {

constexpr std::int64_t kGigabyte = 1'000'000'000;
constexpr std::int64_t kSecond = 1'000'000'000;
constexpr FbxClassRow kClasses[] = {
    {"FbxObject", "", "Object", "", "", FbxImplementedBy<FbxObject>()},
};

class LoadBudget : public testing::Test {
protected:
    static const FbxKitRegistration& Registration() {
        static const FbxClassRegistry classes(kClasses);
        static const FbxKitRegistration registration{.classes = classes, .ownership = {}};
        return registration;
    }

    const std::unique_ptr<FbxKitManager> manager = FbxKitManager::Create(Registration());
    FbxLoadBudget& budget = manager->GetService<FbxLoadBudget>();
};

TEST_F(LoadBudget, NamesWhatIsMissingFirst) {
    const FbxLoadBudget::Scope load(*manager);
    EXPECT_TRUE(budget.Spend(kGigabyte, "nodes"));
    EXPECT_EQ(budget.GetMissingContent(), "");
    EXPECT_FALSE(budget.Spend(kGigabyte, "copies of blocks"));
    EXPECT_FALSE(budget.SpendTime(5 * kGigabyte, "triangles"));
    EXPECT_TRUE(budget.Spend(1000, "nodes"));
    EXPECT_EQ(budget.GetMissingContent(), "The scene is too large: copies of blocks are missing");
}

TEST_F(LoadBudget, BeginsAnewWithEachLoadAndGrowsWithItsLargestFile) {
    for (int i = 0; i < 2; ++i) {
        const FbxLoadBudget::Scope load(*manager);
        const FbxLoadBudget::Scope package(*manager, kGigabyte / 100);
        EXPECT_FALSE(budget.Spend(2 * kGigabyte, "nodes"));
        const FbxLoadBudget::Scope scene(*manager, kGigabyte / 10);
        EXPECT_TRUE(budget.Spend(5 * kGigabyte, "nodes"));
        EXPECT_FALSE(budget.Spend(kGigabyte, "nodes"));
    }
}

TEST_F(LoadBudget, GrantsUsualTimeByTheSizeOfTheFile) {
    const FbxLoadBudget::Scope load(*manager);
    EXPECT_TRUE(budget.SpendUsualTime(100 * kSecond, "polygons")) << "without a file";
    const FbxLoadBudget::Scope scene(*manager, 10'000'000);
    EXPECT_TRUE(budget.SpendUsualTime(10 * kSecond, "polygons"));
    EXPECT_TRUE(budget.SpendUsualTime(5 * kSecond, "polygons")) << "which every load may take";
    EXPECT_FALSE(budget.SpendUsualTime(5 * kSecond, "polygons"));
    EXPECT_EQ(budget.GetMissingContent(), "The scene is too large: polygons are missing");
}

}  // namespace
}  // namespace fbxkit
