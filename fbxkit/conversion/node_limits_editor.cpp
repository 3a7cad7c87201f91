#include "fbxkit/conversion/node_limits_editor.h"

#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

FbxVec4 WithoutW(const FbxVec4& vector) {
    return {vector.x, vector.y, vector.z, 0};
}

}  // namespace

template <class Change>
void FbxNodeLimitsEditor::ChangeLimits(FbxTransformKind kind, Change change) {
    FbxTransformLimits limits = node.GetLimits(kind);
    change(limits);
    node.SetLimits(kind, limits);
}

void FbxNodeLimitsEditor::SetLimitAuto(FbxTransformKind kind, bool isAuto) {
    ChangeLimits(kind, [=](FbxTransformLimits& limits) { limits.SetActive(!isAuto); });
    if (kind == kRotationKind && !isAuto) node.SetRotationSpaceForLimitOnly(kSourcePivotSet, true);
}

bool FbxNodeLimitsEditor::IsLimitAuto(FbxTransformKind kind) const {
    return !node.GetLimits(kind).IsActive();
}

void FbxNodeLimitsEditor::SetLimitAxesEnabled(FbxTransformKind kind, bool areEnabled) {
    if (areEnabled == IsLimitAxesEnabled(kind)) return;
    ChangeLimits(kind, [=](FbxTransformLimits& limits) {
        limits.SetMinEnabled(areEnabled, areEnabled, areEnabled);
        limits.SetMaxEnabled(areEnabled, areEnabled, areEnabled);
    });
}

bool FbxNodeLimitsEditor::IsLimitAxesEnabled(FbxTransformKind kind) const {
    return node.GetLimits(kind).HasEnabledAxis();
}

void FbxNodeLimitsEditor::SetLimitDefault(FbxTransformKind kind, const FbxVec4& value) {
    if (kind == kRotationKind) return node.SetPreRotationVector(kSourcePivotSet, value);
    SetLimitMin(kind, value);
    SetLimitMax(kind, value);
}

FbxVec4 FbxNodeLimitsEditor::GetLimitDefault(FbxTransformKind kind) const {
    return kind == kRotationKind ? WithoutW(node.GetPreRotationVector(kSourcePivotSet)) : GetLimitMin(kind);
}

void FbxNodeLimitsEditor::SetLimitMin(FbxTransformKind kind, const FbxVec4& minimum) {
    ChangeLimits(kind, [&](FbxTransformLimits& limits) { limits.SetMin(FbxToVec3(minimum)); });
}

FbxVec4 FbxNodeLimitsEditor::GetLimitMin(FbxTransformKind kind) const {
    return WithoutW(node.GetLimits(kind).GetMin());
}

void FbxNodeLimitsEditor::SetLimitMax(FbxTransformKind kind, const FbxVec4& maximum) {
    ChangeLimits(kind, [&](FbxTransformLimits& limits) { limits.SetMax(FbxToVec3(maximum)); });
}

FbxVec4 FbxNodeLimitsEditor::GetLimitMax(FbxTransformKind kind) const {
    return WithoutW(node.GetLimits(kind).GetMax());
}

void FbxNodeLimitsEditor::SetRotationType(int type) {
    node.SetRotationOrderValue(kSourcePivotSet, type == 0 ? kSphericXYZ : kEulerXYZ);
}

bool FbxNodeLimitsEditor::IsSphericRotationType() const {
    return node.GetPivotSetRotationOrder(kSourcePivotSet) == kSphericXYZ;
}

void FbxNodeLimitsEditor::SetRotationAxis(const FbxVec4& angles) {
    node.SetPostRotationVector(kSourcePivotSet, angles);
}

FbxVec4 FbxNodeLimitsEditor::GetRotationAxis() const {
    return WithoutW(node.GetPostRotationVector(kSourcePivotSet));
}

}  // namespace fbxkit
