#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/geometry/nurbs.h"
#include "tests/obj/obj_scene.h"

namespace fbxkit {
namespace {

using test::ObjScene;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

/// Three points along u and two along v. The x of each is its number.
std::string Surface(std::string_view form, std::string_view knots = "parm u 0 0 0 1 1 1\nparm v 2 2 3 3\n") {
    return "v 1 0 0 0.5\nv 2 0 0\nv 3 0 0\nv 4 0 0\nv 5 0 0\nv 6 0 0\ng sheet\n" + std::string(form) +
           "\ndeg 2 1\nsurf 0 1 2 3 1 2 3 4 5 6\n" + std::string(knots) + "end\n";
}

TEST(ObjSurfaces, TheDirectionsChangePlaces) {
    const ObjScene scene(Surface("cstype rat bspline"), {}, true);
    EXPECT_THAT(scene.NodeNames(), ElementsAre("sheet", "scene_root"));
    const auto& nurbs = *scene.loaded.Find<FbxNode>("sheet")->GetNodeAttribute()->As<FbxNurbs>();
    EXPECT_EQ(nurbs.u.order, 2);
    EXPECT_EQ(nurbs.v.order, 3);
    EXPECT_THAT(nurbs.u.knots, ElementsAre(2, 2, 3, 3));
    EXPECT_THAT(nurbs.v.knots, ElementsAre(0, 0, 0, 1, 1, 1));
    EXPECT_EQ(nurbs.u.count, 2);
    std::vector<double> xs;
    for (const FbxVec4& point : nurbs.GetControlPoints()) xs.push_back(point.x);
    EXPECT_THAT(xs, ElementsAre(1, 4, 2, 5, 3, 6));
    EXPECT_EQ(nurbs.GetControlPoints()[0].w, 0.5);
}

TEST(ObjSurfaces, LeavesOutWhatItCannotBuild) {
    const std::string files[] = {
        Surface("cstype bspline"),
        Surface("cstype rat bezier"),
        Surface("cstype rat bspline", "parm u 0 0 0 1 1 1\n"),
        Surface("cstype rat bspline", "parm u 0 0 0 1 1 1 1\nparm v 2 2 3 3\n"),
        Surface("cstype rat bspline\ndeg 2 1\nsurf 0 1 0 1 1 2 x", "parm u 0 0 0 1 1 1\nparm v 2 2 3 3\n"),
    };
    for (const std::string& file : files) {
        const ObjScene scene(file);
        EXPECT_TRUE(scene.loaded.isRead) << file;
        EXPECT_THAT(scene.NodeNames(), IsEmpty()) << file;
        EXPECT_THAT(scene.Notices(), Contains("Object not supported : surf\n")) << file;
    }
}

}  // namespace
}  // namespace fbxkit
