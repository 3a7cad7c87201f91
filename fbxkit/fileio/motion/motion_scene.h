#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/time_value.h"

namespace fbxkit {

class FbxNode;
class FbxScene;

/// Whether scenes can hold a coordinate: single precision ends far beyond those that they can, so that sums
/// and slopes still fit.
inline bool FbxIsMotionCoordinate(double value) {
    return std::fabs(value) <= 1e15;
}

/// When the frames of a motion are.
struct FbxMotionTiming {
    FbxTimeValue start;
    FbxTimeValue framePeriod;

    /// The times of the first frames, in ticks.
    Vector<std::int64_t> TimesOf(std::size_t frameCount) const;
    /// From the first to the last frame.
    FbxTimeRange SpanOf(std::int32_t frameCount) const {
        return {start, start + framePeriod * std::max(frameCount - 1, 0)};
    }
};

/// Makes a node with a skeleton as its attribute. The node has no parent yet.
FbxNode& FbxCreateMotionJoint(FbxScene& scene, std::string_view name);

}  // namespace fbxkit
