#include "fbxkit/rigging/constraint.h"

namespace fbxkit {
namespace {

constexpr double kDefaultWeight = 100;

constexpr FbxPropertyDefinition kProperties[] = {
    {FbxConstraint::kActive, "Active", kBoolType, true},
    {FbxConstraint::kLock, "Lock", kBoolType},
    {FbxConstraint::kWeight, "Weight", kWeightType, kDefaultWeight, FbxPropertyFlag::kAnimatable},
};

}  // namespace

void FbxConstraint::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxConstraint>(kProperties);
}

void FbxConstraint::AddSource(FbxPropertyRef sources, FbxObject* source, double weight) {
    if (!source) return;
    if (!sources.IsConnectedSrcObject(source)) sources.ConnectSrcObject(source);
    SetSourceWeight(source, weight);
}

FbxUtf8String FbxConstraint::GetSourceWeightPropertyName(const FbxObject& source) {
    return FbxUtf8StringConcat(source.GetName(), ".Weight");
}

double FbxConstraint::GetSourceWeight(const FbxObject* source) const {
    if (!source) return kDefaultWeight;
    const FbxPropertyRef weight = FindProperty(GetSourceWeightPropertyName(*source));
    return weight.IsValid() ? weight.Get<double>() : kDefaultWeight;
}

void FbxConstraint::SetSourceWeight(const FbxObject* source, double weight) {
    if (!source) return;
    FbxPropertyRef property =
        FbxPropertyRef::FindOrCreateOnObject(this, kNumberType, GetSourceWeightPropertyName(*source));
    property.ModifyFlag(FbxPropertyFlag::kAnimatable, true);
    property.Set(weight);
}

}  // namespace fbxkit
