#include <gmock/gmock.h>

#include <optional>

#include "fbxkit/foundation/path.h"
#include "fbxkit/shading/file_texture.h"
#include "tests/support/loaded_scene.h"
#include "tests/zip/archive.h"

namespace fbxkit {
namespace {

using namespace test;
using testing::ElementsAre;

class ZipPackage : public PackageTest {};

TEST_F(ZipPackage, LoadsItsFirstSceneAndCleansUp) {
    const std::string inner = WriteArchive(folder.Path("inner.zip"), {{"a.fbx", SceneText("Nested")}});
    const std::string archive = WriteArchive(folder.Path("a.zip"), {{"readme.txt", "scene.fbx"},
                                                                    {"inner.zip", folder.Read("inner.zip")},
                                                                    {"models/First.FBX", SceneText("First")},
                                                                    {"second.fbx", SceneText("Second")}});
    {
        const LoadedScene loaded(archive);
        ASSERT_TRUE(loaded.isRead) << loaded.Message();
        EXPECT_NE(loaded.Find<FbxNode>("First"), nullptr);
        EXPECT_EQ(loaded.Find<FbxNode>("Second"), nullptr);
        EXPECT_TRUE(loaded.importer->Import(FbxScene::Create(loaded.manager.get(), ""))) << "again";
    }
    EXPECT_FALSE(HasTemporaryFiles());
}

TEST_F(ZipPackage, LeavesTexturesToTheHost) {
    const FbxField texture = {"Texture",
                              {std::int64_t{2}, "Texture::Skin", ""},
                              {{"FileName", {"C:\\work\\skin.png"}}, {"RelativeFilename", {"skin.png"}}}};
    const std::string archive = WriteArchive(
        folder.Path("a.zip"), {{"models/a.fbx", SceneText("A", {texture})}, {"models/skin.png", "pixels"}});
    FbxUtf8String path;
    {
        const LoadedScene loaded(archive);
        ASSERT_TRUE(loaded.isRead) << loaded.Message();
        const FbxFileTexture* const skin = loaded.Find<FbxFileTexture>("Skin");
        ASSERT_NE(skin, nullptr);
        path = skin->GetFileName();
    }
    std::ifstream file(path.GetText());
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(file), {}), "pixels") << path.GetText();
}

TEST_F(ZipPackage, UnpacksWhereTheImporterWantsIt) {
    const std::string archive =
        WriteArchive(folder.Path("a.zip"), {{"a.fbx", SceneText("A")}, {"b/c.txt", "c"}});
    {
        const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
        FbxImporter* const importer = FbxImporter::Create(manager.get(), "");
        importer->SetEmbeddedMediaFolder(target.Path());
        EXPECT_TRUE(importer->Initialize(archive) && importer->Import(FbxScene::Create(manager.get(), "")));
    }
    EXPECT_THAT(List(target), ElementsAre("a.fbx", "b/c.txt"));
    EXPECT_FALSE(HasTemporaryFiles());
}

TEST_F(ZipPackage, SaysWhyItCannotBeRead) {
    const std::string inner = WriteArchive(folder.Path("inner.zip"), {{"a.fbx", SceneText("A")}});
    const std::pair<std::vector<ArchiveEntry>, std::string> cases[] = {
        {{}, "Cannot access file content"},
        {{{"readme.txt", "text"}, {"fbx", "text"}}, "Unsupported file content"},
        {{{"inner.zip", folder.Read("inner.zip")}}, "Unsupported file content"},
        {{{"locked.fbx", SceneText("A"), "key"}}, "Cannot access file content"},
        {{{"broken.fbx", "text"}, {"good.fbx", SceneText("A")}},
         LoadedScene(folder.Write("broken.fbx", "text")).Message()},
    };
    for (const auto& [entries, message] : cases) {
        SCOPED_TRACE(entries.empty() ? "empty" : entries[0].name);
        const LoadedScene loaded(WriteArchive(folder.Path("a.zip"), entries));
        EXPECT_FALSE(loaded.isRead);
        EXPECT_EQ(loaded.Message(), message);
        EXPECT_FALSE(HasTemporaryFiles());
    }
}

}  // namespace
}  // namespace fbxkit
