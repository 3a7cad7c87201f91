#include "fbxkit/attributes/skeleton.h"

#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

// clang-format off
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxSkeleton::kSize, .name = "Size", .type = kNumberType, .value = FbxSkeleton::GetSizeDefault()},
    {.id = FbxSkeleton::kLimbLength, .name = "LimbLength", .type = kNumberType, .value = FbxSkeleton::GetLimbLengthDefault(), .flags = FbxPropertyFlag::kHidden},
};
// clang-format on

bool HasColor(FbxSkeletonType type) {
    return type == FbxSkeletonType::kLimb || type == FbxSkeletonType::kLimbNode;
}

}  // namespace

void FbxSkeleton::ConstructProperties(FbxPropertyTable& table) {
    FbxNodeAttribute::ConstructProperties(table);
    table.DefineProperties<FbxSkeleton>(kProperties);
    table.ModifyFlag(kColor, FbxPropertyFlag::kNotSaved, true);  // a new skeleton is a root
}

void FbxSkeleton::SetSkeletonType(FbxSkeletonType newType) {
    type = newType;
    isTypeSet = true;
    Color().ModifyFlag(FbxPropertyFlag::kNotSaved, !HasColor(type));
}

bool FbxSkeleton::IsSkeletonRoot() const {
    const FbxNode* node = GetNode();
    const FbxNode* parent = node ? node->GetParentNode() : nullptr;
    return node && (!parent || !parent->GetSkeleton());
}

bool FbxSkeleton::SetLimbNodeColor(const FbxColorValue& color) {
    if (!HasColor(type)) return false;
    Color().Set({color.GetRed(), color.GetGreen(), color.GetBlue()});
    isColorSet = true;
    return true;
}

void FbxSkeleton::Reset() {
    SetSkeletonType(GetSkeletonTypeDefault());
    ResetPropertiesToClassDefaults();
    isTypeSet = false;
    isColorSet = false;
}

FbxObject& FbxSkeleton::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxNodeAttribute::Copy(other);
    const auto& skeleton = static_cast<const FbxSkeleton&>(other);
    SetSkeletonType(skeleton.type);
    isColorSet = skeleton.isColorSet;
    return *this;
}

const char* FbxSkeleton::GetTypeName() const {
    switch (type) {
        case FbxSkeletonType::kRoot:
        case FbxSkeletonType::kEffector:
            return "Root";
        case FbxSkeletonType::kLimb:
            return "Limb";
        case FbxSkeletonType::kLimbNode:
            return "LimbNode";
    }
    return "";
}

FbxStringListT FbxSkeleton::GetTypeFlags() const {
    if (HasColor(type)) return {"Skeleton"};
    if (type == FbxSkeletonType::kRoot || type == FbxSkeletonType::kEffector) {
        return {"Null", "Skeleton", "Root"};
    }
    return {};
}

}  // namespace fbxkit
