#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "fbxkit/object/class_handle.h"
#include "tests/fbx_fields/opened_file.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit::test {
namespace {

FbxBlob BlobOf(std::string_view text) {
    return BytesOf(text);
}

/// A scene file in a folder of its own, with one embedded file a field.
class EmbeddedMedia : public testing::Test {
protected:
    void Open(const std::vector<FbxField>& fields, const FbxWriteOptions& options = {}) {
        path = folder.Write("scene.fbx", WriteFbxFile(fields, options));
        file.AllowVersion7(true);
        ASSERT_TRUE(file.OpenFile(path, {.selectFirstSection = true})) << status.GetMessage().GetText();
    }

    /// Extracts the next "Content" as the named file.
    bool Extract(const char* name, std::string_view targetFolder = {}) {
        extracted = name;
        relative = "";
        if (!file.OpenField("Content")) return false;
        const bool isUsable = file.ExtractEmbeddedFile(extracted, relative, targetFolder, &written, {});
        file.CloseField();
        return isUsable;
    }
    std::string Content() const {
        std::ifstream stream(extracted.GetText(), std::ios::binary);
        return {std::istreambuf_iterator<char>(stream), {}};
    }

    TemporaryFolder folder;
    TemporaryFiles temporaryFiles;
    std::string path;
    FbxResultStatus status;
    FbxFieldFile file{status};
    FbxUtf8String extracted, relative;
    bool written = false;
};

TEST_F(EmbeddedMedia, LandsBesideTheSceneFile) {
    for (const bool isAscii : {false, true}) {
        Open({{"Content", {BlobOf("pixels "), BlobOf("and more")}}}, {.isAscii = isAscii});
        ASSERT_TRUE(Extract("C:\\work\\tex.png"));
        EXPECT_EQ(written, !isAscii) << "the second time it is there";
        EXPECT_EQ(extracted, folder.Path("scene.fbm/tex.png"));
        EXPECT_EQ(relative, "scene.fbm/tex.png");
        EXPECT_EQ(Content(), "pixels and more");
    }
}

TEST_F(EmbeddedMedia, EqualNamesDoNotMix) {
    Open({{"Content", {BlobOf("one")}},
          {"Content", {BlobOf("two")}},
          {"Content", {BlobOf("three")}},
          {"Content", {BlobOf("two")}},
          {"Content", {BlobOf("four")}}});
    ASSERT_TRUE(Extract("a/tex.png"));
    ASSERT_TRUE(Extract("b/TEX.png"));
    EXPECT_EQ(extracted, folder.Path("scene.fbm/1/TEX.png"));
    ASSERT_TRUE(Extract("c/tex.png"));
    EXPECT_EQ(Content(), "three");
    ASSERT_TRUE(Extract("A/tex.png"));
    EXPECT_EQ(Content(), "two") << "not what a/tex.png is";
    // Asked for again: the same file, not written twice.
    ASSERT_TRUE(Extract("b/TEX.png"));
    EXPECT_FALSE(written);
    EXPECT_EQ(Content(), "two");
}

TEST_F(EmbeddedMedia, FilesThatAreThereStay) {
    folder.Write("scene.fbm/tex.png", "painted over");
    folder.Write("elsewhere/precious.txt", "data");
    std::filesystem::create_directory_symlink(folder.Path("elsewhere"), folder.Path("scene.fbm/1"));
    Open({{"Content", {BlobOf("pixels")}}});
    // The numbered folder leads out, so a temporary one is left.
    ASSERT_TRUE(Extract("tex.png"));
    EXPECT_EQ(Content(), "pixels");
    EXPECT_EQ(folder.Read("scene.fbm/tex.png"), "painted over");
    EXPECT_FALSE(folder.Has("elsewhere/tex.png"));

    std::filesystem::remove(folder.Path("scene.fbm/1"));
    for (const bool isNew : {true, false}) {
        Open({{"Content", {BlobOf("pixels")}}});
        ASSERT_TRUE(Extract("tex.png"));
        EXPECT_EQ(extracted, folder.Path("scene.fbm/1/tex.png"));
        EXPECT_EQ(written, isNew);
    }
}

TEST_F(EmbeddedMedia, ScenesWithoutAFolderOfTheirOwnDoNotMix) {
    folder.Write("file", "");
    const auto write = [&](const char* scene, std::string_view content) {
        const std::vector<std::byte> bytes = BlobOf(content);
        FbxEmbeddedMedia media(status);
        media.SetSceneFile(folder.Path(scene));  // beside which nothing can be made
        return std::string(media.Extract("tex.png", "", {bytes}, {}).path.GetText());
    };
    const std::string one = write("file/a/scene.fbx", "one"), two = write("file/b/scene.fbx", "two");
    EXPECT_EQ(std::ifstream(one).get(), 'o') << one;
    EXPECT_EQ(std::ifstream(two).get(), 't') << two;
    EXPECT_EQ(write("file/a/scene.fbx", "one"), one);

    setenv("TMPDIR", folder.Path("missing").c_str(), 1);
    EXPECT_EQ(write("file/a/scene.fbx", "one"), "");
    folder.Write("elsewhere/precious.txt", "data");
    std::filesystem::create_directory_symlink(folder.Path("elsewhere"), folder.Path("scene.fbm"));
    EXPECT_EQ(write("scene.fbx", "one"), "");
    EXPECT_FALSE(folder.Has("elsewhere/tex.png"));
    EXPECT_FALSE(std::filesystem::exists("tex.png"));
}

TEST_F(EmbeddedMedia, NamesNeverLeaveTheFolder) {
    const char* const names[] = {"../../evil.png",
                                 "/etc/evil.png",
                                 "C:evil.png",
                                 "x/..",
                                 "..",
                                 "a.png:stream",
                                 "\\\\server\\share\\evil.png",
                                 "CON",
                                 "a\nb.png"};
    std::vector<FbxField> fields;
    for (std::size_t i = 0; i < std::size(names); ++i) fields.push_back({"Content", {BlobOf("x")}});
    Open(fields);
    const std::filesystem::path media = std::filesystem::weakly_canonical(folder.Path("scene.fbm"));
    for (const char* const name : names) {
        if (!Extract(name)) continue;
        const auto target = std::filesystem::weakly_canonical(extracted.GetText());
        EXPECT_TRUE(target.string().starts_with(media.string() + "/")) << name << " became " << target;
    }
    EXPECT_EQ(file.GetMedia().TemplateFolderPath("../..x./tmp/y.last", true),
              folder.Path("scene.fbm/templates/x/y"));
}

TEST_F(EmbeddedMedia, NothingToWriteMakesNoFile) {
    Open({{"Content", {BlobOf("")}}, {"Content"}});
    EXPECT_FALSE(Extract("tex.png"));
    EXPECT_FALSE(Extract("other.png"));
    EXPECT_FALSE(folder.Has("scene.fbm/tex.png"));
}

TEST_F(EmbeddedMedia, DamagedPiecesLeaveNoFile) {
    Open({{"Content", {BlobOf("begin "), BlobOf("middle "), BlobOf("end")}}}, {.isAscii = true});
    std::string text = folder.Read("scene.fbx");
    const std::size_t middle = text.find("bWlkZGxl");  // in base64
    ASSERT_NE(middle, text.npos);
    text[middle] = '!';
    folder.Write("scene.fbx", text);
    ASSERT_TRUE(file.OpenFile(path, {.selectFirstSection = true}));
    EXPECT_FALSE(Extract("tex.png"));
    EXPECT_FALSE(written);
    EXPECT_EQ(file.CountDamagedFiles(), 1);
    EXPECT_FALSE(folder.Has("scene.fbm/tex.png"));
}

TEST_F(EmbeddedMedia, AHookMayTakeTheContent) {
    Open({{"Content", {BlobOf("take")}},
          {"Content", {BlobOf("write")}},
          {"Content", {BlobOf("refuse")}},
          {"Content", {BlobOf("take")}}});
    std::string seen;
    file.GetMedia().SetEmbeddedFileHook(
        [&](FbxClassHandle, std::string_view name, std::span<const std::byte> content) {
            const std::string text(reinterpret_cast<const char*>(content.data()), content.size());
            seen += std::string(name) + "=" + text + " ";
            return text == "take"    ? FbxEmbeddedFileAnswer::kTaken
                   : text == "write" ? FbxEmbeddedFileAnswer::kWriteFile
                                     : FbxEmbeddedFileAnswer::kRefused;
        });
    EXPECT_TRUE(Extract("a.png"));
    EXPECT_TRUE(written);
    EXPECT_FALSE(folder.Has("scene.fbm/a.png"));
    EXPECT_TRUE(Extract("b.png"));
    EXPECT_EQ(Content(), "write");
    EXPECT_FALSE(Extract("c.png"));
    EXPECT_TRUE(Extract("a.png"));
    EXPECT_FALSE(written);
    EXPECT_EQ(seen, "a.png=take b.png=write c.png=refuse ");
}

TEST_F(EmbeddedMedia, FoldersInOrderOfPreference) {
    Open({});
    const std::string project = folder.Path("project");
    const auto mediaFolder = [&](std::string_view wanted) {
        file.GetMedia().SetEmbeddedFolder("");
        return std::string(file.GetMedia().MediaFolderPath(true, wanted).GetText());
    };
    EXPECT_EQ(file.GetMedia().MediaFolderPath(false), "");
    EXPECT_EQ(mediaFolder(""), folder.Path("scene.fbm/"));
    EXPECT_EQ(mediaFolder(folder.Path("wanted")), folder.Path("wanted/scene.fbm/"));

    file.GetMedia().SetReadContext([&](std::string_view name) {
        return name == "EmbeddedFileProject" ? FbxUtf8String(project) : FbxUtf8String();
    });
    const std::string inProject = mediaFolder("");
    EXPECT_TRUE(inProject.starts_with(project + "/")) << inProject;
    EXPECT_TRUE(inProject.ends_with("/scene.fbm/")) << inProject;
    EXPECT_TRUE(std::filesystem::is_directory(inProject));

    EXPECT_EQ(file.ResolveInFolder("sub/./tex.png"), folder.Path("sub/tex.png"));
    EXPECT_EQ(file.ResolveInFolder(""), folder.Path());
    EXPECT_EQ(file.RelativeToFolder(folder.Path("sub/tex.png")), "sub/tex.png");
}

}  // namespace
}  // namespace fbxkit::test
