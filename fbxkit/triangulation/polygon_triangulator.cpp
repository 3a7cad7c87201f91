#include "fbxkit/triangulation/polygon_triangulator.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <numeric>
#include <random>
#include <tuple>
#include <utility>

#include "fbxkit/triangulation/ear_clipping.h"
#include "fbxkit/triangulation/long_cavity.h"
#include "fbxkit/triangulation/plane_geometry.h"

namespace fbxkit {
namespace {

constexpr int kNone = FbxTopoMesh::kNone;

// Steps of the work budget. In a large mesh neighbours lie anywhere in memory, and distant ones in no cache.
constexpr int kInsertPoint = 200;
constexpr int kInsertDistantPoint = 800;
constexpr int kSortPoint = 200;
constexpr int kTurnToEdge = 10;
constexpr int kLookAtFace = 30;
constexpr int kLookAtDistantFace = 400;
constexpr int kLookAtEdge = 30;
constexpr int kReplaceEdge = 100;
constexpr int kTryCorner = 5;
constexpr int kCutEar = 300;

// From here on the simple ways take long.
constexpr int kManyPoints = 2000;
constexpr std::size_t kLongCavity = 128;

constexpr int kNearFaces = 16;  // on the way to a point

/// Lists the numbers below `count` in rounds, each about twice as long as the one before and chosen at
/// random. What is made in this order grows everywhere at once, which keeps its steps short for every
/// outline.
void ListInRounds(int count, Vector<int>& order) {
    std::mt19937 random;
    Vector<int> rounds(count);
    std::array<int, 34> starts = {};  // where each round begins in the list
    for (int& round : rounds) {
        round = static_cast<int>(std::bit_width(static_cast<std::uint32_t>(random())));
        ++starts[round + 1];
    }
    std::partial_sum(starts.begin(), starts.end(), starts.begin());
    order.resize(count);
    for (int i = 0; i < count; ++i) order[starts[rounds[i]]++] = i;
}

/// Lists the points as they are inserted. In a small polygon every fifth of the outer ones spans it before
/// the rest follow.
void ListPoints(int outerCount, int count, Vector<int>& order) {
    if (count >= kManyPoints) return ListInRounds(count, order);
    order.clear();
    for (int i = outerCount; i < count; ++i) order.push_back(i);
    for (int i = 0; i < outerCount; i += 5) order.push_back(i);
    for (int i = 0; i < outerCount; ++i)
        if (i % 5 != 0) order.push_back(i);
}

/// Appends the corners of an equilateral triangle far around the points, counter-clockwise from the top.
void AppendSuperTriangle(Vector<FbxVec2>& points) {
    FbxVec2 low = points[0], high = points[0];
    for (const FbxVec2& point : points) {
        low = {std::min(low.x, point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
    const FbxVec2 center((low.x + high.x) * 0.5, (low.y + high.y) * 0.5);
    const FbxVec2 half = FbxMinus(high, center);
    const double inradius = 2 * std::sqrt(FbxDot(half, half));
    const double halfSide = 1.732050807568 * inradius;
    points.emplace_back(center.x, center.y + 2 * inradius);
    points.emplace_back(center.x - halfSide, center.y - inradius);
    points.emplace_back(center.x + halfSide, center.y - inradius);
}

}  // namespace

bool FbxPolygonTriangulator::TriangulatePolygon(std::span<const FbxVec2> points, std::span<int> triangles) {
    budget.BeginPolygon(points.size());
    if (Recall(points, triangles) || TriangulateSimple(points, triangles)) return true;

    if (!budget.Spend(kSortPoint * std::ssize(points))) return false;
    // Two corners at one spot: mostly neighbours, which are quickly told.
    const int clipped = FbxClipFlatCorners(points, keptCorners, triangles);
    const std::span<int> rest = triangles.subspan(clipped);
    keptPoints.clear();
    for (const int corner : keptCorners) keptPoints.push_back(points[corner]);
    if (!(FbxPolygonArea(keptPoints) > 0)) return false;
    FindSpots(keptPoints);
    const bool isOther = clipped > 0 || spots.size() < keptPoints.size();  // than what was tried already
    if (!(isOther && TriangulateTouching(rest))) {
        budget.BeginCrossingPolygon();
        if (!FbxClipEars(keptPoints, rest, budget)) return false;
    }
    for (int& corner : rest) corner = keptCorners[corner];
    return true;
}

/// Triangulates a polygon that neither crosses nor touches itself.
bool FbxPolygonTriangulator::TriangulateSimple(std::span<const FbxVec2> points, std::span<int> triangles) {
    const int count = static_cast<int>(points.size());
    const int loopSize = count + 1;
    wholeLoop.resize(loopSize);
    std::iota(wholeLoop.begin(), wholeLoop.end(), 0);
    wholeLoop.back() = 0;

    course.clear();
    keepsCourse = count <= static_cast<int>(FbxCutMemory::kMostCorners);
    const bool isCut = Triangulate(points, count, wholeLoop, {&loopSize, 1}, true, found);
    const bool isWhole = isCut && found.size() == triangles.size() && Covers(found, points);
    if (isWhole && keepsCourse) memory.Learn(count, course, found);
    keepsCourse = false;
    if (isWhole) std::copy(found.begin(), found.end(), triangles.begin());
    return isWhole;
}

/// Whether triangles that don't overlap cover a polygon and use all of its corners.
bool FbxPolygonTriangulator::Covers(std::span<const int> triangles, std::span<const FbxVec2> points) {
    isUsed.assign(points.size(), false);
    double doubledArea = 0;
    for (std::size_t i = 0; i < triangles.size(); i += 3) {
        const int a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
        isUsed[a] = isUsed[b] = isUsed[c] = true;
        doubledArea += FbxCross(FbxMinus(points[b], points[a]), FbxMinus(points[c], points[a]));
    }
    const double area = FbxPolygonArea(points);
    return std::abs(doubledArea / 2 - area) <= 1e-6 * area &&
           std::ranges::find(isUsed, false) == isUsed.end();
}

/// Triangulates a polygon by its spots. Several corners may lie at one, such as the ends of bridges that lead
/// to holes.
bool FbxPolygonTriangulator::TriangulateTouching(std::span<int> triangles) {
    Reset(spots, true);
    return InsertPoints(pointCount) && InsertLoop(spotsOfCorners) && AssignCorners() &&
           CollectPolygonTriangles(triangles);
}

void FbxPolygonTriangulator::FindSpots(std::span<const FbxVec2> points) {
    const int count = static_cast<int>(points.size());
    Vector<int> sorted(count);
    std::iota(sorted.begin(), sorted.end(), 0);
    std::ranges::sort(sorted, {}, [&](int i) { return std::tuple(points[i].x, points[i].y, i); });
    spotsOfCorners.assign(count + 1, kNone);
    for (int i = 1; i < count; ++i) {
        const int before = sorted[i - 1], corner = sorted[i];
        if (points[before].IsNotEqual(points[corner])) continue;
        // The first corner there, for now.
        spotsOfCorners[corner] = spotsOfCorners[before] == kNone ? before : spotsOfCorners[before];
    }
    spots.clear();
    for (int corner = 0; corner < count; ++corner) {
        int& spot = spotsOfCorners[corner];
        if (spot != kNone) {
            spot = spotsOfCorners[spot];
        } else {
            spot = static_cast<int>(spots.size());
            spots.push_back(points[corner]);
        }
    }
    spotsOfCorners[count] = spotsOfCorners[0];
}

/// Gives each angle inside the polygon to a corner at its spot: to the one with the side from which it turns
/// left to a side that arrives. False when sides cross.
bool FbxPolygonTriangulator::AssignCorners() {
    const int count = static_cast<int>(spotsOfCorners.size()) - 1;
    cornersOfSides.assign(mesh.EdgeIndexLimit(), kNone);
    cornersOfAngles = cornersOfSides;
    touchingCorners.clear();
    for (int corner = 0; corner < count; ++corner) {
        const int side = mesh.FindEdge(spotsOfCorners[corner], spotsOfCorners[corner + 1]);
        if (side == kNone || cornersOfSides[side] != kNone) return false;
        cornersOfSides[side] = corner;
    }
    for (int side = 0; side < mesh.EdgeIndexLimit(); ++side) {
        const int corner = cornersOfSides[side];
        if (corner == kNone) continue;
        int arriving = kNone;
        for (int edge = side; arriving == kNone;) {
            if (cornersOfAngles[edge] != kNone) return false;
            cornersOfAngles[edge] = corner;
            const int in = mesh.Edge(edge).previous;
            edge = mesh.Edge(in).twin;
            if (edge == kNone) return false;
            arriving = cornersOfSides[in];
        }
        const int end = (arriving + 1) % count;
        if (end != corner) touchingCorners.emplace_back(corner, end);
    }
    return true;
}

/// Writes the triangles whose angles have corners, and between corners that touch some without area. False
/// when a triangle lies half inside the polygon, or when they aren't as many as they have to be.
bool FbxPolygonTriangulator::CollectPolygonTriangles(std::span<int> triangles) const {
    std::size_t written = 0;
    const auto write = [&](int a, int b, int c) {
        if (written == triangles.size() || std::min({a, b, c}) == kNone) return false;
        for (const int corner : {a, b, c}) triangles[written++] = corner;
        return true;
    };
    for (int face = mesh.FirstFace(); face != kNone; face = mesh.Face(face).next) {
        const int edge = mesh.Face(face).edge;
        const int a = cornersOfAngles[edge], b = cornersOfAngles[mesh.Edge(edge).next],
                  c = cornersOfAngles[mesh.Edge(edge).previous];
        if (std::max({a, b, c}) != kNone && !write(a, b, c)) return false;
    }
    const int count = static_cast<int>(spotsOfCorners.size()) - 1;
    for (const auto& [corner, other] : touchingCorners) {
        write(corner, other, (corner + 1) % count);
        write(corner, other, (other + count - 1) % count);
    }
    return written == triangles.size();
}

/// Cuts a small polygon by the memory of earlier ones, with the answers that the triangulation would get.
/// False when no earlier polygon had the same answers.
bool FbxPolygonTriangulator::Recall(std::span<const FbxVec2> points, std::span<int> triangles) {
    if (points.size() > FbxCutMemory::kMostCorners) return false;
    corners.assign(points.begin(), points.end());
    AppendSuperTriangle(corners);
    return memory.Recall(static_cast<int>(points.size()), triangles, [this](const FbxCutMemory::Test& test) {
        const auto [p, a, b, c] = test;
        return c == kNone ? FbxSideOfSegment(corners[p], corners[a], corners[b]) + 1
                          : FbxIsDelaunayDiagonal(corners[p], corners[a], corners[b], corners[c]);
    });
}

bool FbxPolygonTriangulator::Triangulate(std::span<const FbxVec2> points, int outerCount,
                                         std::span<const int> loopIndices, std::span<const int> loopSizes,
                                         bool counterClockwise, Vector<int>& triangles) {
    triangles.clear();
    if (points.size() == 3) {
        triangles = {0, 1, 2};
        return true;
    }
    if (points.empty()) return false;

    Reset(points, counterClockwise);
    if (!InsertPoints(outerCount)) return false;
    auto loops = loopIndices;
    for (const int size : loopSizes) {
        if (!InsertLoop(loops.first(size)) && size != 2) return false;
        loops = loops.subspan(size);
    }
    outside.assign(mesh.FaceIndexLimit(), false);
    loops = loopIndices;
    for (const int size : loopSizes) {
        MarkOutsideFaces(loops.first(size));
        loops = loops.subspan(size);
    }
    return CollectTriangles(triangles);
}

/// Begins with a mesh of one triangle around all points. The mesh always runs counter-clockwise; points for
/// the other sense are mirrored.
void FbxPolygonTriangulator::Reset(std::span<const FbxVec2> points, bool counterClockwise) {
    corners.assign(points.begin(), points.end());
    if (!counterClockwise) {
        for (FbxVec2& corner : corners) corner.x = -corner.x;
    }
    AppendSuperTriangle(corners);
    pointCount = static_cast<int>(points.size());
    followers.assign(pointCount + 3, kNone);
    mesh.Reset(pointCount + 3);
    mesh.AddTriangle(pointCount, pointCount + 1, pointCount + 2);
}

bool FbxPolygonTriangulator::InsertPoints(int outerCount) {
    ListPoints(outerCount, pointCount, order);
    int face = mesh.FirstFace();
    mesh.SplitFaceAtVertex(face, order[0]);
    for (int i = 1; i < pointCount; ++i) {
        if (pointCount >= kManyPoints) face = FaceNear(i);
        face = LocateFace(order[i], face);
        if (face == kNone) return false;
        mesh.SplitFaceAtVertex(face, order[i]);
        if (!LegalizeAround(order[i])) return false;
    }
    return true;
}

/// A face from which the way to the next point is short. The last ones are its neighbours in the outline, and
/// even where that runs to and fro, one of them lies near.
int FbxPolygonTriangulator::FaceNear(int position) const {
    constexpr int kCandidates = 48;
    const int first = std::max(position - kCandidates, 0);
    const auto squaredDistance = [&](int other) {
        const FbxVec2 way = FbxMinus(corners[order[position]], corners[other]);
        return FbxDot(way, way);
    };
    const int nearest =
        *std::ranges::min_element(std::span(order).subspan(first, position - first), {}, squaredDistance);
    return mesh.Edge(mesh.VertexEdge(nearest)).face;
}

/// The face that holds a vertex; none when another vertex lies there already.
int FbxPolygonTriangulator::LocateFace(int vertex, int start) {
    // Walk from face to face towards the vertex. Rounding can lead the walk astray; then try all faces.
    int face = start;
    int cost = kLookAtFace;
    for (int steps = 0; steps <= mesh.FaceCount() && budget.Spend(cost); ++steps) {
        if (steps == kNearFaces && pointCount >= kManyPoints) cost = kLookAtDistantFace;
        const FacePosition position = PositionInFace(vertex, face);
        if (position.exit == kNone) {
            if (position.linesMet == 3) break;
            return position.linesMet == 2 ? kNone : face;
        }
        const int twin = mesh.Edge(position.exit).twin;
        if (twin == kNone) break;
        face = mesh.Edge(twin).face;
    }
    for (face = mesh.FirstFace(); face != kNone && budget.Spend(kLookAtFace); face = mesh.Face(face).next) {
        const FacePosition position = PositionInFace(vertex, face);
        if (position.exit == kNone && position.linesMet < 3) return position.linesMet == 2 ? kNone : face;
    }
    return kNone;
}

FbxPolygonTriangulator::FacePosition FbxPolygonTriangulator::PositionInFace(int vertex, int face) {
    int linesMet = 0;
    int edge = mesh.Face(face).edge;
    for (int i = 0; i < 3; ++i, edge = mesh.Edge(edge).next) {
        const int side = SideOf(vertex, mesh.Edge(edge).origin, mesh.Destination(edge));
        if (side < 0) return {edge, linesMet};
        linesMet += side == 0;
    }
    return {kNone, linesMet};
}

/// Flips the edges opposite a new vertex until the circles around its triangles are empty again.
bool FbxPolygonTriangulator::LegalizeAround(int vertex) {
    if (!budget.Spend(pointCount < kManyPoints ? kInsertPoint : kInsertDistantPoint)) return false;
    edgeStack.clear();
    for (FbxTopoRingIterator ring(mesh, vertex); ring.Current() != kNone; ring.Next())
        edgeStack.push_back(mesh.Edge(ring.Current()).next);
    std::reverse(edgeStack.begin(), edgeStack.end());

    bool isLegal = true;
    while (!edgeStack.empty()) {
        if (!budget.Spend(kLookAtEdge)) return false;
        const int edge = edgeStack.back();
        edgeStack.pop_back();
        isLegal = IsLegal(edge);
        if (isLegal || !mesh.FlipEdge(edge)) continue;
        // The flipped edge leaves the vertex; on both sides of it a new edge lies opposite the vertex.
        edgeStack.push_back(mesh.Edge(mesh.Edge(edge).twin).previous);
        edgeStack.push_back(mesh.Edge(edge).next);
    }
    return isLegal;
}

bool FbxPolygonTriangulator::InsertLoop(std::span<const int> loop) {
    const int sideCount = static_cast<int>(loop.size()) - 1;
    const bool hasManySides = sideCount >= kManyPoints;
    if (hasManySides) ListInRounds(sideCount, order);
    for (int i = 0; i < sideCount; ++i) {
        const int side = hasManySides ? order[i] : i;
        const int from = loop[side], to = loop[side + 1];
        if (from != to && mesh.FindEdge(from, to) == kNone && !InsertConstraint(from, to)) return false;
        followers[from] = to;
    }
    return true;
}

/// Makes an edge between two vertices by cutting up anew what it crosses. A way that leads straight through
/// other vertices crosses nothing and adds no edge.
bool FbxPolygonTriangulator::InsertConstraint(int from, int to) {
    const int first = FirstCrossedEdge(from, to);
    if (first == kNone) return true;
    if (!CollectCrossedEdges(first, from, to)) return false;
    if (edgeStack.size() == 1) {
        mesh.FlipEdge(first);
        return mesh.FindEdge(from, to) != kNone;
    }
    keepsCourse = false;
    const int face = mesh.Edge(first).face;
    for (const int edge : edgeStack) mesh.RemoveEdge(edge);
    const int cut = mesh.SplitFace(face, mesh.FaceEdgeFrom(face, from), mesh.FaceEdgeFrom(face, to));
    const int otherFace = mesh.Edge(mesh.Edge(cut).twin).face;
    return RetriangulateCavity(face) && RetriangulateCavity(otherFace);
}

/// The edge opposite `from` in the face through which the way to `to` begins.
int FbxPolygonTriangulator::FirstCrossedEdge(int from, int to) {
    FbxTopoRingIterator ring(mesh, from);
    const int first = ring.Current();
    int edge = first;
    int side = SideOf(to, from, mesh.Destination(edge));
    while (edge != kNone && budget.Spend(kTurnToEdge)) {
        const int next = ring.Next();
        const int nextSide = SideOf(to, from, mesh.Destination(next == kNone ? first : next));
        if (side > 0 && nextSide < 0) return mesh.Edge(edge).next;
        edge = next;
        side = nextSide;
    }
    return kNone;
}

bool FbxPolygonTriangulator::CollectCrossedEdges(int first, int from, int to) {
    edgeStack.clear();
    for (int edge = first; static_cast<int>(edgeStack.size()) < mesh.FaceCount();) {
        edgeStack.push_back(edge);
        const int twin = mesh.Edge(edge).twin;
        if (twin == kNone || CrossesSide(edge, from, to) || !budget.Spend(kReplaceEdge)) return false;
        const int beforeTwin = mesh.Edge(twin).previous;
        const int apex = mesh.Edge(beforeTwin).origin;
        if (apex == to) return true;
        edge = SideOf(apex, from, to) < 0 ? beforeTwin : mesh.Edge(twin).next;
    }
    return false;
}

/// Whether the way between two points crosses an edge that is a side of a loop. Then the loops cross, and all
/// further work on them would be in vain.
bool FbxPolygonTriangulator::CrossesSide(int edge, int from, int to) {
    const int a = mesh.Edge(edge).origin, b = mesh.Destination(edge);
    const bool isSide = followers[a] == b || followers[b] == a;
    return isSide && SideOf(a, from, to) * SideOf(b, from, to) < 0;
}

/// Cuts a face with any number of corners into triangles, starting from its first edge.
bool FbxPolygonTriangulator::RetriangulateCavity(int cavityFace) {
    const int base = mesh.Face(cavityFace).edge;
    cavity.clear();
    cavityEdges.clear();
    for (int edge = base; cavityEdges.empty() || edge != base;) {
        edge = mesh.Edge(edge).next;
        cavity.push_back(corners[mesh.Edge(edge).origin]);
        cavityEdges.push_back(edge);
    }
    if (cavity.size() > kLongCavity) {
        FbxCutLongCavity(mesh, cavityFace, corners);
        return budget.Spend(kCutEar * std::ssize(cavity));
    }

    // The first edge of a part leads from its high corner back to its low one.
    cavityParts = {{0, static_cast<int>(cavityEdges.size()) - 1, cavityFace}};
    while (!cavityParts.empty()) {
        const CavityPart part = cavityParts.back();
        cavityParts.pop_back();
        const int apex = FindApex(part.low, part.high);
        if (!budget.Spend(kTryCorner * (part.high - part.low))) return false;

        const int partBase = mesh.Face(part.face).edge;
        auto cutOff = [&](int first, int end) {
            const int cut = mesh.SplitFace(part.face, first, end);
            return mesh.Edge(mesh.Edge(cut).twin).face;
        };
        const int lowFace = apex > part.low + 1 ? cutOff(cavityEdges[part.low], cavityEdges[apex]) : kNone;
        const int highFace = apex < part.high - 1 ? cutOff(cavityEdges[apex], partBase) : kNone;
        mesh.ClaimEdges(part.face);
        if (highFace != kNone) cavityParts.push_back({apex, part.high, highFace});
        if (lowFace != kNone) cavityParts.push_back({part.low, apex, lowFace});
    }
    return true;
}

/// The corner of the cavity between two others that makes a triangle with them whose circle holds no further
/// corner between them; the later one of several on one circle.
int FbxPolygonTriangulator::FindApex(int low, int high) const {
    int apex = low + 1;
    for (int next = low + 2; next < high; ++next)
        if (FbxInCircle(cavity[high], cavity[low], cavity[apex], cavity[next]) >= 0) apex = next;
    return apex;
}

/// Marks the faces in the outer angle at every corner of a closed loop.
void FbxPolygonTriangulator::MarkOutsideFaces(std::span<const int> loop) {
    if (loop.size() < 4 || loop.front() != loop.back()) return;
    int in = mesh.FindEdge(loop[loop.size() - 2], loop[0]);
    for (std::size_t i = 1; i < loop.size(); ++i) {
        const int out = mesh.FindEdge(loop[i - 1], loop[i]);
        if (in != kNone && out != kNone) {
            for (int edge = mesh.Edge(in).twin; edge != out && edge != kNone;
                 edge = mesh.Edge(mesh.Edge(edge).previous).twin)
                outside[mesh.Edge(edge).face] = true;
        }
        in = out;
    }
}

bool FbxPolygonTriangulator::CollectTriangles(Vector<int>& triangles) const {
    triangles.reserve(3 * pointCount);
    for (int face = mesh.FirstFace(); face != kNone; face = mesh.Face(face).next) {
        const FbxTopoEdge& first = mesh.Edge(mesh.Face(face).edge);
        const FbxTopoEdge& second = mesh.Edge(first.next);
        const std::array triangle = {first.origin, second.origin, mesh.Edge(second.next).origin};
        if (!outside[face] && std::ranges::max(triangle) < pointCount)
            triangles.insert(triangles.end(), triangle.begin(), triangle.end());
    }
    return !triangles.empty();
}

int FbxPolygonTriangulator::SideOf(int vertex, int from, int to) {
    const int side = FbxSideOfSegment(corners[vertex], corners[from], corners[to]);
    if (keepsCourse) course.push_back({FbxCutMemory::MakeTest(vertex, from, to, kNone), side + 1});
    return side;
}

/// Whether an edge is the better diagonal between the triangles on its sides.
bool FbxPolygonTriangulator::IsLegal(int edge) {
    const int twin = mesh.Edge(edge).twin;
    if (twin == kNone) return true;
    const int p = mesh.Edge(edge).origin, q = mesh.Edge(twin).origin;
    const int r = mesh.Edge(mesh.Edge(edge).previous).origin, s = mesh.Edge(mesh.Edge(twin).previous).origin;
    const bool isLegal = FbxIsDelaunayDiagonal(corners[p], corners[q], corners[r], corners[s]);
    if (keepsCourse) course.push_back({FbxCutMemory::MakeTest(p, q, r, s), isLegal});
    return isLegal;
}

}  // namespace fbxkit
