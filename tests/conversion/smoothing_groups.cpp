#include "fbxkit/triangulation/smoothing_groups.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <functional>
#include <vector>

#include "tests/geometry/meshes.h"
#include "tests/support/spent_load.h"

namespace fbxkit::test {
namespace {

using ::testing::Each;
using ::testing::ElementsAre;
using ::testing::IsEmpty;
using ::testing::SizeIs;

class SmoothingGroups : public GeometryTest {
protected:
    /// An edge is smooth when that holds for its control points, the lower one first.
    std::vector<int> GroupsOf(FbxMesh& mesh, const std::function<bool(int, int)>& isSmooth) {
        mesh.InitControlPoints(1 + std::ranges::max(mesh.GetPolygonVertices()));
        const FbxEdgeAdjacency adjacency = mesh.ComputeEdgeAdjacency();
        std::vector<std::int32_t> smoothing;
        for (int edge = 0; edge < mesh.GetMeshEdgeCount(); ++edge) {
            int a, b;
            mesh.GetMeshEdgeVertices(edge, a, b);
            smoothing.push_back(isSmooth(std::min(a, b), std::max(a, b)));
        }
        const auto groups =
            FbxComputeSmoothingGroups(adjacency, smoothing, manager->GetService<FbxLoadBudget>());
        return {groups.begin(), groups.end()};
    }
};

TEST_F(SmoothingGroups, ShareABitAcrossSmoothEdgesOnly) {
    FbxMesh& cube = MakeCube();
    EXPECT_THAT(GroupsOf(cube, [](int, int) { return true; }), Each(1));
    EXPECT_THAT(GroupsOf(cube, [](int, int) { return false; }), Each(0));

    // Four quads in a row, hard in the middle.
    FbxMesh& row = MakeMesh({}, {0, 2, 3, ~1, 2, 4, 5, ~3, 4, 6, 7, ~5, 6, 8, 9, ~7});
    EXPECT_THAT(GroupsOf(row, [](int a, int b) { return b == a + 1 && a != 4; }), ElementsAre(1, 1, 2, 2));
}

TEST_F(SmoothingGroups, GiveAPolygonBetweenTwoHardNeighboursTheBitsOfBoth) {
    // Three triangles around point 0, hard between the first and the last.
    FbxMesh& fan = MakeMesh({}, {0, 1, ~2, 0, 2, ~3, 0, 3, ~1});
    EXPECT_THAT(GroupsOf(fan, [](int a, int b) { return a == 0 && b != 1; }), ElementsAre(1, 3, 2));
}

TEST_F(SmoothingGroups, EndWhenMorePolygonsMeetThanThereAreBits) {
    // Polygons that all have a hard side in common with each other, and a smooth one of their own.
    auto makeMutualNeighbours = [this](int count) -> FbxMesh& {
        FbxMesh& mesh = MakeMesh({}, {});
        for (int polygon = 0; polygon < count; ++polygon) {
            mesh.BeginPolygon();
            for (int other = 0; other < count; ++other) {
                const int pair = std::min(polygon, other) * count + std::max(polygon, other);
                mesh.AddPolygon(2 * pair);
                mesh.AddPolygon(2 * pair + 1);
            }
        }
        return mesh;
    };
    const auto isBetweenPairs = [](int a, int b) { return b != a + 1 || a % 2 != 0; };
    EXPECT_THAT(GroupsOf(makeMutualNeighbours(32), isBetweenPairs), SizeIs(32));
    EXPECT_THAT(GroupsOf(makeMutualNeighbours(33), isBetweenPairs), IsEmpty());
}

TEST_F(SmoothingGroups, NeedALoadThatCanAffordEdgesWithThousandsOfPolygons) {
    FbxMesh& sheaf = MakeMesh({}, {});
    for (int polygon = 0; polygon < 3000; ++polygon) {
        sheaf.BeginPolygon();
        for (const int corner : {0, 1, polygon + 2}) sheaf.AddPolygon(corner);
    }
    const auto isSmooth = [](int, int) { return true; };
    EXPECT_THAT(GroupsOf(sheaf, isSmooth), Each(1));
    const SpentLoad load(*manager);
    EXPECT_THAT(GroupsOf(sheaf, isSmooth), IsEmpty());
}

}  // namespace
}  // namespace fbxkit::test
