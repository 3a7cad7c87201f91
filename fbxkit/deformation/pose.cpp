#include "fbxkit/deformation/pose.h"

#include <algorithm>

#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {FbxPose::kNodes, "Nodes", kObjectType},
};

bool IsOfKind(const FbxPose& pose, FbxPose::Kind kind) {
    return kind == FbxPose::Kind::kAny || pose.IsBindPose() == (kind == FbxPose::Kind::kBind);
}

}  // namespace

void FbxPose::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxPose>(kProperties);
}

// Changing

int FbxPose::AddNodeMatrix(FbxNode* node, const FbxMatrix4& matrix, bool isLocal, bool allowConflicts) {
    if (!node || (!allowConflicts && HasConflict(*node, matrix))) return -1;
    if (const int index = FindNodeIndex(node); index >= 0) return index;
    const int index = GetEntryCount();
    records.try_emplace(node, Record{matrix, isLocal, index});
    if (!Nodes().ConnectSrcObject(node)) {
        records.erase(node);
        return -1;
    }
    return index;
}

/// Whether this pose, or another bind pose when this is one, puts the node somewhere else.
bool FbxPose::HasConflict(const FbxNode& node, const FbxMatrix4& matrix) const {
    const auto differs = [&](const FbxPose& pose, int index) {
        return index >= 0 && !pose.GetEntryMatrix(index).IsEqual(matrix);
    };
    if (differs(*this, FindNodeIndex(&node))) return true;
    return isBindPose && std::ranges::any_of(FindPosesInManager(node, Kind::kBind), [&](const Place& place) {
               return differs(*place.pose, place.index);
           });
}

void FbxPose::RemoveEntry(int index) {
    if (FbxNode* node = GetEntryNode(index)) Nodes().DisconnectSrcObject(node);
}

/// Refuses nodes for which there is no matrix, and removes the entry of a node that leaves the pose, on
/// whatever way it does.
bool FbxPose::ConnectNotify(const FbxConnectEvent& event) {
    if (event.destination == Nodes()) {
        const FbxObject* node = event.source.GetOwner();
        const bool isRequest = event.type == FbxConnectEvent::kConnectRequest;
        const bool isExpected = event.source.IsRoot() && records.contains(node);
        if (isRequest && (!isExpected || Nodes().IsConnectedSrcObject(node))) return false;
        if (event.type == FbxConnectEvent::kAfterDisconnect) records.erase(node);
    }
    return FbxObject::ConnectNotify(event);
}

FbxObject& FbxPose::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxObject::Copy(other);
    const auto& pose = static_cast<const FbxPose&>(other);
    isBindPose = pose.isBindPose;
    for (int i = 0; i < pose.GetEntryCount(); ++i) {
        AddNodeMatrix(pose.GetEntryNode(i), pose.GetEntryMatrix(i), pose.IsEntryLocal(i));
    }
    return *this;
}

// Entries

int FbxPose::GetEntryCount() const {
    return Nodes().GetSrcObjectCount<FbxNode>();
}

FbxNode* FbxPose::GetEntryNode(int index) const {
    return Nodes().GetSrcObject<FbxNode>(index);
}

const FbxPose::Record* FbxPose::FindRecord(int index) const {
    const auto found = records.find(GetEntryNode(index));
    return found == records.end() ? nullptr : &found->second;
}

const FbxMatrix4& FbxPose::GetEntryMatrix(int index) const {
    static constexpr FbxMatrix4 kIdentity;
    const Record* record = FindRecord(index);
    return record ? record->matrix : kIdentity;
}

bool FbxPose::SetEntryMatrix(int index, const FbxMatrix4& matrix) {
    const auto found = records.find(GetEntryNode(index));
    if (found == records.end()) return false;
    found->second.matrix = matrix;
    return true;
}

bool FbxPose::IsEntryLocal(int index) const {
    const Record* record = FindRecord(index);
    return record && record->isLocal;
}

int FbxPose::FindNodeIndex(const FbxNode* node) const {
    const auto found = records.find(node);
    if (found == records.end()) return -1;
    int index = std::min(found->second.highestIndex, GetEntryCount() - 1);
    while (index >= 0 && GetEntryNode(index) != node) --index;
    return index;
}

int FbxPose::FindNameIndex(std::string_view name, bool byInitialName) const {
    for (int i = 0; const FbxNode* node = GetEntryNode(i); ++i) {
        if (name == (byInitialName ? node->GetInitialName() : node->GetName())) return i;
    }
    return -1;
}

// Poses of a node

std::vector<FbxPose::Place> FbxPose::FindPosesInScene(const FbxScene& scene, const FbxNode& node, Kind kind) {
    std::vector<Place> places;
    for (FbxPose* pose : scene.GetSrcObjects<FbxPose>()) {
        const int index = IsOfKind(*pose, kind) ? pose->FindNodeIndex(&node) : -1;
        if (index >= 0) places.push_back({pose, index});
    }
    return places;
}

std::vector<FbxPose::Place> FbxPose::FindPosesInManager(const FbxNode& node, Kind kind) {
    std::vector<Place> places;
    FbxObjectContext& context = node.GetContext();
    for (int i = 0; i < context.DocumentCount(); ++i) {
        const FbxScene* scene = context.DocumentAt(i)->As<FbxScene>();
        if (!scene) continue;
        const std::vector<Place> found = FindPosesInScene(*scene, node, kind);
        places.insert(places.end(), found.begin(), found.end());
    }
    return places;
}

}  // namespace fbxkit
