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
    {FbxNode::kQuaternionInterpolate, "QuaternionInterpolate", kEnumType, {}, 0, kQuaternionInterpolations},
    {FbxNode::kRotationOffset, "RotationOffset", kVectorType},
    {FbxNode::kRotationPivot, "RotationPivot", kVectorType},
    {FbxNode::kScalingOffset, "ScalingOffset", kVectorType},
    {FbxNode::kScalingPivot, "ScalingPivot", kVectorType},
    {FbxNode::kTranslationActive, "TranslationActive", kBoolType},
    {FbxNode::kTranslationMin, "TranslationMin", kVectorType},
    {FbxNode::kTranslationMax, "TranslationMax", kVectorType},
    {FbxNode::kTranslationMinX, "TranslationMinX", kBoolType},
    {FbxNode::kTranslationMinY, "TranslationMinY", kBoolType},
    {FbxNode::kTranslationMinZ, "TranslationMinZ", kBoolType},
    {FbxNode::kTranslationMaxX, "TranslationMaxX", kBoolType},
    {FbxNode::kTranslationMaxY, "TranslationMaxY", kBoolType},
    {FbxNode::kTranslationMaxZ, "TranslationMaxZ", kBoolType},
    {FbxNode::kRotationOrder, "RotationOrder", kEnumType, {}, 0, kRotationOrders},
    {FbxNode::kRotationSpaceForLimitOnly, "RotationSpaceForLimitOnly", kBoolType},
    {FbxNode::kRotationStiffnessX, "RotationStiffnessX", kNumberType},
    {FbxNode::kRotationStiffnessY, "RotationStiffnessY", kNumberType},
    {FbxNode::kRotationStiffnessZ, "RotationStiffnessZ", kNumberType},
    {FbxNode::kAxisLen, "AxisLen", kNumberType, 10.0},
    {FbxNode::kPreRotation, "PreRotation", kVectorType},
    {FbxNode::kPostRotation, "PostRotation", kVectorType},
    {FbxNode::kRotationActive, "RotationActive", kBoolType},
    {FbxNode::kRotationMin, "RotationMin", kVectorType},
    {FbxNode::kRotationMax, "RotationMax", kVectorType},
    {FbxNode::kRotationMinX, "RotationMinX", kBoolType},
    {FbxNode::kRotationMinY, "RotationMinY", kBoolType},
    {FbxNode::kRotationMinZ, "RotationMinZ", kBoolType},
    {FbxNode::kRotationMaxX, "RotationMaxX", kBoolType},
    {FbxNode::kRotationMaxY, "RotationMaxY", kBoolType},
    {FbxNode::kRotationMaxZ, "RotationMaxZ", kBoolType},
    {FbxNode::kInheritType, "InheritType", kEnumType, {}, 0, kInheritTypes},
    {FbxNode::kScalingActive, "ScalingActive", kBoolType},
    {FbxNode::kScalingMin, "ScalingMin", kVectorType},
    {FbxNode::kScalingMax, "ScalingMax", kVectorType, {1.0, 1.0, 1.0}},
    {FbxNode::kScalingMinX, "ScalingMinX", kBoolType},
    {FbxNode::kScalingMinY, "ScalingMinY", kBoolType},
    {FbxNode::kScalingMinZ, "ScalingMinZ", kBoolType},
    {FbxNode::kScalingMaxX, "ScalingMaxX", kBoolType},
    {FbxNode::kScalingMaxY, "ScalingMaxY", kBoolType},
    {FbxNode::kScalingMaxZ, "ScalingMaxZ", kBoolType},
    {FbxNode::kGeometricTranslation, "GeometricTranslation", kVectorType},
    {FbxNode::kGeometricRotation, "GeometricRotation", kVectorType},
    {FbxNode::kGeometricScaling, "GeometricScaling", kVectorType, {1.0, 1.0, 1.0}},
    {FbxNode::kMinDampRangeX, "MinDampRangeX", kNumberType},
    {FbxNode::kMinDampRangeY, "MinDampRangeY", kNumberType},
    {FbxNode::kMinDampRangeZ, "MinDampRangeZ", kNumberType},
    {FbxNode::kMaxDampRangeX, "MaxDampRangeX", kNumberType},
    {FbxNode::kMaxDampRangeY, "MaxDampRangeY", kNumberType},
    {FbxNode::kMaxDampRangeZ, "MaxDampRangeZ", kNumberType},
    {FbxNode::kMinDampStrengthX, "MinDampStrengthX", kNumberType},
    {FbxNode::kMinDampStrengthY, "MinDampStrengthY", kNumberType},
    {FbxNode::kMinDampStrengthZ, "MinDampStrengthZ", kNumberType},
    {FbxNode::kMaxDampStrengthX, "MaxDampStrengthX", kNumberType},
    {FbxNode::kMaxDampStrengthY, "MaxDampStrengthY", kNumberType},
    {FbxNode::kMaxDampStrengthZ, "MaxDampStrengthZ", kNumberType},
    {FbxNode::kPreferedAngleX, "PreferedAngleX", kNumberType},
    {FbxNode::kPreferedAngleY, "PreferedAngleY", kNumberType},
    {FbxNode::kPreferedAngleZ, "PreferedAngleZ", kNumberType},
    {FbxNode::kLookAtProperty, "LookAtProperty", kObjectType},
    {FbxNode::kUpVectorProperty, "UpVectorProperty", kObjectType},
    {FbxNode::kShow, "Show", kBoolType, true},
    {FbxNode::kNegativePercentShapeSupport, "NegativePercentShapeSupport", kBoolType, true},
    {FbxNode::kDefaultAttributeIndex, "DefaultAttributeIndex", kIntegerType, -1},
    {FbxNode::kFreeze, "Freeze", kBoolType},
    {FbxNode::kLODBox, "LODBox", kBoolType},
    {FbxNode::kLclTranslation, "Lcl Translation", kLclTranslationType, {}, FbxPropertyFlag::kAnimatable},
    {FbxNode::kLclRotation, "Lcl Rotation", kLclRotationType, {}, FbxPropertyFlag::kAnimatable},
    {FbxNode::kLclScaling, "Lcl Scaling", kLclScalingType, {1.0, 1.0, 1.0}, FbxPropertyFlag::kAnimatable},
    {FbxNode::kVisibility, "Visibility", kVisibilityType, 1.0, FbxPropertyFlag::kAnimatable},
    {FbxNode::kVisibilityInheritance, "Visibility Inheritance", kVisibilityInheritanceType, true},
};
// clang-format on
static_assert(std::size(kProperties) == FbxNode::kPropertyEnd - FbxNode::kQuaternionInterpolate);

/// The limits of one kind stand in one run of properties.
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
    table.DefineProperties(kProperties);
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

/// Files state ranges for all nodes, but hardly any is switched on: then they stay in the properties.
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
