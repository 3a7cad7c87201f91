#include "fbxkit/manager/io_motion_info.h"

#include <algorithm>

#include "fbxkit/manager/io_settings.h"

namespace fbxkit {
namespace {

constexpr FbxMotionFrameOptions kExportMotionOptions("Export|AdvOptGrp|FileFormat");

const FbxMotionFrameOptions& OptionsOf(FbxIOMotionInfo::Direction direction) {
    return direction == FbxIOMotionInfo::Direction::kImport ? kImportMotionOptions : kExportMotionOptions;
}

FbxTimeValue OneFrame(FbxTimeMode mode) {
    FbxTimeValue frame;
    frame.SetTimeCode(0, 0, 0, 1, 0, mode);
    return frame;
}

}  // namespace

void FbxIOMotionInfo::Reset() {
    SetTimeMode(FbxGetGlobalTimeMode());
    if (settings.ReadBool(OptionsOf(direction).ownsASFScene, true)) asfScene.reset();
}

void FbxIOMotionInfo::SetTimeMode(FbxTimeMode mode, double frameRate) {
    if (mode == FbxTimeMode::kDefault && frameRate != 0) {
        timeMode = FbxTimeModeFromFrameRate(frameRate, 0.001);
    } else {
        timeMode = mode == FbxTimeMode::kDefault ? FbxGetGlobalTimeMode() : mode;
        if (timeMode != FbxTimeMode::kCustom) frameRate = FbxTimeModeFrameRate(timeMode);
    }
    settings.WriteDouble(OptionsOf(direction).frameRate, frameRate);
}

FbxTimeValue FbxIOMotionInfo::GetFramePeriod() const {
    const bool hasOwnRate = timeMode == FbxTimeMode::kDefault || timeMode == FbxTimeMode::kCustom;
    const FbxTimeValue period =
        hasOwnRate ? FbxTimeValue::FromSeconds(1 / settings.ReadDouble(OptionsOf(direction).frameRate, 0))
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
    const FbxMotionFrameOptions& options = OptionsOf(direction);
    Tell(options.frameCount, frameCountOption, std::max(count, 0));
    if (!(frameRate > 0)) return;
    Tell(options.frameRate, frameRateOption, frameRate);
    SetTimeMode(FbxTimeMode::kDefault, frameRate);
}

void FbxIOMotionInfo::TellStart(FbxTimeValue start) {
    Tell(OptionsOf(direction).start, startOption, start);
}

void FbxIOMotionInfo::ForgetFrames() {
    const FbxMotionFrameOptions& options = OptionsOf(direction);
    if (frameRateOption.told) timeMode = FbxTimeMode::kDefault;
    Forget(options.start, startOption);
    Forget(options.frameCount, frameCountOption);
    Forget(options.frameRate, frameRateOption);
}

void FbxIOMotionInfo::SetASFScene(std::shared_ptr<const FbxIOMotionSkeleton> skeleton, bool isOwned) {
    asfScene = std::move(skeleton);
    settings.WriteBool(OptionsOf(direction).ownsASFScene, isOwned);
}

}  // namespace fbxkit
