// The properties of nodes, and the transform data that mirrors some of them.
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

constexpr const char* kQuaternionInterpolations[] = {"OFF", "Classic", "Auto", "Slerp", "Squad"};
constexpr const char* kRotationOrders[] = {"Euler XYZ", "Euler XZY", "Euler YZX",  "Euler YXZ",
                                           "Euler ZXY", "Euler ZYX", "Spheric XYZ"};
constexpr const char* kInheritTypes[] = {"RrSs", "RSrs", "Rrs"};

// clang-format off
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxNode::kQuaternionInterpolate, .name = "QuaternionInterpolate", .type = kEnumType, .enumNames = kQuaternionInterpolations},
    {.id = FbxNode::kRotationOffset, .name = "RotationOffset", .type = kVectorType},
    {.id = FbxNode::kRotationPivot, .name = "RotationPivot", .type = kVectorType},
    {.id = FbxNode::kScalingOffset, .name = "ScalingOffset", .type = kVectorType},
    {.id = FbxNode::kScalingPivot, .name = "ScalingPivot", .type = kVectorType},
    {.id = FbxNode::kTranslationActive, .name = "TranslationActive", .type = kBoolType},
    {.id = FbxNode::kTranslationMin, .name = "TranslationMin", .type = kVectorType},
    {.id = FbxNode::kTranslationMax, .name = "TranslationMax", .type = kVectorType},
    {.id = FbxNode::kTranslationMinX, .name = "TranslationMinX", .type = kBoolType},
    {.id = FbxNode::kTranslationMinY, .name = "TranslationMinY", .type = kBoolType},
    {.id = FbxNode::kTranslationMinZ, .name = "TranslationMinZ", .type = kBoolType},
    {.id = FbxNode::kTranslationMaxX, .name = "TranslationMaxX", .type = kBoolType},
    {.id = FbxNode::kTranslationMaxY, .name = "TranslationMaxY", .type = kBoolType},
    {.id = FbxNode::kTranslationMaxZ, .name = "TranslationMaxZ", .type = kBoolType},
    {.id = FbxNode::kRotationOrder, .name = "RotationOrder", .type = kEnumType, .enumNames = kRotationOrders},
    {.id = FbxNode::kRotationSpaceForLimitOnly, .name = "RotationSpaceForLimitOnly", .type = kBoolType},
    {.id = FbxNode::kRotationStiffnessX, .name = "RotationStiffnessX", .type = kNumberType},
    {.id = FbxNode::kRotationStiffnessY, .name = "RotationStiffnessY", .type = kNumberType},
    {.id = FbxNode::kRotationStiffnessZ, .name = "RotationStiffnessZ", .type = kNumberType},
    {.id = FbxNode::kAxisLen, .name = "AxisLen", .type = kNumberType, .value = 10.0},
    {.id = FbxNode::kPreRotation, .name = "PreRotation", .type = kVectorType},
    {.id = FbxNode::kPostRotation, .name = "PostRotation", .type = kVectorType},
    {.id = FbxNode::kRotationActive, .name = "RotationActive", .type = kBoolType},
    {.id = FbxNode::kRotationMin, .name = "RotationMin", .type = kVectorType},
    {.id = FbxNode::kRotationMax, .name = "RotationMax", .type = kVectorType},
    {.id = FbxNode::kRotationMinX, .name = "RotationMinX", .type = kBoolType},
    {.id = FbxNode::kRotationMinY, .name = "RotationMinY", .type = kBoolType},
    {.id = FbxNode::kRotationMinZ, .name = "RotationMinZ", .type = kBoolType},
    {.id = FbxNode::kRotationMaxX, .name = "RotationMaxX", .type = kBoolType},
    {.id = FbxNode::kRotationMaxY, .name = "RotationMaxY", .type = kBoolType},
    {.id = FbxNode::kRotationMaxZ, .name = "RotationMaxZ", .type = kBoolType},
    {.id = FbxNode::kInheritType, .name = "InheritType", .type = kEnumType, .enumNames = kInheritTypes},
    {.id = FbxNode::kScalingActive, .name = "ScalingActive", .type = kBoolType},
    {.id = FbxNode::kScalingMin, .name = "ScalingMin", .type = kVectorType},
    {.id = FbxNode::kScalingMax, .name = "ScalingMax", .type = kVectorType, .value = {1.0, 1.0, 1.0}},
    {.id = FbxNode::kScalingMinX, .name = "ScalingMinX", .type = kBoolType},
    {.id = FbxNode::kScalingMinY, .name = "ScalingMinY", .type = kBoolType},
    {.id = FbxNode::kScalingMinZ, .name = "ScalingMinZ", .type = kBoolType},
    {.id = FbxNode::kScalingMaxX, .name = "ScalingMaxX", .type = kBoolType},
    {.id = FbxNode::kScalingMaxY, .name = "ScalingMaxY", .type = kBoolType},
    {.id = FbxNode::kScalingMaxZ, .name = "ScalingMaxZ", .type = kBoolType},
    {.id = FbxNode::kGeometricTranslation, .name = "GeometricTranslation", .type = kVectorType},
    {.id = FbxNode::kGeometricRotation, .name = "GeometricRotation", .type = kVectorType},
    {.id = FbxNode::kGeometricScaling, .name = "GeometricScaling", .type = kVectorType, .value = {1.0, 1.0, 1.0}},
    {.id = FbxNode::kMinDampRangeX, .name = "MinDampRangeX", .type = kNumberType},
    {.id = FbxNode::kMinDampRangeY, .name = "MinDampRangeY", .type = kNumberType},
    {.id = FbxNode::kMinDampRangeZ, .name = "MinDampRangeZ", .type = kNumberType},
    {.id = FbxNode::kMaxDampRangeX, .name = "MaxDampRangeX", .type = kNumberType},
    {.id = FbxNode::kMaxDampRangeY, .name = "MaxDampRangeY", .type = kNumberType},
    {.id = FbxNode::kMaxDampRangeZ, .name = "MaxDampRangeZ", .type = kNumberType},
    {.id = FbxNode::kMinDampStrengthX, .name = "MinDampStrengthX", .type = kNumberType},
    {.id = FbxNode::kMinDampStrengthY, .name = "MinDampStrengthY", .type = kNumberType},
    {.id = FbxNode::kMinDampStrengthZ, .name = "MinDampStrengthZ", .type = kNumberType},
    {.id = FbxNode::kMaxDampStrengthX, .name = "MaxDampStrengthX", .type = kNumberType},
    {.id = FbxNode::kMaxDampStrengthY, .name = "MaxDampStrengthY", .type = kNumberType},
    {.id = FbxNode::kMaxDampStrengthZ, .name = "MaxDampStrengthZ", .type = kNumberType},
    {.id = FbxNode::kPreferedAngleX, .name = "PreferedAngleX", .type = kNumberType},
    {.id = FbxNode::kPreferedAngleY, .name = "PreferedAngleY", .type = kNumberType},
    {.id = FbxNode::kPreferedAngleZ, .name = "PreferedAngleZ", .type = kNumberType},
    {.id = FbxNode::kLookAtProperty, .name = "LookAtProperty", .type = kObjectType},
    {.id = FbxNode::kUpVectorProperty, .name = "UpVectorProperty", .type = kObjectType},
    {.id = FbxNode::kShow, .name = "Show", .type = kBoolType, .value = true},
    {.id = FbxNode::kNegativePercentShapeSupport, .name = "NegativePercentShapeSupport", .type = kBoolType, .value = true},
    {.id = FbxNode::kDefaultAttributeIndex, .name = "DefaultAttributeIndex", .type = kIntegerType, .value = -1},
    {.id = FbxNode::kFreeze, .name = "Freeze", .type = kBoolType},
    {.id = FbxNode::kLODBox, .name = "LODBox", .type = kBoolType},
    {.id = FbxNode::kLclTranslation, .name = "Lcl Translation", .type = kLclTranslationType, .flags = FbxPropertyFlag::kAnimatable},
    {.id = FbxNode::kLclRotation, .name = "Lcl Rotation", .type = kLclRotationType, .flags = FbxPropertyFlag::kAnimatable},
    {.id = FbxNode::kLclScaling, .name = "Lcl Scaling", .type = kLclScalingType, .value = {1.0, 1.0, 1.0}, .flags = FbxPropertyFlag::kAnimatable},
    {.id = FbxNode::kVisibility, .name = "Visibility", .type = kVisibilityType, .value = 1.0, .flags = FbxPropertyFlag::kAnimatable},
    {.id = FbxNode::kVisibilityInheritance, .name = "Visibility Inheritance", .type = kVisibilityInheritanceType, .value = true},
};
// clang-format on

/// Where each property of the limits of one kind stands, counted from the first: all three kinds have the
/// same order.
enum LimitProperty { kActive, kMin, kMax, kMinX, kMaxX = kMinX + 3 };
constexpr int kFirstLimitProperties[] = {FbxNode::kTranslationActive, FbxNode::kRotationActive,
                                         FbxNode::kScalingActive};
constexpr FbxTransformKind kTransformKinds[] = {kTranslationKind, kRotationKind, kScalingKind};

struct PivotProperty {
    int id;
    FbxPivotVector vector;
};
constexpr PivotProperty kPivotProperties[] = {
    {FbxNode::kRotationOffset, FbxPivotVector::kRotationOffset},
    {FbxNode::kRotationPivot, FbxPivotVector::kRotationPivot},
    {FbxNode::kPreRotation, FbxPivotVector::kPreRotation},
    {FbxNode::kPostRotation, FbxPivotVector::kPostRotation},
    {FbxNode::kScalingOffset, FbxPivotVector::kScalingOffset},
    {FbxNode::kScalingPivot, FbxPivotVector::kScalingPivot},
    {FbxNode::kGeometricTranslation, FbxPivotVector::kGeometricTranslation},
    {FbxNode::kGeometricRotation, FbxPivotVector::kGeometricRotation},
    {FbxNode::kGeometricScaling, FbxPivotVector::kGeometricScaling},
};
constexpr std::size_t kGeometricCount = 3;  // the last ones

bool IsDefault(FbxPivotVector which, const FbxVec4& value) {
    const FbxVec4& normal = kDefaultPivotSet.GetVector(which);
    return value.x == normal.x && value.y == normal.y && value.z == normal.z;
}

void WriteVectors(const FbxNode& node, std::span<const PivotProperty> properties) {
    for (const auto& [id, vector] : properties) {
        const FbxVec4& value = node.GetTransformData().GetPivotSet().GetVector(vector);
        FbxPropertyRef(node.RootProperty().GetTable(), id).Set(FbxVec3{value.x, value.y, value.z});
    }
}

}  // namespace

void FbxNode::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxNode>(kProperties);
}

// From properties to transform data

void FbxNode::UpdateTransformDataFromProperties() {
    UpdatePivotSetsFromProperties();
    UpdateLimitsFromProperties();
    InvalidateTransform();

    const std::int32_t quaternionMode = QuaternionInterpolate().Get();
    const FbxScene* scene = quaternionMode != 0 ? GetScene() : nullptr;
    if (!scene) return;
    for (FbxAnimStack* stack : scene->GetSrcObjects<FbxAnimStack>()) {
        FbxAnimCurveNode* curveNode = FbxGetCurveNodeInStack(LclRotation(), stack);
        if (curveNode) curveNode->SetQuaternionInterpolation(quaternionMode);
    }
}

/// Takes the limits over, but their minimum and maximum only where a limit is on: files state ranges for all
/// nodes, and nearly all of them are off.
void FbxNode::UpdateLimitsFromProperties() {
    FbxTransformLimits limits[3];
    bool takesValues = transformData.HasLimitValues();
    for (const FbxTransformKind kind : kTransformKinds) {
        const int first = kFirstLimitProperties[kind];
        limits[kind].SetActive(Property<bool>(first + kActive).Get());
        for (int axis = 0; axis < 3; ++axis) {
            limits[kind].SetMinEnabled(axis, Property<bool>(first + kMinX + axis).Get());
            limits[kind].SetMaxEnabled(axis, Property<bool>(first + kMaxX + axis).Get());
        }
        takesValues |= limits[kind].HasEnabledAxis();
    }
    for (const FbxTransformKind kind : kTransformKinds) {
        if (takesValues) {
            limits[kind].SetMin(Property<FbxVec3>(kFirstLimitProperties[kind] + kMin).Get());
            limits[kind].SetMax(Property<FbxVec3>(kFirstLimitProperties[kind] + kMax).Get());
        }
        transformData.SetLimits(kind, limits[kind]);
    }
}

void FbxNode::UpdatePivotSetsFromProperties() {
    const std::int32_t order = RotationOrder().Get();
    const std::int32_t quaternionMode = QuaternionInterpolate().Get();
    FbxVec3 vectors[std::size(kPivotProperties)];
    bool areDefaults = order == kEulerXYZ && quaternionMode == 0;
    for (std::size_t i = 0; i < std::size(kPivotProperties); ++i) {
        vectors[i] = Property<FbxVec3>(kPivotProperties[i].id).Get();
        areDefaults &= IsDefault(kPivotProperties[i].vector, vectors[i]);
    }
    if (areDefaults && !transformData.HasPivotSet(kSourcePivotSet)) return;

    transformData.ResetPivotSet(kSourcePivotSet);
    transformData.ResetPivotSet(kDestinationPivotSet);
    pivotSetStates[kDestinationPivotSet] = FbxNodePivotSetState::kDisabled;
    if (areDefaults) return;
    FbxNodePivotSet& set = transformData.MakePivotSet(kSourcePivotSet);
    for (std::size_t i = 0; i < std::size(kPivotProperties); ++i) {
        set.SetVector(kPivotProperties[i].vector, vectors[i]);
    }
    set.rotationOrder = order;
    set.rotationSpaceForLimitOnly = RotationSpaceForLimitOnly().Get();
    set.quaternionInterpolation = quaternionMode;
}

// And back

void FbxNode::UpdatePropertiesFromTransformData() {
    UpdatePivotProperties();
    const FbxNodePivotSet& set = transformData.GetPivotSet();
    WriteVectors(*this, std::span(kPivotProperties).last(kGeometricCount));
    RotationSpaceForLimitOnly().Set(set.rotationSpaceForLimitOnly);
    QuaternionInterpolate().Set(set.quaternionInterpolation);
    for (const FbxTransformKind kind : kTransformKinds) {
        const FbxTransformLimits& limits = transformData.GetLimits(kind);
        const int first = kFirstLimitProperties[kind];
        Property<bool>(first + kActive).Set(limits.IsActive());
        if (transformData.HasLimitValues()) {
            Property<FbxVec3>(first + kMin).Set(limits.GetMin());
            Property<FbxVec3>(first + kMax).Set(limits.GetMax());
        }
        for (int axis = 0; axis < 3; ++axis) {
            Property<bool>(first + kMinX + axis).Set(limits.GetMinEnabled(axis));
            Property<bool>(first + kMaxX + axis).Set(limits.GetMaxEnabled(axis));
        }
    }
}

void FbxNode::UpdatePivotProperties() {
    WriteVectors(*this, std::span(kPivotProperties).first(std::size(kPivotProperties) - kGeometricCount));
    RotationOrder().Set(GetPivotSetRotationOrder(kSourcePivotSet));
}

// Pivot sets. A set that was given nothing but defaults stays without memory.

void FbxNode::SetPivotVector(FbxNodePivotSetId set, FbxPivotVector which, const FbxVec4& value) {
    if (IsDefault(which, value) && !transformData.HasPivotSet(set)) return;
    transformData.MakePivotSet(set).SetVector(which, value);
    InvalidateTransform();
}

void FbxNode::SetRotationOrderValue(FbxNodePivotSetId set, std::int32_t order) {
    if (order == GetPivotSetRotationOrder(set)) return;
    transformData.MakePivotSet(set).rotationOrder = order;
    InvalidateTransform();
}

void FbxNode::SetRotationSpaceForLimitOnly(FbxNodePivotSetId set, bool on) {
    if (on == GetRotationSpaceForLimitOnly(set)) return;
    transformData.MakePivotSet(set).rotationSpaceForLimitOnly = on;
    InvalidateTransform();
}

void FbxNode::SetQuaternionInterpolateMode(FbxNodePivotSetId set, std::int32_t mode) {
    if (set == kSourcePivotSet) QuaternionInterpolate().Set(mode);
    if (mode != GetQuaternionInterpolateMode(set)) {
        transformData.MakePivotSet(set).quaternionInterpolation = mode;
    }
}

void FbxNode::SetPivotSetState(FbxNodePivotSetId set, FbxNodePivotSetState state) {
    if (state != FbxNodePivotSetState::kDisabled) pivotSetStates[set] = state;
}

void FbxNode::TakePivotSet(FbxNodePivotSetId set, const FbxNode& other) {
    transformData.TakePivotSet(set, other.transformData);
    InvalidateTransform();
}

FbxTransformMatrix FbxNode::GetGeometricTransform(FbxNodePivotSetId set) const {
    if (!transformData.HasPivotSet(set)) return {};
    return {GetGeometricTranslation(set), GetGeometricRotation(set), GetGeometricScaling(set)};
}

// Limits and single values

void FbxNode::SetLimits(FbxTransformKind kind, const FbxTransformLimits& limits) {
    transformData.SetLimits(kind, limits);
    InvalidateTransform();
}

void FbxNode::SetRotationActiveFlag(bool on) {
    FbxTransformLimits limits = GetRotationLimits();
    limits.SetActive(on);
    SetLimits(kRotationKind, limits);
    RotationActive().Set(on);
}

void FbxNode::SetAxes(int firstProperty, const FbxVec4& values) {
    for (int axis = 0; axis < 3; ++axis) Property<double>(firstProperty + axis).Set(values[axis]);
}

FbxVec4 FbxNode::GetAxes(int firstProperty) const {
    return {Property<double>(firstProperty).Get(), Property<double>(firstProperty + 1).Get(),
            Property<double>(firstProperty + 2).Get(), 0};
}

}  // namespace fbxkit
