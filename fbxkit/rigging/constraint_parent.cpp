#include "fbxkit/rigging/constraint_parent.h"

namespace fbxkit {
namespace {

using Parent = FbxConstraintParent;

constexpr FbxPropertyDefinition kProperties[] = {
    {Parent::kChild, "Constrained object (Child)", kObjectType},
    {Parent::kParent, "Source (Parent)", kObjectType},
    {Parent::kAffectTranslationX, "AffectTranslationX", kBoolType, true},
    {Parent::kAffectTranslationY, "AffectTranslationY", kBoolType, true},
    {Parent::kAffectTranslationZ, "AffectTranslationZ", kBoolType, true},
    {Parent::kAffectRotationX, "AffectRotationX", kBoolType, true},
    {Parent::kAffectRotationY, "AffectRotationY", kBoolType, true},
    {Parent::kAffectRotationZ, "AffectRotationZ", kBoolType, true},
    {Parent::kAffectScalingX, "AffectScalingX", kBoolType},
    {Parent::kAffectScalingY, "AffectScalingY", kBoolType},
    {Parent::kAffectScalingZ, "AffectScalingZ", kBoolType},
};

FbxVec4 Offset(FbxPropertyT<FbxVec3> property) {
    const FbxVec3 offset = property.Get();
    return {offset.x, offset.y, offset.z, 1};
}

}  // namespace

void FbxConstraintParent::ConstructProperties(FbxPropertyTable& table) {
    FbxConstraint::ConstructProperties(table);
    table.DefineProperties<FbxConstraintParent>(kProperties);
}

void FbxConstraintParent::AddConstraintSource(FbxObject* parent, double weight) {
    if (!parent) return;
    AddSource(Source(), parent, weight);
    for (const char* suffix : {".Offset T", ".Offset R"}) {
        const FbxUtf8String name = FbxUtf8StringConcat(parent->GetName(), suffix);
        FbxPropertyRef offset = FbxPropertyRef::FindOrCreateOnObject(this, kTranslationType, name);
        offset.ModifyFlag(FbxPropertyFlag::kAnimatable, true);
        offset.Set(FbxVec3());
    }
}

// Offsets

FbxPropertyT<FbxVec3> FbxConstraintParent::GetTranslationOffsetProperty(const FbxObject& parent) const {
    return FbxPropertyT<FbxVec3>(FindProperty(FbxUtf8StringConcat(parent.GetName(), ".Offset T")));
}

FbxPropertyT<FbxVec3> FbxConstraintParent::GetRotationOffsetProperty(const FbxObject& parent) const {
    return FbxPropertyT<FbxVec3>(FindProperty(FbxUtf8StringConcat(parent.GetName(), ".Offset R")));
}

void FbxConstraintParent::SetTranslationOffset(const FbxObject* parent, const FbxVec4& offset) {
    if (parent) GetTranslationOffsetProperty(*parent).Set({offset.x, offset.y, offset.z});
}

void FbxConstraintParent::SetRotationOffset(const FbxObject* parent, const FbxVec4& offset) {
    if (parent) GetRotationOffsetProperty(*parent).Set({offset.x, offset.y, offset.z});
}

FbxVec4 FbxConstraintParent::GetTranslationOffset(const FbxObject* parent) const {
    return Offset(parent ? GetTranslationOffsetProperty(*parent) : FbxPropertyT<FbxVec3>());
}

FbxVec4 FbxConstraintParent::GetRotationOffset(const FbxObject* parent) const {
    return Offset(parent ? GetRotationOffsetProperty(*parent) : FbxPropertyT<FbxVec3>());
}

}  // namespace fbxkit
