// Sections that are added to a file.
#include <gtest/gtest.h>

#include "fbxkit/fileio/fbx/fields/section_writer.h"
#include "fbxkit/fileio/fbx/fields/text_writer.h"
#include "tests/fbx_fields/opened_file.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit::test {
namespace {

const std::vector<FbxField> kOneField = {{"Answer", {42}}};
constexpr FbxFieldOpenOptions kNoSection = {};

/// With a writer for binary files or for text.
void WriteSummary(auto& writer) {
    writer.WriteFieldBegin("Summary");
    writer.WriteBlockBegin();
    writer.WriteIntField("Version", 101);
    writer.WriteBoolField("Template", true);
    writer.WriteIntField("\"two words\"", 2);
    writer.WriteFieldBegin("SceneInfo");
    writer.WriteStringValue("SceneInfo::GlobalInfo");
    writer.WriteIntValue(7);
    writer.WriteBlockBegin();
    writer.WriteBlockEnd();
    writer.WriteFieldEnd();
    writer.WriteTimeRangeField("LocalTime", {FbxTimeValue::FromSeconds(1), FbxTimeValue::FromSeconds(3)});
    writer.WriteBlockEnd();
    writer.WriteFieldEnd();
}

void ExpectSummary(FbxFieldFile& file) {
    ASSERT_EQ(file.ExtraSectionCount(), 1);
    ASSERT_TRUE(file.SelectExtraSection(0));
    EXPECT_EQ(file.ReadStringField("Creator").substr(0, 7), "FBX Kit");
    EXPECT_FALSE(file.ForEachBlock("Summary", [&] {
        EXPECT_EQ(file.ReadIntField("Version"), 101);
        EXPECT_TRUE(file.ReadBoolField("Template"));
        EXPECT_EQ(file.ReadIntField("two words"), 2);
        const FbxTimeRange range = file.ReadTimeRangeField("LocalTime");
        EXPECT_EQ(range.stop, FbxTimeValue::FromSeconds(3));
        EXPECT_TRUE(file.OpenField("SceneInfo"));
        EXPECT_EQ(file.ValueCount(), 2);
        EXPECT_EQ(file.NextString(), "SceneInfo::GlobalInfo");
        EXPECT_EQ(file.NextInt(), 7);
        EXPECT_TRUE(file.HasBlock());
        return false;
    }));
    file.CloseSection();
    EXPECT_TRUE(file.SelectFirstSection());
    EXPECT_EQ(file.ReadIntField("Answer"), 42);
}

TEST(Writing, SectionsReadBack) {
    for (const FbxWriteOptions& options :
         {FbxWriteOptions{.name = "6.1", .version = 6100}, FbxWriteOptions{.name = "2.0", .version = 2000},
          FbxWriteOptions{.name = "big-endian", .isBigEndian = true},
          FbxWriteOptions{.name = "wide", .version = 7500},
          FbxWriteOptions{.name = "without a trailer", .hasTrailer = false}}) {
        SCOPED_TRACE(options.name);
        OpenedFile file(kOneField, options, kNoSection);
        FbxSectionWriter* const writer = file->BeginWriteSection();
        ASSERT_NE(writer, nullptr);
        WriteSummary(*writer);
        file->CloseSection();
        ExpectSummary(file.file);

        file->Close();
        const Vector<std::byte> content = file.memory.TakeContent();
        OpenedFile again({content.begin(), content.end()}, kNoSection);
        ExpectSummary(again.file);
        EXPECT_TRUE(again.status.IsSuccess()) << again.Message();
    }
}

TEST(Writing, TheLastSectionCanBeReplaced) {
    OpenedFile file(kOneField, {}, kNoSection);
    const auto write = [&](std::string_view text, bool replaceLast) {
        FbxSectionWriter* const writer = file->BeginWriteSection(replaceLast);
        ASSERT_NE(writer, nullptr);
        writer->WriteStringField("Text", text);
        file->CloseSection();
    };
    write("the first section has the scene, so it stays", true);
    for (const std::string& text :
         {std::string("short"), std::string(500, 'x'), std::string("short again")}) {
        write(text, true);
        ASSERT_EQ(file->ExtraSectionCount(), 1);
        ASSERT_TRUE(file->SelectExtraSection(0)) << file.Message();
        EXPECT_EQ(file->ReadStringField("Text"), text);
        file->CloseSection();
    }
    file->Close();
    const Vector<std::byte> content = file.memory.TakeContent();
    OpenedFile again({content.begin(), content.end()}, kNoSection);
    EXPECT_EQ(again->ExtraSectionCount(), 1);
    ASSERT_TRUE(again->SelectFirstSection());
    EXPECT_EQ(again->ReadIntField("Answer"), 42);
}

TEST(Writing, TextReadsBack) {
    std::vector<std::byte> bytesBefore = WriteFbxFile(kOneField, {.isAscii = true});
    bytesBefore.pop_back();  // the last line needn't end
    OpenedFile file(std::move(bytesBefore), kNoSection);
    FbxTextWriter writer({file->GetVersionNumber(), file->NeedsLegacyTimeConversion()}, file.status);
    WriteSummary(writer);
    writer.WriteStringField("two words", "\"Quoted\"\r\n&quot");
    writer.WriteFieldBegin("Many");
    for (int i = 0; i < 200; ++i) writer.WriteIntValue(i);
    writer.WriteBlockBegin();
    const char bytes[] = {1, 2, 0, 3};
    writer.WriteFieldBegin("Content");
    writer.WriteBytesValue(std::as_bytes(std::span(bytes)));
    writer.WriteFieldEnd();
    writer.WriteBlockEnd();
    writer.WriteFieldEnd();
    EXPECT_NE(writer.GetText().find("\tSceneInfo: \"SceneInfo::GlobalInfo\",7 {\n\t}\n"), std::string::npos);
    ASSERT_TRUE(file->AppendText(writer));

    file->Close();
    const Vector<std::byte> content = file.memory.TakeContent();
    OpenedFile again({content.begin(), content.end()});
    EXPECT_EQ(again->ReadIntField("Answer"), 42);
    const FbxFieldBlock summary(again.file, "Summary");
    ASSERT_TRUE(summary);
    EXPECT_EQ(again->ReadIntField("Version"), 101);
    EXPECT_EQ(again->ReadTimeRangeField("LocalTime").stop, FbxTimeValue::FromSeconds(3));
}

TEST(Writing, NeedsABinaryFileThatMayChange) {
    OpenedFile selected(kOneField, {});
    EXPECT_EQ(selected->BeginWriteSection(), nullptr);
    EXPECT_EQ(OpenedFile(kOneField, {.isAscii = true}, kNoSection)->BeginWriteSection(), nullptr);
    EXPECT_EQ(OpenedFile(kOneField, {.isEncrypted = true}, kNoSection)->BeginWriteSection(), nullptr);

    const TemporaryFolder folder;
    const std::vector<std::byte> bytes = WriteFbxFile(kOneField);
    const std::string path = folder.Write("scene.fbx", bytes);
    FbxResultStatus status;
    FbxFieldFile file(status);
    file.AllowVersion7(true);
    ASSERT_TRUE(file.OpenFile(path));
    EXPECT_EQ(file.BeginWriteSection(), nullptr);
    file.Close();
    EXPECT_TRUE(status.IsSuccess());
    EXPECT_EQ(FbxFileGetSize(path), std::ssize(bytes));
}

TEST(Writing, FailuresLeaveTheFileAsItWas) {
    const struct {
        const char* message;
        void (*write)(FbxSectionWriter&);
    } cases[] = {
        {"Write field error : Field not opened", [](FbxSectionWriter& writer) { writer.WriteIntValue(1); }},
        {"Begin Field error: last field not closed",
         [](FbxSectionWriter& writer) {
             writer.WriteFieldBegin("A");
             writer.WriteFieldBegin("B");
         }},
        {"Unknown error", [](FbxSectionWriter& writer) { writer.WriteFieldBegin("A"); }},
        {"Unknown error", [](FbxSectionWriter& writer) { writer.WriteIntField(std::string(256, 'x'), 1); }},
    };
    for (const auto& c : cases) {
        OpenedFile file(kOneField, {}, kNoSection);
        FbxSectionWriter* const writer = file->BeginWriteSection();
        ASSERT_NE(writer, nullptr);
        c.write(*writer);
        file->CloseSection();
        EXPECT_EQ(file.Message(), c.message);
        EXPECT_EQ(file.memory.GetSize(), std::ssize(file.bytes));
        EXPECT_EQ(file->ExtraSectionCount(), 0);
        EXPECT_TRUE(file->SelectFirstSection());
    }
}

}  // namespace
}  // namespace fbxkit::test
