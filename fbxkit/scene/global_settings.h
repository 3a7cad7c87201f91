#pragma once

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/foundation/unit_scale.h"
#include "fbxkit/mathematics/axis_convention.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxResultStatus;

struct FbxTimeMarker {
    FbxUtf8String name;
    FbxTimeValue time = {};
    bool loop = false;

    bool operator==(const FbxTimeMarker&) const = default;
};

/// What holds for a whole scene: axes, unit of length, time line. Every scene
/// has one such object (FbxScene::GetGlobalSettings).
///
/// All of it is properties, which files may fill with anything. The operations
/// below answer usable values.
class FbxGlobalSettings : public FbxObject {
    FBX_OBJECT_CLASS(FbxGlobalSettings, FbxObject)
public:
    // Axes and unit. The originals tell what the scene had before it was converted.

    void SetAxisConvention(const FbxAxisConvention& convention);
    /// A damaged file can name an axis twice; see FbxAxisConvention::HasDistinctAxes.
    FbxAxisConvention GetAxisConvention() const;
    void SetOriginalUpAxis(const FbxAxisConvention& convention);
    /// 0 X, 1 Y, 2 Z, or -1 when none is recorded.
    int GetOriginalUpAxis() const;

    void SetUnitScale(const FbxUnitScale& unit) { UnitScaleFactor().Set(unit.GetScaleFactor()); }
    FbxUnitScale GetUnitScale() const { return {UnitScaleFactor().Get(), 1.0}; }
    void SetOriginalUnitScale(const FbxUnitScale& unit) {
        OriginalUnitScaleFactor().Set(unit.GetScaleFactor());
    }
    FbxUnitScale GetOriginalUnitScale() const { return {OriginalUnitScaleFactor().Get(), 1.0}; }

    // View.

    /// Alpha is always 1.
    void SetAmbientColor(const FbxColorValue& color);
    FbxColorValue GetAmbientColor() const { return FbxColorValue(AmbientColor().Get()); }
    /// False for a null name.
    bool SetDefaultCamera(const char* name);
    FbxUtf8String GetDefaultCamera() const { return DefaultCamera().Get(); }

    // Time.

    void SetTimeMode(FbxTimeMode mode) { TimeMode().Set(mode); }
    /// Never the default mode but the one that it stands for.
    FbxTimeMode GetTimeMode() const;
    /// -1 unless the time mode is the custom one.
    double GetCustomFrameRate() const;
    void SetCustomFrameRate(double rate) { CustomFrameRate().Set(rate); }
    void SetTimeProtocol(FbxTimeProtocol protocol) { TimeProtocol().Set(protocol); }
    FbxTimeProtocol GetTimeProtocol() const;
    enum class SnapMode : std::int32_t { kNoSnap = 0, kSnap = 1, kPlay = 2, kSnapAndPlay = 3 };
    void SetSnapOnFrameMode(SnapMode mode) { SnapOnFrameMode().Set(mode); }
    SnapMode GetSnapOnFrameMode() const { return SnapOnFrameMode().Get(); }
    void SetTimelineDefaultTimeSpan(const FbxTimeRange& span);
    FbxTimeRange GetTimelineDefaultTimeSpan() const { return {TimeSpanStart().Get(), TimeSpanStop().Get()}; }

    // Named times.

    int GetTimeMarkerCount() const;
    /// An empty marker where there is none.
    FbxTimeMarker GetTimeMarker(int index, FbxResultStatus* status = nullptr) const;
    void AddTimeMarker(const FbxTimeMarker& marker, FbxResultStatus* status = nullptr);
    void ReplaceTimeMarker(int index, const FbxTimeMarker& marker, FbxResultStatus* status = nullptr);
    void RemoveAllTimeMarkers();
    /// -1 for none. False when there is no such marker.
    bool SetCurrentTimeMarker(int index, FbxResultStatus* status = nullptr);
    int GetCurrentTimeMarker() const { return CurrentTimeMarker().Get(); }

    /// The copy has the time mode that the other's stands for.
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
    /// Centimetres.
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
    /// Its children "0", "1", ... are the markers, each the text "name|ticks|loop".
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
