#include "fbxkit/scene/global_settings.h"

#include <optional>

#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/result_status.h"

namespace fbxkit {
namespace {

constexpr const char* kTimeModes[] = {
    "Default",  "Frames120", "Frames100",     "Frames60",       "Frames50",
    "Frames48", "Frames30",  "Frames30_DROP", "NTSC_DropFrame", "NTSC_FullFrame",
    "PAL",      "Frames24",  "Frames1000",    "Film_FullFrame", "Custom",
    "Frames96", "Frames72",  "Frames5994",    "TimeModeCount",
};
constexpr const char* kTimeProtocols[] = {"SMPTE", "FrameCount", "DefaultProtocol"};
constexpr const char* kSnapModes[] = {"NoSnap", "SnapOnFrame", "PlayOnFrame", "SnapAndPlayOnFrame"};

// clang-format off
using Settings = FbxGlobalSettings;
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = Settings::kUpAxis, .name = "UpAxis", .type = kIntegerType, .value = 1},
    {.id = Settings::kUpAxisSign, .name = "UpAxisSign", .type = kIntegerType, .value = 1},
    {.id = Settings::kFrontAxis, .name = "FrontAxis", .type = kIntegerType, .value = 2},
    {.id = Settings::kFrontAxisSign, .name = "FrontAxisSign", .type = kIntegerType, .value = 1},
    {.id = Settings::kCoordAxis, .name = "CoordAxis", .type = kIntegerType, .value = 0},
    {.id = Settings::kCoordAxisSign, .name = "CoordAxisSign", .type = kIntegerType, .value = 1},
    {.id = Settings::kOriginalUpAxis, .name = "OriginalUpAxis", .type = kIntegerType, .value = -1},
    {.id = Settings::kOriginalUpAxisSign, .name = "OriginalUpAxisSign", .type = kIntegerType, .value = 1},
    {.id = Settings::kUnitScaleFactor, .name = "UnitScaleFactor", .type = kNumberType, .value = 1.0},
    {.id = Settings::kOriginalUnitScaleFactor, .name = "OriginalUnitScaleFactor", .type = kNumberType, .value = 1.0},
    {.id = Settings::kAmbientColor, .name = "AmbientColor", .type = kColorType},
    {.id = Settings::kDefaultCamera, .name = "DefaultCamera", .type = kKStringType, .value = "Producer Perspective"},
    {.id = Settings::kTimeMode, .name = "TimeMode", .type = kEnumType, .value = FbxTimeMode::kDefault, .enumNames = kTimeModes},
    {.id = Settings::kTimeProtocol, .name = "TimeProtocol", .type = kEnumType, .value = FbxTimeProtocol::kDefault, .enumNames = kTimeProtocols},
    {.id = Settings::kSnapOnFrameMode, .name = "SnapOnFrameMode", .type = kEnumType, .value = Settings::SnapMode::kNoSnap, .enumNames = kSnapModes},
    {.id = Settings::kTimeSpanStart, .name = "TimeSpanStart", .type = kTimeType},
    {.id = Settings::kTimeSpanStop, .name = "TimeSpanStop", .type = kTimeType, .value = static_cast<int>(kTicksPerSecond)},
    {.id = Settings::kCustomFrameRate, .name = "CustomFrameRate", .type = kNumberType, .value = -1.0},
    {.id = Settings::kTimeMarker, .name = "TimeMarker", .type = kCompoundType},
    {.id = Settings::kCurrentTimeMarker, .name = "CurrentTimeMarker", .type = kIntegerType, .value = -1},
};
// clang-format on

void Report(FbxResultStatus* status, std::int32_t code) {
    if (status) status->SetCode(code);
}

/// Cuts the text at its last bar and answers what was behind it.
std::optional<std::string_view> TakeLastField(std::string_view& text) {
    const std::size_t bar = text.rfind('|');
    if (bar == text.npos) return std::nullopt;
    const std::string_view field = text.substr(bar + 1);
    text = text.substr(0, bar);
    return field;
}

/// Reads the ticks of a marker, which some files write with a fraction.
std::int64_t ReadTicks(std::string_view text) {
    std::int64_t ticks = 0;
    if (FbxReadNumber(text, ticks) == text.data() + text.size()) return ticks;
    return FbxCastNumber<std::int64_t>(FbxNumberFromText<double>(text));
}

/// Reads a marker from "name|ticks|loop". Only the last two bars separate fields: a name may have bars
/// itself.
std::optional<FbxTimeMarker> ParseMarker(std::string_view text) {
    const auto loop = TakeLastField(text);
    const auto ticks = TakeLastField(text);
    if (!loop || !ticks) return std::nullopt;
    return FbxTimeMarker{FbxUtf8String(text), FbxTimeValue(ReadTicks(*ticks)),
                         FbxNumberFromText<std::int32_t>(*loop) == 1};
}

/// Removes the markers from an index on, except inherited ones: those would be gone from the settings that
/// hold them.
void RemoveTimeMarkers(const FbxPropertyRef& markers, int index) {
    const FbxPropertyTable* base = markers.GetTable()->GetBase();
    for (;; ++index) {
        FbxPropertyRef marker = markers.Find(FbxUtf8String(index));
        if (!marker.IsValid()) return;
        if (!base || !base->Contains(marker.GetId())) marker.Destroy();
    }
}

}  // namespace

void FbxGlobalSettings::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxGlobalSettings>(kProperties);
}

// Axes

void FbxGlobalSettings::SetAxisConvention(const FbxAxisConvention& convention) {
    UpAxis().Set(convention.upAxis);
    UpAxisSign().Set(convention.upSign);
    FrontAxis().Set(convention.frontAxis);
    FrontAxisSign().Set(convention.frontSign);
    CoordAxis().Set(convention.coordAxis);
    CoordAxisSign().Set(convention.coordSign);
}

FbxAxisConvention FbxGlobalSettings::GetAxisConvention() const {
    const auto axis = [](int value) { return value < 0 || value > 2 ? 0 : value; };
    const auto sign = [](int value) { return value < 0 ? -1 : 1; };
    FbxAxisConvention convention;
    convention.upAxis = axis(UpAxis().Get());
    convention.upSign = sign(UpAxisSign().Get());
    convention.frontAxis = axis(FrontAxis().Get());
    convention.frontSign = sign(FrontAxisSign().Get());
    convention.coordAxis = axis(CoordAxis().Get());
    convention.coordSign = sign(CoordAxisSign().Get());
    return convention;
}

void FbxGlobalSettings::SetOriginalUpAxis(const FbxAxisConvention& convention) {
    OriginalUpAxis().Set(convention.upAxis);
    OriginalUpAxisSign().Set(convention.upSign);
}

int FbxGlobalSettings::GetOriginalUpAxis() const {
    const int axis = OriginalUpAxis().Get();
    return axis < 0 || axis > 2 ? -1 : axis;
}

// View and time

void FbxGlobalSettings::SetAmbientColor(const FbxColorValue& color) {
    AmbientColor().Set({color.GetRed(), color.GetGreen(), color.GetBlue()});
}

bool FbxGlobalSettings::SetDefaultCamera(const char* name) {
    if (name) DefaultCamera().Set(name);
    return name != nullptr;
}

FbxTimeMode FbxGlobalSettings::GetTimeMode() const {
    const FbxTimeMode mode = TimeMode().Get();
    return mode == FbxTimeMode::kDefault ? FbxGetGlobalTimeMode() : mode;
}

double FbxGlobalSettings::GetCustomFrameRate() const {
    return GetTimeMode() == FbxTimeMode::kCustom ? CustomFrameRate().Get() : -1.0;
}

FbxTimeProtocol FbxGlobalSettings::GetTimeProtocol() const {
    const FbxTimeProtocol protocol = TimeProtocol().Get();
    return protocol == FbxTimeProtocol::kDefault ? FbxGetDefaultTimeProtocol() : protocol;
}

void FbxGlobalSettings::SetTimelineDefaultTimeSpan(const FbxTimeRange& span) {
    TimeSpanStart().Set(span.start);
    TimeSpanStop().Set(span.stop);
}

// Time markers

int FbxGlobalSettings::GetTimeMarkerCount() const {
    if (timeMarkerCount == 0) {
        for (FbxPropertyRef marker = TimeMarker().GetFirstChild(); marker.IsValid();
             marker = marker.GetNextSibling()) {
            ++timeMarkerCount;
        }
    }
    return timeMarkerCount;
}

FbxTimeMarker FbxGlobalSettings::GetTimeMarker(int index, FbxResultStatus* status) const {
    if (status) status->Clear();
    if (index < 0 || index >= GetTimeMarkerCount()) {
        Report(status, kStatusIndexOutOfRange);
        return {};
    }
    const FbxPropertyRef child = TimeMarker().Find(FbxUtf8String(index));
    if (!child.IsValid()) return {};
    const std::optional<FbxTimeMarker> marker = ParseMarker(child.Get<FbxUtf8String>());
    if (!marker) Report(status, kStatusFailure);
    return marker.value_or(FbxTimeMarker());
}

void FbxGlobalSettings::AddTimeMarker(const FbxTimeMarker& marker, FbxResultStatus* status) {
    StoreTimeMarker(GetTimeMarkerCount(), marker, true, status);
}

void FbxGlobalSettings::ReplaceTimeMarker(int index, const FbxTimeMarker& marker, FbxResultStatus* status) {
    StoreTimeMarker(index, marker, false, status);
}

void FbxGlobalSettings::StoreTimeMarker(int index, const FbxTimeMarker& marker, bool append,
                                        FbxResultStatus* status) {
    if (index < 0 || (!append && index >= GetTimeMarkerCount())) {
        return Report(status, kStatusIndexOutOfRange);
    }
    const FbxUtf8String name(index);
    FbxPropertyRef child = TimeMarker().Find(name);
    if (!child.IsValid() && append) {
        child = TimeMarker().CreateChild(name, kKStringType);
        if (child.IsValid()) ++timeMarkerCount;
    }
    if (!child.IsValid()) return Report(status, kStatusFailure);
    child.Set(FbxUtf8StringConcat(marker.name, '|', marker.time.GetTicks(), '|', marker.loop ? '1' : '0'));
}

void FbxGlobalSettings::RemoveAllTimeMarkers() {
    TimeMarker().DestroyChildren();
    timeMarkerCount = 0;
    CurrentTimeMarker().Set(-1);
}

bool FbxGlobalSettings::SetCurrentTimeMarker(int index, FbxResultStatus* status) {
    if (status) status->Clear();
    if (index < -1 || index >= GetTimeMarkerCount()) {
        Report(status, kStatusIndexOutOfRange);
        return false;
    }
    CurrentTimeMarker().Set(index);
    return true;
}

// Copying

FbxObject& FbxGlobalSettings::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    const auto& settings = static_cast<const FbxGlobalSettings&>(other);
    FbxObject::Copy(other);  // with the time markers
    RemoveTimeMarkers(TimeMarker(), settings.GetTimeMarkerCount());
    timeMarkerCount = 0;
    SetAmbientColor(settings.GetAmbientColor());
    SetTimeMode(settings.GetTimeMode());
    SetCustomFrameRate(settings.GetCustomFrameRate());
    if (!SetCurrentTimeMarker(settings.GetCurrentTimeMarker())) CurrentTimeMarker().Set(-1);
    return *this;
}

}  // namespace fbxkit
