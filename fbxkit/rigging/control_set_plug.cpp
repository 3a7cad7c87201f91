#include "fbxkit/rigging/control_set_plug.h"

#include "fbxkit/rigging/character.h"

namespace fbxkit {
namespace {

constexpr int kFirstUserTag = 1000;

constexpr const char* kControlSetTypes[] = {"Node", "FK IK", "IK Only"};

constexpr FbxPropertyDefinition kProperties[] = {
    {FbxControlSetPlug::kUseAxis, "UseAxis", kBoolType, true},
    {FbxControlSetPlug::kControlSetType, "ControlSetType", kEnumType, {}, 0, kControlSetTypes},
    {FbxControlSetPlug::kCharacter, "Character", kObjectType},
};

/// Whether a plug has a property for a link. It has none for the translation of the hips, props and the
/// parents of game mode, and the contacts of hands with the floor.
constexpr bool HasProperty(int linkId) {
    const bool isUncontrolled = (linkId >= 70 && linkId <= 87) || linkId == kLeftHandFloorContactLink ||
                                linkId == kRightHandFloorContactLink;
    return linkId >= 0 && linkId < kCharacterLinkCount && !isUncontrolled;
}

}  // namespace

void FbxControlSetPlug::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties(kProperties);
    const auto define = [&table](int firstId, int number, const char* name) {
        const int id = firstId + number;
        const FbxPropertyDefinition property = {id, name, kObjectType};
        table.DefineProperties({&property, 1});
        FbxPropertyRef(&table, id).SetUserTag(kFirstUserTag + number);
    };
    for (int id = 0; id < kCharacterLinkCount; ++id) {
        if (HasProperty(id)) define(kFirstLink, id, FbxCharacter::GetLinkName(id));
    }
    for (int id = 0; id < FbxCharacterControlSet::kEffectorCount; ++id) {
        define(kFirstEffector, id, FbxCharacterControlSet::GetEffectorName(id));
    }
}

FbxPropertyRef FbxControlSetPlug::LinkProperty(int linkId) const {
    return HasProperty(linkId) ? Property(kFirstLink + linkId) : FbxPropertyRef();
}

FbxPropertyRef FbxControlSetPlug::EffectorProperty(int effectorId) const {
    const bool exists = effectorId >= 0 && effectorId < FbxCharacterControlSet::kEffectorCount;
    return exists ? Property(kFirstEffector + effectorId) : FbxPropertyRef();
}

}  // namespace fbxkit
