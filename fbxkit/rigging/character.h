#pragma once

#include <string_view>

#include "fbxkit/rigging/constraint.h"
#include "fbxkit/rigging/control_set.h"

namespace fbxkit {

/// Where a character takes its movement from.
enum class FbxCharacterInputType : std::int32_t {
    kActor = 0,
    kCharacter = 1,
    kControlSetPlug = 2,
    kNone = 4,
};

/// What a parameter of FBX 5 stands for.
struct FbxCharacterLegacyParameter {
    FbxPropertyRef value;  // invalid when the parameter has only a mode
    FbxPropertyRef mode;   // invalid when it has only a value
    int component = 0;     // of a value that is a vector
};

/// Says which nodes of a scene make up a body, and how a solver moves them.
///
/// The body consists of links (character_link.h). Each link has a property ("HipsLink"), and the node that is
/// connected to it is the link's node. The settings of the solver are properties too, 320 of them; nothing
/// here solves, so they go by their names.
class FbxCharacter : public FbxConstraint {
    FBX_OBJECT_CLASS(FbxCharacter, FbxConstraint)
public:
    FbxConstraintType GetConstraintType() const override { return FbxConstraintType::kCharacter; }
    FbxStringListT GetTypeFlags() const override { return {"Character"}; }

    // Links. An id outside 0 to 240 answers false or null.

    /// Null for an empty link.
    const FbxCharacterLinkEntry* GetLink(int linkId) const;
    /// With `bind`, the entry's node also becomes the only source of the link's property.
    bool AssignLink(int linkId, const FbxCharacterLinkEntry& entry, bool bind = true);
    /// To change anything but the node, also of a link that is empty so far.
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
    /// Only stored.
    void SetVersion(int newVersion) { version = newVersion; }
    int GetVersion() const { return version; }
    bool NeedsUpgrade() const { return version < 460; }
    /// Brings the properties, and the keys that animate them, to the current version.
    void UpgradeVersion();
    void SetVersionAndConvert(int newVersion);
    /// What becomes of each of the four: a percentage p is 100 - p, and false is true.
    static bool ConvertLegacyValue(FbxPropertyRef property);

    // How links are called and grouped. Files list the links of a group by their names or in this order.

    static constexpr int kLinkGroupCount = 13;
    struct GroupMember {
        int group = -1;
        int member = -1;
        bool operator==(const GroupMember&) const = default;
    };
    static int GetGroupMemberCount(int group);
    /// -1, null or 0 outside the group.
    static int GetGroupMemberId(int group, int member);
    static const char* GetGroupMemberName(int group, int member);
    static int GetGroupMemberVersion(int group, int member);
    /// {-1, -1} when it isn't in one of the groups up to the last one. The reference is in none.
    static GroupMember FindGroupMemberByName(std::string_view name, int lastGroup = kLinkGroupCount - 1);
    static GroupMember FindGroupMemberById(int linkId);
    /// Null or 0 for an id that no link has.
    static const char* GetLinkName(int linkId);
    static int GetLinkVersion(int linkId);
    /// -1 for other names.
    static int GetLinkIdByName(std::string_view name);

    /// FBX 5 has other names for some settings, and says a setting and its mode together. Both are invalid
    /// for a name that it doesn't have.
    FbxCharacterLegacyParameter FindLegacyParameter(std::string_view name) const;

    /// Takes all but the nodes, which belong to the other character.
    FbxObject& Copy(const FbxObject& other) override;
    FbxObject* Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap = nullptr) const override;

    /// For a node that is about to end.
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
    /// The input; the properties below repeat it by its kind.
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
    /// Whether the control set has yet to take what its plug says.
    bool isControlSetStale = false;
    HashMap<int, FbxCharacterLinkEntry> links;  // those that something is known of
    FbxCharacterControlSet controlSet{*this};
};

}  // namespace fbxkit
