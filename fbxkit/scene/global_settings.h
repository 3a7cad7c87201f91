#pragma once

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/foundation/unit_scale.h"
#include "fbxkit/mathematics/axis_convention.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxResultStatus;

/// A named time on the time line, such as the start of a loop.
struct FbxTimeMarker {
    FbxUtf8String name;
    FbxTimeValue time = {};
    bool loop = false;

    bool operator==(const FbxTimeMarker&) const = default;
};

/// What holds for a whole scene: axes, unit of length, time line. Every scene has one such object
/// (FbxScene::GetGlobalSettings).
///
///     settings->SetAxisConvention(...);  // says what the axes are; nothing is turned
///     double metres = length * settings->GetUnitScale().GetScaleFactor() / 100;
///
/// To turn or scale a scene, use conversion/ instead: the setters here only change what the scene says about
/// itself. Everything is a property, and files fill properties with anything; the getters answer usable
/// values.
class FbxGlobalSettings : public FbxObject {
    FBX_OBJECT_CLASS(FbxGlobalSettings, FbxObject)
public:
    // Axes and unit. The originals tell what the scene had before it was converted.

    void SetAxisConvention(const FbxAxisConvention& convention);
    /// The directions of the axes. A damaged file can name one axis twice: ask
    /// FbxAxisConvention::HasDistinctAxes before using them.
    FbxAxisConvention GetAxisConvention() const;
    void SetOriginalUpAxis(const FbxAxisConvention& convention);
    /// The up axis that the scene had before it was converted: 0 X, 1 Y, 2 Z, or -1 when none is recorded.
    int GetOriginalUpAxis() const;

    /// The length that a coordinate of 1 stands for.
    void SetUnitScale(const FbxUnitScale& unit) { UnitScaleFactor().Set(unit.GetScaleFactor()); }
    FbxUnitScale GetUnitScale() const { return {UnitScaleFactor().Get(), 1.0}; }
    void SetOriginalUnitScale(const FbxUnitScale& unit) {
        OriginalUnitScaleFactor().Set(unit.GetScaleFactor());
    }
    FbxUnitScale GetOriginalUnitScale() const { return {OriginalUnitScaleFactor().Get(), 1.0}; }

    // View.

    /// The light that falls on everything. The alpha of the colour is dropped; reading answers 1.
    void SetAmbientColor(const FbxColorValue& color);
    FbxColorValue GetAmbientColor() const { return FbxColorValue(AmbientColor().Get()); }
    /// The name of the camera that shows the scene at first. False for null.
    bool SetDefaultCamera(const char* name);
    FbxUtf8String GetDefaultCamera() const { return DefaultCamera().Get(); }

    // Time.

    void SetTimeMode(FbxTimeMode mode) { TimeMode().Set(mode); }
    /// The frame rate of the time line. Where the property says "default", this is the mode that is the
    /// default.
    FbxTimeMode GetTimeMode() const;
    /// Frames a second; -1 unless the time mode is the custom one.
    double GetCustomFrameRate() const;
    void SetCustomFrameRate(double rate) { CustomFrameRate().Set(rate); }
    /// How times are shown: as time codes or as frame numbers.
    void SetTimeProtocol(FbxTimeProtocol protocol) { TimeProtocol().Set(protocol); }
    FbxTimeProtocol GetTimeProtocol() const;
    /// Whether an application's time slider stops only at whole frames, while it is moved and while it plays.
    enum class SnapMode : std::int32_t { kNoSnap = 0, kSnap = 1, kPlay = 2, kSnapAndPlay = 3 };
    void SetSnapOnFrameMode(SnapMode mode) { SnapOnFrameMode().Set(mode); }
    SnapMode GetSnapOnFrameMode() const { return SnapOnFrameMode().Get(); }
    /// The part of the time line that an application shows and plays.
    void SetTimelineDefaultTimeSpan(const FbxTimeRange& span);
    FbxTimeRange GetTimelineDefaultTimeSpan() const { return {TimeSpanStart().Get(), TimeSpanStop().Get()}; }

    // Time markers. An index outside the list is a failure, of which the status tells.

    int GetTimeMarkerCount() const;
    /// An empty marker when there is none of that index.
    FbxTimeMarker GetTimeMarker(int index, FbxResultStatus* status = nullptr) const;
    void AddTimeMarker(const FbxTimeMarker& marker, FbxResultStatus* status = nullptr);
    void ReplaceTimeMarker(int index, const FbxTimeMarker& marker, FbxResultStatus* status = nullptr);
    void RemoveAllTimeMarkers();
    /// Chooses a marker by index; -1 chooses none. False, and no change, when there is no such marker.
    bool SetCurrentTimeMarker(int index, FbxResultStatus* status = nullptr);
    int GetCurrentTimeMarker() const { return CurrentTimeMarker().Get(); }

    /// Takes over all settings of another object. A default time mode is replaced by the mode that it stands
    /// for.
    FbxObject& Copy(const FbxObject& other) override;

    // Properties.

    // clang-format off
    enum PropertyId {
        kUpAxis = FbxObject::kPropertyEnd, kUpAxisSign, kFrontAxis, kFrontAxisSign, kCoordAxis, kCoordAxisSign,
        kOriginalUpAxis, kOriginalUpAxisSign, kUnitScaleFactor, kOriginalUnitScaleFactor, kAmbientColor,
        kDefaultCamera, kTimeMode, kTimeProtocol, kSnapOnFrameMode, kTimeSpanStart, kTimeSpanStop,
        kCustomFrameRate, kTimeMarker, kCurrentTimeMarker, kPropertyEnd
    };
    // clang-format on
    FbxPropertyT<std::int32_t> UpAxis() const { return Property<std::int32_t>(kUpAxis); }
    FbxPropertyT<std::int32_t> UpAxisSign() const { return Property<std::int32_t>(kUpAxisSign); }
    FbxPropertyT<std::int32_t> FrontAxis() const { return Property<std::int32_t>(kFrontAxis); }
    FbxPropertyT<std::int32_t> FrontAxisSign() const { return Property<std::int32_t>(kFrontAxisSign); }
    FbxPropertyT<std::int32_t> CoordAxis() const { return Property<std::int32_t>(kCoordAxis); }
    FbxPropertyT<std::int32_t> CoordAxisSign() const { return Property<std::int32_t>(kCoordAxisSign); }
    FbxPropertyT<std::int32_t> OriginalUpAxis() const { return Property<std::int32_t>(kOriginalUpAxis); }
    FbxPropertyT<std::int32_t> OriginalUpAxisSign() const {
        return Property<std::int32_t>(kOriginalUpAxisSign);
    }
    /// The length of one unit in centimetres.
    FbxPropertyT<double> UnitScaleFactor() const { return Property<double>(kUnitScaleFactor); }
    FbxPropertyT<double> OriginalUnitScaleFactor() const {
        return Property<double>(kOriginalUnitScaleFactor);
    }
    FbxPropertyT<FbxVec3> AmbientColor() const { return Property<FbxVec3>(kAmbientColor); }
    FbxPropertyT<FbxUtf8String> DefaultCamera() const { return Property<FbxUtf8String>(kDefaultCamera); }
    FbxPropertyT<FbxTimeMode> TimeMode() const { return Property<FbxTimeMode>(kTimeMode); }
    FbxPropertyT<FbxTimeProtocol> TimeProtocol() const { return Property<FbxTimeProtocol>(kTimeProtocol); }
    FbxPropertyT<SnapMode> SnapOnFrameMode() const { return Property<SnapMode>(kSnapOnFrameMode); }
    FbxPropertyT<FbxTimeValue> TimeSpanStart() const { return Property<FbxTimeValue>(kTimeSpanStart); }
    FbxPropertyT<FbxTimeValue> TimeSpanStop() const { return Property<FbxTimeValue>(kTimeSpanStop); }
    FbxPropertyT<double> CustomFrameRate() const { return Property<double>(kCustomFrameRate); }
    /// The parent of the properties "0", "1", ..., which hold one marker each as the text "name|ticks|loop".
    FbxPropertyRef TimeMarker() const { return Property(kTimeMarker); }
    FbxPropertyT<std::int32_t> CurrentTimeMarker() const {
        return Property<std::int32_t>(kCurrentTimeMarker);
    }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;

private:
    void StoreTimeMarker(int index, const FbxTimeMarker& marker, bool append, FbxResultStatus* status);

    mutable int timeMarkerCount = 0;  // 0: to be counted
};

}  // namespace fbxkit
