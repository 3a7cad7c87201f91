#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "fbxkit/deformation/cache.h"
#include "fbxkit/documents/embedded_file_callback.h"
#include "fbxkit/documents/reference_resolver.h"
#include "fbxkit/shading/binding_table.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/layered_texture.h"
#include "fbxkit/shading/surface_phong.h"
#include "fbxkit/shading/video.h"
#include "tests/support/loaded_scene.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using test::FbxBlob;
using test::FbxField;
using test::LoadedScene;
using test::Numbers;
using test::Properties;
using test::SceneFields;
using test::SceneObject;
using testing::ElementsAre;

TEST(Fbx7Shading, MaterialsAreOfTheClassOfTheirShadingModel) {
    struct Case {
        const char* subType;
        const char* field;
        const char* className;
        const char* shadingModel;
    };
    constexpr Case kCases[] = {
        {"", nullptr, "FbxSurfacePhong", "Phong"},      {"", "phong", "FbxSurfacePhong", "Phong"},
        {"Blinn", nullptr, "FbxSurfacePhong", "Phong"}, {"", "lambert", "FbxSurfaceLambert", "Lambert"},
        {"", "glass", "FbxSurfaceMaterial", "glass"},
    };
    for (const Case& c : kCases) {
        SCOPED_TRACE(std::string(c.subType) + (c.field ? c.field : ""));
        std::vector<FbxField> fields;
        if (c.field) fields.push_back({"ShadingModel", {c.field}});
        const LoadedScene loaded(SceneFields({SceneObject("Material", 1, "Skin", c.subType, fields)}));
        const auto* material = loaded.Find<FbxSurfaceMaterial>("Skin");
        ASSERT_NE(material, nullptr);
        EXPECT_STREQ(material->GetRuntimeClassId().GetName(), c.className);
        EXPECT_EQ(material->ShadingModel().Get(), c.shadingModel);
    }
    const LoadedScene mesh(SceneFields({SceneObject("Material", 1, "Skin", "FbxMesh")}));
    EXPECT_TRUE(mesh.isRead);
    EXPECT_EQ(mesh.Find<FbxObject>("Skin"), nullptr) << "a class of the library that is no material";
}

TEST(Fbx7Shading, OldMaterialsAreConverted) {
    for (const int version : {101, 102}) {
        const LoadedScene loaded(
            SceneFields({SceneObject("Material", 1, "Skin", "",
                                     {{"Version", {version}},
                                      Properties({{"P", {"Diffuse", "Vector3D", "Vector", "", 0.1, 0.2, 0.3}},
                                                  {"P", {"DiffuseFactor", "Number", "", "A", 0.5}},
                                                  {"P", {"Opacity", "double", "Number", "", 0.25}},
                                                  {"P", {"Shininess", "double", "Number", "", 12.0}}})})}));
        const auto* material = loaded.Find<FbxSurfacePhong>("Skin");
        ASSERT_NE(material, nullptr);
        const bool isOld = version == 101;
        EXPECT_EQ(material->DiffuseColor().Get().x == 0.1, isOld);
        EXPECT_EQ(material->DiffuseFactor().Get(), isOld ? 1 : 0.5);
        EXPECT_EQ(material->TransparencyFactor().Get(), isOld ? 0.75 : 0);
        EXPECT_EQ(material->ShininessExponent().Get() == 12, isOld);
    }
}

TEST(Fbx7Shading, TexturesHaveWhatTheirFieldsSay) {
    const LoadedScene loaded(SceneFields({SceneObject("Texture", 1, "Old name", "",
                                                      {{"TextureName", {"Texture::Bark"}},
                                                       {"FileName", {"C:\\gone\\bark.png"}},
                                                       {"RelativeFilename", {"bark.png"}},
                                                       {"Media", {"Video::Bark"}},
                                                       {"ModelUVTranslation", {0.25, 0.5}},
                                                       {"ModelUVScaling", {2.0, 3.0}},
                                                       {"Texture_Alpha_Source", {"Alpha_Black"}},
                                                       {"Cropping", {1, 2, 3, 4}}})}));
    const auto* texture = loaded.Find<FbxFileTexture>("Bark");
    ASSERT_NE(texture, nullptr);
    EXPECT_EQ(texture->GetFileName(), "C:\\gone\\bark.png");
    EXPECT_EQ(texture->GetRelativeFileName(), "bark.png");
    EXPECT_EQ(texture->GetMediaName(), "Bark");
    EXPECT_EQ(texture->GetUVTranslation(), FbxVec2(0.25, 0.5));
    EXPECT_EQ(texture->GetUVScaling(), FbxVec2(2, 3));
    EXPECT_EQ(texture->GetAlphaSource(), FbxTexture::AlphaSource::kBlack);
    EXPECT_EQ(texture->GetCropping(), (FbxTexture::Cropping{.left = 1, .right = 2, .top = 3, .bottom = 4}));
}

TEST(Fbx7Shading, LayersWithoutAlphaAreOpaque) {
    const auto read = [](FbxField modes, FbxField alphas) {
        return LoadedScene(SceneFields({SceneObject("LayeredTexture", 1, "Layers", "", {modes, alphas})}));
    };
    const auto alphasOf = [](const LoadedScene& loaded) {
        const auto* texture = loaded.Find<FbxLayeredTexture>("Layers");
        std::vector<double> alphas;
        for (int i = 0; i < texture->GetInputCount(); ++i) alphas.push_back(texture->GetInput(i)->alpha);
        return alphas;
    };
    const LoadedScene loaded = read({"BlendModes", {3, 31, -1}}, {"Alphas", {0.5, 2.0}});
    EXPECT_THAT(alphasOf(loaded), ElementsAre(0.5, 1, 1));
    const auto* texture = loaded.Find<FbxLayeredTexture>("Layers");
    EXPECT_EQ(texture->GetInput(0)->blendMode, 3);
    EXPECT_EQ(texture->GetInput(1)->blendMode, FbxBlendMode::kNormal);
    EXPECT_EQ(texture->GetInput(2)->blendMode, FbxBlendMode::kNormal);

    const LoadedScene tooMany = read({"BlendModes", {std::vector<std::int32_t>{1, 1}}},
                                     {"Alphas", {std::vector<double>{0.1, 0.2, 0.3}}});
    EXPECT_THAT(alphasOf(tooMany), ElementsAre(0.1, 0.2));
    EXPECT_EQ(tooMany.Status().GetCode(), kStatusInvalidParameter);
}

TEST(Fbx7Shading, LayersOfOldFilesHaveTheAlphasOfTheirTextures) {
    for (const int version : {7100, 7200}) {
        const LoadedScene loaded(
            SceneFields({SceneObject("LayeredTexture", 1, "Layers", "",
                                     {{"BlendModes", {1, 1}}, {"Alphas", {0.75, 0.75}}}),
                         SceneObject("Texture", 2, "Bark"),
                         SceneObject("Texture", 3, "Moss", "",
                                     {Properties({{"P", {"Texture alpha", "Number", "", "A", 0.25}}})})},
                        {test::Link("OO", 2, 1), test::Link("OO", 3, 1)}),
            {.version = version});
        const auto* texture = loaded.Find<FbxLayeredTexture>("Layers");
        ASSERT_NE(texture, nullptr) << loaded.Message();
        EXPECT_EQ(texture->GetInput(0)->alpha, version == 7100 ? 1 : 0.75);
        EXPECT_EQ(texture->GetInput(1)->alpha, version == 7100 ? 0.25 : 0.75);
    }
}

TEST(Fbx7Shading, FilesAreFoundBesideTheScene) {
    const TemporaryFolder folder;
    folder.Write("maps/bark.png", "pixels");
    folder.Write("leaf.png", "pixels");
    const FbxField path = Properties({{"P", {"Path", "KString", "XRefUrl", "", "/gone/bark.png"}}});
    const std::vector<FbxField> names = {{"FileName", {"/gone/bark.png"}},
                                         {"RelativeFilename", {"x\\..\\maps\\bark.png"}}};
    const FbxField cachePaths =
        Properties({{"P", {"CacheFileName", "KString", "", "", "maps/bark.png"}},
                    {"P", {"CacheAbsoluteFileName", "KString", "", "", "/gone/bark.png"}}});
    const LoadedScene loaded(folder.Write(
        "scene.fbx",
        test::WriteFbxFile(SceneFields(
            {SceneObject("Texture", 1, "Bark", "", names),
             SceneObject("Video", 2, "Bark", "Clip", {path, names[1]}),
             SceneObject("Video", 3, "No path", "Clip", names),
             SceneObject("Texture", 4, "No name", "", {{"RelativeFilename", {"maps"}}}),
             SceneObject("Texture", 6, "Elsewhere", "", {{"RelativeFilename", {"D:\\art\\leaf.png"}}}),
             SceneObject("Cache", 5, "Cache", "", {cachePaths})}))));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    const std::string found = folder.Path("maps/bark.png");
    EXPECT_EQ(loaded.Find<FbxFileTexture>("Bark")->GetFileName(), found);
    EXPECT_EQ(loaded.Find<FbxVideo>("Bark")->GetPath(), found);
    EXPECT_EQ(loaded.Find<FbxVideo>("No path")->GetPath(), found);
    EXPECT_EQ(loaded.Find<FbxFileTexture>("Elsewhere")->GetFileName(), folder.Path("leaf.png"));
    EXPECT_EQ(loaded.Find<FbxFileTexture>("No name")->GetFileName(), "") << "not a folder";
    EXPECT_EQ(loaded.Find<FbxCache>("Cache")->CacheAbsoluteFileName().Get(), found);
}

TEST(Fbx7Shading, EmbeddedImagesAreWrittenOut) {
    const std::string_view pixels = "pixels";
    const auto* const bytes = reinterpret_cast<const std::byte*>(pixels.data());
    const TemporaryFolder folder;
    const std::string path = folder.Write(
        "scene.fbx", test::WriteFbxFile(SceneFields({SceneObject(
                         "Video", 1, "Bark", "Clip",
                         {Properties({{"P", {"Path", "KString", "XRefUrl", "", "C:\\art\\bark.png"}}}),
                          {"UseMipMap", {1}},
                          {"Content", {FbxBlob(bytes, bytes + pixels.size())}}})})));
    const LoadedScene bare(path, [](FbxIOSettings& settings) {
        settings.WriteBool("Import|AdvOptGrp|FileFormat|Fbx|Texture", false);
    });
    EXPECT_TRUE(bare.isRead);
    EXPECT_FALSE(std::filesystem::exists(folder.Path("scene.fbm"))) << "nobody wants the image";

    const LoadedScene loaded(path);
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    const auto* video = loaded.Find<FbxVideo>("Bark");
    EXPECT_EQ(video->GetPath(), folder.Path("scene.fbm/bark.png"));
    EXPECT_EQ(video->GetRelativePath(), "scene.fbm/bark.png");
    EXPECT_EQ(video->GetOriginalFilename(), "C:\\art\\bark.png");
    EXPECT_TRUE(video->GetUseMipMap());
    EXPECT_EQ(folder.Read("scene.fbm/bark.png"), pixels);
}

/// Textures state the path that the image had when it was embedded.
TEST(Fbx7Shading, TexturesNameTheExtractedImage) {
    const TemporaryFolder folder;
    folder.Write("other.png", "pixels");
    const auto video = [](std::int64_t id, const char* name, const char* path) {
        return SceneObject("Video", id, name, "Clip",
                           {{"Filename", {path}}, {"Content", {FbxBlob(6, std::byte{1})}}});
    };
    const auto texture = [](std::int64_t id, const char* name, const std::string& path) {
        return SceneObject("Texture", id, name, "", {{"FileName", {path}}, {"RelativeFilename", {path}}});
    };
    const std::string other = folder.Path("other.png");
    const LoadedScene loaded(folder.Write(
        "scene.fbx",
        test::WriteFbxFile(
            SceneFields({texture(1, "Bark", "C:\\art\\bark.png"), texture(2, "Other", other),
                         video(3, "Bark", "C:\\art\\bark.png"), video(4, "Young bark", "C:\\young\\bark.png"),
                         texture(5, "Alone", "c:\\Young\\bark.png"), texture(6, "Moved", "D:\\bark.png"),
                         texture(7, "Missing", "C:\\art\\leaf.png")},
                        {test::Link("OO", 3, 1), test::Link("OO", 3, 2)}))));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    EXPECT_EQ(loaded.Find<FbxFileTexture>("Bark")->GetFileName(), folder.Path("scene.fbm/bark.png"));
    EXPECT_EQ(loaded.Find<FbxFileTexture>("Bark")->GetRelativeFileName(), "scene.fbm/bark.png");
    EXPECT_EQ(loaded.Find<FbxFileTexture>("Other")->GetFileName(), other) << "has an image of its own";
    EXPECT_EQ(loaded.Find<FbxFileTexture>("Alone")->GetFileName(), folder.Path("scene.fbm/1/bark.png"))
        << "not all exporters connect them";
    EXPECT_EQ(loaded.Find<FbxFileTexture>("Moved")->GetFileName(), folder.Path("scene.fbm/bark.png"));
    EXPECT_EQ(loaded.Find<FbxFileTexture>("Missing")->GetFileName(), "C:\\art\\leaf.png");
}

/// Only one of the videos with a path has the image, and exporters don't always agree on upper and lower
/// case.
TEST(Fbx7Shading, TexturesShowTheImageOfAnyVideoWithTheirPath) {
    const TemporaryFolder folder;
    std::vector<FbxField> objects;
    std::vector<FbxField> links;
    std::int64_t id = 0;
    const auto add = [&](const char* name, const char* path, std::size_t imageSize) {
        objects.push_back(SceneObject("Texture", ++id, name, "", {{"FileName", {path}}}));
        const FbxBlob image(imageSize, std::byte(id));
        objects.push_back(
            SceneObject("Video", ++id, name, "Clip", {{"Filename", {path}}, {"Content", {image}}}));
        links.push_back(test::Link("OO", id, id - 1));
    };
    add("Before", "c:\\Art\\bark.png", 0);
    add("Bark", "C:\\art\\Bark.png", 6);
    add("After", "C:\\Art\\bark.png", 0);
    add("Other bark", "C:\\art\\BARK.png", 6);
    add("Same other", "C:\\art\\BARK.png", 0);
    add("Elsewhere", "D:\\bark.png", 0);
    const LoadedScene loaded(folder.Write("scene.fbx", test::WriteFbxFile(SceneFields(objects, links))));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    for (const auto& [name, path] : {std::pair("Before", "scene.fbm/Bark.png"),
                                     {"Bark", "scene.fbm/Bark.png"},
                                     {"After", "scene.fbm/Bark.png"},
                                     {"Other bark", "scene.fbm/1/BARK.png"},
                                     {"Same other", "scene.fbm/1/BARK.png"}}) {
        EXPECT_EQ(loaded.Find<FbxFileTexture>(name)->GetFileName(), folder.Path(path)) << name;
    }
    EXPECT_EQ(loaded.Find<FbxFileTexture>("Elsewhere")->GetFileName(), "D:\\bark.png") << "another image";
}

TEST(Fbx7Shading, EmbeddedImagesWithoutAPlaceAreMissing) {
    const TemporaryFolder folder;
    const TemporaryFiles temporaryFiles;
    setenv("TMPDIR", temporaryFiles.Path("missing").c_str(), 1);
    folder.Write("scene.fbm", "a file, where the folder would be");
    const std::string scene = folder.Write(
        "scene.fbx", test::WriteFbxFile(SceneFields({SceneObject(
                         "Video", 1, "Bark", "Clip",
                         {{"Filename", {"C:\\bark.png"}}, {"Content", {FbxBlob(6, std::byte{1})}}})})));
    const auto findMissing = [&] { return std::string(LoadedScene(scene).importer->GetMissingContent()); };
    EXPECT_NE(findMissing().find("bark.png"), std::string::npos);
    folder.Write("bark.png", "the original");
    EXPECT_EQ(findMissing(), "");
}

TEST(Fbx7Shading, DamagedImagesAreMissing) {
    const TemporaryFolder folder;
    const std::vector<std::byte> bytes = test::WriteFbxFile(
        SceneFields({SceneObject("Video", 1, "Bark", "Clip",
                                 {{"Filename", {"C:\\bark.png"}}, {"Content", {"AAAA", "not base64"}}})}),
        {.isAscii = true});
    const LoadedScene loaded(folder.Write("scene.fbx", bytes));
    EXPECT_TRUE(loaded.isRead);
    EXPECT_THAT(std::string(loaded.importer->GetMissingContent()),
                testing::HasSubstr("bark.png\" is damaged"));
    EXPECT_FALSE(folder.Has("scene.fbm/bark.png"));
}

TEST(Fbx7Shading, EmbeddedImagesGoWhereTheHostWantsThem) {
    const TemporaryFolder folder;
    LoadedScene loaded(folder.Write(
        "scene.fbx", test::WriteFbxFile(SceneFields({SceneObject(
                         "Video", 1, "Bark", "Clip",
                         {{"Filename", {"bark.png"}}, {"Content", {FbxBlob(6, std::byte{'x'})}}})}))));
    const auto readAgain = [&] {
        EXPECT_TRUE(loaded.importer->Import(loaded.scene)) << loaded.Message();
        return std::string(loaded.Find<FbxVideo>("Bark")->GetPath().GetText());
    };
    EXPECT_EQ(loaded.Find<FbxVideo>("Bark")->GetPath(), folder.Path("scene.fbm/bark.png"));

    loaded.importer->SetEmbeddedMediaFolder(folder.Path("own"));
    EXPECT_EQ(readAgain(), folder.Path("own/bark.png"));
    EXPECT_TRUE(folder.Has("own/bark.png"));

    loaded.importer->SetEmbeddedMediaFolder("");
    loaded.manager->GetReferenceResolver().AddProject(FbxReferenceResolver::kEmbeddedFileProject,
                                                      folder.Path("project"));
    EXPECT_TRUE(readAgain().starts_with(folder.Path("project/")));

    auto* callback = FbxEmbeddedFileCallback::Create(loaded.manager.get(), "");
    std::string taken;
    callback->RegisterReadHook(
        [](void* text, FbxClassHandle consumer, const char* name, const void*, std::size_t size) {
            *static_cast<std::string*>(text) = consumer.GetName() + std::string(name) + std::to_string(size);
            return std::int32_t{FbxEmbeddedFileCallback::kTaken};
        },
        &taken);
    loaded.importer->SetEmbeddedFileHook(callback);
    EXPECT_EQ(readAgain(), "bark.png");
    EXPECT_EQ(taken, "FbxVideobark.png6");
}

TEST(Fbx7Shading, BindingTablesKeepTheirEntries) {
    const LoadedScene loaded(
        SceneFields({SceneObject("BindingTable", 1, "Table", "",
                                 {{"Entry", {"Colour", "FbxPropertyEntry", "diffuse", "FbxSemanticEntry"}},
                                  {"Entry", {"a", "b", "c", "d"}}})}));
    auto* table = loaded.Find<FbxBindingTable>("Table");
    ASSERT_EQ(table->GetEntryCount(), 2);
    const FbxBindingEntryRecord& entry = *table->GetEntry(0);
    EXPECT_EQ(entry.GetSource(), "Colour");
    EXPECT_EQ(entry.GetEndType(true), "FbxPropertyEntry");
    EXPECT_EQ(entry.GetDestination(), "diffuse");
    EXPECT_EQ(entry.GetEndType(false), "FbxSemanticEntry");
}

}  // namespace
}  // namespace fbxkit
