#pragma once

#include <span>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/time_value.h"
#include "fbxkit/mathematics/dual_quaternion.h"
#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {

class FbxAnimLayer;
class FbxGeometry;
class FbxNode;
class FbxPose;
enum class FbxClusterMode : std::int32_t;

/// Moves the control points of a geometry to where its blend shapes and its skins have them at a time:
///
///     Vector<FbxVec4> points(...);  // the geometry's control points
///     FbxDeformedPointsEvaluator evaluator;
///     if (evaluator.Init(&node, &geometry)) {
///         evaluator.ApplyBlendShapes(points, time);
///         evaluator.ApplySkin(points, time, &placement);
///     }
///
/// Keep an evaluator for many times: it reuses its memory.
class FbxDeformedPointsEvaluator {
public:
    /// Chooses the geometry. False when it isn't one of the node's, and in a scene without an animation
    /// layer: nothing is deformed there.
    bool Init(const FbxNode* node, const FbxGeometry* geometry);
    /// Forgets the geometry and frees all memory.
    void Release() { *this = {}; }

    /// Moves the points towards the target shapes of all animated channels. A channel with a single target
    /// adds its percentage of the way there. One with several leads through them, each reached at its full
    /// weight. A weight beyond the last full weight moves nothing.
    bool ApplyBlendShapes(std::span<FbxVec4> points, FbxTimeValue time);

    /// Lets the points follow the nodes of the geometry's skins. False when the geometry has no skin.
    ///
    /// The points come out relative to the global matrix. With that of the geometry (see
    /// FbxNode::ComputeGeometryTransformAt) they stay in its own space, like those that no cluster moves;
    /// without one, those that clusters move are in the space of the scene. Nodes that the pose has are taken
    /// from there.
    bool ApplySkin(std::span<FbxVec4> points, FbxTimeValue time, const FbxTransformMatrix* global = nullptr,
                   const FbxPose* pose = nullptr);

private:
    /// A cluster with the transform of points that follow it wholly.
    struct Influence {
        std::span<const std::int32_t> indices;
        std::span<const double> weights;
        FbxTransformMatrix transform;
    };
    /// The weighted sum of the motions of one point.
    struct Motion {
        FbxDualQuat sum;
        double weight;
    };

    void CollectInfluences(FbxTimeValue time, const FbxTransformMatrix& global, const FbxPose* pose);
    void MoveLinearly(std::span<FbxVec4> points, FbxClusterMode mode);
    void MoveInTurn(std::span<FbxVec4> points) const;
    void MoveByDualQuaternions(std::span<FbxVec4> points, FbxClusterMode mode);

    const FbxGeometry* geometry = nullptr;
    FbxAnimLayer* layer = nullptr;
    Vector<Influence> influences;
    Vector<FbxVec4> sums;  // of the places that clusters give a point, in w of their weights
    Vector<Motion> motions;
    Vector<FbxVec4> otherPoints;
};

}  // namespace fbxkit
