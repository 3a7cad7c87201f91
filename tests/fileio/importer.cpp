#include "fbxkit/fileio/importer.h"

#include <gtest/gtest.h>

#include <atomic>
#include <new>
#include <stdexcept>
#include <thread>

#include "fbxkit/documents/document_info.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/io_settings.h"
#include "tests/fileio/list_reader.h"
#include "tests/support/fbx_file_writer.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using test::ListReader;

class ImporterTest : public testing::Test {
protected:
    ~ImporterTest() override { ListReader::steps = {}; }

    const FbxResultStatus& Status() const { return importer->GetStatus(); }
    const char* Message() const { return Status().GetMessage().GetText(); }
    bool WaitForResult() {
        bool result = false;
        while (importer->IsImporting(result)) std::this_thread::yield();
        return result;
    }

    std::string WriteFbx(const char* name, const test::FbxWriteOptions& options = {}) {
        return folder.Write(name, test::WriteFbxFile({{"Objects"}}, options));
    }

    TemporaryFolder folder;
    const std::string list = folder.Write("names.LIST", "Hip Knee Foot");
    const std::string nativeList = folder.Write("names.nlist", "Hip");
    std::unique_ptr<FbxKitManager> manager = test::MakeManagerWithLists();
    FbxImporter* importer = FbxImporter::Create(manager.get(), "");
    FbxDocument* document = FbxDocument::Create(manager.get(), "");
};

TEST_F(ImporterTest, ReadsAFileIntoADocument) {
    ListReader::steps.open = [](ListReader& reader) {
        reader.facts.version = 7500;
        reader.facts.timeMode = 11;
        reader.facts.contentCounts.Add("Model", 3);
        return true;
    };
    ListReader::steps.read = [](ListReader& reader) {
        reader.importer.GetProgress().Advance(1.5f);
        EXPECT_EQ(reader.importer.GetProgress().GetPercent(), 50) << "of three objects";
        return true;
    };
    ASSERT_TRUE(importer->Initialize(folder.Path() + "/./names.LIST")) << Message();
    EXPECT_FALSE(importer->IsNativeFormat());
    EXPECT_EQ(importer->GetFileVersion().major, 7);
    EXPECT_EQ(importer->GetFileVersion().minor, 5);
    EXPECT_EQ(importer->GetFileFacts().timeMode, 11);

    ASSERT_TRUE(importer->Import(document)) << Message();
    EXPECT_NE(document->FindSrcObject<FbxNode>("Foot"), nullptr);
    EXPECT_EQ(importer->GetProgress().GetPercent(), 100);
    ASSERT_NE(document->GetDocumentInfo(), nullptr);
    EXPECT_EQ(document->GetDocumentInfo()->SrcDocumentUrl().Get(), FbxPathClean(list));
}

TEST_F(ImporterTest, EachFailedOpenGivesItsReason) {
    const std::string missing = folder.Path("missing.fbx");
    struct Case {
        std::string path;
        int format;
        int code;
        std::string message;
    };
    const Case cases[] = {
        {"", -1, kStatusFailure, "Uninitialized filename"},
        {list, 99, kStatusFailure, "Unexpected file type"},
        {folder.Write("letter.txt", "Dear reader"), -1, kStatusFailure, "Unexpected file type"},
        {missing, -1, kStatusFailure, "Unable to open file " + missing},
        {folder.Path("missing.list"), -1, kStatusFailure, "No list at " + folder.Path("missing.list")},
        {WriteFbx("binary.fbx", {.version = 8000}), -1, kStatusUnsupportedVersion,
         "FBX File version 8 is not supported in this product"},
        {WriteFbx("ascii.fbx", {.version = 8000, .isAscii = true}), -1, kStatusUnsupportedVersion,
         "FBX File version 8 is not supported in this product"},
    };
    for (const Case& c : cases) {
        EXPECT_FALSE(importer->Initialize(c.path, c.format)) << c.path;
        EXPECT_EQ(Status().GetCode(), c.code) << c.path;
        EXPECT_EQ(Message(), c.message);
        EXPECT_FALSE(importer->Import(document)) << "it tries once more";
        EXPECT_EQ(Message(), c.message);
    }
    ListReader::steps.open = [](ListReader&) { return false; };
    EXPECT_FALSE(importer->Initialize(list));
    EXPECT_STREQ(Message(), "The file can't be read") << "even when the status says nothing";

    EXPECT_FALSE(importer->InitializeFromStream(nullptr, nullptr));
    EXPECT_STREQ(Message(), "Uninitialized filename");
    FbxStdioStream stream;
    EXPECT_FALSE(importer->InitializeFromStream(&stream, nullptr));
    EXPECT_STREQ(Message(), "Unexpected file type") << "the stream names no format";
    const int format = manager->GetFormatRegistry().FindReaderByExtension(list);
    EXPECT_FALSE(importer->InitializeFromStream(&stream, nullptr, format));
    EXPECT_STREQ(Message(), "Reader doesn't support streams");
    EXPECT_EQ(ListReader::count, 0);
}

TEST_F(ImporterTest, ReadsUnknownExtensionsAsFbx) {
    for (const char* name : {"model.unknown", "model", "again.unknown"}) {
        ASSERT_TRUE(importer->Initialize(WriteFbx(name))) << Message();
        EXPECT_TRUE(importer->IsNativeFormat());
        EXPECT_TRUE(importer->Import(document)) << Message();
        EXPECT_TRUE(Status().IsSuccess());
        EXPECT_TRUE(Status().GetHistory().empty()) << "the search for the version leaves no traces";
    }
}

TEST_F(ImporterTest, PasswordRetryStartsClean) {
    int opened = 0, reads = 0;
    ListReader::steps.open = [&](ListReader&) { return ++opened > 0; };
    ListReader::steps.read = [&](ListReader& reader) {
        EXPECT_TRUE(reader.status.IsSuccess()) << "else the reader would leave out embedded files";
        EXPECT_TRUE(reader.status.GetHistory().empty());
        if (++reads == 2) return true;
        reader.status.SetKeepHistory(true);
        reader.status.SetCodeFormatted(kStatusPasswordError, "Wrong password");
        return false;
    };
    ASSERT_TRUE(importer->Initialize(nativeList));
    EXPECT_FALSE(importer->Import(document));
    EXPECT_EQ(Status().GetCode(), kStatusPasswordError);
    EXPECT_STREQ(Message(), "Wrong password");
    ASSERT_TRUE(importer->Import(document));
    EXPECT_TRUE(Status().IsSuccess());
    EXPECT_EQ(opened, 1);
}

TEST_F(ImporterTest, FailedOptionsDontSpoilTheRead) {
    ListReader::steps.prepare = [](ListReader& reader) {
        reader.status.SetCode(kStatusInvalidFile);
        return false;
    };
    ListReader::steps.read = [](ListReader& reader) { return reader.status.IsSuccess(); };
    ASSERT_TRUE(importer->Initialize(nativeList));
    EXPECT_TRUE(importer->Import(document));
    EXPECT_EQ(Status().GetCode(), kStatusFailure) << "but they are told";
    EXPECT_TRUE(importer->GetTakeRecords().empty());
}

TEST_F(ImporterTest, TellsOfTheFileBeforeTheRead) {
    ListReader::steps.prepare = [&](ListReader& reader) {
        reader.facts.takeRecords.resize(1);
        reader.facts.takeRecords[0].name = "Walk";
        FbxDocumentInfo* info = FbxDocumentInfo::Create(manager.get(), "");
        info->author = "Ada";
        info->DocumentEmbeddedUrl().Set("from/file");
        reader.SetFileDocumentInfo(info);
        return true;
    };
    ASSERT_TRUE(importer->Initialize(nativeList));
    ASSERT_EQ(importer->GetTakeRecords().size(), 1u);
    EXPECT_EQ(importer->GetTakeRecords()[0].name, "Walk");
    EXPECT_EQ(importer->GetSceneInfo()->author, "Ada");

    for (const char* known : {"", "set/before"}) {
        document->SetDocumentInfo(FbxDocumentInfo::Create(manager.get(), ""));
        document->GetDocumentInfo()->DocumentEmbeddedUrl().Set(known);
        ASSERT_TRUE(importer->Import(document));
        EXPECT_EQ(document->GetDocumentInfo()->author, "Ada");
        EXPECT_EQ(document->GetDocumentInfo()->DocumentEmbeddedUrl().Get(), *known ? known : "from/file");
    }
}

TEST_F(ImporterTest, ImportsInTheBackground) {
    bool result = true;
    EXPECT_FALSE(importer->IsImporting(result));
    EXPECT_TRUE(result) << "nothing was begun";

    std::atomic<bool> goOn = false;
    ListReader::steps.read = [&](ListReader&) {
        goOn.wait(false);
        return true;
    };
    ASSERT_TRUE(importer->Initialize(list));
    ASSERT_TRUE(importer->Import(document, true));
    EXPECT_TRUE(importer->IsImporting(result));
    EXPECT_FALSE(importer->Import(document, true)) << "one at a time";
    goOn = true;
    goOn.notify_all();
    EXPECT_TRUE(WaitForResult());
    EXPECT_NE(document->FindSrcObject<FbxNode>("Foot"), nullptr);
}

TEST_F(ImporterTest, ABackgroundImportSurvivesWhatItsReaderThrows) {
    const ListReader::Step throwMemory = [](ListReader&) -> bool { throw std::bad_alloc(); };
    const ListReader::Step throwOther = [](ListReader&) -> bool { throw std::runtime_error("broken"); };
    for (const auto& [step, code] :
         {std::pair(throwMemory, kStatusOutOfMemory), {throwOther, kStatusFailure}}) {
        ASSERT_TRUE(importer->Initialize(list));
        ListReader::steps.read = step;
        ASSERT_TRUE(importer->Import(document, true));
        EXPECT_FALSE(WaitForResult());
        EXPECT_EQ(Status().GetCode(), code);

        // Without an open reader the import begins with opening one.
        ListReader::steps.open = [](ListReader&) { return false; };
        ASSERT_FALSE(importer->Initialize(list));
        ListReader::steps.open = step;
        EXPECT_FALSE(importer->Import(document, true));
        EXPECT_EQ(Status().GetCode(), code);
        EXPECT_FALSE(WaitForResult());
        EXPECT_EQ(ListReader::count, 0) << "a reader that isn't open isn't kept";
        ListReader::steps = {};
    }
}

TEST_F(ImporterTest, EndsOnlyAfterItsBackgroundImport) {
    const std::function<void()> endings[] = {
        [&] { importer->Initialize(list); },
        [&] { static_cast<FbxObject*>(importer)->Destroy(); },
        [&] { manager.reset(); },
    };
    for (const auto& end : endings) {
        std::atomic<bool> hasEnded = false;
        ListReader::steps.read = [&](ListReader& reader) {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            hasEnded = FbxNode::CreateInContainer(document, reader.names.at(0)) != nullptr;
            return true;
        };
        importer = FbxImporter::Create(manager.get(), "");
        ASSERT_TRUE(importer->Initialize(list));
        ASSERT_TRUE(importer->Import(document, true));
        end();
        EXPECT_TRUE(hasEnded);
    }
    EXPECT_EQ(ListReader::count, 0);
}

TEST_F(ImporterTest, RefusesAPackageInAPackage) {
    manager->GetFormatRegistry().RegisterReader({.extension = "box",
                                                 .description = "Box",
                                                 .create = &FbxCreateReader<ListReader>,
                                                 .isPackage = true});
    const std::string box = folder.Write("a.box", "");
    EXPECT_TRUE(importer->Initialize(box));
    importer->SetIsInsidePackage(true);
    EXPECT_TRUE(importer->Initialize(list));
    EXPECT_FALSE(importer->Initialize(box));
    EXPECT_STREQ(Message(), "Unexpected file type");
}

TEST_F(ImporterTest, ReadsFileObjectsOfEveryFormat) {
    std::string openedPath;
    ListReader::steps.open = [&](ListReader& reader) {
        openedPath = reader.openedPath;
        return true;
    };
    manager->GetFormatRegistry().RegisterReader(
        {.extension = "fbx", .description = "", .create = &FbxCreateReader<ListReader>}, true);
    Owned<FbxFile> file = MakeOwned<FbxFile>();
    ASSERT_TRUE(file->OpenPath(list, kFileRead));
    ASSERT_TRUE(importer->InitializeFromFileObject(std::move(file))) << Message();
    EXPECT_EQ(openedPath, list) << "no copy of what is a file already";

    std::string names;
    for (int i = 0; i < 60000; ++i) names += "node" + std::to_string(i) + "\n";
    FbxStdioStream stream;
    file = MakeOwned<FbxFile>();
    ASSERT_TRUE(file->OpenStream(&stream, nullptr));
    ASSERT_EQ(file->Write(names.data(), std::ssize(names)), std::ssize(names));
    int count = 0;
    ListReader::steps.read = [&](ListReader& reader) {
        count = static_cast<int>(reader.names.size());
        reader.names.clear();
        return true;
    };
    ASSERT_TRUE(importer->InitializeFromFileObject(std::move(file))) << Message();
    EXPECT_TRUE(FbxFileExists(openedPath));
    importer->Import(document);
    EXPECT_EQ(count, 60000);
    importer->Destroy();
    EXPECT_FALSE(FbxFileExists(openedPath)) << "the copy goes with its reader";
}

TEST_F(ImporterTest, DestroysOnlyItsOwnSettings) {
    FbxIOSettings* settings = FbxIOSettings::Create(manager.get(), "mine");
    const FbxClassHandle settingsClass = FbxIOSettings::ClassId();
    const auto exist = [&] { return manager->FindClassDefaults(settingsClass)->objectCount; };
    ASSERT_TRUE(importer->Initialize(list));
    EXPECT_STREQ(importer->GetIOSettings().GetName(), "IOSRoot");
    EXPECT_EQ(exist(), 2);
    ASSERT_TRUE(importer->Initialize(list, -1, &importer->GetIOSettings())) << "its own, given back";
    EXPECT_STREQ(importer->GetIOSettings().GetName(), "IOSRoot");
    ASSERT_TRUE(importer->Initialize(list, -1, settings));
    EXPECT_EQ(&importer->GetIOSettings(), settings);
    EXPECT_EQ(exist(), 1);
    importer->Destroy();
    EXPECT_EQ(exist(), 1);
}

TEST_F(ImporterTest, ListsNamesThatNodesShare) {
    FbxNode* root = FbxNode::Create(manager.get(), "Hip");
    FbxUtf8String text = "Twice:";
    for (const char* name : {"Knee", "Foot"}) root->AddChildNode(FbxNode::Create(manager.get(), name));
    EXPECT_TRUE(ListReader::AppendCollectedNames(*root, text));
    for (const char* name : {"Foot", "Hip", "Foot", "foot"}) {
        root->GetChildNodeAt(0)->AddChildNode(FbxNode::Create(manager.get(), name));
    }
    EXPECT_FALSE(ListReader::AppendCollectedNames(*root, text));
    EXPECT_EQ(text, "Twice:\n    Hip\n    Foot");
}

}  // namespace
}  // namespace fbxkit
