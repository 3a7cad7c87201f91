#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <vector>

#include "fbxkit/deformation/weight_link_table.h"
#include "fbxkit/geometry/patch.h"
#include "fbxkit/triangulation/nurbs_evaluator.h"
#include "fbxkit/triangulation/patch_evaluator.h"

namespace fbxkit {
namespace {

using Points = std::vector<FbxVec4>;

struct Grid {
    int columns = 0, rows = 0;
    Points vertices, normals;
    const FbxVec4& At(int column, int row) const { return vertices[row * columns + column]; }
};

Grid Evaluate(FbxSurfaceEvaluator& evaluator, const Points& controlPoints) {
    Grid grid{evaluator.GetUVertexCount(), evaluator.GetVVertexCount(), {}, {}};
    grid.vertices.resize(evaluator.GetVertexCount());
    grid.normals.resize(evaluator.GetVertexCount());
    evaluator.Evaluate(controlPoints, grid.vertices, grid.normals);
    return grid;
}

/// A wavy sheet.
Points MakeSheet(int columns, int rows) {
    Points points;
    for (int v = 0; v < rows; ++v) {
        for (int u = 0; u < columns; ++u) points.emplace_back(u, v, std::sin(u * 1.3 + v * v), 1);
    }
    return points;
}

void ExpectNear(const FbxVec4& a, const FbxVec4& b, double tolerance = 1e-7) {
    EXPECT_LT(a.Distance3(b), tolerance)
        << a.x << ' ' << a.y << ' ' << a.z << " and " << b.x << ' ' << b.y << ' ' << b.z;
}

/// De Casteljau's construction, in both directions.
FbxVec4 BezierPoint(Points points, int columns, double s, double t) {
    auto reduce = [](Points row, double at) {
        for (; row.size() > 1; row.pop_back()) {
            for (std::size_t i = 0; i + 1 < row.size(); ++i)
                row[i] = row[i].Scaled(1 - at).Sum(row[i + 1].Scaled(at));
        }
        return row[0];
    };
    Points column;
    for (std::size_t start = 0; start < points.size(); start += columns)
        column.push_back(reduce({points.begin() + start, points.begin() + start + columns}, s));
    return reduce(column, t);
}

TEST(PatchEvaluator, FollowsBezierPatches) {
    const Points sheet = MakeSheet(4, 4);
    const auto direction = FbxSamplePatchDirection(FbxPatchDirection::kBezier, 4, 4, false);
    FbxSurfaceEvaluator evaluator(direction, direction);
    const Grid grid = Evaluate(evaluator, sheet);
    ASSERT_EQ(grid.columns, 13);
    ASSERT_EQ(grid.rows, 13);
    for (int row = 0; row < 13; ++row) {
        for (int column = 0; column < 13; ++column)
            ExpectNear(grid.At(column, row), BezierPoint(sheet, 4, column / 12.0, row / 12.0));
    }
}

TEST(PatchEvaluator, RunsThroughOrNearItsControlPoints) {
    // The point of a single row at the start of the second interval.
    const Points row = {{0, 0, 0, 1}, {6, 0, 0, 1}, {6, 6, 0, 1}, {0, 6, 0, 1}, {0, 0, 6, 1}, {6, 6, 6, 1}};
    const struct {
        int type;
        int openCount, closedCount;
        FbxVec4 second;
    } cases[] = {
        {FbxPatchDirection::kBezier, 13, 24, row[3]},   {FbxPatchDirection::kQuadraticBezier, 17, 24, row[2]},
        {FbxPatchDirection::kCardinal, 13, 24, row[2]}, {FbxPatchDirection::kBSpline, 13, 24, {5, 5, 0, 1}},
        {FbxPatchDirection::kLinear, 21, 24, row[1]},
    };
    const int sampleOfSecond[] = {12, 8, 4, 4, 4};
    for (const auto& [type, openCount, closedCount, second] : cases) {
        SCOPED_TRACE(type);
        const auto across = FbxSamplePatchDirection(FbxPatchDirection::kLinear, 1, 1, true);
        FbxSurfaceEvaluator open(FbxSamplePatchDirection(type, 6, 4, false), across);
        FbxSurfaceEvaluator closed(FbxSamplePatchDirection(type, 6, 4, true), across);
        EXPECT_EQ(open.GetUVertexCount(), openCount);
        EXPECT_EQ(closed.GetUVertexCount(), closedCount);
        ExpectNear(Evaluate(open, row).At(sampleOfSecond[type], 0), second);
        ExpectNear(Evaluate(closed, row).At(sampleOfSecond[type], 0), second);
    }
}

TEST(PatchEvaluator, TakesABasisOfTheCallersOwn) {
    const Points row = {{0, 0, 0, 1}, {6, 0, 0, 1}, {6, 6, 0, 1}, {0, 6, 0, 1}};
    const auto across = FbxSamplePatchDirection(FbxPatchDirection::kLinear, 1, 1, true);
    // Without tension the curve goes straight from point to point.
    FbxSurfaceEvaluator straight(FbxSamplePatchDirection(FbxCardinalBasis(0), 4, 2, false), across);
    ExpectNear(Evaluate(straight, row).At(1, 0), {6, 3, 0, 1});
    const FbxPatchBasis steps = {1, 2, {{{0, 0, 0, 1}}}};  // each second control point
    FbxSurfaceEvaluator stepped(FbxSamplePatchDirection(steps, 4, 1, false), across);
    ExpectNear(Evaluate(stepped, row).At(2, 0), row[2]);
    EXPECT_EQ(FbxSamplePatchDirection(FbxPatchBasis{4, 0, {}}, 4, 1, false).GetCount(), 0);
}

/// Knots that make one span a Bezier patch.
std::vector<double> BezierKnots(int order) {
    std::vector<double> knots(2 * order, 0);
    std::fill(knots.begin() + order, knots.end(), 2);
    return knots;
}

TEST(NurbsEvaluator, FollowsSurfacesOfEveryOrder) {
    for (int order = 2; order <= 7; ++order) {
        SCOPED_TRACE(order);
        const Points sheet = MakeSheet(order, 4);
        FbxSurfaceEvaluator evaluator(FbxSampleNurbsDirection(order, order, BezierKnots(order), 4, false),
                                      FbxSampleNurbsDirection(4, 4, BezierKnots(4), 2, false));
        const Grid grid = Evaluate(evaluator, sheet);
        ASSERT_EQ(grid.columns, 5);
        ASSERT_EQ(grid.rows, 3);
        for (int row = 0; row < 3; ++row) {
            for (int column = 0; column < 5; ++column)
                ExpectNear(grid.At(column, row), BezierPoint(sheet, order, column / 4.0, row / 2.0), 1e-6);
        }
    }
}

TEST(NurbsEvaluator, MakesRoundThingsOfWeights) {
    // A quarter of a cylinder around z.
    const Points points = {{1, 0, 0, 1}, {1, 1, 0, 1}, {0, 1, 0, 1},
                           {1, 0, 3, 1}, {1, 1, 3, 1}, {0, 1, 3, 1}};
    for (const double scale : {1.0, 2.0}) {
        const double middle = scale * std::sqrt(0.5);
        FbxSurfaceEvaluator evaluator(FbxSampleNurbsDirection(3, 3, BezierKnots(3), 8, false),
                                      FbxSampleNurbsDirection(2, 2, BezierKnots(2), 1, false),
                                      {scale, middle, scale, scale, middle, scale});
        const Grid grid = Evaluate(evaluator, points);
        for (int i = 0; i < evaluator.GetVertexCount(); ++i) {
            const FbxVec4 outward(grid.vertices[i].x, grid.vertices[i].y, 0, 0);
            EXPECT_NEAR(outward.Length3(), 1, 1e-12);
            FbxVec4 normal = grid.normals[i];
            normal.Normalize3();
            ExpectNear(normal, outward.Negated());
        }
        FbxWeightLinkTable table(6, evaluator.GetVertexCount());
        evaluator.FillLinkTable(table);
        EXPECT_DOUBLE_EQ(table.GetLink(FbxWeightLinkTable::kDestination, 0, 0).weight, scale);
    }
}

TEST(NurbsEvaluator, ClosesDirectionsAlsoWithoutTheLastKnots) {
    const Points ring = {{2, 0, 0, 1},  {1, 2, 0, 1},   {-1, 2, 0, 1},
                         {-2, 0, 0, 1}, {-1, -2, 0, 1}, {1, -2, 0, 1}};
    std::vector<double> knots;
    for (int i = 0; i < 6 + 2 * 4 - 1; ++i) knots.push_back(i);
    const auto across = FbxSamplePatchDirection(FbxPatchDirection::kLinear, 1, 1, true);
    Points periodic;
    for (const std::size_t given : {knots.size(), std::size_t{6 + 4 + 1}}) {
        FbxSurfaceEvaluator evaluator(FbxSampleNurbsDirection(4, 6, std::span(knots).first(given), 4, true),
                                      across);
        const Grid grid = Evaluate(evaluator, ring);
        ASSERT_EQ(grid.columns, 24);
        // Uniform cubic splines pass a control point at 2/3 of it and 1/6 of both neighbours.
        for (int i = 0; i < 6; ++i) {
            const FbxVec4 expected =
                ring[i].Sum(ring[(i + 2) % 6]).Scaled(1. / 6).Sum(ring[(i + 1) % 6].Scaled(2. / 3));
            ExpectNear(grid.At(4 * i, 0), expected);
        }
    }
}

TEST(NurbsEvaluator, SkipsIntervalsWithoutLength) {
    // A bend at the knot that comes twice in a chain of parabolas.
    const Points points = {{0, 0, 0, 1}, {0, 2, 0, 1}, {2, 2, 0, 1}, {4, 2, 0, 1}, {4, 0, 0, 1}};
    FbxSurfaceEvaluator evaluator(
        FbxSampleNurbsDirection(3, 5, std::vector<double>{0, 0, 0, 1, 1, 2, 2, 2}, 2, false),
        FbxSamplePatchDirection(FbxPatchDirection::kLinear, 1, 1, true));
    const Grid grid = Evaluate(evaluator, points);
    ASSERT_EQ(grid.columns, 5);
    const FbxVec4 expected[] = {{0, 0, 0, 1}, {0.5, 1.5, 0, 1}, {2, 2, 0, 1}, {3.5, 1.5, 0, 1}, {4, 0, 0, 1}};
    for (int i = 0; i < 5; ++i) ExpectNear(grid.At(i, 0), expected[i], 1e-6);
}

TEST(SurfaceEvaluator, LinksVerticesWithWhatMovesThem) {
    const Points sheet = MakeSheet(6, 5);
    FbxSurfaceEvaluator evaluator(FbxSamplePatchDirection(FbxPatchDirection::kBSpline, 6, 3, true),
                                  FbxSamplePatchDirection(FbxPatchDirection::kCardinal, 5, 2, false));
    const Grid grid = Evaluate(evaluator, sheet);
    FbxWeightLinkTable table(30, evaluator.GetVertexCount());
    evaluator.FillLinkTable(table);
    for (int vertex = 0; vertex < evaluator.GetVertexCount(); ++vertex) {
        FbxVec4 sum;
        for (int i = 0; i < table.GetLinkCount(FbxWeightLinkTable::kDestination, vertex); ++i) {
            const auto [point, weight] = table.GetLink(FbxWeightLinkTable::kDestination, vertex, i);
            EXPECT_NE(weight, 0);
            sum.AddInPlace(sheet[point].Scaled(weight));
        }
        ExpectNear(grid.vertices[vertex], sum);
    }
}

TEST(SurfaceEvaluator, GivesPolesANormal) {
    // Half a ball whose first row is one point.
    Points points;
    for (int v = 0; v < 4; ++v) {
        for (int u = 0; u < 6; ++u)
            points.emplace_back(v * std::cos(u * std::numbers::pi / 3),
                                v * std::sin(u * std::numbers::pi / 3), -v * v, 1);
    }
    FbxSurfaceEvaluator evaluator(FbxSamplePatchDirection(FbxPatchDirection::kBSpline, 6, 2, true),
                                  FbxSamplePatchDirection(FbxPatchDirection::kBezier, 4, 2, false));
    const Grid grid = Evaluate(evaluator, points);
    for (int column = 0; column < grid.columns; ++column) {
        EXPECT_GT(grid.normals[column].Length3(), 1e-3);
        ExpectNear(grid.normals[column], grid.normals[0]);
    }
}

TEST(SurfaceEvaluator, RefusesWhatCannotBeEvaluated) {
    const std::vector<double> knots = {0, 0, 0, 0, 1, 1, 1, 1};
    auto nurbs = [](int order, int count, const std::vector<double>& given, int step, bool isClosed = false) {
        return FbxSampleNurbsDirection(order, count, given, step, isClosed);
    };
    const struct {
        const char* name;
        FbxDirectionSamples direction;
        bool isValid;
    } cases[] = {
        {"fine", nurbs(4, 4, knots, 4), true},
        {"no steps", nurbs(4, 4, knots, 0), true},
        {"fewer than no steps", nurbs(4, 4, knots, -1), false},
        {"too many steps", nurbs(4, 4, knots, 2'000'000'000), false},
        {"order 0", nurbs(0, 4, knots, 4), false},
        {"order 1000", nurbs(1000, 4, knots, 4), false},
        {"too few control points", nurbs(4, 3, knots, 4), false},
        {"no control point", nurbs(4, 0, knots, 4, true), false},
        {"too few knots", nurbs(4, 5, knots, 4), false},
        {"equal knots", nurbs(4, 4, std::vector<double>(8, 1), 4), false},
        {"falling knots", nurbs(4, 4, {0, 0, 0, 1, 0, 1, 1, 1}, 4), false},
        {"endless knots", nurbs(4, 4, {0, 0, 0, 0, INFINITY, INFINITY, INFINITY, INFINITY}, 4), false},
        {"small patch", FbxSamplePatchDirection(FbxPatchDirection::kBezier, 3, 4, false), false},
        {"empty patch", FbxSamplePatchDirection(FbxPatchDirection::kLinear, 0, 4, true), false},
        {"patch with too many steps",
         FbxSamplePatchDirection(FbxPatchDirection::kBezier, 4, 2'000'000'000, false), false},
        {"patch with fewer than no steps", FbxSamplePatchDirection(FbxPatchDirection::kBezier, 4, -4, false),
         false},
    };
    const auto across = FbxSamplePatchDirection(FbxPatchDirection::kLinear, 2, 1, false);
    for (const auto& [name, direction, isValid] : cases) {
        EXPECT_EQ(FbxSurfaceEvaluator(direction, across).IsValid(), isValid) << name;
        EXPECT_EQ(FbxSurfaceEvaluator(across, direction).IsValid(), isValid) << name;
    }
    const auto fine = FbxSamplePatchDirection(FbxPatchDirection::kLinear, 2, 20'000, false);
    EXPECT_FALSE(FbxSurfaceEvaluator(fine, fine).IsValid()) << "too many vertices";
    EXPECT_FALSE(FbxSurfaceEvaluator(across, across, {1, 1, 1}).IsValid()) << "a weight is missing";
}

}  // namespace
}  // namespace fbxkit
