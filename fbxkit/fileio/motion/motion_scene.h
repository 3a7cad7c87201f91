// What skeletons and their motion become in a scene.
#pragma once

#include <cmath>
#include <cstdint>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/curve_key_record.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

class FbxAnimCurveNode;
class FbxAnimLayer;
class FbxNode;
class FbxPropertyRef;
class FbxScene;
class KFCurve;

/// Far from where single precision ends, so that sums and slopes still fit.
inline bool FbxIsMotionCoordinate(double value) {
    return std::fabs(value) <= 1e15;
}

/// A node with a skeleton as its attribute. It has no parent yet.
FbxNode& FbxCreateMotionJoint(FbxScene& scene, std::string_view name);

/// Gives a property a curve for each channel in the layer.
FbxAnimCurveNode* FbxAnimateMotion(const FbxPropertyRef& property, FbxAnimLayer& layer);

/// Replaces the curve's keys. The flags are the same for all.
void FbxSetMotionKeys(KFCurve& curve, std::span<const std::int64_t> times, std::span<const float> values,
                      std::uint32_t flags = kKeyCubic | kKeyTangentAuto);

/// The values of a vector property, one for each of a row of times.
class FbxMotionTrack {
public:
    void Clear();
    void Reserve(std::size_t count);
    void Add(const FbxVec4& value);
    std::size_t GetCount() const { return axes[0].size(); }
    FbxVec4 GetValue(std::size_t index) const;
    std::span<const float> GetAxis(int axis) const { return axes[axis]; }

    /// Gives the keys to the first curve of each channel. Keys that change nothing are left out; a channel
    /// that never changes gets none, but the value itself.
    void Store(const FbxAnimCurveNode& curveNode, std::span<const std::int64_t> times) const;

private:
    Vector<float> axes[3];
};

}  // namespace fbxkit
