#include "fbxkit/fileio/motion/asf_skeleton.h"

#include <algorithm>
#include <cmath>

#include "fbxkit/attributes/skeleton.h"
#include "fbxkit/fileio/motion/motion_scene.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_walk.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

void LimitNode(FbxNode& node, const FbxAsfBone& bone, FbxTransformKind kind) {
    FbxTransformLimits limits = node.GetLimits(kind);
    FbxVec4 lows, highs;
    for (std::uint8_t freedom = 0; freedom < FbxAsfBone::kStretch; ++freedom) {
        if (FbxAsfBone::IsRotation(freedom) != (kind == kRotationKind)) continue;
        const int axis = FbxAsfBone::AxisOf(freedom);
        const auto [low, high] = bone.limits[freedom];
        limits.SetMinEnabled(axis, std::isfinite(low));
        limits.SetMaxEnabled(axis, std::isfinite(high));
        lows[axis] = std::isfinite(low) ? low : 0;
        highs[axis] = std::isfinite(high) ? high : 0;
    }
    if (!limits.HasEnabledAxis()) return;
    limits.SetActive(true);
    limits.SetMin(FbxToVec3(lows));
    limits.SetMax(FbxToVec3(highs));
    node.SetLimits(kind, limits);
}

}  // namespace

// Bones

bool FbxAsfBone::CanTurn() const {
    return std::any_of(freedoms.begin(), freedoms.end(), IsRotation);
}

bool FbxAsfBone::CanMove() const {
    return std::any_of(freedoms.begin(), freedoms.end(), IsTranslation);
}

/// Angles that the bone doesn't have are 0, so any place in the order is right for them.
FbxRotationOrderValue FbxAsfBone::GetRotationOrder() const {
    constexpr std::int32_t kOrders[3][3] = {// by the last axis and the one before it
                                            {kEulerZYX, kEulerZYX, kEulerYZX},
                                            {kEulerZXY, kEulerZXY, kEulerXZY},
                                            {kEulerYXZ, kEulerXYZ, kEulerXYZ}};
    int lastAxes[] = {2, 1};
    int found = 0;
    for (auto freedom = freedoms.rbegin(); freedom != freedoms.rend() && found < 2; ++freedom) {
        if (IsRotation(*freedom)) lastAxes[found++] = AxisOf(*freedom);
    }
    return FbxRotationOrderValue(kOrders[lastAxes[0]][lastAxes[1]]);
}

// The skeleton

bool FbxAsfSkeleton::Arrange(bool withoutDummies) {
    for (std::size_t i = 1; i < bones.size(); ++i) {
        if (bones[i].parent == 0) bones[0].children.push_back(static_cast<int>(i));
    }
    order.clear();
    Vector<int> next = {0};
    while (!next.empty()) {
        const int index = next.back();
        next.pop_back();
        order.push_back(index);
        FbxAsfBone& bone = bones[index];
        if (index != 0) Place(bone, withoutDummies);
        next.insert(next.end(), bone.children.rbegin(), bone.children.rend());
    }
    // Bones in a ring hang on nothing.
    if (order.size() != bones.size()) return false;

    std::erase_if(order, [&](int index) { return withoutDummies && index != 0 && bones[index].IsRigid(); });
    for (FbxAsfBone& bone : bones) bone.children.clear();
    for (const int index : order) {
        if (index == 0) continue;
        bones[bones[index].parent].children.push_back(index);
    }
    return true;
}

/// Finds out where a bone is relative to its parent, which must have been placed before.
void FbxAsfSkeleton::Place(FbxAsfBone& bone, bool withoutDummies) {
    const FbxAsfBone& parent = bones[bone.parent];
    const bool skipsParent = withoutDummies && bone.parent != 0 && parent.IsRigid();
    bone.start = skipsParent ? parent.start.Sum(parent.vector) : parent.vector;
    bone.toParent = skipsParent ? parent.toParent : parent.axes.Transposed();
    if (skipsParent) bone.parent = parent.parent;
}

// Nodes

FbxUtf8String FbxAsfSkeleton::GetReferenceName() const {
    return FbxUtf8StringConcat(name.IsEmpty() ? std::string_view("ASF") : name.View(), ":reference");
}

FbxAsfSkeleton::Nodes FbxAsfSkeleton::BuildNodes(FbxScene& scene, FbxNode& parent,
                                                 const FbxAsfPoseOptions& options) const {
    return ConnectNodes({}, scene, parent, options);
}

FbxAsfSkeleton::Nodes FbxAsfSkeleton::MergeNodes(FbxScene& scene, FbxNode& parent,
                                                 const FbxAsfPoseOptions& options) const {
    NodesByName existing;
    if (FbxNode* const root = parent.FindChildNodeByName(bones[0].name)) {
        existing.emplace(root->GetName(), root);
        for (FbxNodeWalk walk(*root); FbxNode* node = walk.Next();) existing.emplace(node->GetName(), node);
    }
    return ConnectNodes(existing, scene, parent, options);
}

FbxAsfSkeleton::Nodes FbxAsfSkeleton::ConnectNodes(const NodesByName& existing, FbxScene& scene,
                                                   FbxNode& parent, const FbxAsfPoseOptions& options) const {
    Nodes nodes(bones.size());
    for (const int index : order) {
        const FbxAsfBone& bone = bones[index];
        FbxNode& nodeAbove = index == 0 ? parent : *nodes[bone.parent];
        const auto found = existing.find(bone.name);
        FbxNode* node = found == existing.end() ? nullptr : found->second;
        const bool isPlaced = node && (index == 0 || node->GetParentNode() == &nodeAbove);
        if (!isPlaced || !node->GetSkeleton()) {
            node = &BuildNode(scene, bone, options);
            nodeAbove.AddChildNode(node);
        }
        nodes[index] = node;
    }
    return nodes;
}

FbxNode& FbxAsfSkeleton::BuildNode(FbxScene& scene, const FbxAsfBone& bone,
                                   const FbxAsfPoseOptions& options) const {
    FbxNode& node = FbxCreateMotionJoint(scene, bone.name);
    const FbxRotationOrderValue rotationOrder = bone.GetRotationOrder();
    node.SetRotationActiveFlag(true);
    node.SetRotationOrderValue(kSourcePivotSet, rotationOrder.GetOrder());

    const auto moveNode = [&](FbxNode& moved, const FbxVec4& translation) {
        if (options.translationInOffset) {
            moved.SetRotationOffsetVector(kSourcePivotSet, translation);
        } else {
            moved.LclTranslation().Set(FbxToVec3(translation));
        }
    };
    const FbxTransformMatrix rotation = bone.GetRestRotation();
    moveNode(node, bone.GetRestTranslation());
    if (options.rotationInPrerotation) {
        node.SetPreRotationVector(kSourcePivotSet, rotation.RotationPartToEuler());
    } else {
        node.LclRotation().Set(FbxToVec3(rotationOrder.MatrixToAngles(rotation)));
    }
    // Limits count from the rest pose.
    if (options.hasLimits && options.translationInOffset) LimitNode(node, bone, kTranslationKind);
    if (options.hasLimits && options.rotationInPrerotation) LimitNode(node, bone, kRotationKind);
    node.UpdatePropertiesFromTransformData();

    if (bone.children.empty() && bone.length > 0) {
        FbxNode& end = FbxCreateMotionJoint(scene, FbxUtf8StringConcat(bone.name, "_End"));
        moveNode(end, bone.axes.Transposed().TransformPoint(bone.vector));
        end.UpdatePropertiesFromTransformData();
        node.AddChildNode(&end);
    }
    return node;
}

}  // namespace fbxkit
