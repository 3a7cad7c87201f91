#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/documents/document_info.h"
#include "fbxkit/shading/binding_table.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/layered_texture.h"
#include "fbxkit/shading/surface_phong.h"
#include "fbxkit/shading/video.h"
#include "tests/fbx6/text_scene.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using test::LoadedScene;
using test::LoadObjects;
using test::Numbers;
using testing::ElementsAre;

TEST(Fbx6Shading, MaterialsHaveTheirColorsUnderOldNames) {
    const auto loaded = LoadObjects(R"(
        Material: "Material::Skin", "" {
            Version: 101
            ShadingModel: "phong"
            MultiLayer: 0
            Properties60: {
                Property: "Diffuse", "Vector3D", "",0.1,0.2,0.3
                Property: "Opacity", "double", "",0.25
                Property: "Shininess", "double", "",12
            }
        }
        Material: "Material::Cloth", "Toon" { Version: 102 })");
    const auto* skin = loaded->Find<FbxSurfacePhong>("Skin");
    ASSERT_NE(skin, nullptr);
    EXPECT_THAT(Numbers(skin->DiffuseColor().Get()), ElementsAre(0.1, 0.2, 0.3));
    EXPECT_EQ(skin->TransparencyFactor().Get(), 0.75);
    EXPECT_EQ(skin->ShininessExponent().Get(), 12);
    EXPECT_EQ(loaded->Find<FbxSurfaceMaterial>("Cloth")->ShadingModel().Get(), "Toon");
}

TEST(Fbx6Shading, TexturesHaveWhatTheirFieldsSay) {
    const auto loaded = LoadObjects(R"(
        Texture: "Texture::Bark", "TextureVideoClip" {
            Type: "TextureVideoClip"
            TextureName: "Texture::Bark"
            Media: "Video::Clip"
            FileName: "C:\art\old\..\bark.png"
            ModelUVTranslation: 0.25,0.5
            Cropping: 1,2,3,4
            Properties60: { Property: "WrapModeU", "enum", "N",1 }
        }
        Texture: "Texture::Leaf", "TextureVideoClip" {
            Media: "Video::Clip"
            FileName: "C:\art\leaf.png"
        }
        LayeredTexture: "LayeredTexture::Layers", "" { BlendModes: 3,31,-1 })");
    const auto* texture = loaded->Find<FbxFileTexture>("Bark");
    ASSERT_NE(texture, nullptr);
    EXPECT_EQ(texture->GetFileName(), "C:\\art\\bark.png");
    EXPECT_EQ(loaded->Find<FbxFileTexture>("Leaf")->GetFileName(), "C:\\art\\leaf.png")
        << "whatever else is of the same clip";
    EXPECT_NE(texture->GetRelativeFileName(), "");
    EXPECT_EQ(texture->GetMediaName(), "Clip");
    EXPECT_EQ(texture->GetUVTranslation(), FbxVec2(0.25, 0.5));
    EXPECT_EQ(texture->GetCropping(), (FbxTexture::Cropping{.left = 4, .right = 2, .top = 3, .bottom = 1}));
    const auto* layers = loaded->Find<FbxLayeredTexture>("Layers");
    ASSERT_EQ(layers->GetInputCount(), 3);
    EXPECT_EQ(layers->GetInput(0)->blendMode, 3);
    EXPECT_EQ(layers->GetInput(2)->blendMode, FbxBlendMode::kNormal);
    EXPECT_EQ(layers->GetInput(2)->alpha, 1);
}

TEST(Fbx6Shading, LayersAreAsOpaqueAsTheirTextures) {
    const auto loaded = test::LoadText(test::ObjectSections(R"(
        Texture: "Texture::Thin", "" {
            Properties60: { Property: "Texture alpha", "double", "A+",0.5 }
        }
        Texture: "Texture::Thick", "" {
            Properties60: { Property: "Texture alpha", "double", "A+",2 }
        }
        LayeredTexture: "LayeredTexture::Layers", "" { BlendModes: 1,1 })") +
                                       R"(
Connections: {
    Connect: "OO", "Texture::Thin", "LayeredTexture::Layers"
    Connect: "OO", "Texture::Thick", "LayeredTexture::Layers"
}
)");
    const auto* layers = loaded->Find<FbxLayeredTexture>("Layers");
    ASSERT_TRUE(layers && layers->GetInputCount() == 2);
    EXPECT_EQ(layers->GetInput(0)->alpha, 0.5);
    EXPECT_EQ(layers->GetInput(1)->alpha, 1);
}

TEST(Fbx6Shading, EmbeddedFilesAreWrittenOut) {
    const TemporaryFolder folder;
    const std::string text = std::string(test::kTextHeader) + test::ObjectSections(R"(
        Video: "Video::Bark", "Clip" {
            Type: "Clip"
            Version: 101
            OriginalFormat: 1
            OriginalFilename: "first.png"
            Properties60: { Property: "Path", "charptr", "", "C:\art\bark.png" }
            Content: , "cGl4ZWxz"
        }
        BindingTable: "BindingTable::Table", "" {
            Entry: "Colour", "FbxPropertyEntry", "diffuse", "FbxSemanticEntry"
            File: {
                Filename: "/gone/a.fx"
                RelativeFilename: "a.fx"
                Content: , "cGl4ZWxz"
            }
            File: {
                Filename: "/gone/b.fx"
                RelativeFilename: "b.fx"
            }
            File: {
                Filename: "/gone/c.fx"
                RelativeFilename: "c.fx"
                Content: , "cGl4ZWxz"
            }
        })");
    const LoadedScene loaded(folder.Write("scene.fbx", text));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    const auto* video = loaded.Find<FbxVideo>("Bark");
    ASSERT_NE(video, nullptr);
    EXPECT_EQ(video->GetPath(), folder.Path("scene.fbm/bark.png"));
    EXPECT_EQ(folder.Read("scene.fbm/bark.png"), "pixels");
    EXPECT_EQ(video->GetOriginalFilename(), "first.png");
    auto* table = loaded.Find<FbxBindingTable>("Table");
    ASSERT_EQ(table->GetEntryCount(), 1);
    EXPECT_EQ(table->GetEntry(0)->GetDestination(), "diffuse");
    EXPECT_EQ(table->DescAbsoluteURL().Get(),
              folder.Path("scene.fbm/a.fx") + "|" + folder.Path("scene.fbm/c.fx"));
    EXPECT_EQ(table->DescRelativeURL().Get(), "scene.fbm/a.fx|scene.fbm/c.fx");
}

TEST(Fbx6Shading, EmbeddedFilesAreFoundAfterAFailure) {
    const TemporaryFolder folder;
    const std::string text = std::string(test::kTextHeader) + test::ObjectSections(R"(
        Model: "Model::A", "Null" { }
        Model: "Model::B", "Null" { }
        Video: "Video::Bark", "Clip" {
            Properties60: { Property: "Path", "charptr", "", "C:\art\bark.png" }
            Content: , "cGl4ZWxz"
        })") + R"(
Connections: {
    Connect: "OO", "Model::A", "Model::Scene"
    Connect: "OO", "Model::A", "Model::B"
    Connect: "OO", "Model::B", "Model::A"
}
)";
    const LoadedScene loaded(folder.Write("scene.fbx", text));
    EXPECT_FALSE(loaded.isRead);
    ASSERT_TRUE(loaded.scene->GetDocumentInfo());
    EXPECT_EQ(loaded.scene->GetDocumentInfo()->DocumentEmbeddedUrl().Get(), folder.Path("scene.fbm/"));
}

}  // namespace
}  // namespace fbxkit
