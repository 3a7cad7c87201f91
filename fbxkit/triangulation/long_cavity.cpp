#include "fbxkit/triangulation/long_cavity.h"

#include <limits>
#include <queue>

#include "fbxkit/triangulation/plane_geometry.h"

namespace fbxkit {
namespace {

/// A corner of the face that may be cut off, with the edges that meet there.
struct Ear {
    double height;
    int in, out;

    bool operator<(const Ear& other) const { return height < other.height; }
};

}  // namespace

void FbxCutLongCavity(FbxTopoMesh& mesh, int face, std::span<const FbxVec2> points) {
    const int base = mesh.Face(face).edge;
    const auto getOrigin = [&](int edge) { return points[mesh.Edge(edge).origin]; };
    const FbxVec2 start = getOrigin(base), way = FbxMinus(getOrigin(mesh.Edge(base).next), start);

    // As all corners see the base, each that turns left is an ear. Those whose circles have their centres
    // farthest above the base go first: their circles reach down to no other corner.
    std::priority_queue<Ear, Vector<Ear>> ears;
    const auto add = [&](int out) {
        const int in = mesh.Edge(out).previous;
        if (in == base || out == base) return;
        const FbxVec2 corner = getOrigin(out);
        const FbxVec2 back = FbxMinus(getOrigin(in), corner);
        const FbxVec2 ahead = FbxMinus(getOrigin(mesh.Edge(out).next), corner);
        const double sine = FbxCross(ahead, back);
        const double toCenter =
            FbxDot(back, back) * FbxDot(way, ahead) - FbxDot(ahead, ahead) * FbxDot(way, back);
        const double height = FbxCross(way, FbxMinus(corner, start)) + toCenter / (2 * sine);
        // Corners that don't turn are left when rounding has moved them, and go last.
        ears.push({sine > 0 ? height : -std::numeric_limits<double>::infinity(), in, out});
    };
    int count = 1;
    for (int edge = mesh.Edge(base).next; edge != base; edge = mesh.Edge(edge).next, ++count) add(edge);
    while (count > 3) {
        const Ear ear = ears.top();
        ears.pop();
        if (mesh.Edge(ear.out).previous != ear.in) continue;  // a neighbour was cut off since
        const int next = mesh.Edge(ear.out).next;
        const int cut = mesh.SplitFace(face, ear.in, next);
        mesh.ClaimEdges(mesh.Edge(mesh.Edge(cut).twin).face);
        add(cut);
        add(next);
        --count;
    }
    mesh.ClaimEdges(face);
}

}  // namespace fbxkit
