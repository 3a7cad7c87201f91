#pragma once

#include <functional>
#include <string_view>

#include "fbxkit/foundation/balanced_tree_map.h"
#include "fbxkit/rigging/character_link.h"

namespace fbxkit {

class FbxControlSetPlug;

/// The node of a control rig that turns one link of the character.
struct FbxCharacterLinkSlot {
    bool IsEmpty() const { return !node && templateName.IsEmpty(); }

    FbxNode* node = nullptr;
    FbxUtf8String templateName = {};
};

/// A node of a control rig that pulls a part of the character.
struct FbxCharacterEffector {
    FbxNode* node = nullptr;
    bool show = true;
    bool translationActive = false;
    bool rotationActive = false;
    bool candidateTranslationActive = false;
    bool candidateRotationActive = false;
};

/// The control rig of a character: the nodes by which animators move it. There is one slot for each link, and
/// there are 44 effectors with up to 14 further nodes each.
///
/// Slots and effectors without a node take no memory. Ids outside their range are refused by setters and
/// answer null.
class FbxCharacterControlSet {
public:
    static constexpr int kEffectorCount = 44;
    static constexpr int kAuxEffectorCount = 14;

    explicit FbxCharacterControlSet(FbxCharacter& character) : character(character) {}
    ~FbxCharacterControlSet() { Reset(); }
    FbxCharacterControlSet(const FbxCharacterControlSet&) = delete;
    FbxCharacterControlSet& operator=(const FbxCharacterControlSet&) = delete;

    /// Sets the kind of rig, as FbxControlSetPlug::ControlSetType counts them.
    void SetType(int newType) { type = newType; }
    int GetType() const { return type; }
    void SetUseAxis(bool on) { useAxis = on; }
    bool GetUseAxis() const { return useAxis; }
    void SetLockXForm(bool on) { lockTransform = on; }
    bool GetLockXForm() const { return lockTransform; }
    void SetLockPick(bool on) { lockPick = on; }
    bool GetLockPick() const { return lockPick; }

    /// The slot of a link; null for an empty one.
    const FbxCharacterLinkSlot* GetLink(int linkId) const;
    bool SetLink(int linkId, const FbxCharacterLinkSlot& slot);

    /// An effector; null for one without a node.
    const FbxCharacterEffector* GetEffector(int effectorId) const;
    bool SetEffector(int effectorId, const FbxCharacterEffector& effector);
    /// A further node of an effector, by a number from 1 to 14; null when there is none.
    FbxNode* GetEffectorAux(int effectorId, int number) const;
    bool SetEffectorAux(int effectorId, FbxNode* node, int number);

    /// The name of an effector, such as "HipsEffector"; null outside the range.
    static const char* GetEffectorName(int effectorId);
    /// The id of the effector with this name; -1 for other names.
    static int GetEffectorIdByName(std::string_view name);

    /// Empties all slots and effectors and resets the settings. Two things stay: whether axes are used, and
    /// template names of slots without a node.
    void Reset();
    /// Replaces everything by what the plug says.
    void FromPlug(const FbxControlSetPlug& plug);
    /// Writes the control set into a plug, which doesn't hold template names, locks and the flags of
    /// effectors.
    void ToPlug(FbxControlSetPlug& plug) const;

    /// A function that gives the node of this character for a node of the other one; null for none.
    using NodeMap = std::function<FbxNode*(FbxNode*)>;
    /// Takes over everything but the character from another control set.
    void CopyFrom(const FbxCharacterControlSet& other, const NodeMap& mapNode);

    /// Empties a place whose node is about to end.
    void ForgetNode(const FbxNodeCharacterLink& link);

private:
    void SetNode(FbxNode*& place, FbxNode* node, int kind, int id, int subId = 0);

    FbxCharacter& character;
    std::int32_t type = 0;
    bool useAxis = true;
    bool lockTransform = false;
    bool lockPick = false;
    FbxBalancedTreeMap<int, FbxCharacterLinkSlot> links;
    FbxBalancedTreeMap<int, FbxCharacterEffector> effectors;
    FbxBalancedTreeMap<int, FbxNode*> auxEffectors;  // by effector and number
};

}  // namespace fbxkit
