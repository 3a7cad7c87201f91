// Curves from values that were recorded at a row of times.
#pragma once

#include <cstdint>
#include <span>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/curve_key_record.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

class FbxAnimCurveNode;
class FbxAnimLayer;
class FbxPropertyRef;
class KFCurve;

/// Gives each channel of a property a curve in the layer, unless there is one. Answers the curve node that
/// holds them; null for a property that can't be animated.
FbxAnimCurveNode* FbxAnimateProperty(const FbxPropertyRef& property, FbxAnimLayer& layer);

/// Replaces the keys of a curve by one for each time, in ticks. All get the same flags.
void FbxSetCurveKeys(KFCurve& curve, std::span<const std::int64_t> times, std::span<const float> values,
                     std::uint32_t flags = kKeyCubic | kKeyTangentAuto);

/// The values that a vector has over time.
class FbxVectorSamples {
public:
    void Clear();
    void Reserve(std::size_t count);
    void Add(const FbxVec4& value);
    std::size_t GetCount() const { return axes[0].size(); }
    FbxVec4 GetValue(std::size_t index) const;
    std::span<const float> GetAxis(int axis) const { return axes[axis]; }

    /// Makes the values the keys of the first curve of each channel; there must be as many times as values.
    /// Keys that change nothing are left out. A channel that never changes gets no keys, but the value
    /// itself.
    void Store(const FbxAnimCurveNode& curveNode, std::span<const std::int64_t> times) const;

private:
    Vector<float> axes[3];
};

}  // namespace fbxkit
