// Processors and libraries: what copies files that objects refer to.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/documents/asset_filters.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/documents/library.h"
#include "fbxkit/documents/processor_shader_dependency.h"
#include "fbxkit/documents/processor_xref_copy.h"
#include "fbxkit/documents/reference_resolver.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/manager/log_sink.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/binding_table.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/implementation.h"
#include "fbxkit/shading/surface_phong.h"
#include "fbxkit/shading/video.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using testing::ElementsAre;

class Processors : public testing::Test {
protected:
    Processors() { document->GetDocumentInfo()->DocumentUrl().Set(folder.Path("scene/shot.fbx")); }

    FbxObject* MakeUser(const std::string& references, FbxObject* container = nullptr) {
        FbxObject* user = FbxObject::CreateInContainer(container ? container : document, "user");
        user->RootProperty().CreateChild("file", kXRefUrlType).Set(references);
        return user;
    }
    static std::string ReferencesOf(const FbxObject* user) {
        return user->FindProperty("file").Get<FbxUtf8String>().GetText();
    }
    template <class Copier = FbxProcessorXRefCopy>
    Copier& MakeCopier() {
        auto* copier = Copier::Create(manager.get(), "");
        copier->OutputDirectory().Set(folder.Path("out"));
        return *copier;
    }

    TemporaryFolder folder;
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxDocument* document = FbxDocument::Create(manager.get(), "shot");
};

TEST_F(Processors, CopiesFilesAndRefersToTheCopies) {
    struct Handler : FbxMissingUrlHandler {
        void Handle(const FbxUtf8String& url, const FbxPropertyRef&) override {
            urls.push_back(url.GetText());
        }
        std::vector<std::string> urls;
    } handler;
    folder.Write("scene/maps/a.png", "a");
    folder.Write("above.png", "above");
    const std::string far = folder.Write("far/b.png", "b");
    const struct {
        std::string references, expected;
    } cases[] = {
        {"maps/a.png", "maps/a.png"},
        {"maps/./a.png|" + far, "maps/a.png|b.png"},
        {"gone.png|" + far, "gone.png|b.png"},
        {"../above.png", "above.png"},  // nothing is written outside the folder
        {"", ""},
    };
    FbxProcessorXRefCopy& copier = MakeCopier();
    copier.TrackUpdatedProperties().Set(true);
    copier.missingUrlHandler = &handler;
    std::vector<FbxObject*> users;
    for (const auto& test : cases) users.push_back(MakeUser(test.references));
    EXPECT_TRUE(copier.ProcessCollection(*document));
    EXPECT_TRUE(copier.ProcessCollection(*document));
    for (std::size_t i = 0; i < users.size(); ++i) EXPECT_EQ(ReferencesOf(users[i]), cases[i].expected);
    EXPECT_EQ(folder.Read("out/maps/a.png"), "a");
    EXPECT_EQ(folder.Read("out/b.png"), "b");
    EXPECT_EQ(folder.Read("out/above.png"), "above");
    EXPECT_EQ(handler.urls.front(), "gone.png");

    copier.RevertPropertyChanges();
    for (std::size_t i = 0; i < users.size(); ++i) EXPECT_EQ(ReferencesOf(users[i]), cases[i].references);
}

TEST_F(Processors, CopiesWhatChanged) {
    const std::string source = folder.Write("scene/a.png", "new");
    folder.Write("out/a.png", "old");
    FbxProcessorXRefCopy& copier = MakeCopier();
    copier.ForceCopy().Set(false);
    copier.UpdateProperties().Set(false);
    FbxFileSetTimes(folder.Path("out/a.png"), FbxFileGetModifiedTime(source));
    const FbxObject* user = MakeUser("./a.png");
    EXPECT_TRUE(copier.ProcessCollection(*document));
    EXPECT_EQ(folder.Read("out/a.png"), "old") << "same time and size";
    FbxFileSetTimes(source, 1000);
    EXPECT_TRUE(copier.ProcessCollection(*document));
    EXPECT_EQ(folder.Read("out/a.png"), "new");
    EXPECT_EQ(FbxFileGetModifiedTime(folder.Path("out/a.png")), 1000);
    EXPECT_EQ(ReferencesOf(user), "./a.png");
}

TEST_F(Processors, FailedCopiesAreReported) {
    struct Sink : FbxLogSink {
        void Receive(const FbxLogMsg& message) override { message.FormatText(text, 1000); }
        FbxUtf8String text;
    } sink;
    manager->GetLogSinkList().Add(sink);
    folder.Write("scene/a.png", "a");
    folder.Write("out/a.png/in the way", "");
    FbxObject* user = MakeUser("a.png");
    EXPECT_TRUE(MakeCopier().ProcessSingleObject(user));
    manager->GetLogSinkList().Remove(sink);
    EXPECT_EQ(sink.text, FbxUtf8StringConcat("user.file: Unable to copy copy \"", folder.Path("scene/a.png"),
                                             "\" to \"", folder.Path("out/a.png"), "\"."));

    folder.Write("file", "");
    FbxProcessorXRefCopy& copier = MakeCopier();
    copier.OutputDirectory().Set(folder.Path("file"));
    EXPECT_FALSE(copier.ProcessCollection(*document));
}

TEST_F(Processors, UserLibrariesCopyWhatTheyNeed) {
    auto* system = FbxLibrary::Create(manager.get(), "system");
    system->SetSystemLibrary(true);
    system->GetDocumentInfo()->DocumentUrl().Set(folder.Path("system/library.fbx"));
    folder.Write("system/shared.png", "");
    folder.Write("scene/own.png", "");
    const std::string far = folder.Write("far.png", "");

    const auto isCopied = [&](FbxObject* user, bool external) {
        auto& copier = MakeCopier<FbxProcessorXRefCopyUserLibrary>();
        copier.CopyExternalAssets().Set(external);
        copier.UpdateProperties().Set(false);
        FbxFolderRemove(folder.Path("out"));
        copier.ProcessSingleObject(user);
        return folder.Has("out");
    };
    FbxObject* inSystem = MakeUser("shared.png", system);
    FbxObject* derived = inSystem->Clone(FbxObject::kReferenceClone, document);
    manager->GetReferenceResolver().AddProject("elsewhere", folder.Path("system"));
    EXPECT_TRUE(isCopied(MakeUser("own.png"), true));
    EXPECT_TRUE(isCopied(MakeUser("own.png"), false));
    EXPECT_TRUE(isCopied(MakeUser("shared.png"), true));
    EXPECT_FALSE(isCopied(MakeUser("shared.png"), false));
    EXPECT_FALSE(isCopied(inSystem, true));
    EXPECT_FALSE(isCopied(derived, true)) << "the system library has the file";
    EXPECT_FALSE(isCopied(MakeUser(far), true));
    EXPECT_FALSE(isCopied(MakeUser("own.png|" + far), true));
}

class ShaderFiles : public Processors {
protected:
    FbxBindingTable* MakeTable(const std::string& files) {
        auto* table = FbxBindingTable::Create(manager.get(), "");
        table->DescAbsoluteURL().Set(files.c_str());
        return table;
    }
    FbxProcessorShaderDependency& processor = *FbxProcessorShaderDependency::Create(manager.get(), "");
};

TEST_F(ShaderFiles, TravelWithTheirIncludes) {
    const std::string first = folder.Write(
        "a/shader.fx",
        "#include <common.h>\n#include \"deep/other.fxh\" x\n#include MACRO\n#include <common.h>");
    const std::string second = folder.Write("b/shader.fx", "#include \"common.h\"");
    folder.Write("a/common.h", "first");
    folder.Write("b/common.h", "second");
    folder.Write("a/deep/other.fxh", "#include \"shader.fx\"");
    processor.RootProcessPath().Set(folder.Path("out"));
    FbxBindingTable* table = MakeTable(first + "|" + second);
    EXPECT_TRUE(processor.ProcessSingleObject(table));

    std::string expected;
    for (const char* name : {"shader.fx", "shader1.fx", "common.h", "other.fxh", "common1.h"})
        expected += (expected.empty() ? "" : "|") + folder.Path(std::string("out/") + name);
    EXPECT_EQ(table->DescAbsoluteURL().Get(), expected);
    EXPECT_EQ(folder.Read("out/shader.fx"),
              "#include \"common.h\"\n#include \"other.fxh\" x\n#include MACRO\n#include \"common.h\"");
    EXPECT_EQ(folder.Read("out/shader1.fx"), "#include \"common1.h\"");
    EXPECT_EQ(folder.Read("out/other.fxh"), "#include \"shader.fx\"");

    folder.Write("out/host's own", "");
    processor.Destroy();
    EXPECT_FALSE(folder.Has("out/shader.fx"));
    EXPECT_TRUE(folder.Has("out/host's own"));
}

TEST_F(ShaderFiles, StayWhenSomethingIsMissing) {
    const std::string good = folder.Write("good.fx", "#include <gone.h>");
    const std::string broken = folder.Write("broken.fx", "#include \"folder\"");
    folder.Write("folder/file", "");
    for (const std::string& files : {std::string(), good + "|" + folder.Path("gone.fx"), broken}) {
        FbxBindingTable* table = MakeTable(files);
        EXPECT_FALSE(processor.ProcessSingleObject(table)) << files;
        EXPECT_EQ(table->DescAbsoluteURL().Get(), files);
    }
    FbxBindingTable* table = MakeTable(good);
    EXPECT_TRUE(processor.ProcessSingleObject(table));
    const std::string own = processor.RootProcessPath().Get().GetText();
    EXPECT_TRUE(FbxFolderExists(own));
    EXPECT_TRUE(processor.ProcessSingleObject(FbxNode::Create(manager.get(), "")));
    processor.Cleanup();
    EXPECT_FALSE(FbxFolderExists(own));
}

class Libraries : public Processors {
protected:
    FbxLibrary* library = FbxLibrary::Create(manager.get(), "library");
};

TEST_F(Libraries, HoldAssets) {
    auto* material = FbxSurfacePhong::Create(manager.get(), "paint");
    EXPECT_TRUE(library->AddAsset(material));
    EXPECT_FALSE(library->AddAsset(FbxNode::Create(manager.get(), "")));
    EXPECT_FALSE(library->AddAsset(nullptr));
    library->AddSubLibrary(FbxLibrary::Create(manager.get(), ""));
    EXPECT_EQ(library->GetAssetCount(), 1);
    EXPECT_EQ(library->GetAsset(0), material);
    EXPECT_EQ(library->GetAsset(1), nullptr);

    auto* texture = FbxFileTexture::Create(manager.get(), "grain");
    material->DiffuseColor().ConnectSrcObject(texture);
    auto* clone = library->CloneAsset(material, document)->As<FbxSurfacePhong>();
    material->DiffuseFactor().Set(0.25);
    EXPECT_EQ(clone->DiffuseFactor().Get(), 0.25);
    EXPECT_EQ(clone->GetDocument(), document);
    auto* textureClone = clone->DiffuseColor().GetSrcObject<FbxFileTexture>();
    ASSERT_NE(textureClone, nullptr);
    EXPECT_EQ(textureClone->GetPrototype(), texture);
    EXPECT_TRUE(library->RemoveAsset(material));
}

TEST_F(Libraries, ImportWhatADocumentHasWithItsFiles) {
    auto* scene = FbxScene::Create(manager.get(), "");
    scene->GetDocumentInfo()->DocumentUrl().Set(folder.Path("scene/shot.fbx"));
    auto* texture = FbxFileTexture::CreateInContainer(scene, "wood");
    auto* video = FbxVideo::CreateInContainer(scene, "wood");
    texture->ConnectSrcObject(video);
    texture->ConnectSrcObject(scene);  // as odd files have it
    video->Path().Set("wood.png");
    folder.Write("scene/wood.png", "wood");

    library->GetDocumentInfo()->SrcDocumentUrl().Set(folder.Path("library/mine.fbx"));
    EXPECT_TRUE(library->ImportAssets(*scene));
    EXPECT_EQ(texture->GetDocument(), library);
    EXPECT_EQ(video->GetDocument(), library);
    EXPECT_EQ(folder.Read("library/mine.fbm/wood.png"), "wood");
    EXPECT_EQ(scene->GetSrcObjectCount(), 3) << "a scene keeps what it can't do without";
}

TEST_F(Libraries, HaveTranslationsOfTheirOwn) {
    EXPECT_EQ(library->GetLocalizationBaseNamePrefix(), "FBXASSET");
    library->SetLocalizationBaseNamePrefix(folder.Path("texts/mine"));
    FbxLocalization texts("en");
    texts.Add("paint", "paint", "Paint");
    std::filesystem::create_directories(folder.Path("texts"));
    ASSERT_TRUE(texts.Save(folder.Path("texts/mine-en.xlf")));
    EXPECT_STREQ(library->Localize("paint"), "Paint");
    EXPECT_STREQ(library->Localize("wood", "Wood"), "Wood");
    EXPECT_STREQ(document->Localize("paint"), "Paint");
    library->Destroy();
    EXPECT_STREQ(document->Localize("paint"), "paint");
}

TEST_F(Libraries, FindImplementationsForARenderer) {
    auto* material = FbxSurfacePhong::Create(manager.get(), "");
    auto* implementation = FbxImplementation::Create(manager.get(), "");
    implementation->ShaderLanguage().Set("cgfx");
    material->AddImplementation(implementation);
    const auto count = [&](const FbxImplementationFilter& filter) {
        return material->RootProperty().GetDstCount(&filter);
    };
    document->ConnectSrcObject(material);
    EXPECT_EQ(count(FbxImplementationFilter()), 1);
    EXPECT_EQ(count(FbxImplementationFilter("*", "*", "cgfx")), 1);
    EXPECT_EQ(count(FbxImplementationFilter("*", "*", "CGFX")), 0);
    EXPECT_EQ(count(FbxImplementationFilter("GL")), 0);
}

}  // namespace
}  // namespace fbxkit
