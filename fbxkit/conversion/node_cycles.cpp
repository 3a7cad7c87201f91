#include "fbxkit/conversion/node_cycles.h"

#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

bool FbxHasNodeCycle(const FbxScene& scene) {
    struct Step {
        FbxNode* node;
        std::vector<FbxNode*> children;
        std::size_t next = 0;
    };
    // Nodes on the way from the root to the current one are open, those behind it finished.
    enum class State { kOpen, kFinished };
    HashMap<const FbxNode*, State> states;
    Vector<Step> path;
    const auto enter = [&](FbxNode* node) {
        states[node] = State::kOpen;
        path.push_back({node, node->GetSrcObjects<FbxNode>()});
    };

    if (FbxNode* root = scene.GetRootNode()) enter(root);
    while (!path.empty()) {
        Step& step = path.back();
        if (step.next == step.children.size()) {
            states[step.node] = State::kFinished;
            path.pop_back();
            continue;
        }
        FbxNode* child = step.children[step.next++];
        if (child->GetChildNodeCount() == 0) continue;
        const auto known = states.find(child);
        if (known == states.end()) {
            enter(child);
        } else if (known->second == State::kOpen) {
            return true;
        }
    }
    return false;
}

}  // namespace fbxkit
