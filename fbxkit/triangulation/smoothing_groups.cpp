#include "fbxkit/triangulation/smoothing_groups.h"

#include <algorithm>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/manager/load_budget.h"

namespace fbxkit {
namespace {

using Bits = std::uint32_t;

constexpr Bits LowestBit(Bits bits) {
    return bits & (~bits + 1);
}

/// Grows one region of polygons after another over the smooth edges.
class SmoothingRegions {
public:
    SmoothingRegions(const FbxEdgeAdjacency& adjacency, std::span<const std::int32_t> edgeSmoothing)
        : adjacency(adjacency),
          edgeSmoothing(edgeSmoothing),
          polygons(adjacency.edgesOfPolygons.Count()),
          edges(adjacency.polygonsOfEdges.Count()) {}

    bool IsAssigned(int polygon) const { return polygons[polygon].isAssigned; }
    Bits GetBits(int polygon) const { return polygons[polygon].bits; }

    /// Grows a region from a polygon and gives it a bit. False when no bit is left.
    bool GrowFrom(int seed);

private:
    struct Polygon {
        Bits bits = 0;
        Bits bitsAcross = 0;  ///< of its hard edges; may hold its own bits
        int queuedFor = 0;    ///< the last region that met it
        bool isAssigned = false;
    };
    struct Edge {
        Bits bits = 0;   ///< of the polygons at a hard edge
        int region = 0;  ///< the last one with a polygon at the hard edge
    };
    /// A smooth edge between the region and a polygon of an earlier one.
    struct Contact {
        int other, member;
    };

    bool IsHard(int edge) const {
        return static_cast<std::size_t>(edge) >= edgeSmoothing.size() || edgeSmoothing[edge] == 0;
    }
    bool MeetsRegion(int polygon) const;
    void Accept(int polygon);
    void AddBits(int polygon, Bits bits);

    const FbxEdgeAdjacency& adjacency;
    std::span<const std::int32_t> edgeSmoothing;
    Vector<Polygon> polygons;
    Vector<Edge> edges;

    int region = 0;
    Bits forbidden = 0;  ///< held by neighbours beyond the region's hard edges
    bool hasSmoothEdge = false;
    Vector<int> queue;
    Vector<int> members;
    Vector<Contact> contacts;
};

bool SmoothingRegions::GrowFrom(int seed) {
    ++region;
    forbidden = 0;
    hasSmoothEdge = false;
    members.clear();
    contacts.clear();
    queue = {seed};
    while (!queue.empty()) {
        const int polygon = queue.back();
        queue.pop_back();
        for (const int edge : adjacency.edgesOfPolygons.ListAt(polygon)) hasSmoothEdge |= !IsHard(edge);
        // One that has a hard edge to the region as well waits for a region of its own.
        if (!MeetsRegion(polygon)) Accept(polygon);
    }
    if (!hasSmoothEdge) return true;

    const Bits regionBit = LowestBit(~forbidden);
    if (regionBit == 0) return false;
    for (const int member : members) AddBits(member, regionBit);
    for (const auto& [other, member] : contacts) {
        const Polygon& polygon = polygons[other];
        const Bits shared = LowestBit(~forbidden & (polygon.bits | ~polygon.bitsAcross));
        if (shared == 0) return false;
        AddBits(other, shared);
        AddBits(member, shared);
    }
    return true;
}

bool SmoothingRegions::MeetsRegion(int polygon) const {
    for (const int edge : adjacency.edgesOfPolygons.ListAt(polygon)) {
        if (edges[edge].region == region) return true;
    }
    return false;
}

void SmoothingRegions::Accept(int polygon) {
    polygons[polygon].isAssigned = true;
    members.push_back(polygon);
    forbidden |= polygons[polygon].bitsAcross;
    for (const int edge : adjacency.edgesOfPolygons.ListAt(polygon)) {
        if (IsHard(edge)) {
            edges[edge].region = region;
            continue;
        }
        for (const int other : adjacency.polygonsOfEdges.ListAt(edge)) {
            Polygon& neighbour = polygons[other];
            if (neighbour.queuedFor == region) continue;
            if (neighbour.isAssigned) {
                contacts.push_back({other, polygon});
            } else {
                neighbour.queuedFor = region;
                queue.push_back(other);
            }
        }
    }
}

void SmoothingRegions::AddBits(int polygon, Bits bits) {
    if ((bits & ~polygons[polygon].bits) == 0) return;
    polygons[polygon].bits |= bits;
    for (const int edge : adjacency.edgesOfPolygons.ListAt(polygon)) {
        if (!IsHard(edge) || (bits & ~edges[edge].bits) == 0) continue;
        edges[edge].bits |= bits;
        for (const int other : adjacency.polygonsOfEdges.ListAt(edge)) polygons[other].bitsAcross |= bits;
    }
}

/// Whether a load can afford meshes where very many polygons meet at an edge: each looks at every other one.
bool IsAffordable(const FbxEdgeAdjacency& adjacency, FbxLoadBudget& load) {
    constexpr std::int64_t kUsualNeighbours = 4;
    std::int64_t contacts = 0;
    for (int edge = 0; edge < adjacency.polygonsOfEdges.Count(); ++edge) {
        const auto count = static_cast<std::int64_t>(adjacency.polygonsOfEdges.ListAt(edge).size());
        contacts += count * std::max<std::int64_t>(count - kUsualNeighbours, 0);
    }
    constexpr std::int64_t kBytesPerContact = 8;
    return load.Spend(kBytesPerContact * contacts, "smoothing groups");
}

}  // namespace

Vector<std::int32_t> FbxComputeSmoothingGroups(const FbxEdgeAdjacency& adjacency,
                                               std::span<const std::int32_t> edgeSmoothing,
                                               FbxLoadBudget& load) {
    if (!IsAffordable(adjacency, load)) return {};
    SmoothingRegions regions(adjacency, edgeSmoothing);
    Vector<std::int32_t> groups(adjacency.edgesOfPolygons.Count());
    for (int polygon = 0; polygon < static_cast<int>(groups.size()); ++polygon) {
        if (!regions.IsAssigned(polygon) && !regions.GrowFrom(polygon)) return {};
    }
    for (int polygon = 0; polygon < static_cast<int>(groups.size()); ++polygon)
        groups[polygon] = static_cast<std::int32_t>(regions.GetBits(polygon));
    return groups;
}

}  // namespace fbxkit
