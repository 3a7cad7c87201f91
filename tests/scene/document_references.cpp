#include <gtest/gtest.h>

#include "fbxkit/documents/document.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/documents/reference_resolver.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/registration/kit.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

class References : public testing::Test {
protected:
    TemporaryFolder folder;
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxDocument* document = FbxDocument::Create(manager.get(), "shot");
    FbxReferenceResolver resolver;
    FbxUtf8String path;

    References() {
        FbxDocumentInfo& info = *document->GetDocumentInfo();
        info.DocumentEmbeddedUrl().Set(folder.Path("embedded"));
        info.DocumentUrl().Set(folder.Path("work/shot.fbx"));
        info.SrcDocumentUrl().Set(folder.Path("source/old.fbx"));
    }
    std::string Resolve(const char* reference) {
        return resolver.GetResolvedUrl(reference, document, path) ? FbxPathClean(path).GetText() : "";
    }
};

TEST_F(References, SearchesAroundTheDocumentInOrder) {
    // From the last place to the first: each new file hides the one before.
    resolver.AddProject("late", folder.Path("late"));
    for (const char* place : {"late", "source/old.fbm", "source", "work/shot.fbm", "work", "embedded"}) {
        const std::string file = folder.Write(std::string(place) + "/maps/wood.png", "");
        EXPECT_EQ(Resolve("maps/wood.png"), file);
    }
}

TEST_F(References, ProjectsFindWhatMoved) {
    EXPECT_EQ(Resolve("maps/wood.png"), "");
    EXPECT_EQ(path, "wood.png");
    EXPECT_EQ(Resolve("/nowhere/maps/wood.png"), "");
    EXPECT_EQ(path, "/nowhere/maps/wood.png");
    EXPECT_EQ(Resolve(""), "");

    resolver.AddProject("project", folder.Path("project"));
    const std::string bare = folder.Write("project/wood.png", "");
    EXPECT_EQ(Resolve("maps/wood.png"), bare);
    EXPECT_EQ(Resolve("/nowhere/maps/wood.png"), bare);
    EXPECT_EQ(Resolve(bare.c_str()), bare);

    // What lay in a sub-folder of the document lies in one of the project.
    document->GetDocumentInfo()->DocumentEmbeddedUrl().Set("");
    const std::string moved = folder.Write("project/maps/wood.png", "");
    EXPECT_EQ(Resolve(folder.Path("work/maps/wood.png").c_str()), moved);
}

TEST_F(References, AProjectHasOneFolder) {
    EXPECT_TRUE(resolver.AddProject("a", "first"));
    EXPECT_TRUE(resolver.AddProject("A", "other"));
    EXPECT_TRUE(resolver.AddProject("a", "second"));
    EXPECT_EQ(resolver.GetProjectCount(), 2);
    EXPECT_STREQ(resolver.GetProjectUrl("a"), "second");
    EXPECT_STREQ(resolver.GetProjectName(1), "A");
    EXPECT_EQ(resolver.GetProjectUrlAt(2), nullptr);
    EXPECT_TRUE(resolver.AddDocumentProject(document));
    EXPECT_EQ(resolver.GetProjectUrl("shot"), folder.Path("embedded"));
    EXPECT_TRUE(resolver.RemoveProject("a"));
    EXPECT_FALSE(resolver.RemoveProject("a"));
}

TEST_F(References, PropertiesHoldSeveral) {
    FbxObject* object = FbxObject::CreateInContainer(document, "texture");
    FbxPropertyRef property = object->RootProperty().CreateChild("file", kXRefUrlType);
    property.Set("a.png||./maps/../b.png");
    EXPECT_EQ(resolver.GetUrlCount(property), 2);
    EXPECT_EQ(resolver.GetUrl(property, 1), "b.png");
    EXPECT_EQ(resolver.GetUrl(property, 2), "");
    EXPECT_TRUE(resolver.IsRelativeUrl(property, 0));
    const std::string file = folder.Write("work/b.png", "");
    EXPECT_TRUE(resolver.GetResolvedUrl(property, 1, path));
    EXPECT_EQ(FbxPathClean(path), file);
}

TEST_F(References, FindsFilesByTheirBeginning) {
    folder.Write("work/strings_old/file", "");
    folder.Write("work/strings_fr.txt", "");
    EXPECT_FALSE(resolver.GetFirstMatchingUrl("strings_", ".xlf", document, path));
    const std::string file = folder.Write("work/Strings_FR.XLF", "");
    EXPECT_TRUE(resolver.GetFirstMatchingUrl("strings_", ".xlf", document, path));
    EXPECT_EQ(path, file);
    EXPECT_TRUE(resolver.GetFirstMatchingUrl(folder.Path("work/strings_").c_str(), "xlf", nullptr, path));
    EXPECT_TRUE(resolver.GetFirstMatchingUrl("../work/strings_", nullptr, document, path));
}

}  // namespace
}  // namespace fbxkit
