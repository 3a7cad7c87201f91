// Times, time ranges and frame-rate modes. Every time in the library is a count of ticks so fine that each
// supported frame rate has whole ticks per frame.
#pragma once

#include <compare>
#include <cstdint>
#include <string_view>

namespace fbxkit {

class FbxUtf8String;

inline constexpr std::int64_t kTicksPerSecond = 141'120'000;

/// The frame rates that files and properties name by these numbers. Any other number is a mode without
/// frames.
enum class FbxTimeMode : std::int32_t {
    kDefault = 0,  // stands for the global mode
    kFps120 = 1,
    kFps100 = 2,
    kFps60 = 3,
    kFps50 = 4,
    kFps48 = 5,
    kFps30 = 6,
    kNtscDrop = 8,  // 29.97 fps, the one mode with drop-frame time codes
    kNtscFull = 9,
    kPal = 10,
    kFps24 = 11,
    kFps1000 = 12,
    kFps23_976 = 13,
    kCustom = 14,
    kFps96 = 15,
    kFps72 = 16,
    kFps59_94 = 17,
    kFps119_88 = 18,
};

/// A time mode together with the rate that the custom mode leaves open. The rate belongs to the scene or file
/// that names it, so that files read side by side never share one.
struct FbxFrameRate {
    constexpr FbxFrameRate(FbxTimeMode mode, double customRate = 12.5) : mode(mode), customRate(customRate) {}

    FbxTimeMode mode;
    double customRate;  // frames a second; the other modes ignore it

    bool operator==(const FbxFrameRate&) const = default;
};

/// The form in which a time is shown as text.
enum class FbxTimeProtocol : std::int32_t { kTimeCode = 0, kFrameCount = 1, kDefault = 2 };

struct FbxTimeCode {
    std::int32_t hours = 0;
    std::int32_t minutes = 0;
    std::int32_t seconds = 0;
    std::int32_t frames = 0;
    std::int32_t fields = 0;    // half frames, in the modes that count them
    std::int32_t residual = 0;  // hundredths of a frame

    bool operator==(const FbxTimeCode&) const = default;
};

/// A time, or a distance in time, in ticks: 141,120,000 a second, so that a frame of each supported rate is a
/// whole number of them. Results beyond the range end at plus or minus FbxTimeInfinite.
class FbxTimeValue {
public:
    constexpr FbxTimeValue() = default;
    constexpr explicit FbxTimeValue(std::int64_t ticks) : ticks(ticks) {}
    static FbxTimeValue FromSeconds(double seconds);

    constexpr std::int64_t GetTicks() const { return ticks; }
    constexpr void SetTicks(std::int64_t newTicks) { ticks = newTicks; }
    void SetSeconds(double seconds);  // cuts off what is less than a tick
    constexpr double GetSeconds() const {
        return static_cast<double>(ticks) / static_cast<double>(kTicksPerSecond);
    }

    friend constexpr auto operator<=>(FbxTimeValue, FbxTimeValue) = default;
    FbxTimeValue Sum(FbxTimeValue other) const;
    friend FbxTimeValue operator+(FbxTimeValue a, FbxTimeValue b) { return a.Sum(b); }
    friend FbxTimeValue operator-(FbxTimeValue a, FbxTimeValue b);
    friend FbxTimeValue operator*(FbxTimeValue time, std::int64_t factor);
    friend FbxTimeValue operator*(FbxTimeValue a, FbxTimeValue b) { return a * b.ticks; }
    /// How many whole times `b` fits into `a`; 0 when `b` is 0.
    friend std::int64_t operator/(FbxTimeValue a, FbxTimeValue b);
    FbxTimeValue& operator+=(FbxTimeValue other) { return *this = *this + other; }
    FbxTimeValue& operator-=(FbxTimeValue other) { return *this = *this - other; }

    /// Sets the time to a time code. A mode without frames changes nothing.
    void SetTimeCode(std::int64_t hours, std::int64_t minutes, std::int64_t seconds, std::int64_t frames,
                     std::int64_t fields, FbxFrameRate rate);
    void SetTimeCodeWithResidual(std::int64_t hours, std::int64_t minutes, std::int64_t seconds,
                                 std::int64_t frames, std::int64_t fields, std::int64_t residual,
                                 FbxFrameRate rate);
    /// Takes the time apart into a time code. False, with an empty code, for a mode without frames.
    bool Decompose(FbxTimeCode& code, FbxFrameRate rate) const;
    /// The number of whole frames up to the time; 0 for a mode without frames.
    std::int64_t GetFrameCount(FbxFrameRate rate) const;
    /// What the time has beyond its last whole frame, in hundredths of a frame.
    std::int32_t GetResidual(FbxFrameRate rate) const;

    /// The time as text. Formats 1 to 4 show ever smaller parts of a time code, 5 marks a time between two
    /// frames with "*", 6 adds the residual: "000:00:01:05 (50)".
    FbxUtf8String ToText(int format, FbxFrameRate rate = FbxTimeMode::kDefault,
                         FbxTimeProtocol protocol = FbxTimeProtocol::kDefault) const;
    /// Reads a text that `ToText` wrote. False, and no change, for a text that is no time.
    bool FromText(std::string_view text, FbxFrameRate rate = FbxTimeMode::kDefault,
                  FbxTimeProtocol protocol = FbxTimeProtocol::kDefault);

private:
    std::int64_t ticks = 0;
};

inline constexpr FbxTimeValue FbxTimeInfinite{INT64_MAX};
inline constexpr FbxTimeValue FbxTimeMinusInfinite{-INT64_MAX};

/// The absolute value of a count of ticks; INT64_MAX for INT64_MIN.
constexpr std::int64_t FbxTimeAbs(std::int64_t ticks) {
    return ticks >= 0 ? ticks : ticks == INT64_MIN ? INT64_MAX : -ticks;
}

struct FbxTimeRange {
    FbxTimeValue start;
    FbxTimeValue stop;

    enum class MergeMode { kIntersection = 0, kUnion = 1 };

    static constexpr FbxTimeRange Infinite() { return {FbxTimeMinusInfinite, FbxTimeInfinite}; }
    /// Makes this the part that both ranges share, or the range from the first start to the last stop. The
    /// intersection of ranges that don't meet starts after it stops.
    void Merge(const FbxTimeRange& other, MergeMode mode);
    bool operator==(const FbxTimeRange&) const = default;
};

// Frame-rate modes

/// The mode that the default one stands for.
constexpr FbxTimeMode FbxGetGlobalTimeMode() {
    return FbxTimeMode::kFps30;
}
/// Frames a second; 0 for a mode without frames.
double FbxTimeModeFrameRate(FbxFrameRate rate);
std::int64_t FbxTimeModeTicksPerFrame(FbxFrameRate rate);
/// The lists of modes for a user to choose from in which a mode stands: bit 0 for the first list, bit 1 for
/// the second.
std::int32_t FbxTimeModeListFlags(FbxTimeMode mode);

/// The first mode whose rate lies within the precision of the given one; the default mode when none does.
/// 29.97 gives the drop-frame mode.
FbxTimeMode FbxTimeModeFromFrameRate(double rate, double precision);
/// The mode that older files mean by a number; 30 frames a second for a number that they don't use.
FbxTimeMode FbxTimeModeFromLegacyNumber(std::int32_t number);
/// The mode of a short or long name ("24", "PAL"). Any other text gives the custom mode, with the rate that
/// the text states when such a rate has whole ticks per frame.
FbxFrameRate FbxTimeModeFromName(std::string_view name);

// Times in FBX files

/// Converts a time from an FBX file, which counts 46,186,158,000 ticks a second, into ticks. Infinite times
/// stay infinite.
std::int64_t FbxTimeLegacyToTicks(std::int64_t fileTicks);
std::int64_t FbxTimeTicksToLegacy(std::int64_t ticks);

/// Sets the time-code definition that files have until their header names one: 127 for the ticks of FBX
/// files, or 0 for the library's own. Holds for the whole process.
void FbxSetTimeScaleFlag(std::int32_t flag);
std::int32_t FbxGetTimeScaleFlag();

/// The protocol that the default one stands for.
constexpr FbxTimeProtocol FbxGetDefaultTimeProtocol() {
    return FbxTimeProtocol::kFrameCount;
}

/// The date and time at which a file was written, as its header states them.
struct FbxTimeStampFields {
    std::int32_t year = 0;
    std::int32_t month = 0;
    std::int32_t day = 0;
    std::int32_t hour = 0;
    std::int32_t minute = 0;
    std::int32_t second = 0;
    std::int32_t millisecond = 0;

    void Clear() { *this = {}; }
};

}  // namespace fbxkit
