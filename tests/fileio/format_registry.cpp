#include "fbxkit/fileio/format_registry.h"

#include <gtest/gtest.h>

#include "fbxkit/manager/io_settings.h"
#include "tests/fileio/list_reader.h"

namespace fbxkit {
namespace {

using test::ListReader;

TEST(FormatRegistry, ExtensionChoosesTheReader) {
    const auto manager = FbxCreateKitManager();
    const FbxFormatRegistry& registry = manager->GetFormatRegistry();
    const std::pair<const char*, int> cases[] = {
        {"model.FBX", 0},       {"model.Fbx", 0},    {"folder/scene.DAE", 4},     {"a.b.Zip", 14},
        {"archive.tar.gz", -1}, {"noextension", -1}, {"C:\\old.scenes\\box", -1}, {"", -1},
    };
    for (const auto& [name, index] : cases) EXPECT_EQ(registry.FindReaderByExtension(name), index) << name;
    EXPECT_EQ(registry.FindReaderByDescription("fbx (*.FBX)"), 0);
    EXPECT_EQ(registry.FindWriterByExtension("out.c3d"), 14);
    EXPECT_EQ(registry.FindWriterByExtension("out.abc"), -1) << "Alembic is only read";
    EXPECT_STREQ(registry.GetWriter(5)->versions[2], "FBX200611");
}

TEST(FormatRegistry, KnowsWhatIsNativeAndBuiltIn) {
    const auto manager = test::MakeManagerWithLists();
    const FbxFormatRegistry& registry = manager->GetFormatRegistry();
    const int count = registry.GetReaderCount();
    const int list = count - 2, nativeList = count - 1;
    for (int i = 0; i < count; ++i) {
        EXPECT_EQ(registry.GetReader(i)->isBuiltIn, i < list) << i;
        EXPECT_EQ(registry.IsNativeReader(i), i == 0 || i == nativeList) << i;
    }
    EXPECT_EQ(registry.GetReader(count), nullptr);
    EXPECT_EQ(registry.GetReader(-1), nullptr);
    EXPECT_FALSE(registry.IsNativeReader(-1));
}

TEST(FormatRegistry, LibrariesBringFormats) {
    const auto manager = FbxCreateKitManager();
    FbxFormatRegistry& formats = manager->GetFormatRegistry();
    const int count = formats.GetReaderCount();
    EXPECT_EQ(formats.RegisterReaderLibrary("no library"), -1);
    EXPECT_EQ(formats.RegisterReaderLibrary(MESHLOOM_TEST_PLUGIN), count);
    EXPECT_EQ(formats.GetReaderCount(), count + 2);
    EXPECT_EQ(formats.FindReaderByExtension("wolf.FUR"), count + 1);
    EXPECT_STREQ(formats.GetReader(count)->description, "Hair (*.hair)");
    EXPECT_FALSE(formats.IsNativeReader(count));

    const int writerCount = formats.GetWriterCount();
    EXPECT_EQ(formats.RegisterWriterLibrary("no library"), -1);
    EXPECT_EQ(formats.RegisterWriterLibrary(MESHLOOM_TEST_PLUGIN), writerCount);
    EXPECT_STREQ(formats.GetWriter(writerCount + 1)->versions[1], "2.0");
    FbxIOBase* owner = FbxIOBase::Create(manager.get(), "exporter");
    ASSERT_NE(owner, nullptr);
    EXPECT_NE(formats.CreateWriter(*owner, formats.FindWriterByExtension("wolf.fur")), nullptr);
    for (const int index : {writerCount, 0, -1}) EXPECT_EQ(formats.CreateWriter(*owner, index), nullptr);
}

TEST(FormatRegistry, WritersOfAHostHaveOptions) {
    const auto manager = FbxCreateKitManager();
    manager->GetFormatRegistry().RegisterWriter(
        {.extension = "hair", .description = "Hair", .fillSettings = [](FbxIOSettings& settings) {
             FbxPropertyRef::FindOrCreateOnObject(&settings, kBoolType, "Curls").Set(true);
         }});
    EXPECT_TRUE(FbxIOSettings::Create(manager.get(), "")->FindProperty("Curls").Get<bool>());
}

TEST(FormatRegistry, AFormatCanReplaceAnother) {
    const auto manager = test::MakeManagerWithLists();
    FbxFormatRegistry& registry = manager->GetFormatRegistry();
    const int index = registry.FindReaderByExactExtension("obj");
    const int count = registry.GetReaderCount();
    FbxImporter* importer = FbxImporter::Create(manager.get(), "");
    const FbxReaderFormat format{
        .extension = "OBJ", .description = "Mine", .create = &FbxCreateReader<ListReader>};

    EXPECT_EQ(registry.RegisterReader(format), count) << "without replacing, the first one is found";
    EXPECT_EQ(registry.FindReaderByExtension("a.obj"), index);
    EXPECT_EQ(registry.RegisterReader(format, true), index);
    EXPECT_EQ(registry.GetReaderCount(), count + 1);
    EXPECT_STREQ(registry.GetReader(index)->description, "Mine");
    EXPECT_NE(registry.CreateReader(*importer, index), nullptr);
    EXPECT_EQ(registry.CreateReader(*importer, count + 1), nullptr);
    EXPECT_EQ(registry.CreateReader(*importer, -1), nullptr);
}

}  // namespace
}  // namespace fbxkit
