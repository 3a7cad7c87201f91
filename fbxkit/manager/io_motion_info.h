#pragma once

#include <memory>

#include "fbxkit/foundation/time_value.h"

namespace fbxkit {

class FbxIOSettings;

/// What the reader of skeletons leaves for that of motions; only these two know more of it.
class FbxIOMotionSkeleton {
public:
    virtual ~FbxIOMotionSkeleton() = default;
};

/// What readers of motion-capture files tell each other through the settings: the
/// frame rate, and the skeleton that a skeleton file leaves for its motion files.
class FbxIOMotionInfo {
public:
    enum class Direction { kImport, kExport };

    FbxIOMotionInfo(FbxIOSettings& settings, Direction direction)
        : settings(settings), direction(direction) {}

    /// Goes back to the global time mode and lets go of the skeleton if it is owned.
    void Reset();

    /// Stores the mode, and its rate in the option "MotionFrameRate". Custom takes the given rate.
    /// Default stands for the mode that has the rate, or for the global mode when the rate is 0.
    void SetTimeMode(FbxTimeMode mode, double frameRate = 0);
    FbxTimeMode GetTimeMode() const { return timeMode; }
    /// How long a frame is. Never 0, whatever the options say.
    FbxTimeValue GetFramePeriod() const;

    void SetASFScene(std::shared_ptr<const FbxIOMotionSkeleton> skeleton, bool isOwned);
    const FbxIOMotionSkeleton* GetASFScene() const { return asfScene.get(); }

private:
    FbxIOSettings& settings;
    Direction direction;
    FbxTimeMode timeMode = FbxTimeMode::Default;
    std::shared_ptr<const FbxIOMotionSkeleton> asfScene;
};

}  // namespace fbxkit
