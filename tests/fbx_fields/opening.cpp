// What opens, with which version, and what a user is told of the rest.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "fbxkit/fileio/fbx/fields/cipher_stream.h"
#include "fbxkit/fileio/fbx/fields/password.h"
#include "fbxkit/fileio/fbx/fields/section_trailer.h"
#include "fbxkit/fileio/file_header.h"
#include "fbxkit/foundation/fixed_texts.h"
#include "tests/fbx_fields/opened_file.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit::test {
namespace {

const std::vector<FbxField> kOneField = {{"Answer", {42}}};

TEST(Opening, VersionDecidesOffsetWidth) {
    for (const int version : {7400, 7500, 7700}) {
        OpenedFile file(kOneField, {.version = version});
        EXPECT_EQ(file->ReadIntField("Answer"), 42) << version;
    }
}

TEST(Opening, UnsupportedVersionsAreNamed) {
    OpenedFile newer(kOneField, {.version = 8000});
    EXPECT_FALSE(newer.isOpen);
    EXPECT_EQ(newer.status.GetCode(), kStatusUnsupportedVersion);
    EXPECT_EQ(newer.Message(), "FBX file version 8.0.0 is not supported in this product");
    EXPECT_EQ(newer->SectionVersionAt(0), 8000);

    FbxResultStatus status;
    FbxFieldFile olderReader(status);
    FbxMemoryStream memory;
    const std::vector<std::byte> bytes = WriteFbxFile(kOneField);
    memory.Open(bytes);
    EXPECT_FALSE(olderReader.OpenFileObject(memory));
    EXPECT_EQ(status.GetCode(), kStatusUnsupportedVersion);
}

TEST(Opening, AsciiHeaderLines) {
    const std::string oldProduct = std::string("; ") + kOldFileProduct;
    const struct {
        std::string line;
        int version;  // 0 for a line that is no header
    } cases[] = {
        {"; FBX 7.4.0 project file", 7400},
        {"; FBX 7.12.345 Project File", 7245},
        {"; Other 6.1 project file", 6100},
        {oldProduct + " 4.5 project file", 4050},
        {oldProduct + " 4.1 project file", 4001},
        {"\xEF\xBB\xBF; FBX 7.4.0 project file", 7400},
        {"; FBX 7.4.0 other file", 0},
        {"FBX 7.4.0 project file", 0},
        {"", 0},
    };
    for (const auto& c : cases) {
        OpenedFile file(BytesOf(c.line + "\nAnswer: 42\n"));
        EXPECT_EQ(file.isOpen, c.version != 0) << c.line;
        if (file.isOpen) {
            EXPECT_EQ(file->GetVersionNumber(), c.version) << c.line;
            EXPECT_EQ(file->ReadIntField("Answer"), 42) << c.line;
        } else {
            EXPECT_EQ(file.Message(), "File is corrupted ") << c.line;
        }
    }
}

TEST(Opening, HeaderRecordIsFilled) {
    FbxWriteOptions options;
    options.headerFields = {
        {"CreationTimeStamp",
         {},
         {{"Version", {1000}}, {"Year", {2024}}, {"Month", {5}}, {"Millisecond", {7}}}},
        {"Creator", {"a test"}},
        {"OtherFlags", {}, {{"FlagPLE", {1}}}},
        {"CurrentCameraResolution",
         {},
         {{"CameraName", {"Front"}}, {"CameraResolutionW", {640.0}}, {"CameraResolutionH", {480.0}}}},
    };
    for (const bool isAscii : {false, true}) {
        options.isAscii = isAscii;
        FbxFileHeaderRecord header;
        OpenedFile file(kOneField, options, {.header = &header, .selectFirstSection = true});
        ASSERT_TRUE(file.isOpen) << file.Message();
        EXPECT_EQ(header.fileVersion, 7400);
        EXPECT_TRUE(header.hasTimeStamp);
        EXPECT_EQ(header.timeStamp.year, 2024);
        EXPECT_EQ(header.timeStamp.millisecond, 7);
        EXPECT_EQ(header.creator, "a test");
        EXPECT_TRUE(header.flagPLE);
        EXPECT_FALSE(header.flagIOPlugin);
        EXPECT_TRUE(header.extras.isValid);
        EXPECT_EQ(header.extras.cameraName, "Front");
        EXPECT_EQ(header.extras.width, 640);
        EXPECT_EQ(file->ReadIntField("Answer"), 42);
    }
}

TEST(Opening, ReadersMayRefuseByTheHeader) {
    struct Refusing : FbxFileHeaderRecord {
        bool OnHeaderExtension(FbxFieldFile& file) override {
            seen = file.ReadStringField("Creator");
            return false;
        }
        FbxUtf8String seen;
    } header;
    FbxWriteOptions options;
    options.headerFields = {{"Creator", {"a test"}}};
    OpenedFile file(kOneField, options, {.header = &header});
    EXPECT_FALSE(file.isOpen);
    EXPECT_EQ(header.seen, "a test");
}

TEST(Opening, LargeAsciiHeaderExtension) {
    // Longer than what is looked at first, and behind a byte order mark.
    FbxWriteOptions options{.isAscii = true};
    options.headerFields = {{"Thumbnail", {std::string(200'000, 'x')}}, {"Creator", {"behind it"}}};
    FbxFileHeaderRecord header;
    std::vector<std::byte> bytes = BytesOf("\xEF\xBB\xBF");
    std::ranges::copy(WriteFbxFile(kOneField, options), std::back_inserter(bytes));
    OpenedFile file(std::move(bytes), {.header = &header, .selectFirstSection = true});
    ASSERT_TRUE(file.isOpen) << file.Message();
    EXPECT_EQ(header.creator, "behind it");
    EXPECT_EQ(file->ReadIntField("Answer"), 42);
}

TEST(Opening, PathsAndProjectFolders) {
    const TemporaryFolder folder;
    const std::string path = folder.Write("scene.fbx", WriteFbxFile({{"From", {"file"}}}));
    FbxResultStatus status;
    FbxFieldFile file(status);
    file.AllowVersion7(true);
    ASSERT_TRUE(file.OpenFileWithProject(path, {.selectFirstSection = true}))
        << status.GetMessage().GetText();
    EXPECT_STREQ(file.FileName(), "scene.fbx");
    EXPECT_EQ(file.ReadStringField("From"), "file");

    folder.Write("scene.fbd/Project.bin", WriteFbxFile({{"From", {"project"}}}));
    ASSERT_TRUE(file.OpenFileWithProject(path, {.selectFirstSection = true}));
    EXPECT_EQ(file.ReadStringField("From"), "project");
    EXPECT_EQ(file.GetMedia().MediaFolderPath(true), folder.Path("scene.fbm/"));
    file.SetCacheMode(0);
    ASSERT_TRUE(file.OpenFile(path, {.selectFirstSection = true}));
    EXPECT_EQ(file.ReadStringField("From"), "file");

    const std::string missing = folder.Path("missing.fbx");
    EXPECT_FALSE(file.OpenFile(missing));
    EXPECT_EQ(status.GetMessage(), "Unable to open file " + missing);
    EXPECT_FALSE(file.IsOpen());
    EXPECT_TRUE(file.Close());

    // A text without a header reads as the oldest version, but not where FBX is expected.
    const std::string plain = folder.Write("old.txt", "Take: 3\n");
    ASSERT_TRUE(file.OpenFile(plain, {.selectFirstSection = true}));
    EXPECT_EQ(file.GetVersionNumber(), 1000);
    EXPECT_EQ(file.ReadIntField("Take"), 3);
    EXPECT_FALSE(file.OpenFileWithProject(plain));
    EXPECT_EQ(status.GetMessage(), "File is corrupted old.txt");
}

TEST(Sections, AreFoundInFileOrder) {
    const std::vector<std::vector<FbxField>> fields = {{{"Id", {1}}}, {{"Id", {2}}}, {{"Id", {3}}}};
    for (const bool isBigEndian : {false, true}) {
        OpenedFile file(WriteFbxSections(fields, {.isBigEndian = isBigEndian}));
        ASSERT_TRUE(file.isOpen) << file.Message();
        EXPECT_EQ(file->ExtraSectionCount(), 2);
        EXPECT_EQ(file->GetSelectedSection(), 0);
        EXPECT_FALSE(file->SelectSection(1)) << "one is selected already";
        for (const int section : {0, 2, 1, 0}) {
            file->CloseSection();
            EXPECT_EQ(file->ReadIntField("Id"), 0);
            ASSERT_TRUE(file->SelectSection(section)) << file.Message();
            EXPECT_EQ(file->ReadIntField("Id"), section + 1);
            EXPECT_EQ(file->CurrentSectionVersion(), 7400);
        }
        file->CloseSection();
        EXPECT_TRUE(file.status.IsSuccess());
        EXPECT_FALSE(file->SelectSection(3));
        EXPECT_EQ(file.status.GetCode(), kStatusFailure);
    }
}

TEST(Sections, CodeOfAKnownFile) {
    const FbxFieldFileId id = FbxMakeFileId("1970-01-01 10:00:00:000");
    EXPECT_THAT(id, testing::ElementsAre(0x28, 0xB3, 0x2A, 0xEB, 0xB6, 0x24, 0xCC, 0xC2, 0xBF, 0xC8, 0xB0,
                                         0x2A, 0xA9, 0x2B, 0xFC, 0xF1));
    EXPECT_THAT(FbxMakeSectionCode(id, "1970-01-01 10:00:00:000"),
                testing::ElementsAre(0xFA, 0xBC, 0xAB, 0x09, 0xD0, 0xC8, 0xD4, 0x66, 0xB1, 0x76, 0xFB, 0x83,
                                     0x1C, 0xF7, 0x26, 0x7E));
}

TEST(Sections, ChangedTimeOrCodeIsCorruption) {
    const std::vector<std::byte> whole = WriteFbxFile(kOneField);
    const std::string_view text(reinterpret_cast<const char*>(whole.data()), whole.size());
    const std::size_t time = text.find("2024-05-17");
    ASSERT_NE(time, std::string_view::npos);
    for (const std::size_t changed : {time + 3, whole.size() - 160}) {
        std::vector<std::byte> bytes = whole;
        bytes[changed] ^= std::byte{1};
        OpenedFile file(std::move(bytes));
        EXPECT_FALSE(file.isOpen);
        EXPECT_EQ(file.status.GetCode(), kStatusInvalidFile);
        EXPECT_EQ(file.Message(), "File is corrupted ");
    }
}

TEST(Sections, ProtectedOnesWantThePassword) {
    const char* const token = "stored";
    const std::string password = FbxUnscramblePassword(token).GetText();
    ASSERT_EQ(password.size(), 6U);
    OpenedFile file({{"NodeId", {token}}, {"Answer", {42}}}, {});
    ASSERT_TRUE(file.isOpen);
    EXPECT_TRUE(file->IsEncrypted());
    EXPECT_FALSE(file->CheckPassword("stored"));
    EXPECT_FALSE(file->CheckPassword(""));
    EXPECT_TRUE(file->CheckPassword(password));
    EXPECT_FALSE(file->IsEncrypted());
    EXPECT_EQ(file->ReadStringField("NodeId"), token);

    OpenedFile open(kOneField, {});
    EXPECT_TRUE(open->CheckPassword("anything"));
    OpenedFile ascii({{"NodeId", {token}}}, {.isAscii = true});
    EXPECT_FALSE(ascii->IsEncrypted());
}

TEST(EncryptedFiles, ChecksumIsTestedWhenAsked) {
    std::vector<std::byte> bytes = WriteFbxFile(kOneField, {.isEncrypted = true});
    const FbxFieldOpenOptions options{.selectFirstSection = true, .verifyChecksum = true};
    OpenedFile whole(bytes, options);
    EXPECT_TRUE(whole.isOpen) << whole.Message();
    EXPECT_TRUE(whole->IsBodyEncrypted());
    bytes[bytes.size() - 10] ^= std::byte{1};
    OpenedFile damaged(bytes, options);
    EXPECT_FALSE(damaged.isOpen);
    EXPECT_EQ(damaged.Message(), "CRC check failed");

    ASSERT_TRUE(FbxAppendFileChecksum(damaged.memory));
    EXPECT_EQ(damaged.memory.GetSize(), std::ssize(bytes) + 4);
    EXPECT_TRUE(FbxVerifyFileChecksum(damaged.memory));
}

TEST(EncryptedFiles, UnknownKindIsRefused) {
    FbxWriteOptions options;
    options.headerFields = {{"EncryptionType", {2}}};
    OpenedFile file(kOneField, options);
    EXPECT_FALSE(file.isOpen);
    EXPECT_EQ(file.Message(), "Encryption type is not supported");
}

}  // namespace
}  // namespace fbxkit::test
