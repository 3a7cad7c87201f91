#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// Remembers how small polygons were cut.
///
/// A triangulation looks at coordinates only through tests with two or three possible answers. The answers
/// decide each next test and in the end the triangles. So the courses taken so far form a tree, and for a
/// polygon whose answers lead to a leaf the triangles stand there.
class FbxCutMemory {
public:
    static constexpr std::size_t kMostCorners =
        6;  // of a polygon; larger ones hardly take the same course twice

    /// A test, named by the corners that it looks at. The caller knows what it asks about them.
    using Test = std::array<std::int8_t, 4>;
    static constexpr Test MakeTest(int a, int b, int c, int d) {
        return {std::int8_t(a), std::int8_t(b), std::int8_t(c), std::int8_t(d)};
    }
    struct Step {
        Test test;
        int answer;  // 0, 1 or 2
    };

    void Learn(int cornerCount, std::span<const Step> course, std::span<const int> triangles);

    /// Follows the course along which `answer(test)` leads, and writes the triangles at its end. False for a
    /// course that was never taken before.
    template <class Answer>
    bool Recall(int cornerCount, std::span<int> triangles, Answer&& answer) const;

private:
    static constexpr int kUnknown = 0;
    static constexpr std::size_t kMostNodes = 1 << 16;

    /// A test, with the node that follows each answer. Below 0 it is the number of a leaf.
    struct Node {
        Test test = {};
        std::array<int, 3> next = {kUnknown, kUnknown, kUnknown};
    };

    /// All nodes. The first ones ask nothing: they are the roots for each count of corners.
    Vector<Node> nodes = Vector<Node>(kMostCorners + 1);
    Vector<int> leaves;  // the triangles of all leaves, one after another
};

template <class Answer>
bool FbxCutMemory::Recall(int cornerCount, std::span<int> triangles, Answer&& answer) const {
    int next = nodes[cornerCount].next[0];
    while (next > kUnknown) {
        const Node& node = nodes[next];
        const int way = answer(node.test);
        // Branches, not an index: so the processor runs ahead instead of waiting for each answer.
        if (way == 0) {
            next = node.next[0];
        } else if (way == 1) {
            next = node.next[1];
        } else {
            next = node.next[2];
        }
    }
    if (next == kUnknown) return false;
    std::copy_n(leaves.begin() + (-next - 1), triangles.size(), triangles.begin());
    return true;
}

}  // namespace fbxkit
