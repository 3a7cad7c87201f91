#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_phong.h"
#include "tests/obj/obj_scene.h"
#include "tests/support/spent_load.h"

namespace fbxkit {
namespace {

using test::Numbers;
using test::ObjScene;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr std::string_view kFaces = "f 1 2 3\n";

std::string Scene(std::string_view text) {
    return "v 0 0 0\nv 1 0 0\nv 1 1 0\n" + std::string(text);
}

/// The material of the scene's only face.
FbxSurfaceLambert* OnlyMaterial(const ObjScene& scene) {
    return static_cast<FbxSurfaceLambert*>(scene.loaded.Find<FbxNode>("default")->GetMaterial(0));
}

/// Names of the materials of each polygon; "" where there is none.
std::vector<std::string> PolygonMaterials(const ObjScene& scene, std::string_view name = "default") {
    const FbxNode& node = *scene.loaded.Find<FbxNode>(name);
    std::vector<std::string> names;
    for (const std::int32_t index : scene.Mesh(name).GetMaterialElement()->indexArray) {
        const FbxSurfaceMaterial* material = node.GetMaterial(index);
        names.emplace_back(material ? material->GetName() : "");
    }
    return names;
}

TEST(ObjMaterials, ReadsColors) {
    const ObjScene scene(Scene("mtllib a.mtl\nusemtl red\nf 1 2 3\n"),
                         {{"a.mtl",
                           "newmtl other\nKd 9 9 9\n"
                           "newmtl red\n\tKa 0.1 0.2 0.3\n\tKd 1 0 0\n\tKs 0.4 0.5 0.6\n\tNs 20\n\td 0.25\n"
                           "newmtl last\nKd 9 9 9\n"}});
    const auto* material = scene.loaded.Find<FbxSurfacePhong>("red");
    ASSERT_TRUE(material);
    EXPECT_THAT(Numbers(material->AmbientColor().Get()), ElementsAre(0.1, 0.2, 0.3));
    EXPECT_EQ(material->AmbientFactor().Get(), 1);
    EXPECT_THAT(Numbers(material->DiffuseColor().Get()), ElementsAre(1, 0, 0));
    EXPECT_THAT(Numbers(material->SpecularColor().Get()), ElementsAre(0.4, 0.5, 0.6));
    EXPECT_EQ(material->ShininessExponent().Get(), 20);
    EXPECT_THAT(Numbers(material->TransparentColor().Get()), ElementsAre(1, 1, 1));
    EXPECT_EQ(material->TransparencyFactor().Get(), 0.75);
    EXPECT_THAT(PolygonMaterials(scene), ElementsAre("red"));
}

TEST(ObjMaterials, TheIlluminationModelDecidesOnHighlights) {
    for (const auto& [model, isPhong] :
         {std::pair("", true), {"illum 0\nKs 1 1 1\n", false}, {"illum 1\n", false}, {"illum 2\n", true}}) {
        const std::string library = std::string("newmtl a\n") + model;
        const ObjScene scene(Scene("mtllib a.mtl\nusemtl a\nf 1 2 3\n"), {{"a.mtl", library}});
        EXPECT_EQ(OnlyMaterial(scene)->Is<FbxSurfacePhong>(), isPhong) << library;
    }
}

TEST(ObjMaterials, TheLastStatementSaysHowTransparent) {
    for (const auto& [text, factor] : {std::pair("Tr 0.25\n", 0.25),
                                       {"Tr 0.25\nd 1\n", 0.0},
                                       {"Tr 1.000000\n", 0.0},
                                       {"d 0.25\nTr 1\n", 0.75},
                                       {"Tr 1\nd 0\n", 1.0},
                                       {"d 1\nTf 0.1 0.2 0.3\n", 0.8},
                                       {"Tr 0.25\nTf 0.5\n", 0.25},
                                       {"d 0.25\nTf 1 1 1\n", 0.75}}) {
        const std::string library = std::string("newmtl a\n") + text;
        const ObjScene scene(Scene("mtllib a.mtl\nusemtl a\nf 1 2 3\n"), {{"a.mtl", library}});
        EXPECT_DOUBLE_EQ(OnlyMaterial(scene)->TransparencyFactor().Get(), factor) << text;
    }
}

TEST(ObjMaterials, TexturesGoToTheMaterialsOfTheirFaces) {
    const ObjScene scene(Scene("mtllib a.mtl\n"
                               "usemtl plain\nf 1 2 3\nusemtl wood\nf 1 2 3\nusemtl plain\nf 1 2 3\n"
                               "g b\nusemtl wood\nf 1 2 3\n"),
                         {{"a.mtl",
                           "newmtl wood\nKd 0 0 0\nmap_Kd old.png\nmap_Kd images/my wood.png\n"
                           "newmtl plain\nKd 0 0 0\n"}});
    EXPECT_THAT(PolygonMaterials(scene), ElementsAre("plain", "wood", "plain"));
    EXPECT_THAT(PolygonMaterials(scene, "b"), ElementsAre("wood"));
    EXPECT_EQ(scene.loaded.scene->GetSrcObjectCount<FbxSurfaceMaterial>(), 2);

    const auto* wood = scene.loaded.Find<FbxSurfaceLambert>("wood");
    const auto* texture = wood->DiffuseColor().GetSrcObject<FbxFileTexture>();
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->GetFileName(), scene.folder.Path("images/my wood.png"));
    EXPECT_THAT(Numbers(wood->DiffuseColor().Get()), ElementsAre(1, 1, 1)) << "black hides the image";

    const auto* plain = scene.loaded.Find<FbxSurfaceLambert>("plain");
    EXPECT_FALSE(plain->DiffuseColor().GetSrcObject<FbxFileTexture>());
    EXPECT_THAT(Numbers(plain->DiffuseColor().Get()), ElementsAre(0, 0, 0));
}

TEST(ObjMaterials, FindsWhatFilesName) {
    struct Case {
        std::string_view statements;
        std::string_view library;
        std::string_view definition;
    };
    constexpr Case kCases[] = {
        {"mtllib b.mtl a.mtl\nusemtl a\n", "a.mtl", "newmtl a\n"},
        {"mtllib my colours.mtl\nusemtl a\n", "my colours.mtl", "newmtl a\n"},
        {"mtllib a.mtl\nusemtl dark red\n", "a.mtl", "newmtl dark red\n"},
        {"mtllib a.mtl\nusemtl a # red\n", "a.mtl", "newmtl a\n"},
        {"mtllib a.mtl\nusemtl a\n", "a.mtl", "newmtl a"},
        {"mtllib lib/a.mtl\nusemtl a\n", "lib/a.mtl", "newmtl a\n"},
        {"mtllib C:\\models\\a.mtl\nusemtl a\n", "a.mtl", "newmtl a\n"},
        {"mtllib a.mtl\nusemtl a\n", "a.mtl", "\xEF\xBB\xBFnewmtl a\r\n"},
    };
    for (const Case& c : kCases) {
        const ObjScene scene(Scene(std::string(c.statements) + std::string(kFaces)),
                             {{"b.mtl", ""}, {c.library, c.definition}});
        EXPECT_TRUE(OnlyMaterial(scene)) << c.statements;
        EXPECT_THAT(scene.Notices(), IsEmpty()) << c.statements;
    }
}

TEST(ObjMaterials, LibrariesMayLieElsewhereOnThisComputer) {
    const TemporaryFolder elsewhere;
    const std::string path = elsewhere.Write("a.mtl", "newmtl a\n");
    const std::string folder = std::filesystem::path(path).parent_path().filename();
    for (const auto& [name, isFound] : {std::pair(path, true),
                                        {"../" + folder + "/a.mtl", true},
                                        {"..\\" + folder + "\\a.mtl", true},
                                        {"/" + path, false}}) {  // the server of the first folder's name
        const ObjScene scene(Scene("mtllib " + name + "\nusemtl a\nf 1 2 3\n"));
        EXPECT_TRUE(scene.loaded.isRead);
        EXPECT_EQ(OnlyMaterial(scene) != nullptr, isFound) << name;
    }
}

TEST(ObjMaterials, ImagesMayLieBesideTheirLibrary) {
    for (const bool isBeside : {true, false}) {
        const std::string_view image = isBeside ? "lib/a.png" : "a.png";
        const ObjScene scene(Scene("mtllib lib/a.mtl\nusemtl a\nf 1 2 3\n"),
                             {{"lib/a.mtl", "newmtl a\nmap_Kd a.png\n"}, {image, "pixels"}});
        EXPECT_EQ(scene.loaded.Find<FbxFileTexture>("a")->GetFileName(), scene.folder.Path(image));
    }
}

TEST(ObjMaterials, ImagesOfAnotherMachineAreFoundBesideTheScene) {
    const ObjScene scene(Scene("mtllib a.mtl\nusemtl a\nf 1 2 3\n"),
                         {{"a.mtl", "newmtl a\nmap_Kd C:\\art\\a.png\n"}, {"a.png", "pixels"}});
    EXPECT_EQ(scene.loaded.Find<FbxFileTexture>("a")->GetFileName(), scene.folder.Path("a.png"));
}

TEST(ObjMaterials, WhatIsMissingLeavesTheOthers) {
    const ObjScene scene(Scene("f 1 2 3\n"
                               "mtllib a.mtl b.mtl\nusemtl a\nf 1 2 3\nusemtl b\nf 1 2 3\nusemtl A\nf 1 2 3\n"
                               "g b\nusemtl b\nf 1 2 3\n"),
                         {{"a.mtl", "newmtl a\nmap_Kd a.png\nnewmtl A\n"}});
    EXPECT_THAT(PolygonMaterials(scene), ElementsAre("", "a", "", "A"));
    EXPECT_THAT(PolygonMaterials(scene, "b"), ElementsAre(""));
    EXPECT_THAT(scene.Notices(), ElementsAre("Unable to load material library\n",
                                             "Unable to read material \"b\" in .mtl file\n"));
}

/// A file can name any other one on this computer, any number of times.
TEST(ObjMaterials, LibrariesEndWithTheBudget) {
    const TemporaryFolder folder;
    folder.Write("a.mtl", "newmtl a\n");
    std::string missing, others;
    for (int i = 0; i < 100; ++i) {
        missing += "mtllib gone.mtl\n";
        others += "mtllib gone" + std::to_string(i) + ".mtl\n";
    }
    for (const auto& [libraries, isFound] : {std::pair(missing, true), {others, false}}) {
        const std::string path =
            folder.Write("scene.obj", Scene(libraries + "mtllib a.mtl\nusemtl a\nf 1 2 3\n"));
        const test::LoadedScene loaded(path, test::LeavingBudget(20'000));
        EXPECT_EQ(loaded.Find<FbxSurfaceLambert>("a") != nullptr, isFound);
        EXPECT_EQ(loaded.importer->GetMissingContent(),
                  isFound ? "" : "The scene is too large: material libraries are missing");
    }
}

TEST(ObjMaterials, ImagesCanHaveOptions) {
    for (const auto& [map, image] : {std::pair("-s 2 2 1 -clamp on 3d wood.png", "3d wood.png"),
                                     {"-bm 0.5 -o 0 a.png", "a.png"},
                                     {"-old.png", "-old.png"}}) {
        const std::string library = std::string("newmtl a\nmap_Kd ") + map;
        const ObjScene scene(Scene("mtllib a.mtl\nusemtl a\nf 1 2 3\n"), {{"a.mtl", library}});
        EXPECT_EQ(scene.loaded.Find<FbxFileTexture>("a")->GetFileName(), scene.folder.Path(image));
    }
}

}  // namespace
}  // namespace fbxkit
