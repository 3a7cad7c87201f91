#include "fbxkit/foundation/result_status.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>

namespace fbxkit {
namespace {

using testing::ElementsAre;

TEST(ResultStatus, GivesStandardMessages) {
    FbxResultStatus status;
    EXPECT_TRUE(status.IsSuccess());
    status.SetCode(5);
    EXPECT_EQ(status.GetCode(), kStatusPasswordError);
    EXPECT_EQ(status.GetMessage(), "Invalid password");
    status.SetCodeFormatted(3, nullptr);
    EXPECT_EQ(status.GetMessage(), "Invalid parameter");
    status.SetCodeFormatted(1, "File %s not created", "x");
    EXPECT_EQ(status.GetCode(), kStatusFailure);
    EXPECT_EQ(status.GetMessage(), "File x not created");
    status.SetCode(9);
    EXPECT_TRUE(status.IsSuccess());
    EXPECT_TRUE(status.GetMessage().IsEmpty());
    EXPECT_TRUE(status.GetHistory().empty());
}

TEST(ResultStatus, CutsLongMessages) {
    const std::string text(5000, 'x');
    FbxResultStatus status;
    status.SetCodeFormatted(1, "%s", text.c_str());
    EXPECT_EQ(status.GetMessage(), text.substr(0, 4096));
}

TEST(ResultStatus, KeepsDistinctMessagesOnDemand) {
    FbxResultStatus status;
    EXPECT_FALSE(status.SetKeepHistory(true));
    status.SetCode(2);
    status.SetCode(1);
    status.SetCode(2);
    EXPECT_THAT(status.GetHistory(), ElementsAre("Insufficient memory", "Unknown error"));
    status.SetCode(9);
    EXPECT_EQ(status.GetCode(), 2);
    status.SetCode(0);
    EXPECT_TRUE(status.IsSuccess());
    EXPECT_EQ(status.GetHistory().size(), 2u) << "success keeps what was collected";

    EXPECT_TRUE(status.SetKeepHistory(false));
    status.SetKeepHistory(true);
    EXPECT_TRUE(status.GetHistory().empty());
    status.SetCode(2);
    EXPECT_THAT(status.GetHistory(), ElementsAre("Insufficient memory"));
}

TEST(ResultStatus, CopiesAndMergesEvenWithItself) {
    FbxResultStatus first, second;
    first.SetKeepHistory(true);
    first.SetCode(1);
    first.SetCode(7);
    const FbxResultStatus& same = first;
    first = same;
    first.MergeFrom(same);
    EXPECT_THAT(first.GetHistory(), ElementsAre("Unknown error", "Invalid file"));

    second.SetCode(5);
    second.MergeFrom(first);
    EXPECT_EQ(second.GetMessage(), "Invalid password") << "a failure keeps its own message";
    EXPECT_THAT(second.GetHistory(), ElementsAre("Unknown error", "Invalid file"));
    EXPECT_TRUE(second.SetKeepHistory(true));

    FbxResultStatus third;
    third.MergeFrom(first);
    EXPECT_EQ(third.GetCode(), kStatusInvalidFile);
}

}  // namespace
}  // namespace fbxkit
