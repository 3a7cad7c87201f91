#pragma once

#include <array>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// Weighted links between two sets of points, such as the control points of a surface and the vertices of the
/// mesh that is made from it. The links can be read from either side.
class FbxWeightLinkTable {
public:
    enum Side { kSource = 0, kDestination = 1 };

    FbxWeightLinkTable(int sourceCount, int destinationCount);

    /// The number of points on a side.
    int GetCount(Side side) const { return static_cast<int>(sides[side].size()); }

    /// Links two points, which may be linked several times. False for a point that isn't there.
    bool AddLink(int source, int destination, double weight);

    // The links of a point, in the order in which they were added. Indices are trusted.

    struct Link {
        int other;  // the point on the other side
        double weight;
    };
    int GetLinkCount(Side side, int point) const { return static_cast<int>(LinksOf(side, point).size()); }
    Link GetLink(Side side, int point, int index) const;
    double SumWeights(Side side, int point, bool absolute = false) const;

    /// Makes the weights of each point of the side add up to 1, or all 0 when their sum is 0.
    void Normalize(Side side, bool absolute = false);

private:
    /// A link with its weight, shared by both sides.
    struct Record {
        std::array<std::int32_t, 2> ends;
        double weight;
    };
    const Vector<std::int32_t>& LinksOf(Side side, int point) const { return sides[side][point]; }

    Vector<Record> records;
    std::array<Vector<Vector<std::int32_t>>, 2> sides;  // for each point the numbers of its records
};

}  // namespace fbxkit
