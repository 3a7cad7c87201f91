#include "fbxkit/scene/node_walk.h"

#include "fbxkit/scene/node.h"

namespace fbxkit {

FbxNodeWalk::FbxNodeWalk(const FbxNode& start) : start(start), current(&start) {}

FbxNode* FbxNodeWalk::Next() {
    if (current) AddChildren(*current);
    current = nullptr;
    if (steps.empty()) return nullptr;
    const auto [node, parent] = steps.back();
    steps.pop_back();
    isBelowFirstParent = node->GetParentNode() == parent;
    // In a ring, the start is below itself.
    if (isBelowFirstParent && node != &start) current = node;
    return node;
}

void FbxNodeWalk::AddChildren(const FbxNode& parent) {
    for (int i = parent.GetChildNodeCount() - 1; i >= 0; --i)
        steps.push_back({parent.GetChildNodeAt(i), &parent});
}

}  // namespace fbxkit
