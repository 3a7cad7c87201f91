#include "fbxkit/scene/node.h"

#include <iterator>
#include <list>

#include "fbxkit/animation/anim_evaluator.h"
#include "fbxkit/foundation/dyn_array.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/scene/node_attribute.h"
#include "fbxkit/scene/node_walk.h"

namespace fbxkit {

struct FbxNode::Details {
    FbxVec4 postTargetRotation;
    FbxVec4 targetUpRotation;
    FbxDynArray<FbxUtf8String> pendingChildNames;
    // A file can have very many refer to one node, and they go in any order.
    using CharacterLinks = std::list<FbxNodeCharacterLink, Allocator<FbxNodeCharacterLink>>;
    CharacterLinks characterLinks;
    HashMap<FbxNodeCharacterLink, CharacterLinks::const_iterator> characterLinkPlaces;
};

FbxNode::FbxNode(FbxObjectContext& context, std::string_view name) : FbxObject(context, name) {}
FbxNode::~FbxNode() = default;

void FbxNode::Construct(FbxObject* prototype) {
    FbxObject::Construct(prototype);
    if (prototype && prototype->Is<FbxNode>())
        transformData = static_cast<FbxNode*>(prototype)->transformData;
}

void FbxNode::Destruct(bool recursive) {
    if (!GetContext().GetWipeMode()) InvalidateTransform();
    if (details) {
        details->characterLinkPlaces.clear();
        for (const FbxNodeCharacterLink& link : std::exchange(details->characterLinks, {})) {
            link.character->ForgetLinkedNode(link);
        }
    }
    FbxObject::Destruct(recursive);
}

FbxNode::Details& FbxNode::MakeDetails() {
    if (!details) details = MakeOwned<Details>();
    return *details;
}

// The tree

FbxNode* FbxNode::GetParentNode() const {
    return GetDstObject<FbxNode>();
}

bool FbxNode::AddChildNode(FbxNode* child) {
    if (!child || child == this) return false;
    if (FbxNode* parent = child->GetParentNode()) parent->DisconnectSrcObject(child);
    return ConnectSrcObject(child);
}

FbxNode* FbxNode::RemoveChildNode(FbxNode* child) {
    if (child) DisconnectSrcObject(child);
    return child;
}

int FbxNode::GetChildNodeCount(bool recursive) const {
    if (!recursive) return GetSrcObjectCount<FbxNode>();
    int count = 0;
    for (FbxNodeWalk walk(*this); walk.Next();) ++count;
    return count;
}

FbxNode* FbxNode::GetChildNodeAt(int index) const {
    return GetSrcObject<FbxNode>(index);
}

FbxNode* FbxNode::FindChildNodeByName(std::string_view name, bool recursive, bool byInitialName) const {
    for (FbxNodeWalk walk(*this); FbxNode* node = walk.Next();) {
        if (name == (byInitialName ? node->GetInitialName() : node->GetName())) return node;
        if (!recursive) walk.SkipChildren();
    }
    return nullptr;
}

// Targets

void FbxNode::SetPostTargetRotation(const FbxVec4& rotation) {
    if (details || rotation.SquaredLength3() != 0) MakeDetails().postTargetRotation = rotation;
}

FbxVec4 FbxNode::GetPostTargetRotation() const {
    return details ? details->postTargetRotation : FbxVec4();
}

void FbxNode::SetTargetUpRotation(const FbxVec4& rotation) {
    if (details || rotation.SquaredLength3() != 0) MakeDetails().targetUpRotation = rotation;
}

FbxVec4 FbxNode::GetTargetUpRotation() const {
    return details ? details->targetUpRotation : FbxVec4();
}

// Copies

FbxObject& FbxNode::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    const FbxNode& node = static_cast<const FbxNode&>(other);
    SetPostTargetRotation(node.GetPostTargetRotation());
    SetTargetUpRotation(node.GetTargetUpRotation());
    transformData = node.transformData;
    shadingMode = node.shadingMode;
    cullingMode = node.cullingMode;
    InvalidateTransform();
    return FbxObject::Copy(other);
}

FbxNode* FbxNode::CloneWithTargets() const {
    FbxObject* object = Clone(kDeepClone, nullptr);
    FbxNode* clone = object ? object->As<FbxNode>() : nullptr;
    if (!clone) return nullptr;
    for (const auto aim : {&FbxNode::LookAtProperty, &FbxNode::UpVectorProperty}) {
        const FbxNode* target = (this->*aim)().GetReferredObject<FbxNode>();
        if (target) (clone->*aim)().ConnectSrcObject(target->Clone(kDeepClone, nullptr));
    }
    for (const FbxNodeAttribute* attribute : GetSrcObjects<FbxNodeAttribute>()) {
        FbxObject* copy = attribute->Clone(kDeepClone, nullptr);
        if (copy) clone->AddNodeAttribute(copy->As<FbxNodeAttribute>());
    }
    return clone;
}

// Lists for readers and characters

int FbxNode::AddPendingChildName(std::string_view name) {
    return MakeDetails().pendingChildNames.Append(FbxUtf8String(name));
}

int FbxNode::GetPendingChildNameCount() const {
    return details ? details->pendingChildNames.ItemCount() : 0;
}

const char* FbxNode::GetPendingChildName(int index) const {
    return details->pendingChildNames[index].GetText();
}

void FbxNode::AddCharacterLink(const FbxNodeCharacterLink& link) {
    Details& known = MakeDetails();
    const auto [place, isNew] = known.characterLinkPlaces.try_emplace(link);
    if (isNew) place->second = known.characterLinks.insert(known.characterLinks.end(), link);
}

void FbxNode::RemoveCharacterLink(const FbxNodeCharacterLink& link) {
    if (!HasCharacterLink(link)) return;
    const auto place = details->characterLinkPlaces.find(link);
    details->characterLinks.erase(place->second);
    details->characterLinkPlaces.erase(place);
}

bool FbxNode::HasCharacterLink(const FbxNodeCharacterLink& link) const {
    return details && details->characterLinkPlaces.contains(link);
}

int FbxNode::GetCharacterLinkCount() const {
    return details ? static_cast<int>(details->characterLinks.size()) : 0;
}

const FbxNodeCharacterLink* FbxNode::GetCharacterLink(int index) const {
    if (index < 0 || index >= GetCharacterLinkCount()) return nullptr;
    return &*std::next(details->characterLinks.begin(), index);
}

int FbxNode::FindCharacterLink(const FbxNodeCharacterLink& link) const {
    if (!HasCharacterLink(link)) return -1;
    const auto& links = details->characterLinks;
    return static_cast<int>(std::distance(links.begin(), details->characterLinkPlaces.find(link)->second));
}

// Type names

const char* FbxNode::GetTypeName() const {
    const FbxNodeAttribute* attribute = GetNodeAttribute();
    return attribute ? attribute->GetTypeName() : "Null";
}

FbxStringListT FbxNode::GetTypeFlags() const {
    const FbxNodeAttribute* attribute = GetNodeAttribute();
    return attribute ? attribute->GetTypeFlags() : FbxStringListT{"Null"};
}

// Notifications

bool FbxNode::PropertyNotify(PropertyEvent event, FbxPropertyRef property) {
    if (event == PropertyEvent::kSet) InvalidateTransform();
    return FbxObject::PropertyNotify(event, property);
}

/// Invalidates the transform when the node gets another parent or another target.
bool FbxNode::ConnectNotify(const FbxConnectEvent& event) {
    const bool isDone =
        event.type == FbxConnectEvent::kAfterConnect || event.type == FbxConnectEvent::kAfterDisconnect;
    if (isDone && (event.source.GetOwner() == this || !event.destination.IsRoot())) InvalidateTransform();
    return FbxObject::ConnectNotify(event);
}

void FbxNode::InvalidateTransform() const {
    if (!transformState || !transformState->isValid) return;
    Vector<const FbxNode*> moved{this};
    while (!moved.empty()) {
        const FbxNode* node = moved.back();
        moved.pop_back();
        FbxNodeTransformState* state = node->transformState.get();
        if (!state || !std::exchange(state->isValid, false)) continue;
        if (!std::exchange(state->hasStatesBelow, false)) continue;
        for (int i = 0; const FbxNode* child = node->GetChildNodeAt(i); ++i) moved.push_back(child);
    }
}

}  // namespace fbxkit
