#include "fbxkit/triangulation/topology_mesh.h"

namespace fbxkit {

void FbxTopoMesh::Reset(int vertexCount) {
    vertexEdges.assign(vertexCount, kNone);
    edges.Clear();
    faces.Clear();
    firstFace = lastFace = kNone;
}

int FbxTopoMesh::AddTriangle(int a, int b, int c) {
    const int face = AddFace();
    const int corners[] = {a, b, c};
    int sides[3];
    for (int i = 0; i < 3; ++i) {
        sides[i] = AddEdge(corners[i], face);
        if (vertexEdges[corners[i]] == kNone) vertexEdges[corners[i]] = sides[i];
    }
    MakeTriangle(face, sides[0], sides[1], sides[2]);
    for (int i = 0; i < 3; ++i) {
        const int reverse = FindEdge(corners[(i + 1) % 3], corners[i]);
        if (reverse != kNone) MakeTwins(sides[i], reverse);
    }
    return face;
}

void FbxTopoMesh::SplitFaceAtVertex(int face, int vertex) {
    const int first = faces[face].edge;
    int side = first;
    int firstSpoke = kNone;  // vertex -> origin of the first side
    int lastSpoke = kNone;   // end of the side before -> vertex
    do {
        const int next = edges[side].next;
        const int part = side == first ? face : AddFace();
        const int in = AddEdge(edges[next].origin, part);
        const int out = AddEdge(vertex, part);
        MakeTriangle(part, side, in, out);
        if (side == first) {
            firstSpoke = out;
        } else {
            MakeTwins(out, lastSpoke);
        }
        lastSpoke = in;
        side = next;
    } while (side != first);
    MakeTwins(firstSpoke, lastSpoke);
    vertexEdges[vertex] = firstSpoke;
}

bool FbxTopoMesh::RemoveEdge(int edge) {
    if (edge == kNone) return false;
    const int twin = edges[edge].twin;
    const int face = edges[edge].face;
    if (twin == kNone || edges[twin].face == face) return false;

    const int merged = edges[twin].face;
    for (int e = edges[twin].next; e != twin; e = edges[e].next) edges[e].face = face;
    if (faces[face].edge == edge) faces[face].edge = edges[edge].next;
    ReleaseVertexEdge(edge);
    ReleaseVertexEdge(twin);
    Chain(edges[edge].previous, edges[twin].next);
    Chain(edges[twin].previous, edges[edge].next);
    edges.Free(edge);
    edges.Free(twin);
    UnlinkFace(merged);
    return true;
}

bool FbxTopoMesh::FlipEdge(int edge) {
    const int twin = edges[edge].twin;
    const int afterEdge = edges[edge].next;       // q -> r
    const int beforeEdge = edges[edge].previous;  // r -> p
    const int afterTwin = edges[twin].next;       // p -> s
    const int beforeTwin = edges[twin].previous;  // s -> q
    const int r = edges[beforeEdge].origin;
    const int s = edges[beforeTwin].origin;
    if (FindJoint(r, s) != kNone) return false;

    edges[edge].origin = r;
    edges[twin].origin = s;
    MakeTriangle(edges[edge].face, edge, beforeTwin, afterEdge);
    MakeTriangle(edges[twin].face, twin, beforeEdge, afterTwin);
    vertexEdges[edges[afterEdge].origin] = afterEdge;
    vertexEdges[edges[afterTwin].origin] = afterTwin;
    vertexEdges[r] = edge;
    vertexEdges[s] = twin;
    return true;
}

int FbxTopoMesh::SplitFace(int face, int first, int end) {
    const int rest = AddFace();
    const int cut = AddEdge(edges[first].origin, face);
    const int back = AddEdge(edges[end].origin, rest);
    MakeTwins(cut, back);
    Chain(edges[first].previous, cut);
    Chain(edges[end].previous, back);
    Chain(cut, end);
    Chain(back, first);
    faces[face].edge = cut;
    faces[rest].edge = back;
    return cut;
}

void FbxTopoMesh::ClaimEdges(int face) {
    const int first = faces[face].edge;
    int edge = first;
    do {
        edges[edge].face = face;
        edge = edges[edge].next;
    } while (edge != first);
}

int FbxTopoMesh::FindEdge(int from, int to) const {
    const int edge = FindJoint(from, to);
    return edge == kNone || edges[edge].origin == from ? edge : edges[edge].twin;
}

int FbxTopoMesh::FaceEdgeFrom(int face, int vertex) const {
    const int first = faces[face].edge;
    int edge = first;
    do {
        if (edges[edge].origin == vertex) return edge;
        edge = edges[edge].next;
    } while (edge != first);
    return kNone;
}

int FbxTopoMesh::AddFace() {
    const int face = faces.Allocate({kNone, kNone, lastFace});
    (lastFace == kNone ? firstFace : faces[lastFace].next) = face;
    return lastFace = face;
}

void FbxTopoMesh::UnlinkFace(int face) {
    const auto [edge, next, previous] = faces[face];
    (previous == kNone ? firstFace : faces[previous].next) = next;
    (next == kNone ? lastFace : faces[next].previous) = previous;
    faces.Free(face);
}

/// Gives the origin of an edge that is about to go another edge to stand for it.
void FbxTopoMesh::ReleaseVertexEdge(int edge) {
    const int vertex = edges[edge].origin;
    if (vertexEdges[vertex] == edge) vertexEdges[vertex] = FbxTopoRingIterator(*this, vertex).Next();
}

void FbxTopoMesh::Chain(int edge, int next) {
    edges[edge].next = next;
    edges[next].previous = edge;
}

void FbxTopoMesh::MakeTwins(int a, int b) {
    edges[a].twin = b;
    edges[b].twin = a;
}

void FbxTopoMesh::MakeTriangle(int face, int first, int second, int third) {
    Chain(first, second);
    Chain(second, third);
    Chain(third, first);
    edges[first].face = edges[second].face = edges[third].face = face;
    faces[face].edge = first;
}

/// An edge between two vertices in either direction. Turns around both at once, so that the cost is that of
/// the one with fewer edges.
int FbxTopoMesh::FindJoint(int u, int w) const {
    if (vertexEdges[u] == kNone || vertexEdges[w] == kNone) return kNone;
    FbxTopoRingIterator aroundU(*this, u);
    FbxTopoRingIterator aroundW(*this, w);
    while (aroundU.Current() != kNone || aroundW.Current() != kNone) {
        for (auto [ring, other] : {std::pair(&aroundU, w), std::pair(&aroundW, u)}) {
            if (ring->Current() == kNone) continue;
            if (Destination(ring->Current()) == other) return ring->Current();
            // Only at the border can there be a neighbour whose edge comes in but does not leave.
            if (ring->Next() == kNone && !ring->MetBorder()) return kNone;
        }
    }
    return kNone;
}

}  // namespace fbxkit
