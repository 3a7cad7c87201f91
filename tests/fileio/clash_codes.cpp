#include "fbxkit/fileio/clash_codes.h"

#include <gtest/gtest.h>

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "fbxkit/fileio/collada/restored_name.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/object/object_name.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/surface_material.h"

namespace fbxkit {
namespace {

TEST(ClashCodes, LeadBackToTheNames) {
    EXPECT_EQ(FbxEncodeDuplicateName("Cube", 3), "Cube_ncl1_3");
    EXPECT_EQ(FbxStripClashCodes("Cube_ncl1_3"), "Cube");

    const std::string longName(40, 'a');
    const struct {
        std::string name;
        std::string other;
        std::string encoded;
    } cases[] = {
        {"ab", "AB", "AB_ncl2_ul3"},
        {"BoX", "bOX", "bOX_ncl2_ul2lu1"},
        {longName + "b", longName + "B", longName + "B_ncl2_ul1099511627776"},
    };
    for (const auto& c : cases) {
        FbxUtf8String name = c.name;
        EXPECT_TRUE(FbxEncodeCaseDifference(name, c.other));
        EXPECT_EQ(name, c.encoded);
        EXPECT_EQ(FbxStripClashCodes(name), c.name);
    }
    for (const char* other : {"ab", "AC", "ABC"}) {
        FbxUtf8String name = "ab";
        EXPECT_FALSE(FbxEncodeCaseDifference(name, other)) << other;
        EXPECT_EQ(name, "ab");
    }
}

TEST(ClashCodes, StandForCharacters) {
    const struct {
        const char* name;
        FbxNameCharacters characters;
        const char* encoded;
    } cases[] = {
        {"a b", {.codesBytes = true}, "aFBXASC032b"},
        {"a b", {}, "aFBXCHR00020b"},
        {"a b_1", {.permitted = " "}, "a bFBXCHR0005F1"},
        {"1st", {.startsWithLetter = true}, "FBXCHR00031st"},
        {"1st", {}, "1st"},
        {"\303\251 \360\237\230\200", {.permitted = "\303\251"}, "\303\251FBXCHR00020FBXCHR0D83DFBXCHR0DE00"},
        {"\303\251", {.codesBytes = true}, "FBXASC195FBXASC169"},
    };
    for (const auto& c : cases) {
        const FbxUtf8String encoded = FbxEncodeNameCharacters(c.name, c.characters);
        EXPECT_EQ(encoded, c.encoded);
        EXPECT_EQ(FbxDecodeNameCharacters(encoded), c.name);
    }
    for (const char* name : {"FBXCHR0", "FBXCHR", "aFBXASCb", ""})
        EXPECT_EQ(FbxDecodeNameCharacters(name), name) << "no code";
}

TEST(ClashCodes, LeadBackFromUniqueNames) {
    FbxNameEncoder encoder;
    std::set<std::string> encodedNames;
    const struct {
        const char* name;
        bool isChanged;
        bool keepsScene = false;
    } cases[] = {
        {"Box", false},
        {"Box", true},
        {"Box", true},
        {"box", false},
        {"Scene", true},
        {"Scene", true},
        {"SCENE", true},
        {"Scene", false, true},
        {"Scene", true, true},
        {"Scenes", false},
        {"left wheel", false},
        {"left wheel", true},
        {"\303\251t\303\251", false},
    };
    for (const auto& c : cases) {
        FbxObjectName name(FbxEncodeNameCharacters(c.name, {.permitted = "_", .startsWithLetter = true}));
        EXPECT_EQ(encoder.EncodeName(name, c.keepsScene), c.isChanged) << c.name;
        EXPECT_TRUE(encodedNames.insert(name.GetName()).second) << name.GetName();
        EXPECT_EQ(FbxColladaRestoreName(name.GetName()), c.name);
    }
}

TEST(ClashCodes, MakeTheNamesOfASceneDiffer) {
    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene* scene = FbxScene::Create(manager.get(), "");
    std::vector<FbxObject*> objects;
    for (const char* name : {"Box", "Box_ncl1_1", "Box", "Box", "rig:Box", "box"})
        objects.push_back(FbxNode::CreateInContainer(scene, name));
    objects.push_back(FbxSurfaceMaterial::CreateInContainer(scene, "box"));
    objects.push_back(FbxShape::CreateInContainer(scene, "Box"));

    EXPECT_TRUE(FbxNameEncoder().EncodeScene(*scene));
    std::vector<std::string> names;
    for (const FbxObject* object : objects) names.emplace_back(object->GetName());
    EXPECT_EQ(names, (std::vector<std::string>{"Box", "Box_ncl1_1", "Box_ncl1_2", "Box_ncl1_3", "rig:Box",
                                               "box", "box_ncl1_1", "Box"}));
    EXPECT_EQ(objects[4]->GetNameSpace(), "rig");
    EXPECT_FALSE(FbxNameEncoder().EncodeScene(*scene));
}

}  // namespace
}  // namespace fbxkit
