#pragma once

#include <span>

#include "fbxkit/conversion/curve_remapping.h"
#include "fbxkit/object/property_ref.h"

namespace fbxkit {

struct FbxAxisConvention;

/// Writes values in other axes: what a whole rewriting of a scene does to the numbers in it.
///
/// A transform T becomes M^-1 * T * M, where M carries the old axes into the new ones (rows, the left one
/// acts first). The local axes of each object are renamed in the same way as those of the scene.
class FbxAxisRewriter {
public:
    FbxAxisRewriter(const FbxAxisConvention& source, const FbxAxisConvention& target);

    /// The map for points and directions.
    const FbxVectorMap& GetMap() const { return map; }
    /// The map for numbers that belong to axes but have no direction, such as scalings.
    const FbxVectorMap& GetMagnitudeMap() const { return magnitudeMap; }
    /// The map for angles about the axes, whose order changes with them.
    const FbxVectorMap& GetAngleMap() const { return angleMap; }
    const FbxTransformMatrix& GetMatrix() const { return matrix; }
    bool ChangesHandedness() const { return !matrix.HasNonNegativeDeterminant(); }

    FbxTransformMatrix Apply(const FbxTransformMatrix& transform) const;
    /// The rotation order in the new axes. Spheric angles stay spheric.
    std::int32_t ApplyToRotationOrder(std::int32_t order) const;
    FbxVec3 ApplyToRotation(const FbxVec3& angles, std::int32_t oldOrder, std::int32_t newOrder) const;
    /// The angles in the new axes, as Euler XYZ before and after.
    FbxVec3 ApplyToRotation(const FbxVec3& angles) const;

    // Properties, with their animation. Those that don't exist are left alone.

    void Rewrite(FbxPropertyT<FbxVec3> property, const FbxVectorMap& how);
    /// Rewrites a rotation with its animation. Curves get new keys where the angles can't be mapped one by
    /// one.
    void RewriteRotation(FbxPropertyT<FbxVec3> property, std::int32_t oldOrder = 0,
                         std::int32_t newOrder = 0);
    /// Rewrites three switches, one for each axis.
    void RewriteSwitches(std::span<const FbxPropertyT<bool>, 3> switches) const;

private:
    void ResampleRotation(FbxAnimCurveNode& curveNode, std::int32_t oldOrder, std::int32_t newOrder);

    FbxVectorMap map;
    FbxVectorMap magnitudeMap;
    FbxVectorMap angleMap;
    FbxTransformMatrix matrix;
    FbxCurveRemapper curves;
    HashSet<const FbxAnimCurveNode*> resampled;
};

}  // namespace fbxkit
