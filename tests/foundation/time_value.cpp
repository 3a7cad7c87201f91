#include "fbxkit/foundation/time_value.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {
namespace {

constexpr std::int64_t kLargest = std::numeric_limits<std::int64_t>::max();
constexpr FbxTimeMode kModes[] = {
    FbxTimeMode::kFps120,    FbxTimeMode::kFps100, FbxTimeMode::kFps60,    FbxTimeMode::kFps50,
    FbxTimeMode::kFps48,     FbxTimeMode::kFps30,  FbxTimeMode::kNtscDrop, FbxTimeMode::kNtscFull,
    FbxTimeMode::kPal,       FbxTimeMode::kFps24,  FbxTimeMode::kFps1000,  FbxTimeMode::kFps23_976,
    FbxTimeMode::kCustom,    FbxTimeMode::kFps96,  FbxTimeMode::kFps72,    FbxTimeMode::kFps59_94,
    FbxTimeMode::kFps119_88,
};

FbxTimeValue TimeCode(int hours, int minutes, int seconds, int frames, FbxTimeMode mode) {
    FbxTimeValue time;
    time.SetTimeCode(hours, minutes, seconds, frames, 0, mode);
    return time;
}

TEST(TimeValue, SecondsAndTheirLimits) {
    EXPECT_EQ(FbxTimeValue::FromSeconds(1.0).GetTicks(), 141'120'000);
    EXPECT_EQ(FbxTimeValue::FromSeconds(-1.0).GetTicks(), -141'120'000);
    EXPECT_EQ(FbxTimeValue::FromSeconds(1.5 / 141'120'000).GetTicks(), 1);
    EXPECT_EQ(FbxTimeValue::FromSeconds(1e300), FbxTimeInfinite);
    EXPECT_EQ(FbxTimeValue::FromSeconds(-INFINITY), FbxTimeMinusInfinite);
    EXPECT_EQ(FbxTimeValue::FromSeconds(NAN), FbxTimeValue());
}

TEST(TimeValue, ArithmeticStaysInRange) {
    const FbxTimeValue second = FbxTimeValue::FromSeconds(1);
    EXPECT_EQ((second * 5 - second) / second, 4);
    EXPECT_EQ(second / FbxTimeValue(), 0);
    EXPECT_EQ(FbxTimeInfinite + second, FbxTimeInfinite);
    EXPECT_EQ(FbxTimeMinusInfinite - second, FbxTimeMinusInfinite);
    EXPECT_EQ(second * kLargest, FbxTimeInfinite);
    EXPECT_EQ(FbxTimeAbs(std::numeric_limits<std::int64_t>::min()), kLargest);
}

TEST(TimeValue, FileTicks) {
    EXPECT_EQ(FbxTimeLegacyToTicks(46'186'158'000), 141'120'000);
    EXPECT_EQ(FbxTimeTicksToLegacy(141'120'000), 46'186'158'000);
    for (const std::int64_t ticks :
         {std::int64_t{1}, std::int64_t{4'704'000}, std::int64_t{141'119'999}, std::int64_t{987'654'321'012},
          -std::int64_t{7'056'001}, kLargest, -kLargest})
        EXPECT_EQ(FbxTimeLegacyToTicks(FbxTimeTicksToLegacy(ticks)), ticks);
    // Files can't hold more than six years.
    EXPECT_EQ(FbxTimeTicksToLegacy(kLargest - 1), kLargest);
    EXPECT_LT(FbxTimeLegacyToTicks(-kLargest + 1), 0);
}

TEST(TimeValue, RangesMerge) {
    const FbxTimeRange early{FbxTimeValue(10), FbxTimeValue(20)}, late{FbxTimeValue(15), FbxTimeValue(40)};
    FbxTimeRange merged = early;
    merged.Merge(late, FbxTimeRange::MergeMode::kUnion);
    EXPECT_EQ(merged, (FbxTimeRange{FbxTimeValue(10), FbxTimeValue(40)}));
    merged = early;
    merged.Merge(late, FbxTimeRange::MergeMode::kIntersection);
    EXPECT_EQ(merged, (FbxTimeRange{FbxTimeValue(15), FbxTimeValue(20)}));
}

TEST(TimeModes, LookUp) {
    EXPECT_EQ(FbxTimeModeFromName("PAL"), FbxTimeMode::kPal);
    EXPECT_EQ(FbxTimeModeFromName("24"), FbxTimeMode::kFps24);
    EXPECT_EQ(FbxTimeModeFromLegacyNumber(2), FbxTimeMode::kPal);
    EXPECT_EQ(FbxTimeModeFromLegacyNumber(10), FbxTimeMode::kFps30);
    EXPECT_EQ(FbxTimeModeFromFrameRate(29.97, 0.01), FbxTimeMode::kNtscDrop);
    EXPECT_EQ(FbxTimeModeFromFrameRate(31, 0.01), FbxTimeMode::kDefault);
    EXPECT_EQ(FbxTimeModeTicksPerFrame(FbxTimeMode::kDefault), 4'704'000);
    EXPECT_EQ(FbxTimeModeTicksPerFrame(static_cast<FbxTimeMode>(7)), 0);
    EXPECT_EQ(FbxTimeModeTicksPerFrame(static_cast<FbxTimeMode>(-5)), 0);
    EXPECT_EQ(FbxTimeModeListFlags(FbxTimeMode::kCustom), 3);
    EXPECT_EQ(FbxTimeModeListFlags(FbxTimeMode::kFps1000), 0);
    EXPECT_EQ(FbxTimeModeListFlags(static_cast<FbxTimeMode>(7)), 0);
}

TEST(TimeModes, CustomRateBelongsToWhoNamedIt) {
    const FbxFrameRate seven = FbxTimeModeFromName("7"), slow = FbxTimeModeFromName("12.5");
    EXPECT_EQ(seven.mode, FbxTimeMode::kCustom);
    EXPECT_EQ(FbxTimeModeTicksPerFrame(seven), 20'160'000);
    EXPECT_EQ(FbxTimeModeTicksPerFrame(slow), 11'289'600);
    FbxTimeValue time;
    time.SetTimeCode(0, 0, 1, 3, 0, seven);
    EXPECT_EQ(time.GetTicks(), kTicksPerSecond + 3 * 20'160'000);
    EXPECT_EQ(time.GetFrameCount(seven), 10);
    EXPECT_EQ(time.ToText(4, seven, FbxTimeProtocol::kTimeCode), "000:00:01:03");
}

TEST(TimeModes, CustomRateNeedsWholeTicks) {
    for (const char* name : {"11", "0", "-24", "inf", "1e300", "nan", "film", ""})
        EXPECT_EQ(FbxTimeModeFromName(name), FbxFrameRate(FbxTimeMode::kCustom, 12.5)) << name;
    // A scene may state any number.
    for (const double rate : {0.0, -1.0, static_cast<double>(NAN), static_cast<double>(INFINITY)})
        EXPECT_EQ(FbxTimeModeTicksPerFrame({FbxTimeMode::kCustom, rate}), 0) << rate;
}

TEST(TimeCodes, TheWayBackGivesTheSameCode) {
    for (const FbxTimeMode mode : kModes) {
        SCOPED_TRACE(static_cast<int>(mode));
        for (const FbxTimeCode& code : {FbxTimeCode{0, 0, 0, 1},
                                        {0, 1, 0, 2},
                                        {0, 9, 59, 9},
                                        {0, 10, 0, 0},
                                        {3, 59, 59, 5},
                                        {-1, 59, 59, 11},
                                        {100, 21, 1, 3}}) {
            FbxTimeCode back;
            ASSERT_TRUE(
                TimeCode(code.hours, code.minutes, code.seconds, code.frames, mode).Decompose(back, mode));
            EXPECT_EQ(back, code);
        }
    }
}

TEST(TimeCodes, DropFrameSkipsLabels) {
    constexpr FbxTimeMode kDrop = FbxTimeMode::kNtscDrop;
    EXPECT_EQ(TimeCode(0, 1, 0, 2, kDrop).GetFrameCount(kDrop), 1'800);
    EXPECT_EQ(TimeCode(0, 1, 0, 0, kDrop).GetFrameCount(kDrop), 1'800);
    EXPECT_EQ(TimeCode(0, 10, 0, 0, kDrop).GetFrameCount(kDrop), 17'982);
    EXPECT_EQ(TimeCode(1, 0, 0, 0, kDrop).GetFrameCount(kDrop), 107'892);
    // Every frame of an hour has a label, and the labels lead back to it.
    for (std::int64_t frame = 0; frame < 107'892; ++frame) {
        const FbxTimeValue time(frame * 4'708'704);
        FbxTimeCode code;
        ASSERT_TRUE(time.Decompose(code, kDrop));
        ASSERT_FALSE(code.minutes % 10 != 0 && code.seconds == 0 && code.frames < 2);
        ASSERT_EQ(TimeCode(code.hours, code.minutes, code.seconds, code.frames, kDrop), time);
    }
}

TEST(TimeCodes, FieldsAndResidual) {
    FbxTimeValue time;
    time.SetTimeCodeWithResidual(0, 0, 1, 5, 1, 20, FbxTimeMode::kPal);
    FbxTimeCode code;
    ASSERT_TRUE(time.Decompose(code, FbxTimeMode::kPal));
    EXPECT_EQ(code, (FbxTimeCode{0, 0, 1, 5, 1, 70}));
    const FbxTimeValue before = time;
    time.SetTimeCode(1, 0, 0, 0, 0, static_cast<FbxTimeMode>(7));
    EXPECT_EQ(time, before);
    EXPECT_FALSE(time.Decompose(code, static_cast<FbxTimeMode>(7)));
    EXPECT_EQ(code, FbxTimeCode());
}

TEST(TimeText, Forms) {
    constexpr auto kFrames = FbxTimeProtocol::kDefault, kCode = FbxTimeProtocol::kTimeCode;
    const FbxTimeValue half(7'056'000), long1 = TimeCode(1, 2, 3, 4, FbxTimeMode::kFps30);
    const FbxTimeValue minus = FbxTimeValue() - half;
    const struct {
        FbxTimeValue time;
        int format;
        FbxTimeProtocol protocol;
        const char* text;
    } cases[] = {
        {half, 4, kFrames, "1"},
        {half, 5, kFrames, "1*"},
        {half, 6, kFrames, "1 (50)"},
        {minus, 6, kFrames, "- 1 (50)"},
        {FbxTimeInfinite, 4, kFrames, "---"},
        {FbxTimeInfinite, 5, kFrames, "  ---"},
        {FbxTimeMinusInfinite, 6, kFrames, "- --- (--)"},
        {long1, 1, kCode, "001"},
        {long1, 3, kCode, "001:02:03"},
        {long1, 4, kCode, "001:02:03:04"},
        {half, 5, kCode, "000:00:00:01*"},
        {minus, 6, kCode, "-00:00:00:01 (50)"},
        {FbxTimeMinusInfinite, 6, kCode, "- ---:--:--:-- (--)"},
    };
    for (const auto& [time, format, protocol, text] : cases)
        EXPECT_EQ(time.ToText(format, FbxTimeMode::kFps30, protocol), text);
    EXPECT_EQ(FbxTimeInfinite.ToText(5, FbxTimeMode::kNtscDrop, kCode), "---:--:--;--");
}

TEST(TimeText, Reading) {
    constexpr auto kFrames = FbxTimeProtocol::kFrameCount, kCode = FbxTimeProtocol::kTimeCode;
    constexpr std::int64_t kFrame = 4'704'000;
    const struct {
        const char* text;
        FbxTimeProtocol protocol;
        std::int64_t ticks;
    } cases[] = {
        {"12.5", kFrames, 12 * kFrame + kFrame / 2},
        {"12 (50)", kFrames, 12 * kFrame + kFrame / 2},
        {"(50)", kFrames, kFrame / 2},
        {"- 5", kFrames, -5 * kFrame},
        {"1e300", kFrames, kLargest},
        {"001:02:03:04", kCode, 3723 * kTicksPerSecond + 4 * kFrame},
        {"0:0:1.5", kCode, kTicksPerSecond + 5 * kFrame},
        {"0:0:1:5.5", kCode, kTicksPerSecond + 5 * kFrame + kFrame / 2},
        {"0:0:1:5.05", kCode, kTicksPerSecond + 5 * kFrame + kFrame / 20},
        {"000:00:00:01 (50)", kCode, kFrame + kFrame / 2},
        {"-00:00:01:00", kCode, -kTicksPerSecond},
    };
    for (const auto& [text, protocol, ticks] : cases) {
        FbxTimeValue time(77);
        EXPECT_TRUE(time.FromText(text, FbxTimeMode::kFps30, protocol)) << text;
        EXPECT_EQ(time.GetTicks(), ticks) << text;
    }
    for (const auto protocol : {kFrames, kCode}) {
        for (const char* text : {"", "x", ":", "1234567890123456789"}) {
            FbxTimeValue time(77);
            EXPECT_FALSE(time.FromText(text, FbxTimeMode::kFps30, protocol)) << text;
            EXPECT_EQ(time.GetTicks(), 77);
        }
    }
}

}  // namespace
}  // namespace fbxkit
