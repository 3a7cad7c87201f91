#pragma once

#include <cmath>
#include <string_view>

namespace fbxkit {

class FbxNode;
class FbxScene;

/// Whether scenes can hold a coordinate: single precision ends far beyond those that they can, so that sums
/// and slopes still fit.
inline bool FbxIsMotionCoordinate(double value) {
    return std::fabs(value) <= 1e15;
}

/// Makes a node with a skeleton as its attribute. The node has no parent yet.
FbxNode& FbxCreateMotionJoint(FbxScene& scene, std::string_view name);

}  // namespace fbxkit
