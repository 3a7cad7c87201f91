#include <gtest/gtest.h>

#include <string>

#include "fbxkit/fileio/io_base.h"
#include "fbxkit/fileio/named_index_list.h"
#include "fbxkit/fileio/progress_tracker.h"
#include "tests/support/test_classes.h"

namespace fbxkit::test {
namespace {

struct Host {
    const FbxProgressTracker* tracker;
    std::string reports = {};
    bool goesOn = true;

    static bool Follow(void* userData, float percent, const char* text) {
        Host& host = *static_cast<Host*>(userData);
        host.reports += std::string(text) + std::to_string(static_cast<int>(percent)) + " ";
        EXPECT_EQ(host.tracker->GetPercent(), percent) << "a callback may ask";
        return host.goesOn;
    }
};

TEST(ProgressTracker, ReportsEveryHundredthUntilCancelled) {
    FbxProgressTracker tracker;
    Host host{.tracker = &tracker};
    tracker.SetCallback(Host::Follow, &host);
    for (int i = 0; i < 3; ++i) tracker.Advance(0.5f, "a");
    EXPECT_EQ(host.reports, "a1 ") << "more than one hundredth has to pass";
    tracker.Advance(500, "b");
    host.goesOn = false;
    EXPECT_FALSE(tracker.Complete("c"));
    EXPECT_EQ(host.reports, "a1 b100 c100 ");

    tracker.Reset();
    tracker.Advance(50, "d");
    EXPECT_TRUE(tracker.IsCancelled());
    tracker.Advance(20, "e");
    EXPECT_EQ(tracker.GetPercent(), 50);
    EXPECT_EQ(host.reports, "a1 b100 c100 d50 ");
}

TEST(ProgressTracker, TotalOfNothing) {
    FbxProgressTracker tracker;
    tracker.SetTotal(-5);
    tracker.Advance(1, "x");
    FbxUtf8String text;
    EXPECT_EQ(tracker.GetPercent(&text), 0);
    EXPECT_EQ(text, "x");
    EXPECT_TRUE(tracker.Complete());
    EXPECT_EQ(tracker.GetPercent(), 100);
}

TEST(NamedIndexList, KeepsOrder) {
    FbxNamedIndexList list, copy;
    list.Add("Model", 3);
    list.Add("Geometry", 2);
    list.Fill(list);
    copy.Add("Old", 1);
    copy.Fill(list);
    FbxUtf8String name;
    std::int32_t value = 0;
    ASSERT_EQ(copy.Count(), 2);
    EXPECT_TRUE(copy.GetAt(1, name, value));
    EXPECT_EQ(name, "Geometry");
    EXPECT_EQ(value, 2);
    EXPECT_FALSE(copy.GetAt(2, name, value));
    EXPECT_FALSE(copy.GetAt(-1, name, value));
}

TEST(IOBase, StartsAnewWithEachFile) {
    TestContext context;
    RegisterClass<FbxIOBase>({.className = "FbxIOBase"}, FbxObject::ClassId());
    FbxIOBase* const base = FbxIOBase::Create(&context, "importer");
    ASSERT_NE(base, nullptr);
    EXPECT_FALSE(base->GetObjectFlags(FbxObject::kSavable));
    base->GetStatus().SetCode(kStatusFailure);
    EXPECT_TRUE(base->Initialize("a.fbx"));
    EXPECT_EQ(base->GetFileName(), "a.fbx");
    EXPECT_TRUE(base->GetStatus().IsSuccess());
}

}  // namespace
}  // namespace fbxkit::test
