#include "fbxkit/manager/io_motion_info.h"

#include <algorithm>

#include "fbxkit/manager/io_settings.h"

namespace fbxkit {
namespace {

struct OptionPaths {
    const char* start;
    const char* frameCount;
    const char* frameRate;
    const char* ownsASFScene;
};

constexpr OptionPaths kImportPaths = {"Import|AdvOptGrp|FileFormat|Motion_Base|MotionStart",
                                      "Import|AdvOptGrp|FileFormat|Motion_Base|MotionFrameCount",
                                      "Import|AdvOptGrp|FileFormat|Motion_Base|MotionFrameRate",
                                      "Import|AdvOptGrp|FileFormat|Motion_Base|MotionASFSceneOwned"};
constexpr OptionPaths kExportPaths = {"Export|AdvOptGrp|FileFormat|Motion_Base|MotionStart",
                                      "Export|AdvOptGrp|FileFormat|Motion_Base|MotionFrameCount",
                                      "Export|AdvOptGrp|FileFormat|Motion_Base|MotionFrameRate",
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

template <class T>
void FbxIOMotionInfo::Tell(std::string_view path, ToldOption<T>& option, T value) {
    FbxPropertyRef property = settings.FindProperty(path);
    if (const T current = property.Get<T>(); current != option.told) option.own = current;
    option.told = value;
    property.Set(value);
}

template <class T>
void FbxIOMotionInfo::Forget(std::string_view path, ToldOption<T>& option) {
    FbxPropertyRef property = settings.FindProperty(path);
    if (property.Get<T>() == option.told) property.Set(option.own);
    option = {};
}

void FbxIOMotionInfo::TellFrames(std::int32_t count, double frameRate) {
    const OptionPaths& paths = PathsOf(direction);
    Tell(paths.frameCount, frameCountOption, std::max(count, 0));
    if (!(frameRate > 0)) return;
    Tell(paths.frameRate, frameRateOption, frameRate);
    SetTimeMode(FbxTimeMode::Default, frameRate);
}

void FbxIOMotionInfo::TellStart(FbxTimeValue start) {
    Tell(PathsOf(direction).start, startOption, start);
}

void FbxIOMotionInfo::ForgetFrames() {
    const OptionPaths& paths = PathsOf(direction);
    if (frameRateOption.told) timeMode = FbxTimeMode::Default;
    Forget(paths.start, startOption);
    Forget(paths.frameCount, frameCountOption);
    Forget(paths.frameRate, frameRateOption);
}

void FbxIOMotionInfo::SetASFScene(std::shared_ptr<const FbxIOMotionSkeleton> skeleton, bool isOwned) {
    asfScene = std::move(skeleton);
    settings.WriteBool(PathsOf(direction).ownsASFScene, isOwned);
}

}  // namespace fbxkit
