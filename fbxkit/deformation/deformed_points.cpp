#include "fbxkit/deformation/deformed_points.h"

#include <algorithm>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

bool FbxDeformedPointsEvaluator::Init(const FbxNode* node, const FbxGeometry* newGeometry) {
    Release();
    if (!node || !newGeometry || !node->IsConnectedSrcObject(newGeometry)) return false;
    const FbxScene* scene = node->GetScene();
    const FbxAnimStack* stack = scene ? scene->GetCurrentAnimStack() : nullptr;
    layer = stack ? stack->GetSrcObject<FbxAnimLayer>() : nullptr;
    if (layer) geometry = newGeometry;
    return geometry != nullptr;
}

// Blend shapes

namespace {

/// The percentage that a channel has at a time; 0 when it isn't animated.
double GetPercentage(const FbxBlendShapeChannel& channel, FbxAnimLayer* layer, FbxTimeValue time) {
    const FbxPropertyRef percentage = channel.DeformPercent();
    const FbxAnimCurve* curve = FbxGetCurve(percentage, layer, percentage.GetName());
    return curve && curve->KeyGetCount() > 0 ? curve->Evaluate(time) : 0;
}

/// Moves points towards a target shape. Skips one with fewer control points: its offsets were never
/// completed, and it can't be told from a damaged one.
void AddTarget(std::span<FbxVec4> points, std::span<const FbxVec4> start, const FbxShape& shape,
               double part) {
    const std::span<const FbxVec4> target = shape.GetControlPoints();
    if (target.size() < points.size()) return;
    for (std::size_t i = 0; i < points.size(); ++i) {
        points[i].AddInPlace(target[i].Difference(start[i]).Scaled(part));
    }
}

void AddChannel(std::span<FbxVec4> points, std::span<const FbxVec4> start,
                const FbxBlendShapeChannel& channel, double percentage) {
    const std::vector<FbxShape*> shapes = channel.GetSrcObjects<FbxShape>();
    const std::span<const double> weights = channel.GetFullWeights();
    const auto fullWeight = [&](std::size_t target) {
        return target < weights.size() ? weights[target] : 100;
    };
    std::size_t next = 0;
    while (next < shapes.size() && !(percentage <= fullWeight(next))) ++next;
    if (next == shapes.size()) return;
    if (shapes.size() == 1) return AddTarget(points, start, *shapes[0], percentage / 100);

    const double former = next == 0 ? 0 : fullWeight(next - 1);
    const double part = (percentage - former) / (fullWeight(next) - former);
    if (next > 0) AddTarget(points, start, *shapes[next - 1], 1 - part);
    AddTarget(points, start, *shapes[next], part);
}

}  // namespace

bool FbxDeformedPointsEvaluator::ApplyBlendShapes(std::span<FbxVec4> points, FbxTimeValue time) {
    if (!geometry || points.empty()) return false;
    const std::vector<FbxBlendShape*> blendShapes = geometry->GetSrcObjects<FbxBlendShape>();
    if (!blendShapes.empty()) otherPoints.assign(points.begin(), points.end());
    for (const FbxBlendShape* blendShape : blendShapes) {
        for (const FbxBlendShapeChannel* channel : blendShape->GetSrcObjects<FbxBlendShapeChannel>()) {
            const double percentage = GetPercentage(*channel, layer, time);
            if (percentage > 0) AddChannel(points, otherPoints, *channel, percentage);
        }
    }
    return true;
}

// Where clusters move points

namespace {

FbxTransformMatrix GetGeometricTransform(const FbxNode* node) {
    return node ? node->GetGeometricTransform() : FbxTransformMatrix();
}

/// The global transform of a node in the pose, or at the time for a node that the pose lacks. Local entries
/// of rest poses build on what is found for the parent. No way up is longer than the pose, unless nodes are
/// connected in a ring.
FbxTransformMatrix GetPoseOrGlobalTransform(const FbxNode& start, FbxTimeValue time, const FbxPose* pose) {
    FbxTransformMatrix below;
    const FbxNode* node = &start;
    for (int left = pose ? pose->GetEntryCount() : 0; node && left > 0; --left) {
        const int entry = pose->FindNodeIndex(node);
        if (entry < 0) break;
        below = pose->GetEntryMatrix(entry).ToTransform().Product(below);
        if (pose->IsBindPose() || !pose->IsEntryLocal(entry)) return below;
        node = node->GetParentNode();
    }
    return node ? node->ComputeGlobalTransformAt(time).Product(below) : below;
}

struct ClusterPlace {
    const FbxNode* reference;  // whose geometric offset the points have
    FbxTransformMatrix fromScene;
    FbxTimeValue time;
    const FbxPose* pose;
};

/// The transform that moves the points of a cluster: first to where they were when they were bound, relative
/// to the link, and from there to where the link is.
FbxTransformMatrix ComputeClusterTransform(const FbxCluster& cluster, const FbxNode& link,
                                           const ClusterPlace& place) {
    const FbxTransformMatrix bound = cluster.GetTransform().Product(GetGeometricTransform(place.reference));
    const FbxTransformMatrix linkNow = GetPoseOrGlobalTransform(link, place.time, place.pose);
    const FbxNode* model =
        cluster.GetMode() == FbxClusterMode::kAdditive ? cluster.GetAssociateModel() : nullptr;
    if (!model) {
        return place.fromScene.Product(linkNow).Product(cluster.GetTransformLink().Inverted().Product(bound));
    }
    // What counts is how the link moves against the model.
    const FbxTransformMatrix modelBound =
        cluster.GetAssociateModelTransform().Product(GetGeometricTransform(model));
    const FbxTransformMatrix linkBound = cluster.GetTransformLink().Product(GetGeometricTransform(&link));
    const FbxTransformMatrix modelNow = GetPoseOrGlobalTransform(*model, place.time, place.pose);
    return bound.Inverted()
        .Product(modelBound)
        .Product(modelNow.Inverted())
        .Product(linkNow)
        .Product(linkBound.Inverted())
        .Product(bound);
}

/// Calls move(point index, weight) for each point that a cluster moves. Skips indices that the points don't
/// have, since they come from files.
template <class Influence, class Move>
void ForEachPoint(const Influence& influence, std::size_t pointCount, Move&& move) {
    for (std::size_t i = 0; i < influence.indices.size(); ++i) {
        const auto point = static_cast<std::uint32_t>(influence.indices[i]);  // negative ones become huge
        const double weight = influence.weights[i];
        if (point < pointCount && weight != 0) move(point, weight);
    }
}

FbxVec4 Blend(const FbxVec4& from, const FbxVec4& to, double part) {
    return {from.x + (to.x - from.x) * part, from.y + (to.y - from.y) * part, from.z + (to.z - from.z) * part,
            from.w};
}

}  // namespace

void FbxDeformedPointsEvaluator::CollectInfluences(FbxTimeValue time, const FbxTransformMatrix& global,
                                                   const FbxPose* pose) {
    influences.clear();
    const ClusterPlace place = {geometry->GetNode(), global.Inverted(), time, pose};
    for (const FbxSkin* skin : geometry->GetSrcObjects<FbxSkin>()) {
        for (const FbxCluster* cluster : skin->GetSrcObjects<FbxCluster>()) {
            const FbxNode* link = cluster->GetLinkNode();
            if (!link) continue;
            influences.push_back({cluster->GetIndexes(), cluster->GetWeights(),
                                  ComputeClusterTransform(*cluster, *link, place)});
        }
    }
}

// Skinning

bool FbxDeformedPointsEvaluator::ApplySkin(std::span<FbxVec4> points, FbxTimeValue time,
                                           const FbxTransformMatrix* global, const FbxPose* pose) {
    const FbxSkin* skin = geometry && !points.empty() ? geometry->GetSrcObject<FbxSkin>() : nullptr;
    if (!skin) return false;
    const FbxCluster* first = skin->GetCluster(0);
    if (!first) return true;
    const FbxClusterMode mode = first->GetMode();
    CollectInfluences(time, global ? *global : FbxTransformMatrix(), pose);

    switch (skin->GetSkinningType()) {
        case FbxSkinningType::kRigid:
        case FbxSkinningType::kLinear:
            MoveLinearly(points, mode);
            break;
        case FbxSkinningType::kDualQuaternion:
            MoveByDualQuaternions(points, mode);
            break;
        case FbxSkinningType::kBlend: {
            otherPoints.assign(points.begin(), points.end());
            MoveLinearly(points, mode);
            MoveByDualQuaternions(otherPoints, mode);
            const Influence blend = {skin->GetBlendIndexes(), skin->GetBlendWeights(), {}};
            ForEachPoint(blend, points.size(), [&](std::size_t i, double weight) {
                points[i] = Blend(points[i], otherPoints[i], weight);
            });
            break;
        }
    }
    return true;
}

void FbxDeformedPointsEvaluator::MoveLinearly(std::span<FbxVec4> points, FbxClusterMode mode) {
    if (mode == FbxClusterMode::kAdditive) return MoveInTurn(points);
    sums.assign(points.size(), {0, 0, 0, 0});
    for (const Influence& influence : influences) {
        const FbxTransformMatrix transform = influence.transform;  // a copy stays in registers
        ForEachPoint(influence, points.size(), [&](std::size_t i, double weight) {
            const FbxVec4 moved = transform.TransformPoint(points[i]);
            sums[i].AddInPlace(FbxVec4(moved.x, moved.y, moved.z, 1).Scaled(weight));
        });
    }
    for (std::size_t i = 0; i < points.size(); ++i) {
        const double weight = sums[i].w;
        if (weight == 0) continue;
        const double part = mode == FbxClusterMode::kNormalize ? 1 : weight;
        points[i] = Blend(points[i], sums[i].Divided(weight), part);
    }
}

/// Moves the points by one cluster after another, each from where the one before left them.
void FbxDeformedPointsEvaluator::MoveInTurn(std::span<FbxVec4> points) const {
    for (const Influence& influence : influences) {
        ForEachPoint(influence, points.size(), [&](std::size_t i, double weight) {
            points[i] = Blend(points[i], influence.transform.TransformPoint(points[i]), weight);
        });
    }
}

void FbxDeformedPointsEvaluator::MoveByDualQuaternions(std::span<FbxVec4> points, FbxClusterMode mode) {
    motions.assign(points.size(), {FbxDualQuat().Scaled(0), 0});
    for (const Influence& influence : influences) {
        const FbxDualQuat whole(influence.transform.GetRotationQuat(), influence.transform.GetTranslation());
        ForEachPoint(influence, points.size(), [&](std::size_t i, double weight) {
            Motion& motion = motions[i];
            if (mode == FbxClusterMode::kAdditive) {
                motion = {whole.Scaled(weight), 1};
                return;
            }
            // Both signs stand for the same rotation; only the nearer one can be added.
            const double sign = motion.sum.real.Dot(whole.real) >= 0 ? 1 : -1;
            motion.sum.AddInPlace(whole.Scaled(sign * weight));
            motion.weight += weight;
        });
    }
    for (std::size_t i = 0; i < points.size(); ++i) {
        Motion& motion = motions[i];
        if (motion.weight == 0) continue;
        motion.sum.Normalize();
        const double part = mode == FbxClusterMode::kTotalOne ? motion.weight : 1;
        points[i] = Blend(points[i], motion.sum.TransformPoint(points[i]), part);
    }
}

}  // namespace fbxkit
