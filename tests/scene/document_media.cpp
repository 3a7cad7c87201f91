// What documents and scenes hold beside nodes: descriptions, preview images, media clips, callbacks.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/documents/document_info.h"
#include "fbxkit/documents/embedded_file_callback.h"
#include "fbxkit/documents/thumbnail.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/audio.h"

namespace fbxkit {
namespace {

class DocumentMedia : public testing::Test {
protected:
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
};

TEST_F(DocumentMedia, InformationKeepsItsPlaceWhenReset) {
    auto* info = FbxDocumentInfo::Create(manager.get(), "");
    auto* thumbnail = FbxThumbnail::Create(manager.get(), "");
    info->author = "somebody";
    info->DocumentUrl().Set("shot.fbx");
    info->FindPropertyHierarchical("LastSaved|ApplicationName").Set("editor");
    info->LastSavedDateTime().Set({.year = 2020, .month = 1, .day = 1});
    info->SetThumbnail(thumbnail);
    EXPECT_EQ(info->GetThumbnail(), thumbnail);
    EXPECT_EQ(info->LastSavedApplicationName().Get(), "editor");

    info->Reset();
    EXPECT_EQ(info->author, "");
    EXPECT_EQ(info->LastSavedApplicationName().Get(), "");
    EXPECT_FALSE(info->LastSavedDateTime().Get().IsValid());
    EXPECT_EQ(info->GetThumbnail(), nullptr);
    EXPECT_EQ(info->DocumentUrl().Get(), "shot.fbx");
    info->SceneThumbnail().ConnectSrcObject(FbxObject::Create(manager.get(), "no image"));
    EXPECT_EQ(info->GetThumbnail(), nullptr);
}

TEST_F(DocumentMedia, ThumbnailSizes) {
    struct Case {
        int format, size, width, height;
        int resultingSize, bytes;
    };
    const Case cases[] = {
        {0, 64, 100, 100, 64, 12288}, {1, 128, 100, 100, 128, 65536}, {0, -1, 100, 100, -1, 30000},
        {0, 100, 100, 100, 0, 0},     {1, -1, 0, 100, 0, 0},          {1, -1, -5, -5, 0, 0},
        {1, -1, 65536, 65536, 0, 0},  // the number of pixels overflows
    };
    for (const Case& c : cases) {
        auto* thumbnail = FbxThumbnail::Create(manager.get(), "");
        thumbnail->SetDataFormat(c.format);
        thumbnail->SetDataFormat(2);
        thumbnail->CustomWidth().Set(c.width);
        thumbnail->CustomHeight().Set(c.height);
        thumbnail->SetSize(c.size);
        EXPECT_EQ(thumbnail->GetDataFormat(), c.format);
        EXPECT_EQ(thumbnail->GetSize(), c.resultingSize) << c.size;
        EXPECT_EQ(thumbnail->GetSizeInBytes(), c.bytes) << c.size;
        EXPECT_EQ(thumbnail->GetImageData() != nullptr, c.bytes > 0);
    }
}

TEST_F(DocumentMedia, ThumbnailCopiesKeepTheirPixels) {
    auto* thumbnail = FbxThumbnail::Create(manager.get(), "");
    thumbnail->SetSize(FbxThumbnail::kCustomSize);
    const std::vector<std::uint8_t> pixels(30000, 7);
    EXPECT_TRUE(thumbnail->SetImage(pixels.data()));
    thumbnail->CustomWidth().Set(5000);  // no longer what the image has
    auto* copy = FbxThumbnail::Create(manager.get(), "");
    EXPECT_FALSE(copy->SetImage(pixels.data()));
    copy->Copy(*thumbnail);
    ASSERT_EQ(copy->GetSizeInBytes(), 30000);
    EXPECT_EQ(copy->GetImageData()[29999], 7);
}

TEST_F(DocumentMedia, AudioResetEndsItsAnimation) {
    auto* audio = FbxAudio::Create(manager.get(), "steps");
    EXPECT_THAT(audio->GetTypeFlags().GetStringAt(0).GetText(), testing::StrEq("Clip"));
    EXPECT_EQ(audio->GetColor(), FbxColorValue(0.8, 0.8, 0.8));
    EXPECT_FALSE(audio->SetPath(""));
    EXPECT_TRUE(audio->SetPath("steps.wav"));
    EXPECT_EQ(audio->GetPath(), "steps.wav");

    FbxPropertyRef volume = audio->FindPropertyHierarchical("AnimFX|Volume");
    EXPECT_TRUE(volume.HasFlag(FbxPropertyFlag::kAnimatable));
    volume.Set(0.5);
    volume.ConnectSrcObject(FbxObject::Create(manager.get(), "curve node"));
    audio->Reset();
    EXPECT_EQ(audio->GetVolume().Get(), 0.0);
    EXPECT_EQ(audio->GetVolume().GetSrcCount(), 0);
    EXPECT_EQ(audio->GetPath(), "steps.wav");
}

TEST_F(DocumentMedia, CallbackCallsTheLastHook) {
    const FbxCallback::Function count = [](void* userData, FbxClassHandle context, const char*, const void*,
                                           std::size_t size) {
        *static_cast<std::size_t*>(userData) += size;
        return std::int32_t{context == FbxAudio::ClassId() ? FbxEmbeddedFileCallback::kTaken
                                                           : FbxEmbeddedFileCallback::kWriteFile};
    };
    std::size_t first = 0, second = 0;
    auto* callback = FbxEmbeddedFileCallback::Create(manager.get(), "");
    EXPECT_EQ(callback->InvokeReadHook("a.png", "abc", 3), 0);
    EXPECT_EQ(callback->RegisterReadHook(nullptr, nullptr), -1);
    EXPECT_EQ(callback->RegisterReadHook(count, &first), 0);
    EXPECT_EQ(callback->RegisterReadHook(count, &second), 0);
    EXPECT_EQ(callback->InvokeReadHook("a.png", "abc", 3), FbxEmbeddedFileCallback::kWriteFile);

    auto* copy = FbxEmbeddedFileCallback::Create(manager.get(), "");
    copy->Copy(*callback);
    copy->SetContext(FbxAudio::ClassId());
    EXPECT_EQ(copy->InvokeReadHook("a.png", "abc", 3), FbxEmbeddedFileCallback::kTaken);
    EXPECT_EQ(copy->InvokeWriteHook("a.png", "abc", 3), 0);
    EXPECT_EQ(first, 0u);
    EXPECT_EQ(second, 6u);
}

}  // namespace
}  // namespace fbxkit
