#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/manager/io_option.h"

namespace fbxkit {

class FbxIOSettings;

/// The options through which hosts and readers of motion capture tell each other of the frames.
struct FbxMotionFrameOptions {
    consteval explicit FbxMotionFrameOptions(std::string_view formatsPath)
        : group(formatsPath, "Motion_Base"),
          start(group, "MotionStart"),
          frameCount(group, "MotionFrameCount"),
          frameRate(group, "MotionFrameRate"),
          ownsASFScene(group, "MotionASFSceneOwned") {}

    FbxOptionPath group;
    FbxOptionPath start;
    FbxOptionPath frameCount;
    FbxOptionPath frameRate;
    FbxOptionPath ownsASFScene;
};
inline constexpr FbxMotionFrameOptions kImportMotionOptions(kImportFormatsOption);

/// A skeleton that a skeleton file leaves for the motion files that belong to it. Only the two readers know
/// more of it.
class FbxIOMotionSkeleton {
public:
    virtual ~FbxIOMotionSkeleton() = default;
};

/// What readers of motion-capture files tell each other through the settings: the frame rate, and the
/// skeleton that a skeleton file leaves for its motion files.
class FbxIOMotionInfo {
public:
    enum class Direction { kImport, kExport };

    FbxIOMotionInfo(FbxIOSettings& settings, Direction direction)
        : settings(settings), direction(direction) {}

    /// Goes back to the global time mode and forgets the skeleton if it is owned.
    void Reset();

    /// Stores the time mode, and its rate in the option "MotionFrameRate". The custom mode takes the given
    /// rate. The default mode stands for the mode that has the rate, or for the global mode when the rate is
    /// 0.
    void SetTimeMode(FbxTimeMode mode, double frameRate = 0);
    FbxTimeMode GetTimeMode() const { return timeMode; }
    /// The duration of a frame. Never 0, whatever the options say.
    FbxTimeValue GetFramePeriod() const;

    /// Shows the user what a file says of its frames, in the options "MotionFrameCount" and
    /// "MotionFrameRate". A rate that isn't positive changes nothing.
    void TellFrames(std::int32_t count, double frameRate);
    /// Shows the user when the frames of a file begin, in the option "MotionStart".
    void TellStart(FbxTimeValue start);
    /// Removes from the options what the last file said, so that the next one isn't read by it. What the
    /// application set before or since then stays.
    void ForgetFrames();

    void SetASFScene(std::shared_ptr<const FbxIOMotionSkeleton> skeleton, bool isOwned);
    const FbxIOMotionSkeleton* GetASFScene() const { return asfScene.get(); }

private:
    /// An option that shows what a file says.
    template <class T>
    struct ToldOption {
        std::optional<T> told;
        T own{};  // what the application had there
    };
    template <class T>
    void Tell(std::string_view path, ToldOption<T>& option, T value);
    template <class T>
    void Forget(std::string_view path, ToldOption<T>& option);

    FbxIOSettings& settings;
    Direction direction;
    FbxTimeMode timeMode = FbxTimeMode::kDefault;
    ToldOption<FbxTimeValue> startOption;
    ToldOption<std::int32_t> frameCountOption;
    ToldOption<double> frameRateOption;
    std::shared_ptr<const FbxIOMotionSkeleton> asfScene;
};

}  // namespace fbxkit
