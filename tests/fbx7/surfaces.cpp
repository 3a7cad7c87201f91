#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>

#include "fbxkit/geometry/line.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit {
namespace {

using test::FbxField;
using test::LoadedScene;
using test::SceneFields;
using test::SceneObject;
using testing::ElementsAre;

/// A file with one geometry, given by its fields. A field of the same name takes the place of another.
class GeometryFile {
public:
    GeometryFile(std::string subType, std::vector<FbxField> fields)
        : subType(std::move(subType)), fields(std::move(fields)) {}
    GeometryFile With(const FbxField& field) const {
        GeometryFile changed = *this;
        std::erase_if(changed.fields, [&](const FbxField& old) { return old.name == field.name; });
        changed.fields.push_back(field);
        return changed;
    }
    LoadedScene Load() const {
        return LoadedScene(SceneFields({SceneObject("Geometry", 1, "It", subType, fields)}));
    }

private:
    std::string subType;
    std::vector<FbxField> fields;
};

FbxField Doubles(const char* name, std::vector<double> values) {
    return {name, {std::move(values)}};
}

/// Points in a grid with the weight 1.
std::vector<double> Grid(int uCount, int vCount) {
    std::vector<double> points;
    for (int v = 0; v < vCount; ++v) {
        for (int u = 0; u < uCount; ++u) points.insert(points.end(), {1.0 * u, 1.0 * v, 0, 1});
    }
    return points;
}

GeometryFile NurbsFile() {
    return {"Nurb",
            {{"NurbVersion", {101}},
             {"NurbOrder", {2, 3}},
             {"Form", {"open", "Closed"}},
             {"SurfaceDisplay", {4, 5, 6}},
             {"Dimensions", {2, 3}},
             Doubles("Points", Grid(2, 3)),
             {"MultiplicityU", {std::vector<std::int32_t>{1, 2}}},
             Doubles("KnotVectorU", {0, 0, 1, 1}),
             Doubles("KnotVectorV", {0, 1, 2, 3, 4, 5, 6})}};
}
GeometryFile NurbsSurfaceFile() {
    return {"NurbsSurface",
            {{"NurbsSurfaceOrder", {2, 2}},
             {"Dimensions", {2, 2}},
             Doubles("Points", Grid(2, 2)),
             Doubles("KnotVectorU", {0, 0, 1, 1}),
             Doubles("KnotVectorV", {0, 0, 1, 1}),
             {"FlipNormals", {1}}}};
}
GeometryFile CurveFile() {
    return {"NurbsCurve",
            {{"Order", {2}},
             {"Form", {"Open"}},
             {"Dimension", {2}},
             {"Rational", {1}},
             Doubles("Points", Grid(3, 1)),
             Doubles("KnotVector", {0, 0, 1, 2, 2})}};
}

TEST(Fbx7Surfaces, NurbsHaveBothDirections) {
    const LoadedScene loaded = NurbsFile().Load();
    const auto* nurbs = loaded.Find<FbxNurbs>("It");
    ASSERT_NE(nurbs, nullptr) << loaded.Message();
    EXPECT_EQ(nurbs->u.type, FbxNurbsDirection::kOpen);
    EXPECT_EQ(nurbs->v.type, FbxNurbsDirection::kClosed);
    EXPECT_EQ(nurbs->surfaceDisplayMode, 4);
    EXPECT_EQ(nurbs->u.step, 5);
    EXPECT_EQ(nurbs->v.step, 6);
    EXPECT_THAT(nurbs->u.knots, ElementsAre(0, 0, 1, 1));
    EXPECT_THAT(nurbs->u.multiplicities, ElementsAre(1, 2));
    ASSERT_EQ(nurbs->GetControlPointsCount(), 6);
    EXPECT_EQ(nurbs->GetControlPointAt(5).y, 2);
    EXPECT_EQ(nurbs->GetControlPointAt(5).w, 1);

    const LoadedScene old = NurbsFile()
                                .With({"NurbVersion", {100}})
                                .With(Doubles("KnotVectorV", {0, 1, 2, 3, 4, 5, 6, 7}))
                                .Load();
    ASSERT_NE(old.Find<FbxNurbs>("It"), nullptr) << old.Message();
    EXPECT_EQ(old.Find<FbxNurbs>("It")->v.type, FbxNurbsDirection::kPeriodic);
}

TEST(Fbx7Surfaces, NurbsSurfacesAndCurvesRead) {
    const LoadedScene surfaceScene = NurbsSurfaceFile().Load();
    const auto* surface = surfaceScene.Find<FbxNurbsSurface>("It");
    ASSERT_NE(surface, nullptr) << surfaceScene.Message();
    EXPECT_TRUE(surface->GetFlipNormals());
    EXPECT_THAT(surface->v.knots, ElementsAre(0, 0, 1, 1)) << "open without a form";

    const LoadedScene curveScene = CurveFile().Load();
    const auto* curve = curveScene.Find<FbxNurbsCurve>("It");
    ASSERT_NE(curve, nullptr) << curveScene.Message();
    EXPECT_EQ(curve->type, FbxNurbsCurve::kOpen);
    EXPECT_EQ(curve->dimension, 2);
    EXPECT_TRUE(curve->isRational);
    EXPECT_EQ(curve->GetControlPointAt(2).x, 2);
    EXPECT_THAT(curve->knots, ElementsAre(0, 0, 1, 2, 2));
}

/// A patch may lack points, which a file can use to ask for any number of them.
TEST(Fbx7Surfaces, PatchesWithoutPointsCostTheLoadAsMuchAsOthers) {
    std::vector<FbxField> patches;
    for (int i = 1; i <= 1000; ++i)
        patches.push_back(SceneObject("Geometry", i, "It", "Patch", {{"Dimensions", {64, 64}}}));
    const LoadedScene loaded(SceneFields(patches));
    EXPECT_TRUE(loaded.isRead) << loaded.Message();
    EXPECT_GT(loaded.scene->GetSrcObjectCount<FbxPatch>(), 0);
    EXPECT_LT(loaded.scene->GetSrcObjectCount<FbxPatch>(), 1000);
}

TEST(Fbx7Surfaces, ThatDontFitTheirArraysAreDropped) {
    constexpr std::int32_t kHuge = std::numeric_limits<std::int32_t>::max();
    struct Case {
        GeometryFile file;
        const char* message;
    };
    const std::vector<double> noWeight = {0, 0, 0, 1, 0, 0, 0, std::numeric_limits<double>::quiet_NaN()};
    const Case cases[] = {
        {NurbsFile().With({"Dimensions", {3, 3}}), "[Nurbs] Bad number of elements in array (ControlPoints)"},
        {NurbsFile().With({"Dimensions", {kHuge, kHuge}}),
         "[Nurbs] Bad number of elements in array (ControlPoints)"},
        {NurbsFile().With({"Dimensions", {-2, -3}}),
         "[Nurbs] Bad number of elements in array (ControlPoints)"},
        {NurbsFile().With({"Dimensions", {1, 2}}).With(Doubles("Points", noWeight)),
         "[Nurbs] Invalid ControlPoint Weight component value"},
        {NurbsFile().With(Doubles("KnotVectorV", {0, 1})),
         "[Nurbs] Bad number of elements in array (V Knots)"},
        {NurbsFile().With({"MultiplicityU", {std::vector<std::int32_t>{1}}}),
         "[Nurbs] Bad number of elements in array (Multiplicity U)"},
        {NurbsFile().With({"Form", {"Open", "Bent"}}), "[Nurb] Unknown V Type"},
        {NurbsFile().With({"NurbOrder", {2, 25}}).With(Doubles("KnotVectorV", std::vector<double>(29))), ""},
        {NurbsSurfaceFile().With({"Form", {"Bent", "Open"}}), "[NurbsSurface] Unknown U Type"},
        {NurbsSurfaceFile().With(Doubles("KnotVectorU", {1, 0, 1, 1})), ""},
        {CurveFile().With({"Form", {"Bent"}}), "[NurbsCurve] Unknown Type"},
        {CurveFile().With(Doubles("Points", {1, 2, 3})),
         "[NurbsCurve] Bad number of elements in array (ControlPoints)"},
        {CurveFile().With(Doubles("KnotVector", {1})),
         "[NurbsCurve] Bad number of elements in array (KnotVector)"},
        {{"Patch", {{"Dimensions", {kHuge, 1}}}}, ""},
        {{"TrimNurbsSurface", {}}, ""},
        {{"Line", {Doubles("Points", {1, 2})}}, "[Line] Bad number of elements in array (ControlPoints)"},
    };
    for (const Case& c : cases) {
        const LoadedScene loaded = c.file.Load();
        SCOPED_TRACE(std::string("expected: ") + c.message);
        EXPECT_TRUE(loaded.isRead);
        EXPECT_EQ(loaded.Find<FbxGeometry>("It"), nullptr);
        EXPECT_EQ(loaded.Message(), c.message);
    }
}

TEST(Fbx7Surfaces, PatchesFillUpMissingPoints) {
    const LoadedScene loaded = GeometryFile("Patch", {{"PatchType", {"bspline", "Bezier"}},
                                                      {"Dimensions", {2, 2}},
                                                      {"Closed", {0, 1}},
                                                      {"UCapped", {1, 0}},
                                                      {"Step", {7, 8}},
                                                      Doubles("Points", {1, 2, 3, 4, 5, 6})})
                                   .Load();
    const auto* patch = loaded.Find<FbxPatch>("It");
    ASSERT_NE(patch, nullptr);
    EXPECT_EQ(patch->u.type, FbxPatchDirection::kBSpline);
    EXPECT_EQ(patch->v.type, FbxPatchDirection::kBezier);
    EXPECT_TRUE(patch->v.isClosed);
    EXPECT_TRUE(patch->u.isCappedAtStart);
    EXPECT_EQ(patch->v.step, 8);
    ASSERT_EQ(patch->GetControlPointsCount(), 4);
    EXPECT_EQ(patch->GetControlPointAt(1).x, 4);
    EXPECT_EQ(patch->GetControlPointAt(3).x, 0);
    EXPECT_EQ(patch->GetControlPointAt(3).w, 1);
}

TEST(Fbx7Surfaces, LinesEndAtNegativeIndices) {
    const auto load = [](std::vector<std::int32_t> indices) {
        return GeometryFile("Line", {Doubles("Points", {0, 0, 0, 1, 0, 0, 2, 0, 0}),
                                     {"PointsIndex", {std::move(indices)}}})
            .Load();
    };
    const LoadedScene good = load({0, -2, 1, -3});
    EXPECT_THAT(good.Find<FbxLine>("It")->GetIndexArray(), ElementsAre(0, 1, 1, 2));
    EXPECT_THAT(good.Find<FbxLine>("It")->GetEndPointArray(), ElementsAre(1, 3));

    const LoadedScene bad = load({0, 1, 7});
    EXPECT_THAT(bad.Find<FbxLine>("It")->GetIndexArray(), ElementsAre(0, 1, 0));
    EXPECT_EQ(bad.Status().GetCode(), kStatusIndexOutOfRange);
}

}  // namespace
}  // namespace fbxkit
