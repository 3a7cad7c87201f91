#pragma once

#include "fbxkit/object/object.h"
#include "fbxkit/rigging/control_set.h"

namespace fbxkit {

/// The control rig of a character as an object of the scene: the nodes that animators move are the sources of
/// its properties. A character takes its control set from the plug that is connected to it.
class FbxControlSetPlug : public FbxObject {
    FBX_OBJECT_CLASS(FbxControlSetPlug, FbxObject)
public:
    /// The property whose source is the node that turns a link of the character. Invalid for an id out of
    /// range and for links that no rig controls, such as those of props.
    FbxPropertyRef LinkProperty(int linkId) const;
    /// The property whose first source is the node that pulls a part of the character, with auxiliary nodes
    /// after it. Invalid for an id out of range.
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
    /// The kind of rig: 0 plain nodes, 1 forward and inverse kinematics, 2 inverse kinematics only.
    FbxPropertyT<std::int32_t> ControlSetType() const { return Property<std::int32_t>(kControlSetType); }
    FbxPropertyRef Character() const { return Property(kCharacter); }

    FbxStringListT GetTypeFlags() const override { return {"ControlSetPlug"}; }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
