#pragma once

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

class FbxNode;

/// Meets all nodes below one, each before its children and in their order.
///
///     for (FbxNodeWalk walk(*scene.GetRootNode()); FbxNode* node = walk.Next();) ...
///
/// Files can connect nodes into rings or below several parents. A node is met once below each of its parents,
/// but its children only below its first one, so a walk takes no longer than there are connections.
class FbxNodeWalk {
public:
    explicit FbxNodeWalk(const FbxNode& start);

    /// The next node; null after the last one.
    FbxNode* Next();
    /// Whether the node answered last was met below its first parent: true once for each node.
    bool IsBelowFirstParent() const { return isBelowFirstParent; }
    /// Leaves out everything below the node answered last.
    void SkipChildren() { current = nullptr; }

private:
    struct Step {
        FbxNode* node;
        const FbxNode* parent;
    };
    void AddChildren(const FbxNode& parent);

    const FbxNode& start;
    const FbxNode* current = nullptr;  // its children are still to come
    bool isBelowFirstParent = false;
    Vector<Step> steps;  // the next one last
};

}  // namespace fbxkit
