#pragma once

#include "fbxkit/object/object.h"
#include "fbxkit/rigging/control_set.h"

namespace fbxkit {

/// The control rig of a character as an object of the scene: the nodes that animators move are the sources of
/// its properties. A character takes its control set from the plug that is connected to it.
class FbxControlSetPlug : public FbxObject {
    FBX_OBJECT_CLASS(FbxControlSetPlug, FbxObject)
public:
    /// Whose source is the node that turns this link of the character. Links that no rig controls, such as
    /// those of props, have no property; like ids out of range they answer an invalid one.
    FbxPropertyRef LinkProperty(int linkId) const;
    /// Whose sources are the node that pulls this part of the character, and auxiliary ones after it.
    FbxPropertyRef EffectorProperty(int effectorId) const;

    enum PropertyId {
        kUseAxis = FbxObject::kPropertyEnd,
        kControlSetType,
        kCharacter,
        kFirstLink,
        kFirstEffector = kFirstLink + int{kCharacterLinkCount},
        kPropertyEnd = kFirstEffector + FbxCharacterControlSet::kEffectorCount
    };
    FbxPropertyT<bool> UseAxis() const { return Property<bool>(kUseAxis); }
    /// 0 for plain nodes, 1 for forward and inverse kinematics, 2 for inverse kinematics only.
    FbxPropertyT<std::int32_t> ControlSetType() const { return Property<std::int32_t>(kControlSetType); }
    FbxPropertyRef Character() const { return Property(kCharacter); }

    FbxStringListT GetTypeFlags() const override { return {"ControlSetPlug"}; }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
