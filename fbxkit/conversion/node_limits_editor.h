#pragma once

#include "fbxkit/scene/transform_limits.h"

namespace fbxkit {

class FbxNode;

/// Changes a node's limits, and the space that its rotation is limited in, in the terms of older files.
///
/// Only the node's transform data changes: FbxNode::UpdatePropertiesFromTransformData brings the properties
/// in step.
class FbxNodeLimitsEditor {
public:
    explicit FbxNodeLimitsEditor(FbxNode& node) : node(node) {}

    // Limits of one kind.

    /// Automatic limits aren't active. Active ones of the rotation leave its space to the limits.
    void SetLimitAuto(FbxTransformKind kind, bool isAuto);
    bool IsLimitAuto(FbxTransformKind kind) const;
    /// All minimums and maximums, unless some are on already and shall be on.
    void SetLimitAxesEnabled(FbxTransformKind kind, bool areEnabled);
    bool IsLimitAxesEnabled(FbxTransformKind kind) const;
    /// The value that translations and scalings are held at; for rotations, the pre-rotation.
    void SetLimitDefault(FbxTransformKind kind, const FbxVec4& value);
    FbxVec4 GetLimitDefault(FbxTransformKind kind) const;
    void SetLimitMin(FbxTransformKind kind, const FbxVec4& minimum);
    FbxVec4 GetLimitMin(FbxTransformKind kind) const;
    void SetLimitMax(FbxTransformKind kind, const FbxVec4& maximum);
    FbxVec4 GetLimitMax(FbxTransformKind kind) const;

    // The space of the rotation.

    /// 0 for spheric angles, all others for Euler XYZ.
    void SetRotationType(int type);
    bool IsSphericRotationType() const;
    bool IsEulerRotationType() const { return !IsSphericRotationType(); }
    /// The post-rotation.
    void SetRotationAxis(const FbxVec4& angles);
    FbxVec4 GetRotationAxis() const;
    /// Stays with the editor.
    void SetAxisLength(double length) { axisLength = length; }
    double GetAxisLength() const { return axisLength; }

private:
    template <class Change>
    void ChangeLimits(FbxTransformKind kind, Change change);

    FbxNode& node;
    double axisLength = 1;
};

}  // namespace fbxkit
