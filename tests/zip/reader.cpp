#include <gmock/gmock.h>

#include <atomic>
#include <filesystem>
#include <thread>

#include "fbxkit/foundation/path.h"
#include "fbxkit/shading/file_texture.h"
#include "tests/support/loaded_scene.h"
#include "tests/support/spent_load.h"
#include "tests/zip/archive.h"

namespace fbxkit {
namespace {

using namespace test;
using testing::ElementsAre;

class ZipPackage : public PackageTest {
protected:
    static std::string ReadFile(const std::filesystem::path& path) {
        std::ifstream file(path);
        return {std::istreambuf_iterator<char>(file), {}};
    }
};

TEST_F(ZipPackage, LoadsItsFirstSceneAndCleansUp) {
    const std::string inner = WriteArchive(folder.Path("inner.zip"), {{"a.fbx", SceneText("Nested")}});
    const std::string archive = WriteArchive(folder.Path("a.zip"), {{"readme.txt", "scene.fbx"},
                                                                    {"inner.zip", folder.Read("inner.zip")},
                                                                    {"__MACOSX/models/._First.FBX", "Mac"},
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
    const auto load = [&] {
        const LoadedScene loaded(archive);
        EXPECT_TRUE(loaded.isRead) << loaded.Message();
        const FbxFileTexture* const skin = loaded.Find<FbxFileTexture>("Skin");
        return skin ? std::filesystem::path(skin->GetFileName().GetText()) : std::filesystem::path();
    };
    const std::filesystem::path first = load();
    EXPECT_EQ(ReadFile(first), "pixels") << first;
    std::filesystem::remove(first);  // as systems do with old temporary files
    EXPECT_EQ(load(), first) << "each load would fill the disk a bit more";
    EXPECT_EQ(ReadFile(first), "pixels");

    // A package that is written anew, with the same size and at the same time.
    const auto time = std::filesystem::last_write_time(archive);
    std::filesystem::remove(archive);
    WriteArchive(archive, {{"models/a.fbx", SceneText("A", {texture})}, {"models/skin.png", "colour"}});
    std::filesystem::last_write_time(archive, time);
    EXPECT_EQ(ReadFile(load()), "colour");
    EXPECT_EQ(ReadFile(first), "pixels") << "an image may still name it";
    std::filesystem::remove(archive);
    WriteArchive(archive, {{"models/a.fbx", SceneText("A", {texture})}, {"models/skin.png", "pixels"}});

    // Somebody else could have put a folder there and change the files while they are read.
    const std::filesystem::path common = first.parent_path().parent_path();
    std::filesystem::permissions(common, std::filesystem::perms::all);
    const std::filesystem::path other = load();
    EXPECT_NE(other, first);
    EXPECT_EQ(ReadFile(other), "pixels");
}

/// Their folders can be made to have the same name, and their files to have the same sizes.
TEST_F(ZipPackage, NeverStandsInForAnother) {
    const FbxField texture = {
        "Texture", {std::int64_t{2}, "Texture::Skin", ""}, {{"RelativeFilename", {"skin.png"}}}};
    const auto load = [&](const std::string& archive) -> std::filesystem::path {
        const LoadedScene loaded(archive);
        const FbxFileTexture* const skin = loaded.Find<FbxFileTexture>("Skin");
        return skin ? skin->GetFileName().GetText() : "";
    };
    std::filesystem::path images[2];
    std::string archives[2];
    for (const int i : {0, 1}) {
        archives[i] =
            WriteArchive(folder.Path(std::to_string(i) + ".zip"), {{"a.fbx", SceneText("A", {texture})},
                                                                   {"skin.png", i == 0 ? "pixels" : "colour"},
                                                                   {".archive", std::string(16, '\0')}});
        images[i] = load(archives[i]);
    }
    std::filesystem::remove_all(images[1].parent_path());
    std::filesystem::rename(images[0].parent_path(), images[1].parent_path());
    const std::filesystem::path image = load(archives[1]);
    EXPECT_EQ(ReadFile(image), "colour");
    EXPECT_EQ(ReadFile(images[1]), "pixels") << "a scene that is shown may have it";
    EXPECT_EQ(load(archives[1]), image);
}

/// As tools write them that only append to an archive.
TEST_F(ZipPackage, OldVersionsOfAFileNeverComeBack) {
    const FbxField texture = {
        "Texture", {std::int64_t{2}, "Texture::Skin", ""}, {{"RelativeFilename", {"skin.png"}}}};
    const std::string archive =
        WriteArchive(folder.Path("a.zip"),
                     {{"a.fbx", SceneText("A", {texture})}, {"skin.png", "old"}, {"skin.png", "newer"}});
    for (int load = 0; load < 3; ++load) {
        const LoadedScene loaded(archive);
        ASSERT_TRUE(loaded.isRead) << loaded.Message();
        EXPECT_EQ(ReadFile(loaded.Find<FbxFileTexture>("Skin")->GetFileName().GetText()), "newer") << load;
    }
}

TEST_F(ZipPackage, MissingTexturesBelongBesideIt) {
    const std::string archive =
        WriteArchive(folder.Path("a.zip"), {{"models/a.obj",
                                             "mtllib a.mtl\nv 0 0 0\nv 1 0 0\nv 0 1 0\n"
                                             "usemtl Wood\nf 1 2 3\n"},
                                            {"models/a.mtl", "newmtl Wood\nmap_Kd images/wood.png\n"}});
    const LoadedScene loaded(archive);
    const auto textures = loaded.scene->GetSrcObjects<FbxFileTexture>();
    ASSERT_EQ(textures.size(), 1U);
    EXPECT_EQ(textures[0]->GetFileName(), folder.Path("images/wood.png"));
}

TEST_F(ZipPackage, LoadsAtTheSameTimeDontDisturbEachOther) {
    const FbxField texture = {
        "Texture", {std::int64_t{2}, "Texture::Skin", ""}, {{"RelativeFilename", {"skin.png"}}}};
    const std::string plain = WriteArchive(folder.Path("plain.zip"), {{"a.fbx", SceneText("A")}});
    const std::string textured = WriteArchive(folder.Path("textured.zip"),
                                              {{"a.fbx", SceneText("A", {texture})}, {"skin.png", "pixels"}});
    std::vector<std::thread> threads;
    std::atomic<int> failures = 0;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&] {
            for (int k = 0; k < 10; ++k) {
                for (const std::string& archive : {plain, textured}) {
                    const LoadedScene loaded(archive);
                    const FbxFileTexture* const skin = loaded.Find<FbxFileTexture>("Skin");
                    failures +=
                        !loaded.isRead || (skin && ReadFile(skin->GetFileName().GetText()) != "pixels");
                }
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(temporaryFiles.Path()), {}), 1)
        << "one copy of the package with the texture";
    EXPECT_EQ(failures, 0);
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

TEST_F(ZipPackage, SaysWhereItsFilesCannotBeWritten) {
    const std::string archive = WriteArchive(folder.Path("a.zip"), {{"a.fbx", SceneText("A")}});
    const std::string missing = temporaryFiles.Path("missing");
    setenv("TMPDIR", missing.c_str(), 1);
    EXPECT_EQ(LoadedScene(archive).Message(),
              "The files of the package can't be written to " + missing + "/");
}

/// Text that repeats is packed to a hundredth in honest packages as well, so what counts is what it becomes.
TEST_F(ZipPackage, RefusesScenesThatTakeTooMuch) {
    std::string points, nodes;
    for (int i = 0; i < 50'000; ++i) points += "v 0 0 0\n";
    for (int i = 0; i < 10'000; ++i) nodes += "<node/>";
    const ArchiveEntry scenes[] = {
        {"a.obj", points},
        {"a.dae",
         "<COLLADA version=\"1.4.1\"><library_visual_scenes><visual_scene id=\"s\">" + nodes +
             "</visual_scene></library_visual_scenes><scene><instance_visual_scene url=\"#s\"/></scene>"
             "</COLLADA>"}};
    for (const ArchiveEntry& scene : scenes) {
        SCOPED_TRACE(scene.name);
        const std::string archive = WriteArchive(folder.Path("a.zip"), {scene});
        EXPECT_TRUE(LoadedScene(archive).isRead);
        const FbxAllocationLimit limit(1'500'000);
        const LoadedScene loaded(archive);
        EXPECT_FALSE(loaded.isRead);
        EXPECT_EQ(loaded.Message(), "The scene is too large for its package");
    }
}

TEST_F(ZipPackage, GrantsNothingForBlanks) {
    const std::string nodes = "<node><node/><node/><node/></node>" + std::string(3'000'000, ' ');
    const std::string archive = WriteArchive(
        folder.Path("a.zip"),
        {{"a.dae", "<COLLADA version=\"1.4.1\"><library_visual_scenes><visual_scene id=\"s\">" + nodes +
                       "</visual_scene></library_visual_scenes><scene>"
                       "<instance_visual_scene url=\"#s\"/></scene></COLLADA>"}});
    const LoadedScene loaded(archive, LeavingBudget(4000));
    EXPECT_EQ(loaded.importer->GetMissingContent(), "The scene is too large: nodes are missing");
}

}  // namespace
}  // namespace fbxkit
