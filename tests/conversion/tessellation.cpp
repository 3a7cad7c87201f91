#include <gmock/gmock.h>

#include <cmath>

#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/geometry_weighted_map.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/triangulation/geometry_reshaper.h"
#include "fbxkit/triangulation/surface_steps.h"
#include "tests/geometry/meshes.h"
#include "tests/support/spent_load.h"

namespace fbxkit::test {
namespace {

using ::testing::AnyOf;
using ::testing::ElementsAre;

/// A flat sheet: x is the number of the column, y that of the row.
void LayOut(std::span<FbxVec4> points, int columns, double height = 0) {
    for (int i = 0; i < static_cast<int>(points.size()); ++i)
        points[i] = FbxVec4(i % columns, i / columns, height, 1);
}

class TessellatedSurfaces : public GeometryTest {
protected:
    FbxPatch& MakePatch(int type, int columns, int rows, int step) {
        FbxPatch& patch = *FbxPatch::Create(manager.get(), "");
        patch.InitControlPoints(columns, type, rows, type);
        patch.SetStep(step, step);
        LayOut(patch.GetControlPoints(), columns);
        return patch;
    }
    /// With knots 0 to 1 that make its sides end where the control points do.
    template <class Surface>
    Surface& MakeNurbs(int columns, int rows, int order) {
        Surface& nurbs = *Surface::Create(manager.get(), "");
        nurbs.SetOrder(order, order);
        nurbs.InitControlPoints(columns, FbxNurbsDirection::kOpen, rows, FbxNurbsDirection::kOpen);
        nurbs.SetStep(2, 2);
        LayOut(nurbs.GetControlPoints(), columns);
        for (FbxNurbsDirection* direction : {&nurbs.u, &nurbs.v}) {
            const int spans = direction->count - order + 1;
            for (int i = 0; i < static_cast<int>(direction->knots.size()); ++i)
                direction->knots[i] = std::clamp(i - order + 1, 0, spans) / double(spans);
        }
        return nurbs;
    }
    /// The skin's one cluster has these points in full.
    FbxCluster& AddCluster(FbxGeometry& geometry, std::initializer_list<int> points) {
        auto& skin = *FbxSkin::Create(manager.get(), "skin");
        auto& cluster = *FbxCluster::Create(manager.get(), "bone");
        cluster.SetMode(FbxClusterMode::kNormalize);
        cluster.ConnectLinkNode(FbxNode::Create(manager.get(), "arm"));
        for (const int point : points) cluster.AddIndexWeight(point, 3);
        skin.AddCluster(&cluster);
        geometry.AddDeformer(&skin);
        return cluster;
    }

    FbxGeometryReshaper reshaper{manager.get()};
};

/// Calls visit(position, uv) for every corner of the triangles.
template <class Visit>
void VisitCorners(const FbxMesh& mesh, Visit&& visit) {
    const FbxCornerValues uvs(mesh.GetUVSetElement());
    for (int i = 0; i < mesh.GetPolygonVertexCount(); ++i) {
        const int point = mesh.GetPolygonVertices()[i];
        visit(mesh.GetControlPointAt(point), *uvs.Find(point, i, i / 3));
    }
}

TEST_F(TessellatedSurfaces, AreGridsWithCoordinatesFrom0To1) {
    FbxPatch& patch = MakePatch(FbxPatchDirection::kBezier, 4, 4, 4);
    FbxTransformMatrix pivot;
    pivot.rows[3].x = 5;
    patch.SetPivot(pivot);
    const FbxMesh& mesh = *reshaper.PatchToMesh(&patch);
    EXPECT_EQ(mesh.GetPivot().rows[3].x, 5);
    EXPECT_EQ(mesh.GetControlPointsCount(), 13 * 13);
    EXPECT_EQ(mesh.CountPolygons(), 2 * 12 * 12);
    EXPECT_TRUE(mesh.IsTriangleMesh());
    VisitCorners(mesh, [](const FbxVec4& point, const FbxVec2& uv) {
        EXPECT_NEAR(point.x, 3 * uv.x, 1e-12);
        EXPECT_NEAR(point.y, 3 * uv.y, 1e-12);
    });
    // The normals show the side on which the triangles run counter-clockwise.
    FbxVec4 normal;
    ASSERT_TRUE(mesh.CornerNormalAt(0, 0, normal));
    const auto points = mesh.GetControlPoints();
    const auto corners = mesh.GetPolygonVertices();
    const FbxVec4 front = points[corners[1]]
                              .Difference(points[corners[0]])
                              .Cross3(points[corners[2]].Difference(points[corners[0]]));
    EXPECT_GT(normal.Dot3(front), 0);
    EXPECT_NEAR(normal.Length3(), 1, 1e-12);
    EXPECT_EQ(normal.w, 1);
}

TEST_F(TessellatedSurfaces, GoRoundInClosedDirections) {
    const struct {
        bool uClosed, vClosed;
        int triangles;
    } cases[] = {{true, false, 2 * 4 * 2}, {false, true, 2 * 3 * 3}, {true, true, 2 * 4 * 3}};
    for (const auto& [uClosed, vClosed, triangles] : cases) {
        SCOPED_TRACE(triangles);
        FbxPatch& patch = MakePatch(FbxPatchDirection::kLinear, 4, 3, 1);
        patch.SetClosed(uClosed, vClosed);
        const FbxMesh& mesh = *reshaper.PatchToMesh(&patch);
        EXPECT_EQ(mesh.GetControlPointsCount(), 12);
        EXPECT_EQ(mesh.CountPolygons(), triangles);
        const double columns = uClosed ? 4 : 3, rows = vClosed ? 3 : 2;
        bool reachesEnd = false;
        VisitCorners(mesh, [&](const FbxVec4& point, const FbxVec2& uv) {
            EXPECT_EQ(point.x, std::fmod(std::round(uv.x * columns), 4));
            EXPECT_EQ(point.y, std::fmod(std::round(uv.y * rows), 3));
            reachesEnd |= uv == FbxVec2(1, 1);
        });
        EXPECT_TRUE(reachesEnd);
    }
}

TEST_F(TessellatedSurfaces, MoveWithTheirTargetShapes) {
    FbxPatch& patch = MakePatch(FbxPatchDirection::kLinear, 3, 2, 2);
    auto& blendShape = *FbxBlendShape::Create(manager.get(), "face");
    auto& channel = *FbxBlendShapeChannel::Create(manager.get(), "mouth");
    blendShape.AddChannel(&channel);
    patch.AddDeformer(&blendShape);
    for (const int pointCount : {5, 6}) {  // the first one has too few
        auto& shape = *FbxShape::Create(manager.get(), "smile");
        shape.InitControlPoints(pointCount);
        LayOut(shape.GetControlPoints(), 3, 7);
        channel.AddTargetShape(&shape, 10.0 * pointCount);
    }
    const FbxMesh& mesh = *reshaper.PatchToMesh(&patch);
    const std::vector<FbxShape*> shapes = mesh.CollectShapes();
    ASSERT_EQ(shapes.size(), 1u);
    EXPECT_THAT(shapes[0]->GetBlendShapeChannel()->GetFullWeights(), ElementsAre(60));
    ASSERT_EQ(shapes[0]->GetControlPointsCount(), mesh.GetControlPointsCount());
    for (int i = 0; i < mesh.GetControlPointsCount(); ++i)
        EXPECT_TRUE(shapes[0]->GetControlPointAt(i).IsEqual3(mesh.GetControlPointAt(i).Sum({0, 0, 7, 0})));
}

TEST_F(TessellatedSurfaces, HoldOnToTheirSkin) {
    FbxPatch& patch = MakePatch(FbxPatchDirection::kLinear, 3, 1, 2);
    patch.SetStep(2, 1);
    patch.SetClosed(false, true);
    // Numbers that are no points don't count.
    AddCluster(patch, {0, 2, 3, 1 << 30});
    const FbxMesh& mesh = *reshaper.PatchToMesh(&patch);
    ASSERT_EQ(mesh.GetDeformerCount(), 1);
    const FbxCluster& cluster = *mesh.GetDeformer(0)->As<FbxSkin>()->GetCluster(0);
    EXPECT_STREQ(cluster.GetLinkNode()->GetName(), "arm");
    EXPECT_EQ(cluster.GetMode(), FbxClusterMode::kTotalOne);
    EXPECT_THAT(cluster.GetIndexes(), ElementsAre(0, 1, 3, 4));
    EXPECT_THAT(cluster.GetWeights(), ElementsAre(1, 0.5, 0.5, 1));
}

/// From one point of a cage to one of the surface.
TEST_F(TessellatedSurfaces, AreDrivenByTheirWeightedMap) {
    const FbxMesh& cage = *FbxMesh::Create(manager.get(), "cage");
    const auto addMap = [&](FbxGeometry& surface, int point) {
        auto& map = *FbxGeometryWeightedMap::Create(manager.get(), "");
        map.ConnectSrcObject(const_cast<FbxMesh*>(&cage));
        surface.ConnectSrcObject(&map);
        FbxWeightLinkTable links(1, 100);
        for (const int linked : {point, 99}) links.AddLink(0, linked, 2);  // there is no 99
        map.SetValues(&links);
    };
    const auto getLinks = [&](const FbxMesh* mesh) {
        const auto* map = mesh->GetSrcObject<FbxGeometryWeightedMap>();
        EXPECT_EQ(map->GetSourceGeometry(), &cage);
        std::vector<std::pair<int, double>> links;
        for (int i = 0; i < map->GetValues()->GetLinkCount(FbxWeightLinkTable::kSource, 0); ++i) {
            const auto link = map->GetValues()->GetLink(FbxWeightLinkTable::kSource, 0, i);
            links.emplace_back(link.other, link.weight);
        }
        return links;
    };
    FbxPatch& patch = MakePatch(FbxPatchDirection::kLinear, 3, 1, 2);
    patch.SetStep(2, 1);
    patch.SetClosed(false, true);
    addMap(patch, 2);
    EXPECT_THAT(getLinks(reshaper.PatchToMesh(&patch)), ElementsAre(std::pair(3, 1.0), std::pair(4, 2.0)));

    auto& surface = MakeNurbs<FbxNurbsSurface>(3, 2, 2);
    addMap(surface, 2);
    const FbxMesh* mesh = reshaper.NurbsToMesh(reshaper.NurbsSurfaceToNurbs(&surface));
    for (const auto& [vertex, weight] : getLinks(mesh))
        EXPECT_GT(mesh->GetControlPointAt(vertex).x, 1) << "near the point that the map leads to";
}

TEST_F(TessellatedSurfaces, ComeFromBothClassesOfNurbs) {
    const FbxMesh& mesh = *reshaper.NurbsToMesh(&MakeNurbs<FbxNurbs>(4, 3, 3));
    EXPECT_EQ(mesh.GetControlPointsCount(), 5 * 3);
    EXPECT_NEAR(mesh.GetControlPointAt(4).x, 3, 1e-7);

    // Unless normals are flipped, U and V change places.
    auto& surface = MakeNurbs<FbxNurbsSurface>(3, 2, 2);
    surface.GetControlPoints()[4].w = 5;
    AddCluster(surface, {4});
    FbxNurbs& swapped = *reshaper.NurbsSurfaceToNurbs(&surface);
    EXPECT_EQ(swapped.u.count, 2);
    EXPECT_TRUE(swapped.GetControlPointAt(2).IsEqual3({1, 0, 0, 1}));
    EXPECT_EQ(swapped.GetControlPointAt(3).w, 1) << "weights aren't kept";
    EXPECT_THAT(swapped.GetDeformer(0)->As<FbxSkin>()->GetCluster(0)->GetIndexes(), ElementsAre(3));
    EXPECT_NE(reshaper.NurbsToMesh(&swapped), nullptr);
    surface.SetFlipNormals(true);
    EXPECT_EQ(reshaper.NurbsSurfaceToNurbs(&surface)->u.count, 3);
}

TEST_F(TessellatedSurfaces, CanBeCopiedWithUAndVExchanged) {
    auto& surface = MakeNurbs<FbxNurbsSurface>(3, 2, 2);
    AddCluster(surface, {4});
    FbxNurbsCurve& curve = *FbxNurbsCurve::Create(manager.get(), "");
    curve.InitControlPoints(1, FbxNurbsCurve::kOpen);
    curve.dimension = 2;
    curve.GetControlPoints()[0] = {1, 2, 0, 1};
    FbxNode& trim = *FbxNode::Create(manager.get(), "trim");
    trim.SetNodeAttribute(&curve);
    surface.ConnectSrcObject(&trim);

    const auto indicesOf = [](const FbxNurbsSurface& copy) {
        return copy.GetDeformer(0)->As<FbxSkin>()->GetCluster(0)->GetIndexes();
    };
    const FbxNurbsSurface& swapped = *reshaper.CopyNurbsSurfaceSwappingUV(&surface, true, true);
    EXPECT_EQ(swapped.v.count, 3);
    EXPECT_TRUE(swapped.GetControlPointAt(2).IsEqual3({1, 0, 0, 1}));
    EXPECT_THAT(indicesOf(swapped), ElementsAre(3));
    const auto* copiedCurve = swapped.GetSrcObject<FbxNode>()->GetNodeAttribute()->As<FbxNurbsCurve>();
    EXPECT_TRUE(copiedCurve->GetControlPointAt(0).IsEqual3({2, 1, 0, 1}));
    EXPECT_TRUE(curve.GetControlPointAt(0).IsEqual3({1, 2, 0, 1}));
    EXPECT_THAT(indicesOf(*reshaper.CopyNurbsSurfaceSwappingUV(&surface, true, false)), ElementsAre(4));
    EXPECT_THAT(indicesOf(surface), ElementsAre(4));
}

TEST_F(TessellatedSurfaces, AreNothingWhenTheyMakeNoSense) {
    EXPECT_EQ(reshaper.PatchToMesh(nullptr), nullptr);
    EXPECT_EQ(reshaper.PatchToMesh(&MakePatch(FbxPatchDirection::kBezier, 1, 1, 4)), nullptr);
    FbxPatch& incomplete = MakePatch(FbxPatchDirection::kLinear, 3, 3, 1);
    incomplete.SetControlPointCount(8);
    EXPECT_EQ(reshaper.PatchToMesh(&incomplete), nullptr);
    FbxNurbs& nurbs = MakeNurbs<FbxNurbs>(4, 4, 4);
    std::ranges::fill(nurbs.u.knots, 1);
    EXPECT_EQ(reshaper.NurbsToMesh(&nurbs), nullptr);
}

/// A few bytes of a file can ask for any number of vertices.
TEST_F(TessellatedSurfaces, AreLeftOutWhenALoadCannotAffordThem) {
    const FbxPatch &fine = MakePatch(FbxPatchDirection::kLinear, 4, 4, 100),
                   &plain = MakePatch(FbxPatchDirection::kLinear, 4, 4, 1);
    {
        const SpentLoad load(*manager, 1'000'000);
        EXPECT_EQ(reshaper.PatchToMesh(&fine), nullptr);
        EXPECT_NE(reshaper.PatchToMesh(&plain), nullptr) << "its vertices are as many as its control points";
    }
    EXPECT_EQ(reshaper.PatchToMesh(&fine)->GetControlPointsCount(), 301 * 301) << "a load of its own";
}

TEST_F(TessellatedSurfaces, LoseOneStepAtATimeAsASceneGrows) {
    constexpr std::int64_t kAffordable = 10'000'000;
    std::vector<FbxGeometry*> panels;
    for (int steps = 8; steps > 1;) {
        panels.push_back(panels.empty() ? &MakePatch(FbxPatchDirection::kBezier, 4, 4, 8) : panels[0]);
        const double power = FbxFindStepPower(panels, kAffordable);
        ASSERT_LE(std::ssize(panels) * FbxGetSurfaceCost(*panels[0], power), kAffordable / 5 * 4)
            << "the rest is for other meshes, also where all steps would just fit";
        const int left = FbxReduceSteps(8, power);
        ASSERT_THAT(left, AnyOf(steps, steps - 1)) << panels.size();
        steps = left;
    }
    EXPECT_GT(panels.size(), 500) << "as many as there is room for";
}

TEST_F(TessellatedSurfaces, FitAndStayRoundWhereALoadCannotAffordAllSteps) {
    FbxScene& scene = *FbxScene::Create(manager.get(), "");
    const auto add = [&](FbxGeometry& surface) {
        scene.ConnectSrcObject(&surface);
        FbxNode& node = *FbxNode::CreateInContainer(&scene, "");
        node.SetNodeAttribute(&surface);
        return &node;
    };
    // Both halves of a long wire with a radius of 1, and a sheet that asks for more than all can have.
    FbxNode* halves[2];
    for (const int side : {0, 1}) {
        FbxPatch& half = MakePatch(FbxPatchDirection::kBezier, 4, 4, 8);
        for (int i = 0; i < 16; ++i) {
            const double bulge = (side ? -4 : 4) / 3.0;
            const double across[][2] = {{1, 0}, {1, bulge}, {-1, bulge}, {-1, 0}};
            half.GetControlPoints()[i] = {across[i % 4][0], across[i % 4][1], 1000.0 * (i / 4), 1};
        }
        halves[side] = add(half);
    }
    const FbxNode* const sheet = add(MakePatch(FbxPatchDirection::kLinear, 2, 2, 5'000'000));

    FbxNurbs& damaged = MakeNurbs<FbxNurbs>(4, 4, 4);
    damaged.u.order = 2'000'000'000;
    const FbxNode* const leftOut = add(damaged);

    const SpentLoad load(*manager, 20'000'000);
    EXPECT_FALSE(reshaper.TessellateScene(&scene));
    EXPECT_EQ(leftOut->GetNodeAttribute(), &damaged);
    EXPECT_GT(sheet->GetMesh()->GetControlPointsCount(), 100 * 100);
    const FbxMesh &above = *halves[0]->GetMesh(), &below = *halves[1]->GetMesh();
    ASSERT_EQ(above.GetControlPointsCount(), below.GetControlPointsCount());
    for (int i = 0; i < above.GetPolygonVertexCount(); i += 3) {
        const FbxVec4 a = above.GetControlPointAt(above.GetPolygonVertices()[i]),
                      b = above.GetControlPointAt(above.GetPolygonVertices()[i + 2]);
        EXPECT_NEAR(std::hypot(a.x + b.x, a.y + b.y) / 2, 1, 0.03);
    }
    for (int i = 0; i < above.GetControlPointsCount(); ++i) {
        const FbxVec4 &point = above.GetControlPointAt(i), &other = below.GetControlPointAt(i);
        EXPECT_TRUE(point.IsEqual3({other.x, -other.y, other.z, 1})) << "mirrored, so both sides meet";
    }
}

TEST_F(TessellatedSurfaces, DoNotGrowWithPointsThatNothingShows) {
    // Only the last two columns have a knot interval with a length.
    constexpr int kColumns = 10'000, kSamples = 20'000;
    FbxNurbs& nurbs = MakeNurbs<FbxNurbs>(kColumns, 2, 2);
    std::ranges::fill(nurbs.u.knots, 0);
    nurbs.u.knots[kColumns] = nurbs.u.knots[kColumns + 1] = 1;
    nurbs.SetStep(1, kSamples);
    auto& blendShape = *FbxBlendShape::Create(manager.get(), "face");
    nurbs.AddDeformer(&blendShape);
    auto& shape = *FbxShape::Create(manager.get(), "smile");
    shape.InitControlPoints(nurbs.GetControlPointsCount());
    for (int i = 0; i < 5; ++i) {
        auto& channel = *FbxBlendShapeChannel::Create(manager.get(), "mouth");
        blendShape.AddChannel(&channel);
        channel.AddTargetShape(&shape);
    }
    // Each channel takes a copy of the shape: there is room for the surface and two of them.
    const SpentLoad load(*manager, 35'000'000);
    const FbxMesh* mesh = reshaper.NurbsToMesh(&nurbs);
    ASSERT_NE(mesh, nullptr);
    EXPECT_NEAR(mesh->GetControlPointAt(1).x, kColumns - 1, 1e-3);
    EXPECT_EQ(mesh->GetShapeCount(), 2);
}

}  // namespace
}  // namespace fbxkit::test
