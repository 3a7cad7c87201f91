#include "fbxkit/triangulation/cut_memory.h"

namespace fbxkit {

void FbxCutMemory::Learn(int cornerCount, std::span<const Step> course, std::span<const int> triangles) {
    if (nodes.size() + course.size() > kMostNodes) return;
    int node = cornerCount, answer = 0;
    for (const Step& step : course) {
        if (nodes[node].next[answer] == kUnknown) {
            nodes[node].next[answer] = static_cast<int>(nodes.size());
            nodes.push_back({step.test});
        }
        node = nodes[node].next[answer];
        answer = step.answer;
    }
    nodes[node].next[answer] = -static_cast<int>(leaves.size()) - 1;
    leaves.insert(leaves.end(), triangles.begin(), triangles.end());
}

}  // namespace fbxkit
