#pragma once

#include <map>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {

class FbxAnimCurve;
class FbxAnimCurveNode;
class FbxTransformLimits;
struct FbxAxisConvention;

/// What a change of axes or of the unit does to the three numbers of a vector: number i of the result is
/// number from[i] times factors[i].
struct FbxVectorMap {
    int from[3] = {0, 1, 2};
    double factors[3] = {1, 1, 1};

    static constexpr FbxVectorMap Scaling(double factor) { return {{0, 1, 2}, {factor, factor, factor}}; }
    static FbxVectorMap BetweenAxes(const FbxAxisConvention& source, const FbxAxisConvention& target);

    FbxVec3 Apply(const FbxVec3& vector) const;
    /// The limits after the change. A limit that changes its sign becomes the opposite one.
    FbxTransformLimits Apply(const FbxTransformLimits& limits) const;
    /// The matrix that changes points as the map does.
    FbxTransformMatrix ToMatrix() const;
};

/// Rewrites the animation of vectors, and of single numbers, in the course of one conversion.
///
/// Files can let one curve drive several channels that need it in different ways. Such a curve stays as it
/// is, and the channels get copies.
class FbxCurveRemapper {
public:
    /// Rewrites the curves of a curve node. A second call for the same one changes nothing, since several
    /// layers or properties can share it.
    void Remap(FbxAnimCurveNode& curveNode, const FbxVectorMap& map);

private:
    FbxAnimCurve* Scale(FbxAnimCurve& curve, double factor);

    HashSet<const FbxAnimCurveNode*> remapped;
    std::map<std::pair<const FbxAnimCurve*, double>, FbxAnimCurve*> copies;
};

}  // namespace fbxkit
