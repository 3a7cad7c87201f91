#pragma once

#include "fbxkit/foundation/time_value.h"

namespace fbxkit {

class FbxIOSettings;
class FbxObject;

/// What readers of motion-capture files tell each other through the settings: the
/// frame rate, and the skeleton that a skeleton file leaves for its motion files.
class FbxIOMotionInfo {
public:
    enum class Direction { kImport, kExport };

    FbxIOMotionInfo(FbxIOSettings& settings, Direction direction)
        : settings(settings), direction(direction) {}

    /// Goes back to the global time mode and lets go of the skeleton, which ends if it is owned.
    void Reset();

    /// Stores the mode, and its rate in the option "MotionFrameRate". Custom takes the given rate.
    /// Default stands for the mode that has the rate, or for the global mode when the rate is 0.
    void SetTimeMode(FbxTimeMode mode, double frameRate = 0);
    FbxTimeMode GetTimeMode() const { return timeMode; }
    /// How long a frame is. Never 0, whatever the options say.
    FbxTimeValue GetFramePeriod() const;

    void SetASFScene(FbxObject* scene, bool isOwned);
    FbxObject* GetASFScene() const { return asfScene; }

private:
    FbxIOSettings& settings;
    Direction direction;
    FbxTimeMode timeMode = FbxTimeMode::Default;
    FbxObject* asfScene = nullptr;
};

}  // namespace fbxkit
