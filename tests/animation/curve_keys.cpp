// The keys of a curve: reading them from a file's arrays and editing them.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <bit>
#include <cstring>

#include "fbxkit/animation/kf_curve.h"

namespace fbxkit {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

constexpr std::int64_t kFileSecond = 46'186'158'000;

std::uint32_t SlopeWord(std::uint32_t run) {
    return std::bit_cast<std::uint32_t>(static_cast<float>(run) + 0.5f);
}

/// Five keys, the arrays of which belong to the object.
struct FileArrays {
    std::vector<std::int64_t> times = {0, kFileSecond, 2 * kFileSecond, 3 * kFileSecond, 4 * kFileSecond};
    std::vector<float> values = {0, 1, 2, 3, 4};
    std::vector<std::int32_t> flags;
    std::vector<std::uint32_t> data;
    std::vector<std::int32_t> runs;

    explicit FileArrays(std::vector<std::int32_t> runs) : runs(std::move(runs)) {
        for (std::uint32_t run = 0; run < this->runs.size(); ++run) {
            flags.push_back(
                static_cast<std::int32_t>(kKeyCubic | kKeyTangentUser | (run % 2) * kKeyWeightedRight));
            // The third word is no number: as a float it might change on its way.
            data.insert(data.end(), {SlopeWord(run), 0, 0x7f800001 + run, 0});
        }
    }
    bool ReadInto(KFCurve& curve) const {
        std::vector<float> words(data.size());
        std::memcpy(words.data(), data.data(), data.size() * sizeof(float));
        return curve.SetKeys({times, values, flags, words, runs});
    }
};

TEST(CurveKeys, ComeFromTheArraysOfAFile) {
    struct Case {
        std::vector<std::int32_t> runs;
        std::vector<std::uint32_t> runOfKey;
    };
    const Case cases[] = {
        {{5}, {0, 0, 0, 0, 0}},
        {{1, 1, 1, 1, 1}, {0, 1, 2, 3, 4}},
        {{1, 3, 1}, {0, 1, 1, 1, 2}},
        {{2, 0, 1, 0, 2}, {0, 0, 2, 4, 4}},
    };
    for (const Case& c : cases) {
        const FileArrays arrays(c.runs);
        KFCurve curve;
        ASSERT_TRUE(arrays.ReadInto(curve));
        EXPECT_EQ(curve.KeyGetTime(3), FbxTimeValue(3 * kTicksPerSecond));
        // An edit must not reach keys that had the same attribute.
        for (const bool isEdited : {false, true}) {
            if (isEdited) curve.KeySetDataFloat(2, kKeyNextLeftSlope, 9);
            for (int key = 0; key < 5; ++key) {
                const std::uint32_t run = c.runOfKey[static_cast<std::size_t>(key)];
                const std::uint32_t edited = isEdited && key == 2 ? std::bit_cast<std::uint32_t>(9.0f) : 0;
                EXPECT_EQ(curve.KeyGet(key).GetFlags(), static_cast<std::uint32_t>(arrays.flags[run]));
                EXPECT_THAT(curve.KeyGet(key).GetDataWords(),
                            ElementsAre(SlopeWord(run), edited, 0x7f800001 + run, 0u));
            }
        }
    }
}

TEST(CurveKeys, AreDroppedWhenTheArraysDontFit) {
    const std::pair<const char*, void (*)(FileArrays&)> damages[] = {
        {"missing value", [](FileArrays& a) { a.values.pop_back(); }},
        {"missing flags", [](FileArrays& a) { a.flags.pop_back(); }},
        {"missing data", [](FileArrays& a) { a.data.pop_back(); }},
        {"short runs", [](FileArrays& a) { a.runs[0] = 1; }},
        {"long runs", [](FileArrays& a) { a.runs[0] = INT32_MAX; }},
        {"negative run",
         [](FileArrays& a) {
             a.runs = {-1, 6};
         }},
    };
    for (const auto& [name, damage] : damages) {
        KFCurve curve;
        curve.SetDefaultValue(7);
        curve.AppendKey({}, 1);
        FileArrays arrays({2, 3});
        damage(arrays);
        EXPECT_FALSE(arrays.ReadInto(curve)) << name;
        EXPECT_EQ(curve.KeyGetCount(), 0) << name;
        EXPECT_EQ(curve.Evaluate({}), 7) << name;
    }
    KFCurve curve;
    EXPECT_TRUE(curve.SetKeys({}));
}

std::vector<std::int64_t> Times(const KFCurve& curve) {
    return {curve.GetKeyTimes().begin(), curve.GetKeyTimes().end()};
}
std::vector<float> Values(const KFCurve& curve) {
    return {curve.GetKeyValues().begin(), curve.GetKeyValues().end()};
}
KFCurve MakeCurve(std::initializer_list<std::int64_t> times) {
    KFCurve curve;
    for (const std::int64_t time : times) curve.AppendKey(FbxTimeValue(time), static_cast<float>(time));
    return curve;
}

TEST(CurveKeys, AreWrittenWithAllThatBelongsToThem) {
    KFCurve curve;
    constexpr float kNaN = std::numeric_limits<float>::quiet_NaN();
    curve.KeySetAll(5, FbxTimeValue(9), 1, {.rightWeight = 0, .nextLeftWeight = 1, .rightVelocity = 1e9f});
    curve.KeySetAll(6, FbxTimeValue(10), 1, {.rightWeight = kNaN, .rightVelocity = kNaN});
    EXPECT_THAT(Times(curve), ElementsAre(0, 0, 0, 0, 0, 9, 10));
    EXPECT_EQ(curve.KeyGet(4).GetFlags(), 0x2108u);
    EXPECT_EQ(curve.KeyGet(5).GetFlags(), 0x2108u);
    EXPECT_EQ(curve.KeyGet(5).GetDataWords()[2], 9899u << 16 | 1);
    EXPECT_EQ(curve.KeyGet(5).GetDataWords()[3], 32767u);
    EXPECT_EQ(curve.KeyGet(6).GetDataWords()[2], FbxAnimCurveKeyRecord::kDefaultWeights);
    EXPECT_EQ(curve.KeyGet(6).GetDataWords()[3], 0u);

    curve.KeySetInterpolation(5, kKeyCubic);  // it was
    EXPECT_EQ(curve.KeyGet(5).GetDataWords()[2], 9899u << 16 | 1);
    curve.KeySetInterpolation(5, kKeyLinear);
    curve.KeySetInterpolation(5, kKeyCubic);
    EXPECT_EQ(curve.KeyGet(5).GetDataWords()[2], FbxAnimCurveKeyRecord::kDefaultWeights);
}

TEST(CurveKeys, ReadAsZeroWhereThereAreNone) {
    const KFCurve curve = MakeCurve({10, 20, 30});
    for (const int index : {-1, 3}) {
        EXPECT_EQ(curve.KeyGetValue(index), 0);
        EXPECT_EQ(curve.GetLeftHandleValue(index), 0);
        EXPECT_EQ(curve.GetRightHandleValue(index), 0);
        EXPECT_EQ(curve.GetRightAuto(index), 0);
    }
}

TEST(CurveKeys, KeepTheirOrder) {
    KFCurve curve = MakeCurve({10, 20, 30});
    EXPECT_EQ(curve.AppendKey(FbxTimeValue(29), 0), -1);
    EXPECT_EQ(curve.KeyAdd(FbxTimeValue(25)), 2);
    EXPECT_EQ(curve.KeyAdd(FbxTimeValue(20)), 1);
    EXPECT_EQ(curve.KeyAdd(FbxTimeValue(5)), 0);
    EXPECT_THAT(Values(curve), ElementsAre(0, 10, 20, 0, 30));

    KFCurve copy = MakeCurve({10, 20});
    EXPECT_FALSE(copy.KeySetFromCurve(0, curve, 3));
    EXPECT_FALSE(copy.KeySetFromCurve(2, curve, 0));
    EXPECT_TRUE(copy.KeySetFromCurve(1, curve, 3));
    EXPECT_TRUE(copy.KeySetFromCurve(2, curve, 4));
    EXPECT_THAT(Times(copy), ElementsAre(10, 25, 30));

    curve.KeySetDataFloat(0, kKeyRightSlope, 3);
    curve.KeyModifyBegin();
    curve.KeyModifyBegin();
    curve.KeySetTime(0, FbxTimeValue(22));
    curve.KeyModifyEnd();
    EXPECT_THAT(Times(curve), ElementsAre(22, 10, 20, 25, 30));
    curve.KeyModifyEnd();
    EXPECT_THAT(Times(curve), ElementsAre(10, 20, 22, 25, 30));
    EXPECT_EQ(curve.KeyGet(2).GetDataFloat(kKeyRightSlope), 3);
}

TEST(CurveKeys, TakeTheirAttributesAlongWhenOthersGo) {
    const auto make = [] {
        KFCurve curve = MakeCurve({0, 1, 2, 3, 4, 5});
        for (int i = 0; i < 6; ++i) curve.KeySetDataFloat(i, kKeyRightSlope, static_cast<float>(i));
        return curve;
    };
    const auto expectKeys = [](const KFCurve& curve, std::vector<float> expected) {
        EXPECT_THAT(Values(curve), ElementsAreArray(expected));
        for (int i = 0; i < curve.KeyGetCount(); ++i) {
            EXPECT_EQ(curve.KeyGet(i).GetDataFloat(kKeyRightSlope), curve.KeyGetValue(i));
        }
    };
    KFCurve curve = make();
    curve.KeyRemoveRange(-3, 1);
    expectKeys(curve, {2, 3, 4, 5});
    const int kept[] = {0, 3};
    curve.KeepKeys(kept);
    expectKeys(curve, {2, 5});
    curve.KeyRemoveRange(0, 0);
    expectKeys(curve, {5});
    curve.KeyRemoveRange(0, 9);
    expectKeys(curve, {});
    curve.KeyResize(2);
    EXPECT_EQ(curve.KeyGet(1).GetFlags(), 0x2108u);
}

TEST(CurveKeys, AreFoundByTime) {
    const KFCurve curve = MakeCurve({10, 20, 20, 1'000'000'000'000'000'020});
    struct Case {
        std::int64_t time;
        double expected;
    };
    const Case cases[] = {{9, -0.5},       {10, 0}, {15, 0.5}, {20, 2}, {500'000'000'000'000'020, 2.5},
                          {INT64_MAX, 3.5}};
    for (const Case& c : cases) {
        for (int hint = -2; hint < 6; ++hint) {
            int place = hint;
            EXPECT_EQ(curve.KeyFind(FbxTimeValue(c.time), &place), c.expected) << c.time;
        }
    }
    // So close to a key that a fraction alone would round to it.
    EXPECT_GT(curve.KeyFind(FbxTimeValue(21)), 2);
    EXPECT_LT(curve.KeyFind(FbxTimeValue(1'000'000'000'000'000'019)), 3);
    EXPECT_EQ(KFCurve().KeyFind({}), -1);
}

TEST(CurveKeys, AreReplacedWithinARangeOfTime) {
    const KFCurve source = MakeCurve({20, 25, 40});
    const FbxTimeRange middle = {FbxTimeValue(15), FbxTimeValue(35)};
    struct Case {
        FbxTimeRange range;
        bool wholeRange;
        std::int64_t offset;
        std::vector<std::int64_t> expected;
    };
    const Case cases[] = {
        {middle, false, 0, {0, 10, 20, 25, 30, 50}},
        {middle, true, 0, {0, 10, 20, 25, 50}},
        {middle, false, 8, {0, 10, 20, 28, 33, 50}},
        {{FbxTimeValue(21), FbxTimeValue(22)}, false, 0, {0, 10, 20, 30, 50}},
        {FbxTimeRange::Infinite(), false, 0, {0, 10, 20, 25, 40, 50}},
    };
    for (const Case& c : cases) {
        KFCurve curve = MakeCurve({0, 10, 20, 30, 50});
        curve.ReplaceKeyRange(source, c.range, c.wholeRange, FbxTimeValue(c.offset));
        EXPECT_EQ(Times(curve), c.expected);
    }
    KFCurve turned = MakeCurve({0, 10, 20, 30, 50});
    turned.ReplaceEulerKeyRange(source, middle, {.offset = 180, .flip = true}, {.offset = 360});
    EXPECT_THAT(Values(turned), ElementsAre(0, 10, 160, 155, 390, 410));
}

}  // namespace
}  // namespace fbxkit
