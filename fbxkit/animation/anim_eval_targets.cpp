// Nodes that look at others.
#include <algorithm>

#include "fbxkit/animation/anim_eval_classic.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

constexpr double kSmallestDistance = 1e-6;

FbxVec4 AxisVector(int axis, double length = 1) {
    FbxVec4 vector;
    vector[axis] = length;
    return vector;
}

/// Turns X towards the direction and keeps Y as close to `up` as that allows.
FbxTransformMatrix AimRotation(const FbxVec4& direction, FbxVec4 up) {
    up.Normalize3();
    FbxVec4 side = direction.Cross3(up);
    for (const int axis : {1, 2, 0}) {
        if (side.Length3() > kSmallestDistance) break;
        side = direction.Cross3(AxisVector(axis));
    }
    side.Normalize3();
    const FbxVec4 top = side.Cross3(direction);
    return {{direction.x, direction.y, direction.z, 0},
            {top.x, top.y, top.z, 0},
            {side.x, side.y, side.z, 0},
            {0, 0, 0, 1}};
}

}  // namespace

/// Evaluates the target apart from all remembered results, because here it isn't aimed at a target of its
/// own. False when its place depends on the looking node.
bool FbxAnimEvalClassic::FindTargetPosition(const FbxNode& target, const FbxNode& looking,
                                            FbxNodePivotSetId pivotSet, FbxVec4& position) {
    Vector<const FbxNode*> path;
    HashSet<const FbxNode*> seen;
    for (const FbxNode* node = &target; node && seen.insert(node).second; node = node->GetParentNode()) {
        if (node == &looking) return false;
        path.push_back(node);
    }
    FbxNodeTransformState states[2];
    const FbxNodeTransformState* parent = nullptr;
    for (std::size_t depth = 0; !path.empty(); path.pop_back(), ++depth) {
        FbxNodeTransformState& state = states[depth % 2];
        Evaluate(*path.back(), parent, {.pivotSet = pivotSet}, state);
        parent = &state;
    }
    position = parent->global.rows[3];
    return true;
}

/// Replaces the global rotation of the node, which the caller gives, and leaves its place, scaling and shear.
void FbxAnimEvalClassic::AimAtTarget(const FbxNode& node, const FbxTransformMatrix& rotation,
                                     FbxNodePivotSetId pivotSet, FbxTransformMatrix& global) {
    const FbxNode* target = node.GetLookAtTarget();
    const FbxVec4 position = global.rows[3];
    FbxVec4 targetPosition;
    if (!target || !FindTargetPosition(*target, node, pivotSet, targetPosition)) return;
    FbxVec4 direction = targetPosition.Difference(position);
    if (direction.Length3() < kSmallestDistance) return;
    direction.Normalize3();

    FbxVec4 up, upPosition;
    const FbxNode* upTarget = node.GetUpVectorTarget();
    if (upTarget && FindTargetPosition(*upTarget, node, pivotSet, upPosition)) {
        up = upPosition.Difference(position);
    } else {
        const FbxScene* scene = node.GetScene();
        const FbxGlobalSettings* settings = scene ? scene->GetGlobalSettings() : nullptr;
        const FbxAxisConvention axes = settings ? settings->GetAxisConvention() : FbxAxisConvention();
        up = AxisVector(axes.upAxis, axes.upSign);
    }
    FbxTransformMatrix aimed = AimRotation(direction, up);
    aimed = aimed.Product(FbxRotationOrderValue().AnglesToMatrix(node.GetPostTargetRotation()));
    global = aimed.Product(rotation.Transposed()).Product(global);
    global.rows[3] = position;
}

}  // namespace fbxkit
