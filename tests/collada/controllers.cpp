#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/deformed_points.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/scene/node.h"
#include "tests/collada/collada_scene.h"

namespace fbxkit::test {
namespace {

using testing::Contains;
using testing::ElementsAre;

std::string Geometry(const std::string& id, const std::string& points) {
    return "<geometry id='" + id + "'><mesh><source id='" + id + "p'><float_array>" + points +
           "</float_array><technique_common><accessor count='2' stride='3'/></technique_common></source>"
           "<vertices><input semantic='POSITION' source='#" +
           id + "p'/></vertices></mesh></geometry>";
}

const std::string kGeometries = "<library_geometries>" + Geometry("body", "0 0 0 1 0 0") +
                                Geometry("t1", "0 0 0 2 0 0") + Geometry("t2", "0 0 0 3 0 0") +
                                "</library_geometries>";
const std::string kMorph =
    "<controller id='morph'><morph source='#body'>"
    "<source id='names'><IDREF_array>t1 none t2</IDREF_array></source>"
    "<source id='amounts'><float_array>0.25 1 1</float_array></source>"
    "<targets><input semantic='MORPH_TARGET' source='#names'/><input semantic='MORPH_WEIGHT' "
    "source='#amounts'/></targets></morph></controller>";
const std::string kMatrix = "1 0 0 0 0 1 0 0 0 0 1 -7 0 0 0 1 ";

std::string Skin(const std::string& geometry, const std::string& weights) {
    return "<controller id='skin'><skin source='#" + geometry +
           "'><bind_shape_matrix>1 0 0 0 0 1 0 0 0 0 1 5 0 0 0 1</bind_shape_matrix>"
           "<source id='joints'><Name_array>hip gone knee</Name_array></source>"
           "<source id='weights'><float_array count='2'>0.5 1</float_array></source>"
           "<source id='binds'><float_array>" +
           kMatrix + kMatrix + kMatrix +
           "</float_array></source><joints><input semantic='JOINT' source='#joints'/>"
           "<input semantic='INV_BIND_MATRIX' source='#binds'/></joints>"
           "<vertex_weights count='2'><input semantic='JOINT' source='#joints' offset='0'/>"
           "<input semantic='WEIGHT' source='#weights' offset='1'/>" +
           weights + "</vertex_weights></skin></controller>";
}

/// Two nodes show the controller.
ColladaScene Load(const std::string& controllers, const std::string& shown) {
    const std::string instance = "<instance_controller url='#" + shown + "'/>";
    return ColladaScene(kGeometries + "<library_controllers>" + controllers + "</library_controllers>" +
                        ColladaScene::Scene("<node id='a'>" + instance + "</node><node id='b'>" + instance +
                                            "</node><node id='h' sid='hip' type='JOINT'>"
                                            "<translate>0 0 7</translate>"
                                            "<node id='k' sid='knee' type='JOINT'/></node>"));
}

TEST(ColladaControllers, SkinsFollowJoints) {
    const ColladaScene scene = Load(Skin("body", "<vcount>2 2</vcount><v>0 0 2 1  -1 0 0 1</v>"), "skin");
    ASSERT_TRUE(scene.loaded.isRead);
    const FbxMesh& mesh = *scene.Find<FbxNode>("a")->GetMesh();
    ASSERT_EQ(mesh.GetDeformerCount(), 1);
    const FbxSkin& skin = *mesh.GetSrcObject<FbxSkin>();
    ASSERT_EQ(skin.GetClusterCount(), 3);

    const FbxCluster& hip = *skin.GetCluster(0);
    EXPECT_EQ(hip.GetLinkNode(), scene.Find<FbxNode>("h"));
    EXPECT_THAT(hip.GetIndexes(), ElementsAre(0, 1));
    EXPECT_THAT(hip.GetWeights(), ElementsAre(0.5, 1));
    EXPECT_TRUE(hip.GetTransform().IsIdentity(1e-12));
    EXPECT_EQ(scene.Find<FbxNode>("b")->GetGeometricTransform().GetTranslation().z, 5) << "in the bind shape";
    EXPECT_EQ(hip.GetTransformLink().GetTranslation().z, 7);
    EXPECT_EQ(skin.GetCluster(1)->GetLinkNode(), nullptr);
    EXPECT_EQ(skin.GetCluster(2)->GetLinkNode(), scene.Find<FbxNode>("k"));
    EXPECT_THAT(scene.Notices(), ElementsAre("ERROR: There is no joint element with SID \"gone\""));

    ASSERT_EQ(scene.loaded.scene->GetPoseCount(), 2);
    EXPECT_STREQ(scene.loaded.scene->GetPoseAt(1)->GetName(), "b");
    EXPECT_EQ(scene.loaded.scene->GetPoseAt(1)->GetEntryCount(), 3);
}

TEST(ColladaControllers, DeformOnlyWhatTheyShow) {
    const ColladaScene scene(
        kGeometries + "<library_controllers>" + Skin("body", "") + "</library_controllers>" +
        ColladaScene::Scene("<node id='statue'><instance_geometry url='#body'/></node>"
                            "<node id='dancer'><instance_controller url='#skin'/></node>"));
    EXPECT_EQ(scene.Find<FbxNode>("statue")->GetMesh()->GetDeformerCount(), 0);
    EXPECT_EQ(scene.Find<FbxNode>("dancer")->GetMesh()->GetDeformerCount(), 1);
    EXPECT_TRUE(scene.Find<FbxNode>("statue")->GetGeometricTransform().IsIdentity(0));
}

/// Not even the geometry without an ID.
TEST(ColladaControllers, EmptyOnesShowNothing) {
    const ColladaScene scene(
        "<library_geometries><geometry><mesh><source id='p'><float_array>0 0 0 1 0 0 1 1 0</float_array>"
        "<technique_common><accessor count='3' stride='3'/></technique_common></source>"
        "<vertices id='v'><input semantic='POSITION' source='#p'/></vertices>"
        "<triangles><input semantic='VERTEX' source='#v'/><p>0 1 2</p></triangles></mesh></geometry>"
        "</library_geometries><library_controllers><controller id='empty'/></library_controllers>" +
        ColladaScene::Scene("<node id='a'><instance_controller url='#empty'/></node>"));
    EXPECT_TRUE(scene.loaded.isRead);
    EXPECT_EQ(scene.Find<FbxNode>("a")->GetMesh(), nullptr);
    EXPECT_EQ(scene.loaded.importer->GetMissingContent(), "No <geometry> element with ID \"empty\" exists.");
}

/// Characters of one kind have joints of the same names.
TEST(ColladaControllers, SkeletonsTellJointsApart) {
    const auto skeleton = [](const std::string& id) {
        return "<node id='" + id + "'><node id='" + id + "Hip' sid='hip'/></node>";
    };
    const auto instance = [](const std::string& node, const std::string& skeleton) {
        return "<node id='" + node + "'><instance_controller url='#skin'><skeleton>#" + skeleton +
               "</skeleton></instance_controller></node>";
    };
    const ColladaScene scene(
        kGeometries + "<library_controllers>" + Skin("body", "") + "</library_controllers>" +
        ColladaScene::Scene(instance("a", "second") + instance("b", "first") + instance("c", "second") +
                            skeleton("first") + skeleton("second") + skeleton("third")));
    const auto hipOf = [&](const char* node) {
        const FbxSkin* const skin = scene.Find<FbxNode>(node)->GetMesh()->GetSrcObject<FbxSkin>();
        return skin ? std::string(skin->GetCluster(0)->GetLinkNode()->GetName()) : "";
    };
    EXPECT_EQ(hipOf("a"), "secondHip");
    EXPECT_EQ(hipOf("b"), "firstHip");
    EXPECT_EQ(scene.Find<FbxNode>("c")->GetMesh(), scene.Find<FbxNode>("a")->GetMesh());
}

/// They then need no meshes of their own.
TEST(ColladaControllers, OnlyPlaceWhatNobodyWillSeeMove) {
    const auto person = [](const std::string& id, const std::string& x) {
        return "<node id='" + id +
               "'><translate>1 2 3</translate><instance_controller url='#skin'><skeleton>#" + id +
               "Root</skeleton></instance_controller></node><node id='" + id + "Root' sid='hip'><translate>" +
               x + " 0 7</translate></node>";
    };
    const std::string document =
        kGeometries + "<library_controllers>" + kMorph + Skin("morph", "") + "</library_controllers>" +
        ColladaScene::Scene(person("a", "10") + person("b", "20") +
                            "<node id='statue'><instance_geometry url='#body'/></node>");
    for (const bool onlyStill : {false, true}) {
        const ColladaScene scene(document, "1.4.1", [&](FbxIOSettings& settings) {
            settings.WriteBool(kImportOnlyStillOption, onlyStill);
        });
        for (const auto& [id, x] : {std::pair("a", 10), {"b", 20}}) {
            const FbxNode& node = *scene.Find<FbxNode>(id);
            const FbxVec4 place = node.ComputeGeometryTransformAt().GetTranslation();
            EXPECT_LT(place.Distance3({double(x), 0, 5, 1}), 1e-9) << id;
            EXPECT_EQ(node.GetMesh() == scene.Find<FbxNode>("statue")->GetMesh(), onlyStill);
            EXPECT_EQ(node.GetMesh()->GetDeformerCount(), onlyStill ? 0 : 2);
        }
    }
}

/// Whatever the nodes do that show them.
TEST(ColladaControllers, SkinnedMeshesStandWhereTheirJointsAre) {
    const std::string skeleton =
        "<node id='h' sid='hip'><translate>0 0 7</translate><node sid='knee'/></node>";
    const std::string turned = "<translate>1 2 3</translate><rotate>0 0 1 90</rotate><scale>2 2 2</scale>";
    const std::string skin = "<instance_controller url='#skin'/>";
    const std::string skinned = "<node>" + turned + skin + "</node>";
    const auto copies = [](const std::string& id) {
        const std::string instance = "<instance_node url='#" + id + "'/></node>";
        return "<node>" + instance + "<node><translate>10 0 0</translate>" + instance;
    };
    const auto moved = [](const std::string& nodes) {
        return "<node><translate>10 0 0</translate>" + nodes + "</node>";
    };
    const auto skinnedTo = [](const std::string& id) {
        return "<node><instance_controller url='#skin'><skeleton>#" + id +
               "</skeleton></instance_controller></node>";
    };
    const std::string rig = "<instance_node url='#c'/>", part = "<instance_node url='#part'/>";
    const std::vector<FbxVec4> apart = {{1, 0, 5, 1}, {11, 0, 5, 1}};
    struct Case {
        std::string component;
        std::string nodes;
        std::vector<FbxVec4> places;  // where the nodes show the point (1, 0, 0)
    };
    const Case cases[] = {
        {"", skinned + skeleton, {{1, 0, 5, 1}}},
        {"", "<node>" + turned + skinned + skeleton + "</node>", {{1, 4, 13, 1}}},
        {"", skinned + "<node>" + skin + "</node>" + skeleton + skinned, {3, {1, 0, 5, 1}}},
        {"", skinned, {{1, 4, 13, 1}}},  // without joints, it's the node that places them
        {skinned, copies("c") + skeleton, {2, {1, 0, 5, 1}}},
        {skinned + skeleton, copies("c"), apart},
        {copies("part") + skeleton, copies("c"), {{1, 0, 5, 1}, {1, 0, 5, 1}, {11, 0, 5, 1}, {11, 0, 5, 1}}},
        // Of joints with one name, each node means the nearest, however they came to be there.
        {"", "<node>" + skeleton + skinned + "</node>" + moved(skeleton + skinned), apart},
        {"", skeleton + skinned + moved(skeleton + skinned), apart},
        {skeleton, "<node>" + rig + part + "</node>" + moved(rig + part), apart},
        {skeleton, "<node>" + rig + skinnedTo("h") + "</node>" + moved(rig + skinnedTo("h")), apart},
        {skinnedTo("all") + skeleton, "<node id='all'>" + copies("c") + "</node>", apart},
        // Neither its own node, nor its group, nor one who rides beside it on the skeleton that it names.
        {"", "<node sid='hip'>" + skin + "</node>" + moved(skeleton), {apart[1]}},
        {"",
         "<node sid='hip'>" + skinned + "</node>" + moved("<node sid='hip' type='JOINT'/>"),
         {{11, 0, -2, 1}}},
        {"",
         "<node id='horse' sid='hip'><node sid='knee'>" + skinnedTo("horse") + moved(skeleton) +
             "</node></node>",
         {{1, 0, -2, 1}}},
    };
    for (const auto& [component, nodes, places] : cases) {
        SCOPED_TRACE(component + nodes);
        const ColladaScene scene(
            kGeometries + "<library_controllers>" + Skin("body", "<vcount>1 1</vcount><v>0 1 0 1</v>") +
            "</library_controllers><library_nodes><node id='part'>" + skinned + "</node><node id='c'>" +
            component + "</node></library_nodes>" + ColladaScene::Scene(nodes));
        const FbxMesh& mesh = *scene.Find<FbxMesh>("body");
        ASSERT_EQ(mesh.GetNodeCount(), std::ssize(places));
        for (int i = 0; i < mesh.GetNodeCount(); ++i) {
            const FbxNode& node = *mesh.GetNode(i);
            const FbxTransformMatrix transform = node.ComputeGeometryTransformAt();
            const FbxVec4 shown = transform.TransformPoint(mesh.GetControlPointAt(1));
            EXPECT_LT(shown.Distance3(places[i]), 1e-9) << shown.x << ' ' << shown.y << ' ' << shown.z;

            FbxDeformedPointsEvaluator evaluator;
            ASSERT_TRUE(evaluator.Init(&node, &mesh));
            Vector<FbxVec4> points(mesh.GetControlPoints().begin(), mesh.GetControlPoints().end());
            evaluator.ApplySkin(points, {}, &transform);
            EXPECT_LT(transform.TransformPoint(points[1]).Distance3(places.back()), 1e-9)
                << "the last copy has the joints, which haven't moved";
        }
    }
}

TEST(ColladaControllers, UnknownWeightsAreLeftOut) {
    const ColladaScene scene = Load(Skin("body", "<vcount>2</vcount><v>0 2 0 1</v>"), "skin");
    EXPECT_TRUE(scene.loaded.isRead);
    EXPECT_THAT(scene.Notices(), Contains("ERROR: Bad weight index detected"));
    const FbxSkin& skin = *scene.Find<FbxNode>("a")->GetMesh()->GetSrcObject<FbxSkin>();
    EXPECT_THAT(skin.GetCluster(0)->GetWeights(), ElementsAre(1));
}

TEST(ColladaControllers, MorphsHaveAChannelForEachTarget) {
    const ColladaScene scene = Load(kMorph + Skin("morph", ""), "skin");
    ASSERT_TRUE(scene.loaded.isRead);
    const FbxMesh& mesh = *scene.Find<FbxNode>("a")->GetMesh();
    EXPECT_EQ(mesh.GetDeformerCount(), 2);  // the skin deforms what the morph does
    const FbxBlendShape& morph = *mesh.GetSrcObject<FbxBlendShape>();
    ASSERT_EQ(morph.GetChannelCount(), 2);
    EXPECT_EQ(morph.GetChannel(0)->DeformPercent().Get(), 25);
    EXPECT_EQ(morph.GetChannel(1)->DeformPercent().Get(), 100);
    const FbxShape& shape = *morph.GetChannel(1)->GetTargetShape(0);
    EXPECT_STREQ(shape.GetName(), "t2");
    EXPECT_EQ(shape.GetControlPointAt(1).x, 3);
}

/// Each controller deforms a mesh of its own.
TEST(ColladaControllers, ShareTheShapesOfTheirMorphs) {
    const ColladaScene scene(kGeometries + "<library_controllers>" + kMorph + Skin("morph", "") +
                             "</library_controllers>" +
                             ColladaScene::Scene("<node id='a'><instance_controller url='#morph'/></node>"
                                                 "<node id='b'><instance_controller url='#skin'/></node>"));
    const FbxMesh& a = *scene.Find<FbxNode>("a")->GetMesh();
    const FbxMesh& b = *scene.Find<FbxNode>("b")->GetMesh();
    EXPECT_EQ(a.GetDeformerCount(), 1);
    EXPECT_EQ(b.GetDeformerCount(), 2);
    EXPECT_STREQ(b.GetName(), a.GetName());
    EXPECT_EQ(b.CountPolygons(), a.CountPolygons());
    EXPECT_EQ(b.GetControlPointsCount(), a.GetControlPointsCount());
    EXPECT_EQ(a.CollectShapes(), b.CollectShapes());
    EXPECT_EQ(a.GetShapeCount(), 2);
}

TEST(ColladaControllers, CirclesEnd) {
    const ColladaScene scene = Load(
        "<controller id='x'><skin source='#y'/></controller>"
        "<controller id='y'><morph source='#x'/></controller>",
        "x");
    EXPECT_TRUE(scene.loaded.isRead);
    EXPECT_EQ(scene.Find<FbxNode>("a")->GetMesh(), nullptr);
}

}  // namespace
}  // namespace fbxkit::test
