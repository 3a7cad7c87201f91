#include <gtest/gtest.h>

#include "fbxkit/scene/node_attribute.h"
#include "tests/fbx6/text_scene.h"

namespace fbxkit {
namespace {

using test::FbxField;
using test::LoadedScene;
using test::LoadText;

TEST(Fbx6HostileFiles, NodesBelowThemselvesAreRefused) {
    const auto loaded = LoadText(R"(
Definitions: { ObjectType: "Model" { } }
Objects: {
    Model: "Model::A", "Null" { }
    Model: "Model::B", "Null" { }
}
Connections: {
    Connect: "OO", "Model::A", "Model::Scene"
    Connect: "OO", "Model::A", "Model::B"
    Connect: "OO", "Model::B", "Model::A"
}
)");
    EXPECT_FALSE(loaded->isRead);
    EXPECT_EQ(loaded->Message(), "Cycle(s) detected in the scene graph");
}

TEST(Fbx6HostileFiles, OneNameForAllIsTheFirstOnes) {
    FbxField objects{"Objects"}, links{"Connections"};
    for (int i = 0; i < 10'000; ++i) {
        objects.block.push_back(
            {"Model", {"Model::N", "Null"}, {{"NodeAttributeName", {"NodeAttribute::N"}}}});
        links.block.push_back({"Connect", {"OO", "Model::N", "Model::Scene"}});
    }
    const LoadedScene loaded({{"Definitions", {}, {{"ObjectType", {"Model"}}}}, objects, links},
                             {.version = 6100});
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    EXPECT_EQ(loaded.scene->GetSrcObjectCount<FbxNode>(), 10'001);
    EXPECT_EQ(loaded.scene->GetRootNode()->GetChildNodeCount(), 1);
    EXPECT_EQ(loaded.scene->GetSrcObjectCount<FbxNodeAttribute>(), 1) << "nodes share what they name alike";
}

/// A type or subtype can be the name of any class, and anything can be connected or refer to itself.
TEST(Fbx6HostileFiles, ObjectsOfUnexpectedClassesDoNoHarm) {
    FbxField definitions{"Definitions"}, objects{"Objects"}, links{"Connections"};
    std::string previous = "Model::Scene";
    for (const std::string type : {"Model", "NodeAttribute", "Geometry", "Material", "Texture", "Video",
                                   "Deformer", "Pose", "Document", "Constraint", "GlobalSettings",
                                   "SceneInfo", "Container", "Collection", "Cache", "Odd"}) {
        definitions.block.push_back(
            {"ObjectType", {type}, {{"PropertyTemplate", {"FbxScene"}, {{"Properties60", {}, {}, true}}}}});
        for (const std::string subType :
             {"", "Mesh", "Subdiv", "Character", "FbxScene", "FbxImporter", "FbxNode", "FbxObject"}) {
            const std::string name = type + "::" + type + subType;
            objects.block.push_back(
                {type, {name, subType, "ReferenceTo", "Loop"}, {{"NodeAttributeName", {name}}}});
            for (const std::string& destination : {std::string("Model::Scene"), name, previous}) {
                links.block.push_back({"Connect", {"OO", name, destination}});
                links.block.push_back({"Connect", {"OP", destination, name, "Background Texture"}});
            }
            previous = name;
        }
    }
    const FbxField references = {
        "References", {}, {{"Reference", {"Loop", "Internal"}, {{"Object", {"Model::Model"}}}}}};
    const LoadedScene loaded({references, definitions, objects, links}, {.version = 6100},
                             [](FbxIOSettings& settings) {
                                 settings.WriteBool("Import|AdvOptGrp|FileFormat|Fbx|RelaxedFbxCheck", true);
                             });
    EXPECT_TRUE(loaded.isRead) << loaded.Message();
}

}  // namespace
}  // namespace fbxkit
