#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/attributes/null.h"
#include "fbxkit/attributes/skeleton.h"
#include "fbxkit/documents/display_layer.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/node.h"
#include "tests/collada/collada_scene.h"

namespace fbxkit::test {
namespace {

using testing::ElementsAre;

const std::string kLibraries =
    "<library_geometries><geometry id='box'><mesh/></geometry><geometry id='ball'><mesh/></geometry>"
    "</library_geometries>"
    "<library_cameras><camera id='eye'><optics><technique_common><perspective><yfov>45</yfov></perspective>"
    "</technique_common></optics></camera></library_cameras>"
    "<library_nodes><node id='tree'><node id='leaf'><instance_geometry url='#box'/></node></node>"
    "<node id='ring'><instance_node url='#ring'/></node></library_nodes>";

ColladaScene Load(const std::string& nodes) {
    return ColladaScene(kLibraries + ColladaScene::Scene(nodes));
}

std::string Tree(const FbxNode& node) {
    std::string text = node.GetName();
    if (const FbxNodeAttribute* attribute = node.GetNodeAttribute())
        text += std::string(":") + attribute->GetClassId().GetName();
    for (int i = 0; i < node.GetChildNodeCount(); ++i)
        text += (i == 0 ? "(" : " ") + Tree(*node.GetChildNodeAt(i));
    return node.GetChildNodeCount() > 0 ? text + ")" : text;
}

TEST(ColladaNodes, ElementsBecomeNodes) {
    const struct {
        std::string nodes;
        std::string tree;
    } cases[] = {
        {"<node id='a' name='A'/>", "A:FbxNull"},
        {"<node id='a'><node id='b'/></node>", "a(b:FbxNull)"},
        {"<node id='a' type='JOINT'><node id='b'/></node>", "a:FbxSkeleton(b:FbxNull)"},
        {"<node id='a'><instance_geometry url='#box'/><instance_geometry url='#ball'/></node>",
         "a:FbxMesh(ball:FbxMesh)"},
        {"<node id='a'><instance_geometry url='#box'/><instance_geometry url='#none'/></node>", "a:FbxMesh"},
        {"<node id='a'><instance_camera url='#eye'/></node>", "a:FbxCamera"},
        // What is below a camera doesn't turn with it.
        {"<node id='a'><instance_camera url='#eye'/><node id='b'/></node>", "a(eye:FbxCamera b:FbxNull)"},
        {"<node id='a'><rotate sid='rotateAxisX'>1 0 0 9</rotate><instance_camera url='#eye'/></node>",
         "a(eye:FbxCamera)"},
        {"<node id='persp'><instance_camera url='#eye'/><node id='b'/></node>", ""},
        {"<node id='left'><instance_geometry url='#box'/></node>", "left:FbxMesh"},
        {"<node id='left'><node id='right' type='JOINT'/></node>", "left(right:FbxSkeleton)"},
        {"<node id='a'><instance_node url='#tree'/><instance_node url='#tree'/></node>",
         "a(tree(leaf:FbxMesh) tree(leaf:FbxMesh))"},
        {"<node id='a'><foo/><node id='b'/></node>", "a(b:FbxNull)"},
    };
    for (const auto& test : cases) {
        const ColladaScene scene = Load(test.nodes);
        EXPECT_TRUE(scene.loaded.isRead);
        const FbxNode* const node = scene.loaded.scene->GetRootNode()->GetChildNodeAt(0);
        EXPECT_EQ(node ? Tree(*node) : "", test.tree) << test.nodes;
    }
}

TEST(ColladaNodes, GeometryIsShared) {
    const ColladaScene scene = Load(
        "<node id='a'><instance_geometry url='#box'/></node>"
        "<node id='b'><instance_geometry url='#box'/></node>");
    ASSERT_TRUE(scene.Find<FbxNode>("a")->GetMesh());
    EXPECT_EQ(scene.Find<FbxNode>("a")->GetMesh(), scene.Find<FbxNode>("b")->GetMesh());
}

TEST(ColladaNodes, LayersShowNodesTogether) {
    const ColladaScene scene = Load(
        "<node id='a' layer='walls'><instance_geometry url='#box'/><instance_geometry url='#ball'/></node>"
        "<node id='b' layer='roof'/><node id='c' layer='walls'/><node id='d'/>"
        "<extra><technique profile='MAYA'><layer name='roof'>d b gone</layer>"
        "<layer>a</layer></technique></extra>");
    const auto layers = scene.loaded.scene->GetSrcObjects<FbxDisplayLayer>();
    ASSERT_EQ(layers.size(), 2u);
    EXPECT_STREQ(layers[0]->GetName(), "walls");
    EXPECT_THAT(layers[0]->GetSrcObjects<FbxNode>(),
                ElementsAre(scene.Find<FbxNode>("a"), scene.Find<FbxNode>("ball"), scene.Find<FbxNode>("c")));
    EXPECT_THAT(layers[1]->GetSrcObjects<FbxNode>(),
                ElementsAre(scene.Find<FbxNode>("b"), scene.Find<FbxNode>("d")));
}

TEST(ColladaNodes, TheUserHearsOfWhatIsLeftOut) {
    const ColladaScene scene = Load(
        "<node id='top'/><node id='a'><foo/><skew/><instance_node url='other.dae#x'/>"
        "<instance_node url='#gone'/><instance_node url='#ring'/></node>");
    EXPECT_THAT(scene.Notices(),
                ElementsAre("Warning: Camera top will not be imported.", "Warning: <skew> is not supported.",
                            "ERROR: Structure foo unknown",
                            "Warning: External file reference is not supported: \"other.dae#x\"",
                            "ERROR: No <node> element with ID \"gone\" exists.",
                            "ERROR: Node \"ring\" contains itself."));
}

TEST(ColladaNodes, WhatTheDocumentLacksIsNamed) {
    const std::string skew = "<matrix>1 1 0 0 0 1 0 0 0 0 1 0 0 0 0 1</matrix>";
    const std::pair<std::string, std::string> cases[] = {
        {"<instance_geometry url='#box'/>", ""},
        {"<instance_geometry url='#gone'/>", "No <geometry> element with ID \"gone\" exists."},
        {"<instance_geometry url='#eye'/>", "No <geometry> element with ID \"eye\" exists."},
        {"<instance_controller url='#gone'/>", "No <controller> element with ID \"gone\" exists."},
        {"<instance_node url='#gone'/>", "No <node> element with ID \"gone\" exists."},
        {"<instance_node url='b.dae#x'/>", "External file reference is not supported: \"b.dae#x\""},
        {skew + "<node id='c'><instance_geometry url='#box'/></node>",
         "Node \"c\" is skewed, which is not supported."},
        {skew, ""},  // nothing shows it
        {"<matrix>0 -3 0 7 -2.0001 0 0 0 0 0 4 0 0 0 0 1</matrix>", ""},
        {"<matrix>0 -3 0 7 2 0 0 0 0 0 0 0 0 0 0 1</matrix>", ""},
    };
    for (const auto& [instance, text] : cases) {
        const ColladaScene scene =
            Load("<node id='a'>" + instance + "</node><node id='b'><instance_geometry url='#box'/></node>");
        EXPECT_TRUE(scene.loaded.isRead);
        EXPECT_EQ(scene.loaded.importer->GetMissingContent(), text);
        EXPECT_TRUE(scene.Find<FbxNode>("b")->GetMesh());
    }
}

TEST(ColladaNodes, TreesCanBeDeep) {
    std::string nodes, ends;
    for (int i = 0; i < 1900; ++i) {
        nodes += "<node>";
        ends += "</node>";
    }
    const ColladaScene scene = Load(nodes + "<node id='end'/>" + ends);
    EXPECT_TRUE(scene.loaded.isRead);
    EXPECT_TRUE(scene.Find<FbxNode>("end"));
}

TEST(ColladaNodes, ExtrasOfApplications) {
    const ColladaScene scene = Load(
        "<node id='a'><extra><technique profile='FCOLLADA'><visibility>0</visibility></technique>"
        "<technique profile='FBX'><target>#b</target></technique></extra></node>"
        "<node id='b'><extra><technique profile='XSI'><SI_Visibility><xsi_param sid='visibility'>FALSE"
        "</xsi_param></SI_Visibility></technique></extra></node>");
    EXPECT_FALSE(scene.Find<FbxNode>("a")->GetVisibilityValue());
    EXPECT_FALSE(scene.Find<FbxNode>("b")->GetVisibilityValue());
    EXPECT_EQ(scene.Find<FbxNode>("a")->GetLookAtTarget(), scene.Find<FbxNode>("b"));
}

}  // namespace
}  // namespace fbxkit::test
