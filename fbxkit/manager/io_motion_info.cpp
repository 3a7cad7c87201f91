#include "fbxkit/manager/io_motion_info.h"

#include "fbxkit/manager/io_settings.h"

namespace fbxkit {
namespace {

struct OptionPaths {
    const char* frameRate;
    const char* ownsASFScene;
};

constexpr OptionPaths kImportPaths = {"Import|AdvOptGrp|FileFormat|Motion_Base|MotionFrameRate",
                                      "Import|AdvOptGrp|FileFormat|Motion_Base|MotionASFSceneOwned"};
constexpr OptionPaths kExportPaths = {"Export|AdvOptGrp|FileFormat|Motion_Base|MotionFrameRate",
                                      "Export|AdvOptGrp|FileFormat|Motion_Base|MotionASFSceneOwned"};

const OptionPaths& PathsOf(FbxIOMotionInfo::Direction direction) {
    return direction == FbxIOMotionInfo::Direction::kImport ? kImportPaths : kExportPaths;
}

FbxTimeValue OneFrame(FbxTimeMode mode) {
    FbxTimeValue frame;
    frame.SetTimeCode(0, 0, 0, 1, 0, mode);
    return frame;
}

}  // namespace

void FbxIOMotionInfo::Reset() {
    SetTimeMode(FbxGetGlobalTimeMode());
    if (settings.ReadBool(PathsOf(direction).ownsASFScene, true)) asfScene.reset();
}

void FbxIOMotionInfo::SetTimeMode(FbxTimeMode mode, double frameRate) {
    if (mode == FbxTimeMode::Default && frameRate != 0) {
        timeMode = FbxTimeModeFromFrameRate(frameRate, 0.001);
    } else {
        timeMode = mode == FbxTimeMode::Default ? FbxGetGlobalTimeMode() : mode;
        if (timeMode != FbxTimeMode::Custom) frameRate = FbxTimeModeFrameRate(timeMode);
    }
    settings.WriteDouble(PathsOf(direction).frameRate, frameRate);
}

FbxTimeValue FbxIOMotionInfo::GetFramePeriod() const {
    const bool hasOwnRate = timeMode == FbxTimeMode::Default || timeMode == FbxTimeMode::Custom;
    const FbxTimeValue period =
        hasOwnRate ? FbxTimeValue::FromSeconds(1 / settings.ReadDouble(PathsOf(direction).frameRate, 0))
                   : OneFrame(timeMode);
    const bool isUsable = period > FbxTimeValue() && period < FbxTimeInfinite;
    return isUsable ? period : OneFrame(FbxGetGlobalTimeMode());
}

void FbxIOMotionInfo::SetASFScene(std::shared_ptr<const FbxIOMotionSkeleton> skeleton, bool isOwned) {
    asfScene = std::move(skeleton);
    settings.WriteBool(PathsOf(direction).ownsASFScene, isOwned);
}

}  // namespace fbxkit
