#include "fbxkit/attributes/marker.h"

namespace fbxkit {
namespace {

constexpr const char* kShapes[] = {"Cube", "Hard Cross", "Light Cross", "Sphere", "Capsule",
                                   "Box",  "Bone",       "Circle",      "Square", "Stick"};

constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxMarker::kLook, .name = "Look", .type = kEnumType, .enumNames = kShapes},
    {.id = FbxMarker::kDrawLink, .name = "DrawLink", .type = kBoolType, .value = true},
    {.id = FbxMarker::kSize, .name = "Size", .type = kNumberType, .value = 100.0},
    {.id = FbxMarker::kShowLabel, .name = "ShowLabel", .type = kBoolType},
    {.id = FbxMarker::kIKPivot, .name = "IKPivot", .type = kVectorType},
};

struct TypePropertyRow {
    FbxMarkerType markerType;
    const char* name;
    FbxValueType valueType;
};
/// The properties that only markers of one type have, in the order of FbxMarker::TypeProperty.
constexpr TypePropertyRow kTypeProperties[] = {
    {FbxMarkerType::kOptical, "Occlusion", kOcclusionType},
    {FbxMarkerType::kIKEffector, "IK Reach Translation", kIKReachTranslationType},
    {FbxMarkerType::kIKEffector, "IK Reach Rotation", kIKReachRotationType},
    {FbxMarkerType::kIKEffector, "IK Pull", kNumberType},
    {FbxMarkerType::kIKEffector, "IK Pull Hips", kNumberType},
};

}  // namespace

void FbxMarker::ConstructProperties(FbxPropertyTable& table) {
    FbxNodeAttribute::ConstructProperties(table);
    table.DefineProperties<FbxMarker>(kProperties);
    FbxPropertyRef(&table, kColor).Set(FbxVec3{1, 0, 0}, false);
}

void FbxMarker::SetType(FbxMarkerType newType) {
    if (newType == type) return;
    for (const TypePropertyRow& row : kTypeProperties) {
        if (row.markerType == type) FindProperty(row.name).Destroy();
    }
    for (const TypePropertyRow& row : kTypeProperties) {
        if (row.markerType != newType || FindProperty(row.name).IsValid()) continue;
        RootProperty().CreateChild(row.name, row.valueType).ModifyFlag(FbxPropertyFlag::kAnimatable, true);
    }
    type = newType;
}

FbxPropertyRef FbxMarker::FindTypeProperty(TypeProperty which) const {
    return FindProperty(kTypeProperties[which].name);
}

double FbxMarker::GetTypeValue(TypeProperty which) const {
    return kTypeProperties[which].markerType == type ? FindTypeProperty(which).Get<double>() : 0.0;
}

void FbxMarker::SetTypeValue(TypeProperty which, double value) {
    if (kTypeProperties[which].markerType == type) FindTypeProperty(which).Set(value);
}

void FbxMarker::Reset() {
    ResetPropertiesToClassDefaults();
    type = FbxMarkerType::kStandard;
}

FbxObject& FbxMarker::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxNodeAttribute::Copy(other);
    type = static_cast<const FbxMarker&>(other).type;
    return *this;
}

const char* FbxMarker::GetTypeName() const {
    switch (type) {
        case FbxMarkerType::kOptical:
            return "OpticalMarker";
        case FbxMarkerType::kFKEffector:
            return "FKEffector";
        case FbxMarkerType::kIKEffector:
            return "IKEffector";
        default:
            return "Marker";
    }
}

}  // namespace fbxkit
