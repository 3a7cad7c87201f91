#include "fbxkit/foundation/time_value.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>

#include "fbxkit/foundation/numbers.h"

namespace fbxkit {
namespace {

__extension__ using Wide = __int128;  // no product or sum of times leaves it

constexpr std::int64_t kFileTicksPerSecond = 46'186'158'000;

// The NTSC modes but the drop-frame one count whole frames a second in their time codes; at the true rate
// those seconds are a little longer.
constexpr std::int64_t kNtscSecond = 141'261'120;

struct ModeRow {
    double frameRate = 0;
    std::string_view shortName;
    std::string_view longName;
    std::int32_t legacyNumber = 0;
    std::int32_t ticksPerFrame = 0;
    std::int64_t timeCodeSecond = kTicksPerSecond;
    bool countsFields = false;
};

// By mode number. The custom mode's rate comes with the caller's FbxFrameRate.
constexpr std::array<ModeRow, 19> kModes{{
    {},
    {120, "120", "120 fps", 8, 1'176'000},
    {100, "100", "100 fps", 7, 1'411'200},
    {60, "60", "60 fps", 6, 2'352'000},
    {50, "50", "50 fps", 5, 2'822'400},
    {48, "48", "48 fps", 0, 2'940'000},
    {30, "30", "30 fps", 3, 4'704'000, kTicksPerSecond, true},
    {},
    {30000.0 / 1001, "29.97 drop", "NTSC Drop", 4, 4'708'704, kNtscSecond, true},
    {30000.0 / 1001, "29.97 full", "NTSC Full", 9, 4'708'704, kNtscSecond, true},
    {25, "25", "PAL", 2, 5'644'800, kTicksPerSecond, true},
    {24, "24", "24 fps", 1, 5'880'000},
    {1000, "1000", "1000 fps", 11, 141'120},
    {24000.0 / 1001, "23.976", "23.976 fps", 0, 5'885'880, kNtscSecond, true},
    {0, "", "Custom", 0, 0},
    {96, "96", "96 fps", 0, 1'470'000},
    {72, "72", "72 fps", 0, 1'960'000},
    {60000.0 / 1001, "59.94", "59.94 fps", 0, 2'354'352, kNtscSecond, true},
    {120000.0 / 1001, "119.88", "119.88 fps", 0, 1'177'176, kNtscSecond, true},
}};

std::atomic<std::int32_t> timeScaleFlag{127};

const ModeRow& RowOf(FbxTimeMode mode) {
    if (mode == FbxTimeMode::kDefault) mode = FbxGetGlobalTimeMode();
    const auto number = static_cast<std::uint32_t>(mode);
    return kModes[number < kModes.size() ? number : 0];
}

// Whole ticks per frame, at least one.
bool IsValidCustomRate(double rate) {
    const double ticksPerFrame = 1000 / rate * 141'120;
    return rate >= 1 && ticksPerFrame >= 1 && ticksPerFrame == std::floor(ticksPerFrame);
}

FbxTimeValue Saturated(Wide ticks) {
    constexpr Wide kLargest = INT64_MAX;
    if (ticks > kLargest) return FbxTimeInfinite;
    if (ticks < -kLargest) return FbxTimeMinusInfinite;
    return FbxTimeValue(static_cast<std::int64_t>(ticks));
}

// Rounded down, so that the rest is never negative.
struct Division {
    std::int64_t quotient;
    std::int64_t rest;
};
Division DivideDown(std::int64_t a, std::int64_t b) {
    const bool isBelow = a % b < 0;
    return {a / b - isBelow, a % b + (isBelow ? b : 0)};
}

// Drop-frame time codes skip the frame numbers 0 and 1 at the start of each minute but every tenth, so that
// the labels keep up with the clock.
namespace drop {

constexpr std::int64_t kSkippedFrames = 2;
constexpr std::int64_t kFullMinute = 30 * 60;
constexpr std::int64_t kShortMinute = kFullMinute - kSkippedFrames;
constexpr std::int64_t kTenMinutes = kFullMinute + 9 * kShortMinute;

Wide FrameOf(std::int64_t hours, std::int64_t minutes, std::int64_t seconds, std::int64_t frames) {
    const Wide block = Wide(hours) * 6 + minutes / 10;
    const std::int64_t minute = minutes % 10;
    if (minute == 0) return block * kTenMinutes + Wide(seconds) * 30 + frames;
    if (seconds == 0 && frames < kSkippedFrames) frames = kSkippedFrames;
    return block * kTenMinutes + minute * kShortMinute + Wide(seconds) * 30 + frames;
}

// The label of a frame, counted as if none were skipped.
std::int64_t LabelOf(std::int64_t frame) {
    const std::int64_t block = frame / kTenMinutes, inBlock = frame % kTenMinutes;
    const std::int64_t shortMinutes = (inBlock - kSkippedFrames) / kShortMinute;
    return block * 10 * kFullMinute + inBlock + shortMinutes * kSkippedFrames;
}

}  // namespace drop
}  // namespace

// Ticks and seconds

FbxTimeValue FbxTimeValue::FromSeconds(double seconds) {
    // The margin lifts a whole count of ticks that the product left just below.
    const double exact = seconds * static_cast<double>(kTicksPerSecond) + (seconds >= 0 ? 0.005 : -0.005);
    return Saturated(FbxCastNumber<std::int64_t>(exact));
}

void FbxTimeValue::SetSeconds(double seconds) {
    *this = FromSeconds(seconds);
}

FbxTimeValue FbxTimeValue::Sum(FbxTimeValue other) const {
    return Saturated(Wide(ticks) + other.ticks);
}
FbxTimeValue operator-(FbxTimeValue a, FbxTimeValue b) {
    return Saturated(Wide(a.ticks) - b.ticks);
}
FbxTimeValue operator*(FbxTimeValue time, std::int64_t factor) {
    return Saturated(Wide(time.ticks) * factor);
}

std::int64_t operator/(FbxTimeValue a, FbxTimeValue b) {
    return b.ticks == 0 ? 0 : Saturated(Wide(a.ticks) / b.ticks).ticks;
}

// Time codes

void FbxTimeValue::SetTimeCode(std::int64_t hours, std::int64_t minutes, std::int64_t seconds,
                               std::int64_t frames, std::int64_t fields, FbxFrameRate rate) {
    const std::int64_t ticksPerFrame = FbxTimeModeTicksPerFrame(rate);
    if (ticksPerFrame == 0) return;
    const ModeRow& row = RowOf(rate.mode);
    const Wide fieldTicks = row.countsFields ? Wide(fields) * (ticksPerFrame / 2) : 0;
    if (rate.mode == FbxTimeMode::kNtscDrop) {
        *this = Saturated(drop::FrameOf(hours, minutes, seconds, frames) * ticksPerFrame + fieldTicks);
    } else {
        *this = Saturated(((Wide(hours) * 60 + minutes) * 60 + seconds) * row.timeCodeSecond +
                          Wide(frames) * ticksPerFrame + fieldTicks);
    }
}

void FbxTimeValue::SetTimeCodeWithResidual(std::int64_t hours, std::int64_t minutes, std::int64_t seconds,
                                           std::int64_t frames, std::int64_t fields, std::int64_t residual,
                                           FbxFrameRate rate) {
    SetTimeCode(hours, minutes, seconds, frames, fields, rate);
    if (residual == 0) return;
    *this = Saturated(ticks + (Wide(residual) * FbxTimeModeTicksPerFrame(rate) + 99) / 100);
}

bool FbxTimeValue::Decompose(FbxTimeCode& code, FbxFrameRate rate) const {
    code = {};
    const std::int64_t ticksPerFrame = FbxTimeModeTicksPerFrame(rate);
    if (ticksPerFrame == 0) return false;
    const ModeRow& row = RowOf(rate.mode);
    const bool isDrop = rate.mode == FbxTimeMode::kNtscDrop;
    const std::int64_t hour = isDrop ? 6 * drop::kTenMinutes * ticksPerFrame : 3600 * row.timeCodeSecond;

    auto [hours, rest] = DivideDown(ticks, hour);
    if (isDrop) rest = drop::LabelOf(rest / ticksPerFrame) * ticksPerFrame + rest % ticksPerFrame;
    const std::int64_t seconds = rest / row.timeCodeSecond;
    const std::int64_t inSecond = rest % row.timeCodeSecond;
    const std::int64_t inFrame = inSecond % ticksPerFrame;

    code.hours = static_cast<std::int32_t>(hours);
    code.minutes = static_cast<std::int32_t>(seconds / 60);
    code.seconds = static_cast<std::int32_t>(seconds % 60);
    code.frames = static_cast<std::int32_t>(inSecond / ticksPerFrame);
    code.fields = row.countsFields && inFrame >= ticksPerFrame / 2;
    code.residual = static_cast<std::int32_t>(inFrame * 100 / ticksPerFrame);
    return true;
}

std::int64_t FbxTimeValue::GetFrameCount(FbxFrameRate rate) const {
    const std::int64_t ticksPerFrame = FbxTimeModeTicksPerFrame(rate);
    return ticksPerFrame == 0 ? 0 : ticks / ticksPerFrame;
}

std::int32_t FbxTimeValue::GetResidual(FbxFrameRate rate) const {
    FbxTimeCode code;
    Decompose(code, rate);
    return code.residual;
}

// Ranges

void FbxTimeRange::Merge(const FbxTimeRange& other, MergeMode mode) {
    const bool isUnion = mode == MergeMode::kUnion;
    start = isUnion ? std::min(start, other.start) : std::max(start, other.start);
    stop = isUnion ? std::max(stop, other.stop) : std::min(stop, other.stop);
}

// Modes

double FbxTimeModeFrameRate(FbxFrameRate rate) {
    return rate.mode == FbxTimeMode::kCustom ? rate.customRate : RowOf(rate.mode).frameRate;
}

std::int32_t FbxTimeModeListFlags(FbxTimeMode mode) {
    return RowOf(mode).longName.empty() || mode == FbxTimeMode::kFps1000 ? 0 : 3;
}

std::int64_t FbxTimeModeTicksPerFrame(FbxFrameRate rate) {
    if (rate.mode != FbxTimeMode::kCustom) return RowOf(rate.mode).ticksPerFrame;
    if (!(rate.customRate > 0)) return 0;
    return FbxCastNumber<std::int64_t>(static_cast<double>(kTicksPerSecond) / rate.customRate);
}

FbxTimeMode FbxTimeModeFromFrameRate(double rate, double precision) {
    for (std::size_t number = 1; number < kModes.size(); ++number) {
        const auto mode = static_cast<FbxTimeMode>(number);
        const double modeRate = FbxTimeModeFrameRate(mode);
        if (modeRate - precision <= rate && rate <= modeRate + precision) return mode;
    }
    return FbxTimeMode::kDefault;
}

FbxTimeMode FbxTimeModeFromLegacyNumber(std::int32_t number) {
    for (std::size_t mode = 0; mode < kModes.size(); ++mode) {
        if (kModes[mode].legacyNumber == number) return static_cast<FbxTimeMode>(mode);
    }
    return FbxTimeMode::kFps30;
}

FbxFrameRate FbxTimeModeFromName(std::string_view name) {
    for (std::size_t mode = 1; mode < kModes.size() && !name.empty(); ++mode) {
        if (name == kModes[mode].shortName || name == kModes[mode].longName)
            return static_cast<FbxTimeMode>(mode);
    }
    const double rate = FbxNumberFromText<double>(name);
    return IsValidCustomRate(rate) ? FbxFrameRate(FbxTimeMode::kCustom, rate) : FbxTimeMode::kCustom;
}

// File ticks

std::int64_t FbxTimeLegacyToTicks(std::int64_t fileTicks) {
    if (FbxTimeAbs(fileTicks) == INT64_MAX) return fileTicks;
    const auto [seconds, rest] = DivideDown(fileTicks, kFileTicksPerSecond);
    // Half a tick is 164 file ticks: this rounds to the nearest.
    return seconds * kTicksPerSecond + (rest + 164) * 141'120 / 46'186'158;
}

std::int64_t FbxTimeTicksToLegacy(std::int64_t ticks) {
    if (FbxTimeAbs(ticks) == INT64_MAX) return ticks;
    const std::int64_t seconds = ticks / kTicksPerSecond;
    const std::int64_t rest = ticks % kTicksPerSecond;
    return Saturated(Wide(seconds) * kFileTicksPerSecond + rest * 46'186'158 / 141'120).GetTicks();
}

void FbxSetTimeScaleFlag(std::int32_t flag) {
    timeScaleFlag.store(flag ? 127 : 0, std::memory_order_relaxed);
}
std::int32_t FbxGetTimeScaleFlag() {
    return timeScaleFlag.load(std::memory_order_relaxed);
}

}  // namespace fbxkit
