// The text forms of times: "125 (50)" in frames, "000:00:04:05 (50)" as a time code.

#include <array>
#include <cmath>

#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/time_value.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {
namespace {

constexpr int kMarkedFormat = 5;
constexpr int kResidualFormat = 6;

bool IsInfinite(FbxTimeValue time) {
    return FbxTimeAbs(time.GetTicks()) == INT64_MAX;
}

void AppendResidual(FbxUtf8String& text, std::int32_t residual, int format) {
    if (format == kMarkedFormat && residual != 0) text.Append('*');
    if (format != kResidualFormat) return;
    text.Append(" (");
    FbxAppendPadded(text, residual, 2);
    text.Append(')');
}

FbxUtf8String InfiniteFrames(bool isNegative, int format) {
    if (format < kMarkedFormat) return "---";
    return FbxUtf8StringConcat(isNegative ? "- ---" : "  ---", format == kResidualFormat ? " (--)" : "");
}

FbxUtf8String InfiniteTimeCode(bool isNegative, int format, char frameSeparator) {
    return FbxUtf8StringConcat(isNegative ? "- " : "", "---:--:--", frameSeparator, "--",
                               format == kResidualFormat ? " (--)" : "");
}

FbxUtf8String FramesText(FbxTimeValue magnitude, bool isNegative, int format, FbxFrameRate rate) {
    FbxUtf8String text = isNegative ? "- " : "";
    text.Append(magnitude.GetFrameCount(rate));
    AppendResidual(text, magnitude.GetResidual(rate), format);
    return text;
}

FbxUtf8String TimeCodeText(const FbxTimeCode& code, bool isNegative, int format, char frameSeparator) {
    FbxUtf8String text = isNegative ? "-" : "";
    FbxAppendPadded(text, code.hours, isNegative ? 2 : 3);
    const std::array parts = {code.minutes, code.seconds, code.frames};
    for (int part = 0; part < 3 && part + 2 <= format; ++part) {
        text.Append(part == 2 ? frameSeparator : ':');
        FbxAppendPadded(text, parts[part], 2);
    }
    AppendResidual(text, code.residual, format);
    return text;
}

// Reading

bool TakeChar(std::string_view& rest, char character) {
    FbxTrimStart(rest);
    if (rest.empty() || rest.front() != character) return false;
    rest.remove_prefix(1);
    return true;
}

template <class T>
bool TakeNumber(std::string_view& rest, T& number) {
    const char* end = FbxReadNumber(rest, number);
    if (end == rest.data()) return false;
    rest.remove_prefix(end - rest.data());
    return true;
}

// "12", "12.5", "12 (50)" or "(50)", each with a sign in front.
bool ReadFrames(std::string_view rest, FbxTimeValue& time, FbxFrameRate rate) {
    const bool isNegative = TakeChar(rest, '-');
    double frames = 0;
    const bool hasFrames = TakeNumber(rest, frames);
    std::int32_t residual = 0;
    const bool hasResidual = TakeChar(rest, '(') && TakeNumber(rest, residual);
    if (!hasFrames && !hasResidual) return false;

    const double wholeFrames = std::trunc(frames);
    if (!hasResidual) residual = FbxCastNumber<std::int32_t>(std::round((frames - wholeFrames) * 100));
    time.SetTimeCodeWithResidual(0, 0, 0, FbxCastNumber<std::int64_t>(wholeFrames), 0, residual, rate);
    if (isNegative) time = FbxTimeValue() - time;
    return true;
}

// Hours, minutes, seconds, frames and hundredths of a frame, as many as there are. Behind a point the
// hundredths are a decimal fraction: ".5" is 50 of them.
bool ReadTimeCode(std::string_view rest, FbxTimeValue& time, FbxFrameRate rate) {
    if (rest.find_first_not_of("0123456789 -():;.") != rest.npos) return false;
    const bool isNegative = TakeChar(rest, '-');
    std::array<std::int32_t, 5> parts{};
    for (std::size_t part = 0; part < parts.size(); ++part) {
        const bool isFraction = part == 4 && !rest.empty() && rest.front() == '.';
        if (part > 0) {
            FbxTrimStart(rest);
            if (rest.empty() || rest.find_first_of(":;.(") != 0) break;
            rest.remove_prefix(1);
        }
        const std::size_t lengthBefore = rest.size();
        if (!TakeNumber(rest, parts[part])) {
            if (part == 0) return false;
            break;
        }
        if (isFraction && lengthBefore - rest.size() == 1) parts[part] *= 10;
    }
    time.SetTimeCodeWithResidual(parts[0], parts[1], parts[2], parts[3], 0, parts[4], rate);
    if (isNegative) time = FbxTimeValue() - time;
    return true;
}

}  // namespace

FbxUtf8String FbxTimeValue::ToText(int format, FbxFrameRate rate, FbxTimeProtocol protocol) const {
    if (format < 1 || format > kResidualFormat) return {};
    if (protocol == FbxTimeProtocol::kDefault) protocol = FbxGetDefaultTimeProtocol();
    const bool isNegative = ticks < 0;
    const FbxTimeValue magnitude(FbxTimeAbs(ticks));
    if (protocol != FbxTimeProtocol::kTimeCode) {
        return IsInfinite(*this) ? InfiniteFrames(isNegative, format)
                                 : FramesText(magnitude, isNegative, format, rate);
    }
    const char frameSeparator = rate.mode == FbxTimeMode::kNtscDrop ? ';' : ':';
    FbxTimeCode code;
    if (!magnitude.Decompose(code, rate)) return {};
    if (IsInfinite(*this) && format >= kMarkedFormat)
        return InfiniteTimeCode(isNegative, format, frameSeparator);
    return TimeCodeText(code, isNegative, format, frameSeparator);
}

bool FbxTimeValue::FromText(std::string_view text, FbxFrameRate rate, FbxTimeProtocol protocol) {
    constexpr std::size_t kLongestText = 18;
    if (text.empty() || text.size() > kLongestText) return false;
    if (FbxTimeModeTicksPerFrame(rate) == 0) return false;
    if (protocol == FbxTimeProtocol::kDefault) protocol = FbxGetDefaultTimeProtocol();
    return protocol == FbxTimeProtocol::kTimeCode ? ReadTimeCode(text, *this, rate)
                                                  : ReadFrames(text, *this, rate);
}

}  // namespace fbxkit
