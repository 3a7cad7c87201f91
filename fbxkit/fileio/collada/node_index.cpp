#include "fbxkit/fileio/collada/node_index.h"

#include <algorithm>

#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

using Branch = FbxColladaNodeIndex::Branch;
using Namesakes = FbxColladaNodeIndex::Namesakes;

Namesakes FindInside(Namesakes namesakes, const Branch& branch) {
    return {std::ranges::lower_bound(namesakes, branch.first, {}, &Branch::last),
            std::ranges::upper_bound(namesakes, branch.last, {}, &Branch::last)};
}

}  // namespace

void FbxColladaNodeIndex::Add(const Branch& branch, const _xmlNode* element) {
    const FbxUtf8String id = FbxXmlGetAttributeText(element, "id");
    const FbxUtf8String sid = FbxXmlGetAttributeText(element, "sid");
    if (!id.IsEmpty()) byId[id].push_back(branch);
    if (!sid.IsEmpty()) bySid[sid].push_back(branch);
    branches.emplace(branch.node, branch);
}

FbxNode* FbxColladaNodeIndex::FindById(std::string_view id) const {
    const Namesakes found = FindAllById(id);
    return found.empty() ? nullptr : found.back().node;
}

Namesakes FbxColladaNodeIndex::FindAllById(std::string_view id) const {
    const auto found = byId.find(id);
    return found == byId.end() ? Namesakes() : found->second;
}

Namesakes FbxColladaNodeIndex::FindAllBySid(std::string_view sid) const {
    const auto found = bySid.find(sid);
    return found == bySid.end() ? Namesakes() : found->second;
}

Vector<Namesakes> FbxColladaNodeIndex::FindSkeletons(const _xmlNode* instance) const {
    Vector<Namesakes> skeletons;
    for (const _xmlNode* skeleton : FbxColladaChildren(instance, "skeleton")) {
        const FbxUtf8String url = FbxColladaReadToken(skeleton);
        const Namesakes found = FindAllById(url.View().substr(url.View().starts_with('#')));
        if (!found.empty()) skeletons.push_back(found);
    }
    return skeletons;
}

FbxNode* FbxColladaNodeIndex::ChooseJoint(Namesakes joints, std::span<const Namesakes> skeletons,
                                          const FbxNode& node, FbxLoadBudget& budget) const {
    for (const Namesakes namesakes : skeletons) {
        const Branch* const skeleton = FindNearest(namesakes, node, budget);
        if (!skeleton) return nullptr;
        const Namesakes inside = FindInside(joints, *skeleton);
        if (inside.empty()) continue;
        // A group can hold several characters, but a joint is of one, whoever rides on it.
        if (skeleton->role == Role::kJoint || skeleton->node == inside.back().node) return inside.back().node;
        joints = inside;
        break;
    }
    const Branch* const joint = FindNearest(joints, node, budget);
    return joint ? joint->node : nullptr;
}

/// The nearest is the fewest steps up from the node, then the fewest down, then the last. None counts that is
/// less of a joint than the last of all: a mesh or its group can be called as a joint is.
const Branch* FbxColladaNodeIndex::FindNearest(Namesakes namesakes, const FbxNode& node,
                                               FbxLoadBudget& budget) const {
    constexpr std::int64_t kStepUp = 100, kNamesake = 2;  // nanoseconds
    const Branch* nearest = namesakes.size() == 1 ? &namesakes.front() : nullptr;
    for (const FbxNode* above = &node; !nearest; above = above->GetParentNode()) {
        Namesakes inside;
        if (!above->GetParentNode()) {
            inside = namesakes;
        } else if (const auto branch = branches.find(above); branch != branches.end()) {
            inside = FindInside(namesakes, branch->second);
        }
        if (!budget.SpendTime(kStepUp + kNamesake * std::ssize(inside), "skins")) return nullptr;
        for (const Branch& candidate : inside) {
            if (candidate.role > namesakes.back().role) continue;
            if (!nearest || candidate.depth <= nearest->depth) nearest = &candidate;
        }
    }
    return nearest;
}

}  // namespace fbxkit
