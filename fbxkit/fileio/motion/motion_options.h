// The options that all readers of motion capture share.
#pragma once

namespace fbxkit {

inline constexpr const char* kMotionStartOption = "Import|AdvOptGrp|FileFormat|Motion_Base|MotionStart";
inline constexpr const char* kMotionFrameCountOption =
    "Import|AdvOptGrp|FileFormat|Motion_Base|MotionFrameCount";
inline constexpr const char* kMotionFrameRateOption =
    "Import|AdvOptGrp|FileFormat|Motion_Base|MotionFrameRate";

}  // namespace fbxkit
