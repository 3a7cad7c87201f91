#include <gmock/gmock.h>

#include "fbxkit/geometry/line.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/geometry/sub_div.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "tests/geometry/meshes.h"

namespace fbxkit::test {
namespace {

using ::testing::ElementsAre;

class Surfaces : public GeometryTest {};

TEST_F(Surfaces, SizeTheirKnotVectorsByOrderAndForm) {
    struct Case {
        int order;
        int count;
        int surfaceType;
        int curveType;
        int knotCount;
    };
    const Case cases[] = {
        {4, 5, FbxNurbsDirection::kPeriodic, FbxNurbsCurve::kPeriodic, 12},
        {4, 5, FbxNurbsDirection::kClosed, FbxNurbsCurve::kClosed, 10},
        {4, 5, FbxNurbsDirection::kOpen, FbxNurbsCurve::kOpen, 9},
        {4, 5, 65280, FbxNurbsCurve::kUnset, 9},
        {-9, 5, FbxNurbsDirection::kOpen, FbxNurbsCurve::kOpen, 0},
        {std::numeric_limits<int>::min(), 5, FbxNurbsDirection::kPeriodic, FbxNurbsCurve::kPeriodic, 0},
    };
    for (const Case& c : cases) {
        FbxNurbs& nurbs = *FbxNurbs::Create(manager.get(), "");
        nurbs.SetOrder(1, c.order);
        nurbs.InitControlPoints(2, FbxNurbsDirection::kOpen, c.count, c.surfaceType);
        EXPECT_EQ(nurbs.GetControlPointsCount(), 2 * c.count);
        EXPECT_EQ(nurbs.GetVKnotCount(), c.knotCount);
        EXPECT_EQ(nurbs.GetVKnotVector().size(), static_cast<std::size_t>(c.knotCount));
        EXPECT_EQ(nurbs.GetVMultiplicityVector().size(), static_cast<std::size_t>(c.count));

        FbxNurbsCurve& curve = *FbxNurbsCurve::Create(manager.get(), "");
        curve.order = c.order;
        curve.InitControlPoints(c.count, c.curveType);
        EXPECT_EQ(curve.GetKnotCount(), c.knotCount);
        EXPECT_EQ(curve.knots.size(), static_cast<std::size_t>(c.knotCount));
        EXPECT_EQ(curve.IsValid(), c.order > 0);
    }
}

TEST_F(Surfaces, GetNoMemoryForSizesThatNoFileMayHave) {
    FbxNurbsSurface& surface = *FbxNurbsSurface::Create(manager.get(), "");
    for (const auto& [order, u, v] : {std::tuple{4, -1, 4}, {4, 1 << 16, 1 << 16}, {2'000'000'000, 2, 2}}) {
        surface.SetOrder(order, order);
        surface.InitControlPoints(u, FbxNurbsDirection::kOpen, v, FbxNurbsDirection::kOpen);
        EXPECT_LE(surface.GetControlPointsCount(), 4);
        EXPECT_LE(surface.u.knots.size(), 4u);
    }
    FbxPatch& patch = *FbxPatch::Create(manager.get(), "");
    patch.InitControlPoints(1 << 16, 0, 1 << 16, 0);
    EXPECT_EQ(patch.GetControlPointsCount(), 0);
    patch.InitControlPoints(4, FbxPatchDirection::kBezier, 4, FbxPatchDirection::kBSpline);
    EXPECT_EQ(patch.GetControlPointsCount(), 16);
}

TEST_F(Surfaces, CheckTheirKnots) {
    struct Case {
        std::vector<double> knots;
        bool isValid;
    };
    const Case cases[] = {
        {{0, 0, 0, 1, 1, 1}, true},  {{0, 1, 2, 3, 4, 5}, true},
        {{0, 0, 0, 0, 1, 1}, false},  // more than the order
        {{0, 1, 2, 1, 4, 5}, false}, {{0, 1, 2, NAN, 4, 5}, false},
    };
    for (const Case& c : cases) {
        FbxNurbsSurface& surface = *FbxNurbsSurface::Create(manager.get(), "");
        surface.SetOrder(3, 3);
        surface.InitControlPoints(3, FbxNurbsDirection::kOpen, 3, FbxNurbsDirection::kOpen);
        std::ranges::copy(cases[0].knots, surface.GetUKnotVector().begin());
        std::ranges::copy(c.knots, surface.GetVKnotVector().begin());
        EXPECT_EQ(surface.IsValid(), c.isValid) << testing::PrintToString(c.knots);
        surface.SetControlPointCount(8);
        EXPECT_FALSE(surface.IsValid());
    }
}

TEST_F(Surfaces, AreCopiedWithAllTheyHave) {
    FbxNurbsSurface& surface = *FbxNurbsSurface::Create(manager.get(), "surface");
    surface.SetOrder(2, 3);
    surface.InitControlPoints(2, FbxNurbsDirection::kClosed, 3, FbxNurbsDirection::kOpen);
    surface.SetFlipNormals(true);
    FbxTransformMatrix pivot;
    pivot.rows[3].x = 5;
    surface.SetPivot(pivot);
    FbxNurbsSurface& copy = *FbxNurbsSurface::Create(manager.get(), "");
    copy.Copy(surface);
    EXPECT_EQ(copy.u.type, FbxNurbsDirection::kClosed);
    EXPECT_EQ(copy.v.knots.size(), 6u);
    EXPECT_TRUE(copy.GetFlipNormals());
    EXPECT_EQ(copy.GetPivot().rows[3].x, 5);
    copy.Copy(*FbxNurbs::Create(manager.get(), ""));
    EXPECT_EQ(copy.GetControlPointsCount(), 6) << "of another class";
}

TEST_F(Surfaces, LinesRefuseIndicesThatLeadNowhere) {
    FbxLine& line = *FbxLine::Create(manager.get(), "");
    line.InitControlPoints(3);
    line.ResizeIndexArray(4);
    EXPECT_TRUE(line.SetPointIndex(2, 1, true));
    EXPECT_FALSE(line.SetPointIndex(3, 1));
    EXPECT_FALSE(line.SetPointIndex(0, 4));
    EXPECT_FALSE(line.AddSegmentEnd(1));
    EXPECT_FALSE(line.AddSegmentEnd(4));
    EXPECT_TRUE(line.AddSegmentEnd(3));
    EXPECT_EQ(Ints(line.GetIndexArray()), (std::vector{0, 2, 0, 0}));
    EXPECT_EQ(Ints(line.GetEndPointArray()), (std::vector{1, 3}));
    line.ResizeIndexArray(0);
    EXPECT_EQ(line.GetEndPointCount(), 0);
}

TEST_F(Surfaces, BoundariesStartTrimRegions) {
    FbxTrimNurbsSurface& surface = *FbxTrimNurbsSurface::Create(manager.get(), "");
    for (const bool startsRegion : {false, false, true, false}) {
        FbxBoundary& boundary = *FbxBoundary::Create(manager.get(), "");
        boundary.RootProperty().CreateChild("Outer", kBoolType).Set(startsRegion);
        surface.ConnectSrcObject(&boundary);
    }
    surface.RebuildTrimRegions();
    EXPECT_EQ(Ints(surface.GetTrimRegionStarts()), (std::vector{0, 2}));
}

TEST_F(Surfaces, ShapesAreRelativeUnlessBothPropertiesSayOtherwise) {
    FbxShape& shape = *FbxShape::Create(manager.get(), "");
    EXPECT_FALSE(shape.IsAbsoluteMode());
    shape.AbsoluteMode().Set(true);
    EXPECT_FALSE(shape.IsAbsoluteMode());
    shape.LegacyStyle().Set(false);
    EXPECT_TRUE(shape.IsAbsoluteMode());
    shape.AddControlPointIndex(-1);
    shape.AddControlPointIndex(4);
    EXPECT_EQ(Ints(shape.GetControlPointIndices()), std::vector{4});
    EXPECT_EQ(shape.GetBaseGeometry(), nullptr);
}

TEST_F(Surfaces, LevelsOfSubdivisionStartWithoutMeshes) {
    FbxMesh* mesh = FbxMesh::Create(manager.get(), "");
    FbxSubDiv& surface = *FbxSubDiv::Create(manager.get(), "");
    surface.SetLevelCount(3, 0, 3);
    surface.SetBaseMesh(mesh);
    surface.SetFinestMesh(mesh);
    surface.SetLevelCount(2'000'000'000, 0, 3);
    EXPECT_EQ(surface.GetBaseMesh(), mesh);
    EXPECT_EQ(surface.GetFinestMesh(), nullptr);
    surface.SetLevelCount(0, 0, 3);
    EXPECT_EQ(surface.GetBaseMesh(), nullptr);
    surface.SetBaseMesh(mesh);
    mesh->Destroy();
    EXPECT_EQ(surface.GetBaseMesh(), nullptr);
}

}  // namespace
}  // namespace fbxkit::test
