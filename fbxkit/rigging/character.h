#pragma once

#include <string_view>

#include "fbxkit/rigging/constraint.h"
#include "fbxkit/rigging/control_set.h"

namespace fbxkit {

/// The kinds of objects from which a character takes its movement.
enum class FbxCharacterInputType : std::int32_t {
    kActor = 0,
    kCharacter = 1,
    kControlSetPlug = 2,
    kNone = 4,
};

/// The properties that a parameter of FBX 5 stands for.
struct FbxCharacterLegacyParameter {
    FbxPropertyRef value;        // invalid when the parameter has only a mode
    FbxPropertyRef mode;         // invalid when it has only a value
    int component = 0;           // of a value that is a vector
    std::string_view name = {};  // in FBX 5
};

/// Says which nodes of a scene make up a body, and how a solver moves them.
///
/// The body consists of links (character_link.h). Each link has a property ("HipsLink"), and the node that is
/// connected to it is the link's node. The settings of the solver are properties too, 320 of them, found by
/// their names. Scenes store characters; nothing here solves them.
class FbxCharacter : public FbxConstraint {
    FBX_OBJECT_CLASS(FbxCharacter, FbxConstraint)
public:
    FbxConstraintType GetConstraintType() const override { return FbxConstraintType::kCharacter; }
    FbxStringListT GetTypeFlags() const override { return {"Character"}; }

    // Links. An id outside 0 to 240 answers false or null.

    /// What is known of a link; null for an empty one.
    const FbxCharacterLinkEntry* GetLink(int linkId) const;
    /// Sets what is known of a link. With `bind`, the entry's node also becomes the only source of the link's
    /// property.
    bool AssignLink(int linkId, const FbxCharacterLinkEntry& entry, bool bind = true);
    /// The entry of a link, also of an empty one, to change anything but its node.
    FbxCharacterLinkEntry* GetLinkRecord(int linkId);
    FbxPropertyRef LinkProperty(int linkId) const;

    /// The control rig. A control set plug that is connected to the character fills it.
    FbxCharacterControlSet& GetControlSet();

    // Input. An object of another class than the type says changes nothing.

    void SetInput(FbxCharacterInputType type, FbxObject* object);
    FbxCharacterInputType GetInputType() const;
    FbxObject* GetInputObject() const;

    // Versions. Before 460, four properties for the roll of bones counted from the other end.

    static constexpr int kCurrentVersion = 201650;
    /// Stores the version and changes nothing else.
    void SetVersion(int newVersion) { version = newVersion; }
    int GetVersion() const { return version; }
    bool NeedsUpgrade() const { return version < 460; }
    /// Brings the properties, and the keys that animate them, to the current version.
    void UpgradeVersion();
    void SetVersionAndConvert(int newVersion);
    /// Rewrites one of the four properties for the roll of bones: a percentage p becomes 100 - p, and false
    /// becomes true.
    static bool ConvertLegacyValue(FbxPropertyRef property);

    // How links are called and grouped. Files list the links of a group by their names or in this order.

    static constexpr int kLinkGroupCount = 13;
    struct GroupMember {
        int group = -1;
        int member = -1;
        bool operator==(const GroupMember&) const = default;
    };
    static int GetGroupMemberCount(int group);
    /// The link id of a member; -1 outside the group.
    static int GetGroupMemberId(int group, int member);
    /// The link name of a member; null outside the group.
    static const char* GetGroupMemberName(int group, int member);
    /// The first character version that has a member; 0 outside the group.
    static int GetGroupMemberVersion(int group, int member);
    /// The place of a link in the groups up to the last one. {-1, -1} when it is in none of them, like the
    /// reference.
    static GroupMember FindGroupMemberByName(std::string_view name, int lastGroup = kLinkGroupCount - 1);
    static GroupMember FindGroupMemberById(int linkId);
    /// The name of a link; null for an id that no link has.
    static const char* GetLinkName(int linkId);
    /// The first character version that has a link; 0 for an id that no link has.
    static int GetLinkVersion(int linkId);
    /// The id of the link with this name; -1 for other names.
    static int GetLinkIdByName(std::string_view name);

    /// The properties for a parameter of FBX 5, which has other names for some settings and keeps a setting
    /// and its mode together. Both are invalid for a name that FBX 5 doesn't have.
    FbxCharacterLegacyParameter FindLegacyParameter(std::string_view name) const;
    /// All 243 parameters of FBX 5. Two are called "ShoulderCorrection"; only the first is found by name.
    std::vector<FbxCharacterLegacyParameter> GetLegacyParameters() const;

    /// Takes over everything but the nodes, which belong to the other character.
    FbxObject& Copy(const FbxObject& other) override;
    FbxObject* Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap = nullptr) const override;

    /// Empties a place in the character whose node is about to end.
    void ForgetLinkedNode(const FbxNodeCharacterLink& link);

    static constexpr int kSettingCount = 320;
    enum PropertyId {
        kSourceObject = FbxConstraint::kPropertyEnd,
        kDestinationObject,
        kActor,
        kCharacter,
        kControlSet,
        kFirstLink = kSourceObject + kSettingCount,
        kPropertyEnd = kFirstLink + kCharacterLinkCount,
    };
    /// A reference to the input. The properties below refer to it as well, each for its own kind of input.
    FbxPropertyRef SourceObject() const { return Property(kSourceObject); }
    FbxPropertyRef Character() const { return Property(kCharacter); }
    FbxPropertyRef ControlSet() const { return Property(kControlSet); }

    static constexpr unsigned kNotices = FbxPropertyTable::kConnectRequest | FbxPropertyTable::kAfterConnect |
                                         FbxPropertyTable::kBeforeDisconnect;
    bool ConnectNotify(const FbxConnectEvent& event) override;

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
    void Destruct(bool recursive) override;

private:
    void SetLinkNode(int linkId, FbxNode* node);

    std::int32_t version = kCurrentVersion;
    /// Whether the control set has yet to take over what its plug says.
    bool isControlSetStale = false;
    FbxBalancedTreeMap<int, FbxCharacterLinkEntry> links;  // those that something is known of
    FbxCharacterControlSet controlSet{*this};
};

}  // namespace fbxkit
