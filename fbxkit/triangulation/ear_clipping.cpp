#include "fbxkit/triangulation/ear_clipping.h"

#include <algorithm>
#include <iterator>
#include <numeric>

#include "fbxkit/triangulation/plane_geometry.h"

namespace fbxkit {
namespace {

/// What counts as an ear, from the best to the last resort.
enum class Rule { kNothingTouches, kNothingInside, kStraight, kEnd };

/// The corners of a polygon that are left, as a ring.
class EarRing {
public:
    explicit EarRing(std::span<const FbxVec2> points)
        : points(points), links(points.size()), listed(points.size()), blockers(points.size(), kRemoved) {
        const int count = static_cast<int>(points.size());
        for (int i = 0; i < count; ++i) links[i] = {(i + count - 1) % count, (i + 1) % count};
        std::iota(listed.begin(), listed.end(), 0);
        MakeBoxes();
    }

    int Before(int corner) const { return links[corner].before; }
    int After(int corner) const { return links[corner].after; }
    /// 1 for a corner that turns left, 0 for a straight one, -1 for one that turns right.
    int Turn(int corner) const { return Side(After(corner), Before(corner), corner); }
    bool IsEar(int corner, Rule rule);
    /// How many corners the last IsEar looked at.
    int GetLookCount() const { return lookCount; }
    void Remove(int corner) {
        const auto [before, after] = links[corner];
        links[before].after = after;
        links[after].before = before;
        links[corner].after = kRemoved;
        if (++removedCount < std::ssize(listed) / 2) return;
        std::erase_if(listed, [this](int each) { return After(each) == kRemoved; });
        removedCount = 0;
        MakeBoxes();
    }

private:
    static constexpr int kRemoved = -1;
    static constexpr std::size_t kRun = 32;
    struct Links {
        int before, after;
    };

    int Side(int p, int a, int b) const { return FbxSideOfSegment(points[p], points[a], points[b]); }
    bool Coincide(int a, int b) const { return !points[a].IsNotEqual(points[b]); }

    void MakeBoxes() {
        boxes.clear();
        for (std::size_t i = 0; i < listed.size(); ++i) {
            if (i % kRun == 0) boxes.emplace_back(points[listed[i]]);
            boxes.back().Include(points[listed[i]]);
        }
    }

    std::span<const FbxVec2> points;
    Vector<Links> links;
    Vector<int> listed;  // all corners, and some of those that were removed
    int removedCount = 0;
    Vector<FbxPlaneBox> boxes;  // around each run of the list
    Vector<int> blockers;       // of each corner: what lay in its ear the last time, and mostly still does
    int lookCount = 0;
};

bool EarRing::IsEar(int b, Rule rule) {
    const int a = Before(b), c = After(b);
    const int turn = Turn(b);
    lookCount = 1;
    if (rule == Rule::kStraight || Coincide(a, c)) return turn == 0;
    if (turn <= 0) return false;
    const int inside = rule == Rule::kNothingTouches ? 0 : 1;
    const auto isInside = [&](int p) {
        ++lookCount;
        return Side(p, a, b) >= inside && Side(p, b, c) >= inside && Side(p, c, a) >= inside &&
               !Coincide(p, a) && !Coincide(p, b) && !Coincide(p, c);
    };
    int& blocker = blockers[b];
    if (blocker != kRemoved && After(blocker) != kRemoved && isInside(blocker)) return false;
    FbxPlaneBox ear(points[a]);
    ear.Include(points[b]);
    ear.Include(points[c]);
    const auto reachesInside = [&](const FbxPlaneBox& box, int from, int to) {
        const FbxVec2 corner = box.GetCornerLeftOf(FbxMinus(points[to], points[from]));
        return FbxSideOfSegment(corner, points[from], points[to]) >= inside;
    };
    // What lies inside is mostly near.
    const std::size_t first = (std::ranges::lower_bound(listed, c) - listed.begin()) / kRun;
    for (std::size_t count = 0; count < boxes.size(); ++count) {
        const std::size_t run = (first + count) % boxes.size();
        const FbxPlaneBox& box = boxes[run];
        ++lookCount;
        if (!box.Meets(ear) || !reachesInside(box, a, b) || !reachesInside(box, b, c) ||
            !reachesInside(box, c, a))
            continue;
        for (std::size_t i = run * kRun; i < std::min((run + 1) * kRun, listed.size()); ++i) {
            blocker = listed[i];
            if (After(blocker) != kRemoved && isInside(blocker)) return false;
        }
    }
    blocker = kRemoved;
    return true;
}

}  // namespace

int FbxClipFlatCorners(std::span<const FbxVec2> points, Vector<int>& kept, std::span<int> triangles) {
    kept.clear();
    int written = 0;
    // The flat corner lies between `before` and `after` in the ring.
    auto clipIfFlat = [&](int before, int corner, int after) {
        const FbxVec2 &a = points[before], &b = points[corner], &c = points[after];
        const bool isFlat = !a.IsNotEqual(b) || !b.IsNotEqual(c) || !a.IsNotEqual(c);
        if (!isFlat || written == static_cast<int>(triangles.size()) - 3) return false;
        for (const int index : {before, corner, after}) triangles[written++] = index;
        return true;
    };
    for (int i = 0; i < static_cast<int>(points.size()); ++i) {
        while (kept.size() > 1 && clipIfFlat(kept.end()[-2], kept.back(), i)) kept.pop_back();
        kept.push_back(i);
    }
    while (kept.size() > 3 && clipIfFlat(kept.end()[-2], kept.back(), kept[0])) kept.pop_back();
    return written;
}

bool FbxClipEars(std::span<const FbxVec2> points, std::span<int> triangles, FbxWorkBudget& budget) {
    EarRing ring(points);
    auto out = triangles.begin();
    auto write = [&](int corner) {
        for (const int index : {ring.Before(corner), corner, ring.After(corner)}) *out++ = index;
    };
    constexpr std::int64_t kLookAtCorner = 4;
    int corner = 0;
    int sinceEar = 0;
    Rule rule = Rule::kNothingTouches;
    for (int left = static_cast<int>(points.size()); left > 3;) {
        const int next = ring.After(corner);
        const bool isEar = ring.IsEar(corner, rule);
        if (!budget.Spend(kLookAtCorner * ring.GetLookCount())) return false;
        if (isEar) {
            write(corner);
            ring.Remove(corner);
            --left;
            sinceEar = 0;
            rule = Rule::kNothingTouches;
        } else if (++sinceEar == left) {
            sinceEar = 0;
            rule = static_cast<Rule>(static_cast<int>(rule) + 1);
            if (rule == Rule::kEnd) return false;
        }
        corner = next;
    }
    // No triangle turned the wrong way; if the last doesn't either, they cover the polygon once.
    write(corner);
    return ring.Turn(corner) >= 0;
}

}  // namespace fbxkit
