#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <bit>

#include "fbxkit/animation/curve.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit {
namespace {

using test::FbxField;
using test::FbxValue;
using test::LoadedScene;
using test::SceneFields;
using test::SceneObject;
using testing::ElementsAre;

constexpr std::int64_t kFileSecond = 46'186'158'000;

FbxField Curve(std::vector<FbxField> others = {}) {
    others.insert(others.begin(),
                  {
                      {"Default", {2.5}},
                      {"KeyVer", {4009}},
                      {"KeyTime", {std::vector<std::int64_t>{0, kFileSecond, 2 * kFileSecond}}},
                      {"KeyValueFloat", {std::vector<float>{1, 2, 4}}},
                  });
    return SceneObject("AnimationCurve", 1, "", "", std::move(others));
}

FbxField Attributes(std::vector<std::int32_t> runs) {
    return {"KeyAttrRefCount", {std::move(runs)}};
}
const FbxField kFlags = {"KeyAttrFlags", {std::vector<std::int32_t>{24836, 2}}};

FbxField Data(FbxValue words) {
    return {"KeyAttrDataFloat", {std::move(words)}};
}
/// The weights of an attribute are packed integers in the bits of a float.
const float kWeights = std::bit_cast<float>(0x0D050D05);
const std::vector<float> kWords = {0.5F, 0, kWeights, 0, 0, 0, kWeights, 0};

TEST(Fbx7Animation, CurvesHaveTheirKeys) {
    std::vector<test::FbxWriteOptions> encodings = test::kEveryFbxEncoding;
    for (const test::FbxWriteOptions& options : encodings) {
        SCOPED_TRACE(options.name);
        const LoadedScene loaded(SceneFields({Curve({kFlags, Data(kWords), Attributes({2, 1})})}), options);
        const auto* curve = loaded.scene->GetSrcObject<FbxAnimCurve>();
        ASSERT_NE(curve, nullptr);
        EXPECT_EQ(curve->GetDefaultValue(), 2.5F);
        ASSERT_EQ(curve->KeyGetCount(), 3);
        EXPECT_EQ(curve->KeyGetTime(1).GetSeconds(), 1);
        EXPECT_THAT(curve->GetKeyValues(), ElementsAre(1, 2, 4));
        EXPECT_EQ(curve->KeyGet(1).GetFlags(), 24836U);
        EXPECT_EQ(curve->KeyGet(2).GetFlags(), 2U);
        EXPECT_THAT(curve->KeyGet(0).GetDataWords(),
                    ElementsAre(std::bit_cast<std::uint32_t>(0.5F), 0, 0x0D050D05, 0));
    }
}

TEST(Fbx7Animation, AsciiFilesMayWriteWeightsAsWholeNumbers) {
    const std::vector<double> words = {0.5, 0, 0x0D050D05, 0, 0, 0, -218434821, 0};
    const LoadedScene loaded(SceneFields({Curve({kFlags, Data(words), Attributes({2, 1})})}),
                             {.isAscii = true});
    const auto* curve = loaded.scene->GetSrcObject<FbxAnimCurve>();
    ASSERT_EQ(curve->KeyGetCount(), 3);
    EXPECT_EQ(curve->KeyGet(0).GetDataWords()[2], 0x0D050D05U);
    EXPECT_EQ(curve->KeyGet(2).GetDataWords()[2], static_cast<std::uint32_t>(-218434821));
}

TEST(Fbx7Animation, ArraysThatDontFitCostOnlyTheKeys) {
    const std::vector<FbxField> cases[] = {
        {kFlags, Data(kWords), Attributes({2, 2})},
        {kFlags, Data(kWords), Attributes({-1, 4})},
        {kFlags, Data(std::vector<float>{0, 0}), Attributes({2, 1})},
        {},
    };
    for (const std::vector<FbxField>& fields : cases) {
        const LoadedScene loaded(SceneFields({Curve(fields)}));
        ASSERT_TRUE(loaded.isRead);
        const auto* curve = loaded.scene->GetSrcObject<FbxAnimCurve>();
        ASSERT_NE(curve, nullptr);
        EXPECT_EQ(curve->KeyGetCount(), 0);
        EXPECT_EQ(curve->GetDefaultValue(), 2.5F);
    }
}

TEST(Fbx7Animation, StillSceneHasNoCurves) {
    const LoadedScene loaded(SceneFields({Curve({kFlags, Data(kWords), Attributes({2, 1})})}), {},
                             [](FbxIOSettings& settings) {
                                 settings.WriteBool("Import|AdvOptGrp|FileFormat|Fbx|OnlyStill", true);
                             });
    ASSERT_TRUE(loaded.isRead);
    EXPECT_EQ(loaded.scene->GetSrcObjectCount<FbxAnimCurve>(), 0);
}

TEST(Fbx7Animation, CurvesGoOnBeyondTheirKeys) {
    const LoadedScene loaded(SceneFields({Curve({
        {"Pre-Extrapolation", {}, {{"Type", {'R'}}, {"Repetition", {3}}}},
        {"Post-Extrapolation", {}, {{"Type", {'K'}}, {"Repetition", {-1}}}},
    })}));
    const auto* curve = loaded.scene->GetSrcObject<FbxAnimCurve>();
    EXPECT_EQ(curve->GetPreExtrapolation(), (FbxExtrapolation{FbxExtrapolationMode::kRepeat, 3}));
    EXPECT_EQ(curve->GetPostExtrapolation().mode, FbxExtrapolationMode::kKeepSlope);
}

}  // namespace
}  // namespace fbxkit
