#include "fbxkit/triangulation/ear_clipping.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numeric>
#include <utility>

#include "fbxkit/triangulation/plane_geometry.h"

namespace fbxkit {
namespace {

/// What counts as an ear, from the best to the last resort.
enum class Rule { kNothingTouches, kNothingInside, kStraight, kNothingDeepInside, kNearlyStraight, kEnd };

/// The corners of a polygon that are left, as a ring.
class EarRing {
public:
    explicit EarRing(std::span<const FbxVec2> points)
        : points(points),
          links(points.size()),
          listed(points.size()),
          blockers(points.size(), kRemoved),
          slack(kSlack * 2 * FbxPolygonArea(points)) {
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
    /// Whether the way to a corner leads straight back from there.
    bool IsTip(int corner) const {
        const auto [back, ahead] = GetSides(corner);
        return std::abs(FbxCross(back, ahead)) <= 1e-4 * FbxDot(back, ahead);
    }
    /// Whether a corner turns so little that its triangle may lie on the wrong side, as rounding makes it.
    /// All triangles that pass here are together too small to be seen.
    bool IsNearlyStraight(int corner) {
        const auto [back, ahead] = GetSides(corner);
        const double doubledArea = std::abs(FbxCross(back, ahead));
        if (!(doubledArea <= slack)) return false;
        slack -= doubledArea;
        return true;
    }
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
    static constexpr double kSlack = 1e-5;  // a part of the polygon
    static constexpr double kHair = 1e-5;   // a part of a side
    struct Links {
        int before, after;
    };

    int Side(int p, int a, int b) const { return FbxSideOfSegment(points[p], points[a], points[b]); }
    std::pair<FbxVec2, FbxVec2> GetSides(int corner) const {
        return {FbxMinus(points[Before(corner)], points[corner]),
                FbxMinus(points[After(corner)], points[corner])};
    }
    bool Coincide(int a, int b) const { return !points[a].IsNotEqual(points[b]); }

    void MakeBoxes() {
        runCount = (listed.size() + kRun - 1) / kRun;
        boxes.assign(2 * runCount, FbxPlaneBox(points[0]));
        for (std::size_t run = 0; run < runCount; ++run) {
            FbxPlaneBox box(points[listed[run * kRun]]);
            for (const int corner : GetRun(run)) box.Include(points[corner]);
            boxes[runCount + run] = box;
        }
        for (std::size_t i = runCount - 1; i > 0; --i) {
            boxes[i] = boxes[2 * i];
            boxes[i].Include(boxes[2 * i + 1].low);
            boxes[i].Include(boxes[2 * i + 1].high);
        }
    }
    std::span<const int> GetRun(std::size_t run) const {
        return std::span(listed).subspan(run * kRun, std::min(kRun, listed.size() - run * kRun));
    }

    std::span<const FbxVec2> points;
    Vector<Links> links;
    Vector<int> listed;  // all corners, and some of those that were removed
    int removedCount = 0;
    std::size_t runCount = 0;   // in the list
    Vector<FbxPlaneBox> boxes;  // a tree: i holds 2 i and 2 i + 1, and the last ones hold a run each
    Vector<std::size_t> openBoxes;
    Vector<int> blockers;  // of each corner: what lay in its ear the last time, and mostly still does
    int lookCount = 0;
    double slack;  // the doubled area that triangles may still have on the wrong side
};

bool EarRing::IsEar(int b, Rule rule) {
    const int a = Before(b), c = After(b);
    const int turn = Turn(b);
    lookCount = 1;
    if (rule == Rule::kNearlyStraight) return IsNearlyStraight(b);
    if (rule == Rule::kStraight) return turn == 0;
    if (IsTip(b) && IsNearlyStraight(b)) return true;
    if (turn <= 0) return false;
    const int inside = rule == Rule::kNothingTouches ? 0 : 1;
    // Where both sides of a slit have corners of their own, rounding moves them across the other side.
    const auto isLeft = [&](int p, int from, int to) {
        if (rule != Rule::kNothingDeepInside) return Side(p, from, to) >= inside;
        const FbxVec2 side = FbxMinus(points[to], points[from]);
        return FbxCross(side, FbxMinus(points[p], points[from])) > kHair * FbxDot(side, side);
    };
    const auto isInside = [&](int p) {
        ++lookCount;
        return isLeft(p, a, b) && isLeft(p, b, c) && isLeft(p, c, a) && !Coincide(p, a) && !Coincide(p, b) &&
               !Coincide(p, c);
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
    openBoxes.assign(1, 1);
    while (!openBoxes.empty()) {
        const std::size_t i = openBoxes.back();
        const FbxPlaneBox& box = boxes[i];
        openBoxes.pop_back();
        ++lookCount;
        if (!box.Meets(ear) || !reachesInside(box, a, b) || !reachesInside(box, b, c) ||
            !reachesInside(box, c, a))
            continue;
        if (i < runCount) {
            openBoxes.insert(openBoxes.end(), {2 * i, 2 * i + 1});
            continue;
        }
        for (const int corner : GetRun(i - runCount)) {
            blocker = corner;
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
    constexpr std::int64_t kLookAtCorner = 16;
    int left = static_cast<int>(points.size());
    int corner = 0;
    // Tips go first, since ears could reach over them.
    for (int count = left; count > 0 && left > 3; --count) {
        const int next = ring.After(corner);
        if (ring.IsTip(corner) && ring.IsNearlyStraight(corner)) {
            write(corner);
            ring.Remove(corner);
            --left;
        }
        corner = next;
    }
    constexpr std::int64_t kMostSearched = 5'000'000;
    std::int64_t searched = 0;
    int sinceEar = 0;
    Rule rule = Rule::kNothingTouches;
    while (left > 3) {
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
            // Long outlines that really cross themselves have no end of such ears.
            if (rule == Rule::kNothingDeepInside && (searched += left) > kMostSearched)
                rule = Rule::kNearlyStraight;
            if (rule == Rule::kEnd) return false;
        }
        corner = next;
    }
    // No triangle that can be seen turned the wrong way; if the last doesn't either, they cover the polygon
    // once.
    write(corner);
    return ring.Turn(corner) >= 0 || ring.IsNearlyStraight(corner);
}

}  // namespace fbxkit
