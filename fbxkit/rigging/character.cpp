#include "fbxkit/rigging/character.h"

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/object/clone_map.h"
#include "fbxkit/rigging/control_set_plug.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {

// Links

const FbxCharacterLinkEntry* FbxCharacter::GetLink(int linkId) const {
    const FbxCharacterLinkEntry* const link = links.Find(linkId);
    return link && !link->IsEmpty() ? link : nullptr;
}

FbxCharacterLinkEntry* FbxCharacter::GetLinkRecord(int linkId) {
    return GetLinkName(linkId) ? &links.FindOrInsert(linkId) : nullptr;
}

FbxPropertyRef FbxCharacter::LinkProperty(int linkId) const {
    return GetLinkName(linkId) ? Property(kFirstLink + linkId) : FbxPropertyRef();
}

void FbxCharacter::SetLinkNode(int linkId, FbxNode* node) {
    FbxSetLinkedNode(links.FindOrInsert(linkId).node, node,
                     {this, FbxNodeCharacterLink::kCharacterLink, linkId});
}

bool FbxCharacter::AssignLink(int linkId, const FbxCharacterLinkEntry& entry, bool bind) {
    FbxCharacterLinkEntry* const link = GetLinkRecord(linkId);
    if (!link) return false;
    SetLinkNode(linkId, entry.node);
    *link = entry;
    if (bind) LinkProperty(linkId).SetReferredObject(entry.node);
    return true;
}

void FbxCharacter::ForgetLinkedNode(const FbxNodeCharacterLink& link) {
    if (link.kind != FbxNodeCharacterLink::kCharacterLink) return controlSet.ForgetNode(link);
    if (FbxCharacterLinkEntry* const entry = links.Find(link.id)) entry->node = nullptr;
}

/// Takes over what the plug says only now: files connect a plug to the character before they connect the
/// nodes to the plug, or after that.
FbxCharacterControlSet& FbxCharacter::GetControlSet() {
    if (std::exchange(isControlSetStale, false)) {
        if (const auto* plug = ControlSet().GetReferredObject<FbxControlSetPlug>())
            controlSet.FromPlug(*plug);
    }
    return controlSet;
}

// Input

void FbxCharacter::SetInput(FbxCharacterInputType type, FbxObject* object) {
    if (!object) return;
    const bool isCharacter = type == FbxCharacterInputType::kCharacter && object->Is<FbxCharacter>();
    const bool isPlug = type == FbxCharacterInputType::kControlSetPlug && object->Is<FbxControlSetPlug>();
    if (!isCharacter && !isPlug) return;
    SourceObject().SetReferredObject(object);
    (isCharacter ? Character() : ControlSet()).SetReferredObject(object);
}

FbxCharacterInputType FbxCharacter::GetInputType() const {
    const FbxObject* input = GetInputObject();
    if (!input) return FbxCharacterInputType::kNone;
    if (input->Is<FbxCharacter>()) return FbxCharacterInputType::kCharacter;
    if (input->Is<FbxControlSetPlug>()) return FbxCharacterInputType::kControlSetPlug;
    return FbxCharacterInputType::kNone;
}

FbxObject* FbxCharacter::GetInputObject() const {
    return SourceObject().GetReferredObject();
}

bool FbxCharacter::ConnectNotify(const FbxConnectEvent& event) {
    using enum FbxConnectEvent::Type;
    FbxObject* const source = event.source.IsRoot() ? event.source.GetOwner() : nullptr;
    if (event.destination == RootProperty()) {
        if (event.type == kConnectRequest && event.destination.IsConnectedSrc(event.source)) return false;
        if (event.type == kAfterConnect && source && source->Is<FbxControlSetPlug>()) {
            SetInput(FbxCharacterInputType::kControlSetPlug, source);
            isControlSetStale = true;
        } else if (event.type == kAfterConnect && source) {
            SetInput(FbxCharacterInputType::kCharacter, source);
        }
    } else if (event.destination.GetOwner() == this && source) {
        const int linkId = event.destination.GetId() - kFirstLink;
        FbxNode* const node = GetLinkName(linkId) ? source->As<FbxNode>() : nullptr;
        if (node && event.type == kAfterConnect) SetLinkNode(linkId, node);
        if (node && event.type == kBeforeDisconnect && links.FindOrInsert(linkId).node == node)
            SetLinkNode(linkId, nullptr);
    }
    return FbxConstraint::ConnectNotify(event);
}

// Versions

namespace {

constexpr const char* kLegacyRolls[] = {"LeftLegRoll", "RightLegRoll", "LeftForeArmRoll", "RightForeArmRoll"};
constexpr float kWholeRoll = 100;

/// Converts the value of a property, or of a channel of what animates it.
void ConvertValue(FbxPropertyRef property, FbxTypeCode code) {
    if (code == FbxTypeCode::kNumber) property.Set(kWholeRoll - property.Get<double>());
    if (code == FbxTypeCode::kBool) property.Set(!property.Get<bool>());
}

void ConvertKeys(FbxAnimCurve& curve, FbxTypeCode code) {
    if (code == FbxTypeCode::kNumber) {
        curve.ScaleValues(-1);  // with the tangents
        curve.SetDefaultValue(kWholeRoll + curve.GetDefaultValue());
    }
    for (int i = 0; i < curve.KeyGetCount(); ++i) {
        if (code == FbxTypeCode::kNumber) curve.KeyIncValue(i, kWholeRoll);
        if (code == FbxTypeCode::kBool) curve.KeySetValue(i, curve.KeyGetValue(i) == 0);
    }
}

}  // namespace

/// Converts the value and its curves. A curve that drives several properties is converted with the first one.
bool FbxCharacter::ConvertLegacyValue(FbxPropertyRef property) {
    if (!property.IsValid()) return false;
    const FbxTypeCode code = property.GetTypeCode();
    ConvertValue(property, code);
    for (const FbxAnimCurveNode* curveNode : property.GetSrcObjects<FbxAnimCurveNode>()) {
        if (curveNode->RootProperty().GetDstProperty() != property) continue;
        const FbxPropertyRef channel = curveNode->GetChannelProperty(0);
        ConvertValue(channel, code);
        for (FbxAnimCurve* curve : channel.GetSrcObjects<FbxAnimCurve>()) {
            if (curve->RootProperty().GetDstProperty() == channel) ConvertKeys(*curve, code);
        }
    }
    return true;
}

void FbxCharacter::SetVersionAndConvert(int newVersion) {
    version = newVersion;
    for (const char* name : kLegacyRolls) ConvertLegacyValue(FindProperty(name));
}

void FbxCharacter::UpgradeVersion() {
    if (NeedsUpgrade()) return SetVersionAndConvert(kCurrentVersion);
    version = kCurrentVersion;
}

// Copies

FbxObject& FbxCharacter::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxConstraint::Copy(other);
    auto& character = const_cast<FbxCharacter&>(static_cast<const FbxCharacter&>(other));
    for (const auto& [linkId, link] : character.links) {
        if (link.IsEmpty()) continue;
        FbxCharacterLinkEntry copy = link;
        copy.node = nullptr;
        AssignLink(linkId, copy);
    }
    GetControlSet().CopyFrom(character.GetControlSet(), [](FbxNode*) { return nullptr; });
    return *this;
}

FbxObject* FbxCharacter::Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap) const {
    if (kind != kDeepClone) return FbxConstraint::Clone(kind, container, cloneMap);
    auto* const self = const_cast<FbxCharacter*>(this);
    FbxCloneMap ownMap;
    FbxCloneMap& map = cloneMap ? *cloneMap : ownMap;
    const auto known = map.find(self);
    if (known != map.end() && known->second.clone && known->second.clone->Is<FbxCharacter>()) {
        return known->second.clone;
    }
    FbxObject* const object =
        GetContext().CreateObjectOfClass(GetRuntimeClassId(), GetNameAsString(), {.container = container});
    if (!object) return nullptr;
    object->Copy(*this);
    if (known != map.end()) known->second.clone = object;
    // Links get their nodes with the connections of the clone; the control set has none.
    const auto cloneNode = [&](FbxNode* node) -> FbxNode* {
        if (!cloneMap) map.try_emplace(node);
        const auto found = map.find(node);
        if (found == map.end()) return nullptr;
        FbxCloneEntry& entry = found->second;
        if (!entry.clone) entry.clone = node->Clone(entry.kind, container, &map);
        return entry.clone ? entry.clone->As<FbxNode>() : nullptr;
    };
    static_cast<FbxCharacter*>(object)->GetControlSet().CopyFrom(self->GetControlSet(), cloneNode);
    return object;
}

void FbxCharacter::Destruct(bool recursive) {
    for (auto& [linkId, link] : links) SetLinkNode(linkId, nullptr);
    controlSet.Reset();
    FbxConstraint::Destruct(recursive);
}

}  // namespace fbxkit
