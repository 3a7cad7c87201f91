#pragma once

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// Records of one kind, named by their index. Indices of freed records are given to new ones. Clearing keeps
/// the memory.
template <class Record>
class FbxBlockPool {
public:
    int Allocate(const Record& record) {
        if (freed.empty()) {
            records.push_back(record);
            return static_cast<int>(records.size()) - 1;
        }
        const int index = freed.back();
        freed.pop_back();
        records[index] = record;
        return index;
    }
    void Free(int index) { freed.push_back(index); }
    void Clear() {
        records.clear();
        freed.clear();
    }

    int Count() const { return static_cast<int>(records.size() - freed.size()); }
    int IndexLimit() const { return static_cast<int>(records.size()); }

    Record& operator[](int index) { return records[index]; }
    const Record& operator[](int index) const { return records[index]; }

private:
    Vector<Record> records;
    Vector<int> freed;
};

/// One side of an edge: it belongs to one face and runs around it, from its origin to the origin of the next
/// edge.
struct FbxTopoEdge {
    int origin;
    int next;
    int previous;
    int twin;  // the other half, on the neighbouring face; none on the border
    int face;
};

/// A face, in a list with the faces made before and after it.
struct FbxTopoFace {
    int edge;  // where the loop of its edges starts
    int next;
    int previous;
};

/// A mesh of half-edges: who meets whom, without coordinates.
///
/// Vertices, edges and faces are indices. Faces are listed in the order in which they were made; one that is
/// cut or turned keeps its place.
class FbxTopoMesh {
public:
    static constexpr int kNone = -1;

    /// Removes everything and starts with the vertices 0 to `vertexCount` - 1, none of them in use.
    void Reset(int vertexCount);

    /// Adds a triangle and joins it to the faces that hold one of its edges the other way round. Answers the
    /// face.
    int AddTriangle(int a, int b, int c);
    /// Fans a face around an unused vertex. The face keeps its first edge, the others go to new faces in
    /// turn.
    void SplitFaceAtVertex(int face, int vertex);
    /// Turns the diagonal between two triangles, so that it starts at the far corner of the edge's own face.
    /// False when the far corners are joined already.
    bool FlipEdge(int edge);

    /// Merges the face beyond an edge into the edge's own. False for an edge with one face only.
    bool RemoveEdge(int edge);
    /// Cuts the edges from `first` up to `end` off their face. Returns the edge that takes their place in it;
    /// its twin starts the new face. The edges that moved don't know their face before `ClaimEdges`.
    int SplitFace(int face, int first, int end);
    /// Tells all edges around a face that they belong to it.
    void ClaimEdges(int face);

    int FindEdge(int from, int to) const;
    int FaceEdgeFrom(int face, int vertex) const;

    const FbxTopoEdge& Edge(int edge) const { return edges[edge]; }
    const FbxTopoFace& Face(int face) const { return faces[face]; }
    int VertexEdge(int vertex) const { return vertexEdges[vertex]; }
    int Destination(int edge) const { return edges[edges[edge].next].origin; }
    int FirstFace() const { return firstFace; }
    int FaceCount() const { return faces.Count(); }
    int FaceIndexLimit() const { return faces.IndexLimit(); }
    int EdgeIndexLimit() const { return edges.IndexLimit(); }

private:
    int AddEdge(int origin, int face) { return edges.Allocate({origin, kNone, kNone, kNone, face}); }
    int AddFace();
    void UnlinkFace(int face);
    void ReleaseVertexEdge(int edge);
    void Chain(int edge, int next);
    void MakeTwins(int a, int b);
    void MakeTriangle(int face, int first, int second, int third);
    int FindJoint(int u, int w) const;

    Vector<int> vertexEdges;  // for each vertex one edge that leaves it
    FbxBlockPool<FbxTopoEdge> edges;
    FbxBlockPool<FbxTopoFace> faces;
    int firstFace = kNone;
    int lastFace = kNone;
};

/// Visits the edges that leave a vertex: from the vertex's own edge one way round and, when that way ends at
/// the border, from there the other way.
class FbxTopoRingIterator {
public:
    FbxTopoRingIterator(const FbxTopoMesh& mesh, int vertex)
        : mesh(mesh), first(mesh.VertexEdge(vertex)), current(first) {}

    int Current() const { return current; }
    int Next() {
        if (!metBorder) {
            const int turned = mesh.Edge(mesh.Edge(current).previous).twin;
            if (turned != FbxTopoMesh::kNone) return current = turned == first ? FbxTopoMesh::kNone : turned;
            metBorder = true;
            current = first;
        }
        const int twin = mesh.Edge(current).twin;
        return current = twin == FbxTopoMesh::kNone ? twin : mesh.Edge(twin).next;
    }
    bool MetBorder() const { return metBorder; }

private:
    const FbxTopoMesh& mesh;
    int first;
    int current;
    bool metBorder = false;
};

}  // namespace fbxkit
