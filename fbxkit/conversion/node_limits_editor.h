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

    /// Makes the limits of one kind inactive, which older files call automatic, or active again. While
    /// rotation limits are active, the space of the rotation serves the limits only.
    void SetLimitAuto(FbxTransformKind kind, bool isAuto);
    bool IsLimitAuto(FbxTransformKind kind) const;
    /// Switches all minimums and maximums on or off. Where some are on already, switching on changes nothing.
    void SetLimitAxesEnabled(FbxTransformKind kind, bool areEnabled);
    bool IsLimitAxesEnabled(FbxTransformKind kind) const;
    /// Sets the value at which translations and scalings are held; for rotations, the pre-rotation.
    void SetLimitDefault(FbxTransformKind kind, const FbxVec4& value);
    FbxVec4 GetLimitDefault(FbxTransformKind kind) const;
    void SetLimitMin(FbxTransformKind kind, const FbxVec4& minimum);
    FbxVec4 GetLimitMin(FbxTransformKind kind) const;
    void SetLimitMax(FbxTransformKind kind, const FbxVec4& maximum);
    FbxVec4 GetLimitMax(FbxTransformKind kind) const;

    // The space of the rotation.

    /// Chooses the kind of angles: 0 for spheric ones, any other number for Euler XYZ.
    void SetRotationType(int type);
    bool IsSphericRotationType() const;
    bool IsEulerRotationType() const { return !IsSphericRotationType(); }
    /// Sets the post-rotation, in degrees.
    void SetRotationAxis(const FbxVec4& angles);
    FbxVec4 GetRotationAxis() const;
    /// Sets a length that only the editor keeps, not the node.
    void SetAxisLength(double length) { axisLength = length; }
    double GetAxisLength() const { return axisLength; }

private:
    template <class Change>
    void ChangeLimits(FbxTransformKind kind, Change change);

    FbxNode& node;
    double axisLength = 1;
};

}  // namespace fbxkit
