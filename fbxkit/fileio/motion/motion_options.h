// The options that all readers of motion capture share.
#pragma once

namespace fbxkit {

inline constexpr const char* kMotionStartOption = "Import|AdvOptGrp|FileFormat|Motion_Base|MotionStart";
inline constexpr const char* kMotionFrameCountOption =
    "Import|AdvOptGrp|FileFormat|Motion_Base|MotionFrameCount";
inline constexpr const char* kMotionFrameRateOption =
    "Import|AdvOptGrp|FileFormat|Motion_Base|MotionFrameRate";

// Of optical markers.
inline constexpr const char* kMotionActorPrefixOption =
    "Import|AdvOptGrp|FileFormat|Motion_Base|MotionActorPrefix";
inline constexpr const char* kMotionRenameDuplicatesOption =
    "Import|AdvOptGrp|FileFormat|Motion_Base|MotionRenameDuplicateNames";
inline constexpr const char* kMotionZeroAsOccludedOption =
    "Import|AdvOptGrp|FileFormat|Motion_Base|MotionExactZeroAsOccluded";
inline constexpr const char* kMotionKeepLastPositionOption =
    "Import|AdvOptGrp|FileFormat|Motion_Base|MotionSetOccludedToLastValidPos";
inline constexpr const char* kMotionAsOpticalOption =
    "Import|AdvOptGrp|FileFormat|Motion_Base|MotionAsOpticalSegments";
inline constexpr const char* kMotionUpAxisOption =
    "Import|AdvOptGrp|FileFormat|Motion_Base|MotionUpAxisUsedInFile";

}  // namespace fbxkit
