#include "fbxkit/fileio/collada/node_index.h"

#include <algorithm>

#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {

void FbxColladaNodeIndex::Add(FbxNode& node, const _xmlNode* element, std::size_t first) {
    const FbxUtf8String id = FbxXmlGetAttributeText(element, "id");
    const FbxUtf8String sid = FbxXmlGetAttributeText(element, "sid");
    if (!id.IsEmpty()) byId[id] = {&node, first, count};
    if (!sid.IsEmpty()) bySid[sid].push_back({&node, count});
    ++count;
}

FbxNode* FbxColladaNodeIndex::FindById(std::string_view id) const {
    const auto found = byId.find(id);
    return found == byId.end() ? nullptr : found->second.node;
}

FbxNode* FbxColladaNodeIndex::FindBySid(std::string_view sid, std::span<const Branch> branches) const {
    const auto found = bySid.find(sid);
    if (found == bySid.end()) return nullptr;
    const Vector<Numbered>& nodes = found->second;
    for (const Branch& branch : branches) {
        const auto behind = std::ranges::upper_bound(nodes, branch.last, {}, &Numbered::number);
        if (behind != nodes.begin() && behind[-1].number >= branch.first) return behind[-1].node;
    }
    return nodes.back().node;
}

Vector<FbxColladaNodeIndex::Branch> FbxColladaNodeIndex::FindSkeletons(const _xmlNode* instance) const {
    Vector<Branch> skeletons;
    for (const _xmlNode* skeleton : FbxColladaChildren(instance, "skeleton")) {
        const FbxUtf8String url = FbxColladaReadToken(skeleton);
        const auto found = byId.find(url.View().substr(url.View().starts_with('#')));
        if (found != byId.end()) skeletons.push_back(found->second);
    }
    return skeletons;
}

Vector<FbxColladaNodeIndex::Copy> FbxColladaNodeIndex::FindCopiesAround(const FbxNode& node) const {
    constexpr int kMostLevels = 100;  // between the top of a component and what it shows
    Vector<Copy> copies;
    const FbxNode* above = components.empty() ? nullptr : &node;
    for (int level = 0; above && level < kMostLevels; ++level, above = above->GetParentNode()) {
        const auto copy = components.find(above);
        if (copy != components.end()) copies.push_back({copy->second, above});
    }
    return copies;
}

}  // namespace fbxkit
