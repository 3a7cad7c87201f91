#include "fbxkit/rigging/channel_constraints.h"

namespace fbxkit {
namespace {

using Constraint = FbxChannelConstraint;

template <const char* offsetName>
constexpr FbxPropertyDefinition kProperties[] = {
    {Constraint::kConstrainedObject, "Constrained Object", kObjectType},
    {Constraint::kSource, "Source", kObjectType},
    {Constraint::kAffectX, "AffectX", kBoolType, true},
    {Constraint::kAffectY, "AffectY", kBoolType, true},
    {Constraint::kAffectZ, "AffectZ", kBoolType, true},
    {Constraint::kOffset, offsetName, kVectorType, {}, FbxPropertyFlag::kAnimatable},
};

constexpr char kTranslation[] = "Translation", kRotation[] = "Rotation", kScaling[] = "Scaling";

}  // namespace

void FbxConstraintPosition::ConstructProperties(FbxPropertyTable& table) {
    FbxConstraint::ConstructProperties(table);
    table.DefineProperties<FbxChannelConstraint>(kProperties<kTranslation>);
}

void FbxConstraintRotation::ConstructProperties(FbxPropertyTable& table) {
    FbxConstraint::ConstructProperties(table);
    table.DefineProperties<FbxChannelConstraint>(kProperties<kRotation>);
}

void FbxConstraintScale::ConstructProperties(FbxPropertyTable& table) {
    FbxConstraint::ConstructProperties(table);
    table.DefineProperties<FbxChannelConstraint>(kProperties<kScaling>);
}

bool FbxConstraintPosition::RemoveConstraintSource(FbxObject* source) {
    Source().DisconnectSrcObject(source);
    return source != nullptr;
}

}  // namespace fbxkit
