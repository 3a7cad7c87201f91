#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/attributes/camera.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/fileio/collada/restored_name.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "tests/collada/collada_scene.h"

namespace fbxkit::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

const std::string kNode = ColladaScene::Scene("<node id='a'/>");

TEST(ColladaDocument, Versions) {
    EXPECT_THAT(ColladaScene(kNode, "1.3.1").Notices(),
                ElementsAre("Warning: Old Collada format (1.3.1). This format is weakly supported and could "
                            "cause read errors. There is strong support for Collada format 1.4.*."));
    EXPECT_THAT(ColladaScene(kNode, "1.4").Notices(), ElementsAre());
    EXPECT_THAT(ColladaScene(kNode, "1.5.0").Notices(),
                ElementsAre("Warning: Collada format (1.5.0)  newer than supported format 1.4.*. Might be "
                            "weakly supported."));
}

TEST(ColladaDocument, AxisAndUnit) {
    const struct {
        std::string asset;
        FbxAxisConvention axis;
        double unit;
    } cases[] = {
        {"<up_axis>Z_UP</up_axis><unit meter='0.0254'/>", {3, -2, 0}, 2.54},
        {"<up_axis>X_UP</up_axis><unit/>", {1, 2, 0}, 100},
        {"<up_axis>z_up</up_axis>", {2, 2, 0}, 100},
    };
    for (const auto& test : cases) {
        const ColladaScene scene("<asset>" + test.asset + "</asset>" + kNode);
        const FbxGlobalSettings& settings = *scene.loaded.scene->GetGlobalSettings();
        EXPECT_EQ(settings.GetAxisConvention(), test.axis) << test.asset;
        EXPECT_DOUBLE_EQ(settings.GetUnitScale().GetScaleFactor(), test.unit) << test.asset;
    }
}

TEST(ColladaDocument, WhoMadeIt) {
    const ColladaScene scene(
        "<asset><contributor><author>Ada L</author></contributor><title>Engine</title>"
        "</asset>" +
        kNode);
    EXPECT_EQ(scene.loaded.scene->GetDocumentInfo()->author, "Ada L");
    EXPECT_EQ(scene.loaded.scene->GetDocumentInfo()->title, "Engine");
}

TEST(ColladaDocument, SettingsOfApplications) {
    const ColladaScene scene(
        ColladaScene::Scene("<extra><technique profile='MAX3D'><frame_rate>24</frame_rate></technique>"
                            "<technique profile='FCOLLADA'><start_time>1</start_time><end_time>2.5</end_time>"
                            "<foo/></technique></extra>"));
    const FbxGlobalSettings& settings = *scene.loaded.scene->GetGlobalSettings();
    EXPECT_EQ(settings.GetTimeMode(), FbxTimeMode::kFps24);
    EXPECT_EQ(settings.TimeSpanStart().Get().GetSeconds(), 1);
    EXPECT_EQ(settings.TimeSpanStop().Get().GetSeconds(), 2.5);
    EXPECT_THAT(scene.Notices(),
                ElementsAre("Warning: The unsupported element in visual_scene FCOLLADA extension: \"foo\""));
}

TEST(ColladaDocument, LibrariesCanBeSplit) {
    const auto cameras = [](const std::string& id) {
        return "<library_cameras><camera id='" + id +
               "'><optics><technique_common><perspective/></technique_common></optics></camera>"
               "</library_cameras>";
    };
    const ColladaScene scene(
        cameras("c") + cameras("d") + "<library_visual_scenes/>" +
        ColladaScene::Scene("<node id='a'><instance_camera url='#c'/><instance_camera url='#d'/></node>"));
    EXPECT_TRUE(scene.Find<FbxCamera>("c"));
    EXPECT_TRUE(scene.Find<FbxCamera>("d"));
    EXPECT_THAT(scene.Notices(), ElementsAre());
}

TEST(ColladaDocument, AVisualSceneCanHaveAUnitOfItsOwn) {
    const ColladaScene scene(ColladaScene::Scene("<asset><unit meter='1'/></asset>"
                                                 "<node id='a'><translate>1 0 0</translate></node>") +
                             "<asset><unit meter='0.01'/></asset>");
    EXPECT_NEAR(scene.Find<FbxNode>("a")->ComputeGlobalTransformAt().GetTranslation().x, 100, 1e-9);
}

TEST(ColladaDocument, WithoutSceneItIsEmpty) {
    const struct {
        std::string body;
        const char* error;
    } cases[] = {
        {"", "ERROR: There is no <scene> element in this COLLADA file."},
        {"<scene/>", "ERROR: There is no <instance_visual_scene> element in the <scene> element."},
        {"<scene><instance_visual_scene url='#x'/></scene>",
         "ERROR: There is no <library_visual_scene> element in this COLLADA file."},
        {"<library_visual_scenes/><scene><instance_visual_scene url='#x'/></scene>",
         "ERROR: There is no <visual_scene> element with ID \"x\"."},
    };
    for (const auto& test : cases) {
        const ColladaScene scene(test.body);
        EXPECT_TRUE(scene.loaded.isRead);
        EXPECT_THAT(scene.Notices(), ElementsAre(test.error));
    }
}

TEST(ColladaDocument, OtherFilesFail) {
    TemporaryFolder folder;
    for (const char* text : {"<collada version='1.4.1'/>", "<COLLADA>", "solid cube", ""}) {
        const LoadedScene loaded(folder.Write("other.dae", text));
        EXPECT_FALSE(loaded.isRead) << text;
        EXPECT_EQ(loaded.Message(), "Unable to parse xml/dae file") << text;
    }
}

TEST(ColladaDocument, NeedsASceneWithARootNode) {
    const ColladaScene scene(kNode);
    scene.loaded.scene->GetRootNode()->Destroy();
    EXPECT_FALSE(scene.loaded.importer->Import(scene.loaded.scene));
    EXPECT_EQ(scene.loaded.Message(), "The scene has no root node");
}

TEST(ColladaDocument, NamesAreRestored) {
    constexpr struct {
        const char* name;
        const char* restored;
    } kCases[] = {
        {"Box", "Box"},
        {"My_x0020FBXASC032box", "My_x0020 box"},
        {"FBXCHR000e9t\xC3\xA9", "\xC3\xA9t\xC3\xA9"},
        {"FBXASC03", "FBXASC03"},
        {"Box_ncl1_2", "Box"},
        {"Box(12)", "Box"},
        {"Box()", "Box()"},
        {"(1)", "(1)"},
        {"BOX_ncl1_1_ncl2_ul6", "Box"},
        {"box_ncl2_lu1", "Box"},
    };
    for (const auto& test : kCases) EXPECT_EQ(FbxColladaRestoreName(test.name), test.restored) << test.name;
}

}  // namespace
}  // namespace fbxkit::test
