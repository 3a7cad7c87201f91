#include "fbxkit/rigging/control_set.h"

#include <algorithm>
#include <iterator>

#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/control_set_plug.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

using Link = FbxNodeCharacterLink;

constexpr std::string_view kEffectorNames[] = {
    "HipsEffector",
    "LeftAnkleEffector",
    "RightAnkleEffector",
    "LeftWristEffector",
    "RightWristEffector",
    "LeftKneeEffector",
    "RightKneeEffector",
    "LeftElbowEffector",
    "RightElbowEffector",
    "ChestOriginEffector",
    "ChestEndEffector",
    "LeftFootEffector",
    "RightFootEffector",
    "LeftShoulderEffector",
    "RightShoulderEffector",
    "HeadEffector",
    "LeftHipEffector",
    "RightHipEffector",
    "LeftHandEffector",
    "RightHandEffector",
    "LeftHandThumbEffector",
    "LeftHandIndexEffector",
    "LeftHandMiddleEffector",
    "LeftHandRingEffector",
    "LeftHandPinkyEffector",
    "LeftHandExtraFingerEffector",
    "RightHandThumbEffector",
    "RightHandIndexEffector",
    "RightHandMiddleEffector",
    "RightHandRingEffector",
    "RightHandPinkyEffector",
    "RightHandExtraFingerEffector",
    "LeftFootThumbEffector",
    "LeftFootIndexEffector",
    "LeftFootMiddleEffector",
    "LeftFootRingEffector",
    "LeftFootPinkyEffector",
    "LeftFootExtraFingerEffector",
    "RightFootThumbEffector",
    "RightFootIndexEffector",
    "RightFootMiddleEffector",
    "RightFootRingEffector",
    "RightFootPinkyEffector",
    "RightFootExtraFingerEffector",
};
static_assert(std::size(kEffectorNames) == FbxCharacterControlSet::kEffectorCount);

bool IsEffector(int id) {
    return id >= 0 && id < FbxCharacterControlSet::kEffectorCount;
}
bool IsAuxEffector(int effectorId, int number) {
    return IsEffector(effectorId) && number >= 1 && number <= FbxCharacterControlSet::kAuxEffectorCount;
}

int KeyOfAux(int effectorId, int number) {
    return effectorId * FbxCharacterControlSet::kAuxEffectorCount + number - 1;
}

}  // namespace

const char* FbxCharacterControlSet::GetEffectorName(int effectorId) {
    return IsEffector(effectorId) ? kEffectorNames[effectorId].data() : nullptr;
}

int FbxCharacterControlSet::GetEffectorIdByName(std::string_view name) {
    const auto found = std::ranges::find(kEffectorNames, name);
    return found == std::end(kEffectorNames) ? -1 : static_cast<int>(found - std::begin(kEffectorNames));
}

void FbxCharacterControlSet::SetNode(FbxNode*& place, FbxNode* node, int kind, int id, int subId) {
    FbxSetLinkedNode(place, node, {&character, kind, id, subId});
}

// Links

const FbxCharacterLinkSlot* FbxCharacterControlSet::GetLink(int linkId) const {
    const FbxCharacterLinkSlot* slot = links.Find(linkId);
    return slot && !slot->IsEmpty() ? slot : nullptr;
}

bool FbxCharacterControlSet::SetLink(int linkId, const FbxCharacterLinkSlot& slot) {
    if (!FbxCharacter::GetLinkName(linkId)) return false;
    if (slot.IsEmpty() && !links.Find(linkId)) return true;
    FbxCharacterLinkSlot& own = links.FindOrInsert(linkId);
    own.templateName = slot.templateName;
    SetNode(own.node, slot.node, Link::kControlSetLink, linkId);
    return true;
}

// Effectors

const FbxCharacterEffector* FbxCharacterControlSet::GetEffector(int effectorId) const {
    const FbxCharacterEffector* effector = effectors.Find(effectorId);
    return effector && effector->node ? effector : nullptr;
}

bool FbxCharacterControlSet::SetEffector(int effectorId, const FbxCharacterEffector& effector) {
    if (!IsEffector(effectorId)) return false;
    if (!effector.node && !effectors.Find(effectorId)) return true;
    FbxCharacterEffector& own = effectors.FindOrInsert(effectorId);
    SetNode(own.node, effector.node, Link::kControlSetEffector, effectorId);
    own = effector.node ? effector : FbxCharacterEffector();
    return true;
}

FbxNode* FbxCharacterControlSet::GetEffectorAux(int effectorId, int number) const {
    if (!IsAuxEffector(effectorId, number)) return nullptr;
    FbxNode* const* node = auxEffectors.Find(KeyOfAux(effectorId, number));
    return node ? *node : nullptr;
}

bool FbxCharacterControlSet::SetEffectorAux(int effectorId, FbxNode* node, int number) {
    if (!IsAuxEffector(effectorId, number)) return false;
    const int key = KeyOfAux(effectorId, number);
    if (!node && !auxEffectors.Find(key)) return true;
    SetNode(auxEffectors.FindOrInsert(key), node, Link::kControlSetAuxEffector, effectorId, number - 1);
    return true;
}

// The whole

void FbxCharacterControlSet::Reset() {
    type = 0;
    lockTransform = lockPick = false;
    for (auto& [id, slot] : links) {
        if (!slot.node) continue;
        SetNode(slot.node, nullptr, Link::kControlSetLink, id);
        slot = {};
    }
    for (auto& [id, effector] : effectors) SetNode(effector.node, nullptr, Link::kControlSetEffector, id);
    for (auto& [key, node] : auxEffectors) {
        SetNode(node, nullptr, Link::kControlSetAuxEffector, key / kAuxEffectorCount,
                key % kAuxEffectorCount);
    }
    effectors.Clear();
    auxEffectors.Clear();
}

void FbxCharacterControlSet::CopyFrom(const FbxCharacterControlSet& other, const NodeMap& mapNode) {
    type = other.type;
    useAxis = other.useAxis;
    lockTransform = other.lockTransform;
    lockPick = other.lockPick;
    const auto map = [&](FbxNode* node) { return node ? mapNode(node) : nullptr; };
    for (const auto& [id, slot] : other.links) SetLink(id, {map(slot.node), slot.templateName});
    for (const auto& [id, effector] : other.effectors) {
        FbxCharacterEffector copy = effector;
        copy.node = map(effector.node);
        SetEffector(id, copy);
    }
    for (const auto& [key, node] : other.auxEffectors) {
        SetEffectorAux(key / kAuxEffectorCount, map(node), key % kAuxEffectorCount + 1);
    }
}

void FbxCharacterControlSet::ForgetNode(const FbxNodeCharacterLink& link) {
    if (link.kind == Link::kControlSetLink) {
        if (FbxCharacterLinkSlot* slot = links.Find(link.id)) slot->node = nullptr;
    } else if (link.kind == Link::kControlSetEffector) {
        effectors.RemoveKey(link.id);
    } else {
        auxEffectors.RemoveKey(KeyOfAux(link.id, link.subId + 1));
    }
}

// Plugs

void FbxCharacterControlSet::FromPlug(const FbxControlSetPlug& plug) {
    Reset();
    type = plug.ControlSetType().Get();
    useAxis = plug.UseAxis().Get();
    for (int id = 0; id < kCharacterLinkCount; ++id) {
        SetLink(id, {plug.LinkProperty(id).GetSrcObject<FbxNode>()});
    }
    for (int id = 0; id < kEffectorCount; ++id) {
        const FbxPropertyRef nodes = plug.EffectorProperty(id);
        SetEffector(id, {nodes.GetSrcObject<FbxNode>()});
        for (int number = 1; number <= kAuxEffectorCount; ++number) {
            SetEffectorAux(id, nodes.GetSrcObject<FbxNode>(number), number);
        }
    }
}

void FbxCharacterControlSet::ToPlug(FbxControlSetPlug& plug) const {
    plug.ControlSetType().Set(type);
    plug.UseAxis().Set(useAxis);
    for (int id = 0; id < kCharacterLinkCount; ++id) {
        const FbxCharacterLinkSlot* slot = GetLink(id);
        plug.LinkProperty(id).SetReferredObject(slot ? slot->node : nullptr);
    }
    for (int id = 0; id < kEffectorCount; ++id) {
        FbxPropertyRef nodes = plug.EffectorProperty(id);
        nodes.DisconnectAllSrc();
        if (const FbxCharacterEffector* effector = GetEffector(id)) nodes.ConnectSrcObject(effector->node);
        for (int number = 1; number <= kAuxEffectorCount; ++number) {
            nodes.ConnectSrcObject(GetEffectorAux(id, number));
        }
    }
}

}  // namespace fbxkit
