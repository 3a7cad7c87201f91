// Times, time ranges and frame-rate modes. Every time in the library is a count
// of ticks so fine that each supported frame rate has whole ticks per frame.
#pragma once

#include <compare>
#include <cstdint>
#include <string_view>

namespace fbxkit {

class FbxUtf8String;

inline constexpr std::int64_t kTicksPerSecond = 141'120'000;

// Numbers as files and properties store them; any other number is a mode
// without frames.
enum class FbxTimeMode : std::int32_t {
    Default = 0,  // stands for the global mode
    Fps120 = 1,
    Fps100 = 2,
    Fps60 = 3,
    Fps50 = 4,
    Fps48 = 5,
    Fps30 = 6,
    NtscDrop = 8,  // 29.97 fps, the one mode with drop-frame time codes
    NtscFull = 9,
    Pal = 10,
    Fps24 = 11,
    Fps1000 = 12,
    Fps23_976 = 13,
    Custom = 14,
    Fps96 = 15,
    Fps72 = 16,
    Fps59_94 = 17,
    Fps119_88 = 18,
};

// A mode with what the custom mode leaves open: its rate. The rate belongs to the
// scene or file that names it, so that files read side by side never share one.
struct FbxFrameRate {
    constexpr FbxFrameRate(FbxTimeMode mode, double customRate = 12.5) : mode(mode), customRate(customRate) {}

    FbxTimeMode mode;
    double customRate;  // frames a second; the other modes ignore it

    bool operator==(const FbxFrameRate&) const = default;
};

// The form in which a time is shown as text.
enum class FbxTimeProtocol : std::int32_t { TimeCode = 0, FrameCount = 1, Default = 2 };

struct FbxTimeCode {
    std::int32_t hours = 0;
    std::int32_t minutes = 0;
    std::int32_t seconds = 0;
    std::int32_t frames = 0;
    std::int32_t fields = 0;    // half frames, in the modes that count them
    std::int32_t residual = 0;  // hundredths of a frame

    bool operator==(const FbxTimeCode&) const = default;
};

// Arithmetic that leaves the range ends at plus or minus FbxTimeInfinite.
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
    // How many whole times b fits into a; 0 for an empty b.
    friend std::int64_t operator/(FbxTimeValue a, FbxTimeValue b);
    FbxTimeValue& operator+=(FbxTimeValue other) { return *this = *this + other; }
    FbxTimeValue& operator-=(FbxTimeValue other) { return *this = *this - other; }

    // Frames and time codes. A mode without frames leaves the time unchanged,
    // has a frame count of 0 and does not decompose.
    void SetTimeCode(std::int64_t hours, std::int64_t minutes, std::int64_t seconds, std::int64_t frames,
                     std::int64_t fields, FbxFrameRate rate);
    void SetTimeCodeWithResidual(std::int64_t hours, std::int64_t minutes, std::int64_t seconds,
                                 std::int64_t frames, std::int64_t fields, std::int64_t residual,
                                 FbxFrameRate rate);
    bool Decompose(FbxTimeCode& code, FbxFrameRate rate) const;
    std::int64_t GetFrameCount(FbxFrameRate rate) const;
    std::int32_t GetResidual(FbxFrameRate rate) const;

    // Format 1 to 4 shows ever smaller parts of a time code, 5 marks a time
    // between two frames with "*", 6 adds the residual: "000:00:01:05 (50)".
    FbxUtf8String ToText(int format, FbxFrameRate rate = FbxTimeMode::Default,
                         FbxTimeProtocol protocol = FbxTimeProtocol::Default) const;
    // Answers false and changes nothing for a text that is no time.
    bool FromText(std::string_view text, FbxFrameRate rate = FbxTimeMode::Default,
                  FbxTimeProtocol protocol = FbxTimeProtocol::Default);

private:
    std::int64_t ticks = 0;
};

inline constexpr FbxTimeValue FbxTimeInfinite{INT64_MAX};
inline constexpr FbxTimeValue FbxTimeMinusInfinite{-INT64_MAX};

// The ticks without their sign.
constexpr std::int64_t FbxTimeAbs(std::int64_t ticks) {
    return ticks >= 0 ? ticks : ticks == INT64_MIN ? INT64_MAX : -ticks;
}

struct FbxTimeRange {
    FbxTimeValue start;
    FbxTimeValue stop;

    enum class MergeMode { Intersection = 0, Union = 1 };

    static constexpr FbxTimeRange Infinite() { return {FbxTimeMinusInfinite, FbxTimeInfinite}; }
    // An intersection of ranges that do not meet starts after it stops.
    void Merge(const FbxTimeRange& other, MergeMode mode);
    bool operator==(const FbxTimeRange&) const = default;
};

// --- Frame-rate modes -------------------------------------------------------

constexpr FbxTimeMode FbxGetGlobalTimeMode() {
    return FbxTimeMode::Fps30;
}
double FbxTimeModeFrameRate(FbxFrameRate rate);
std::int64_t FbxTimeModeTicksPerFrame(FbxFrameRate rate);

// The first mode whose rate lies within the precision; Default when none does.
// 29.97 gives NtscDrop, never NtscFull.
FbxTimeMode FbxTimeModeFromFrameRate(double rate, double precision);
// Older files number the modes differently. Fps30 for a number they do not use.
FbxTimeMode FbxTimeModeFromLegacyNumber(std::int32_t number);
// A mode's short or long name ("24", "PAL"); Custom for any other text, with the
// rate that the text states when such a rate has whole ticks per frame.
FbxFrameRate FbxTimeModeFromName(std::string_view name);

// --- Times in FBX files -----------------------------------------------------

// Files count 46,186,158,000 ticks a second. Infinite times stay what they are.
std::int64_t FbxTimeLegacyToTicks(std::int64_t fileTicks);
std::int64_t FbxTimeTicksToLegacy(std::int64_t ticks);

// The time-code definition that a file has until its header names one: 127 (file
// ticks as above) or 0. Process-wide.
void FbxSetTimeScaleFlag(std::int32_t flag);
std::int32_t FbxGetTimeScaleFlag();

// The protocol that FbxTimeProtocol::Default stands for.
constexpr FbxTimeProtocol FbxGetDefaultTimeProtocol() {
    return FbxTimeProtocol::FrameCount;
}

// The creation time in a file's header.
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
