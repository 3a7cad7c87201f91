#include <gtest/gtest.h>

#include "fbxkit/foundation/path.h"
#include "fbxkit/platform/native_path.h"

namespace fbxkit {
namespace {

/// What a system with drives answers, and what one with a single root does when it differs.
struct Case {
    const char* path;
    const char* withDrives;
    const char* withRoot = withDrives;

    std::string_view Expected() const { return platform::kSingleRoot ? withRoot : withDrives; }
};

TEST(Path, CleanResolvesDotsAndUnifiesSeparators) {
    const Case cases[] = {
        {"C:/a/./b/../c", "C:\\a\\c"},
        {"../x/../../y", "..\\..\\y", "../../y"},
        {"a\\b/c//d/", "a\\b\\c\\d", "a/b/c/d"},
        {"C:/../x", ""},
        {"/a/../../x", "..\\x", "/x"},
        {"C:/", "C:\\"},
        {"\\\\srv/share/d", "\\\\srv\\share\\d"},
        {"//srv/share/d", "\\\\srv\\share\\d", "/srv/share/d"},
        {"/a/b", "a\\b", "/a/b"},
        {"/home/12:30/./a.fbx", "home\\12:30\\a.fbx", "/home/12:30/a.fbx"},
        {"a/..", ""},
        {"take_12:30.fbx", "take_12:30.fbx\\", "take_12:30.fbx"},
        {"c:", "c:\\"},
    };
    for (const Case& c : cases) EXPECT_EQ(FbxPathClean(c.path), c.Expected()) << c.path;
}

TEST(Path, TakesApart) {
    struct {
        const char *path, *folder, *name, *stem, *extension;
    } cases[] = {
        {"a/b.tar.gz", "a", "b.tar.gz", "b.tar", "gz"},
        {"dir.old/file", "dir.old", "file", "file", ""},
        {"C:\\m/x\\scene.fbx", "C:\\m/x", "scene.fbx", "scene", "fbx"},
        {"scene.fbx", "", "scene.fbx", "scene", "fbx"},
        {"/scene.fbx", platform::kSingleRoot ? "/" : "", "scene.fbx", "scene", "fbx"},
        {"folder/", "folder", "", "", ""},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(FbxPathGetFolder(c.path), c.folder) << c.path;
        EXPECT_EQ(FbxPathGetFileName(c.path), c.name) << c.path;
        EXPECT_EQ(FbxPathGetFileName(c.path, false), c.stem) << c.path;
        EXPECT_EQ(FbxPathGetExtension(c.path), c.extension) << c.path;
    }
}

TEST(Path, NamesItsDriveOrServer) {
    const Case cases[] = {
        {"c:/x", "C:"},
        {"\\\\srv\\share\\x", "\\\\SRV\\SHARE"},
        {"\\\\srv\\share", "\\\\SRV\\SHARE"},
        {"\\\\?\\C:\\x", "\\\\?\\C:"},
        {"\\\\srv", ""},
        {"//srv/share/x", "//SRV/SHARE", ""},
        {"x/y", ""},
    };
    for (const Case& c : cases) EXPECT_EQ(FbxPathGetDrive(c.path), c.Expected()) << c.path;
}

TEST(Path, JoinKeepsAbsoluteNames) {
    EXPECT_EQ(FbxPathJoin("C:/dir", "a.png"), "C:/dir/a.png");
    EXPECT_EQ(FbxPathJoin("C:/dir/", "a.png"), "C:/dir/a.png");
    EXPECT_EQ(FbxPathJoin("C:/dir", "D:/x.png"), "D:/x.png");
    EXPECT_EQ(FbxPathJoin("C:/dir", "../x.png", true), "C:\\x.png");
    EXPECT_EQ(FbxPathJoin("", "a.png"), "a.png") << "a file beside a scene in the current folder";
}

TEST(Path, ChangeExtensionTouchesTheFileNameOnly) {
    const Case cases[] = {
        {"C:/m/scene.fbx", "C:/m/scene.fbm"},
        {"C:/m/scene", "C:/m/scene.fbm"},
        {"box.fbx/box.fbx", "box.fbx/box.fbm"},
        {"a.fbx.fbx", "a.fbx.fbm"},
    };
    for (const Case& c : cases) EXPECT_EQ(FbxPathChangeExtension(c.path, ".fbm"), c.withDrives) << c.path;
}

TEST(Path, MakeRelativeLeadsFromBaseToTarget) {
    struct {
        const char *base, *target, *relative;
    } cases[] = {
        {"C:/x/y/f.fbx", "C:/X/z/t.png", "../z/t.png"},
        {"C:/x/f.fbx", "c:/x/t.png", "t.png"},
        {"C:/x/", "C:/x/tex/t.png", "tex/t.png"},
        {"C:/x/f.fbx", "D:/t.png", "D:\\t.png"},
        {"f.fbx", "tex/t.png", "tex/t.png"},
    };
    for (const auto& c : cases) EXPECT_EQ(FbxPathMakeRelative(c.base, c.target), c.relative) << c.target;
    if (platform::kSingleRoot) {
        EXPECT_EQ(FbxPathMakeRelative("/f.fbx", "/tex/t.png"), "tex/t.png");
        EXPECT_EQ(FbxPathMakeRelative("/Art/f.fbx", "/art/t.png"), "../art/t.png") << "two different folders";
    }
    const FbxUtf8String resolved = FbxPathResolveRelativeTo("C:/x/y/", "C:/x/z/t.png");
    EXPECT_EQ(resolved, platform::kSingleRoot ? "../z/t.png" : "..\\z\\t.png");
}

TEST(Path, FullPathStartsAtTheCurrentFolder) {
    EXPECT_FALSE(FbxPathIsRelative(FbxPathGetFull("a/../b.fbx")));
    EXPECT_EQ(FbxPathGetFull("a/../b.fbx"), FbxPathJoin(FbxGetCurrentFolder(), "b.fbx", true));
    const FbxUtf8String drive = FbxPathGetDrive(FbxGetCurrentFolder());
    EXPECT_EQ(FbxPathGetFull("/a/b.fbx"), platform::kSingleRoot ? "/a/b.fbx" : drive + "\\a\\b.fbx");
}

// A name that a scene file gives must not choose where on the machine something is written.
TEST(Path, ForeignNamesStayInsideTheFolder) {
    struct {
        const char *name, *plain, *inside;
    } cases[] = {
        {"tex/wood.png", "wood.png", "out/tex/wood.png"},
        {"tex\\./a\\..\\wood.png", "wood.png", "out/tex/wood.png"},
        {"../../etc/passwd", "passwd", "out/etc/passwd"},
        {"/etc/passwd", "passwd", "out/etc/passwd"},
        {"C:x", "C_x", "out/C_x"},
        {"\\\\srv\\share\\a", "a", "out/srv/share/a"},
        {"a.png:stream", "a.png_stream", "out/a.png_stream"},
        {"a\n\x7f.png", "a__.png", "out/a__.png"},
        {"x/.. /.. /.. /y", "y", "out/x/y"},
        {"x/CON", "_CON", "out/x/_CON"},
        {"nul .txt", "_nul .txt", "out/_nul .txt"},
        {"com1.png", "_com1.png", "out/_com1.png"},
        {"lpt\u00b2", "_lpt\u00b2", "out/_lpt\u00b2"},
        {"company.png", "company.png", "out/company.png"},
        {"J\xF6rg\\h\xF6lz.png", "h\u00F6lz.png", "out/J\u00F6rg/h\u00F6lz.png"},
        {"..", "", ""},
        {". .", "", ""},
        {"", "", ""},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(FbxPathPlainFileName(c.name), c.plain) << c.name;
        EXPECT_EQ(FbxPathJoinInside("out", c.name), c.inside) << c.name;
    }
}

}  // namespace
}  // namespace fbxkit
