#include "fbxkit/fileio/fbx/scene_info.h"

#include <algorithm>
#include <cstring>

#include "fbxkit/documents/thumbnail.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/object/quiet_end.h"

namespace fbxkit {

FbxThumbnail* ReadThumbnailField(FbxFieldFile& file, FbxKitManager& manager,
                                 FbxPropertyBlockReader& properties) {
    const FbxFieldBlock block(file, "Thumbnail");
    const bool isPlain = block && file.ReadIntField("ImageEncoding") == 0;
    if (!isPlain) return nullptr;
    FbxThumbnail* thumbnail = FbxThumbnail::Create(&manager, "");
    ReadThumbnailContent(file, properties, *thumbnail);
    if (thumbnail->GetSize() != FbxThumbnail::kNoImage) return thumbnail;
    thumbnail->Destroy();
    return nullptr;
}

FbxDocumentInfo* ReadSceneInfo(FbxFieldFile& file, FbxKitManager& manager, FbxResultStatus& status) {
    const FbxFieldBlock block(file, "SceneInfo");
    return block ? ReadSceneInfoContent(file, manager, status, file.ReadStringField("Type")) : nullptr;
}

FbxDocumentInfo* ReadSceneInfoContent(FbxFieldFile& file, FbxKitManager& manager, FbxResultStatus& status,
                                      std::string_view type) {
    if (!FbxEqualNoCase(type, "UserData")) return nullptr;
    FbxPropertyBlockReader properties(file, status);
    FbxDocumentInfo* info = FbxDocumentInfo::Create(&manager, "");
    info->SetThumbnail(ReadThumbnailField(file, manager, properties));
    if (const FbxFieldBlock metaData(file, "MetaData"); metaData) {
        for (const FbxInfoText& entry : kInfoTexts) info->*entry.text = file.ReadStringField(entry.field);
    }
    properties.Read(*info);
    return info;
}

namespace {

/// The bytes of a thumbnail's picture. Before version 7 files have a number for each byte.
Vector<std::byte> ReadPixels(FbxFieldFile& file) {
    Vector<std::byte> pixels;
    if (!file.OpenField("ImageData")) return pixels;
    if (file.GetVersionNumber() < 7000) {
        pixels.resize(static_cast<std::size_t>(file.RemainingValueCount()));
        for (std::byte& pixel : pixels) pixel = static_cast<std::byte>(file.NextInt());
    } else {
        const std::span<const std::byte> blob = file.NextBlob();
        pixels.assign(blob.begin(), blob.end());
    }
    file.CloseField();
    return pixels;
}

}  // namespace

void ReadThumbnailContent(FbxFieldFile& file, FbxPropertyBlockReader& properties, FbxThumbnail& thumbnail) {
    properties.Read(thumbnail);  // with the width and height of an image that has a size of its own
    thumbnail.SetDataFormat(file.ReadIntField("Format"));
    const std::int32_t size = file.ReadIntField("Size");
    const Vector<std::byte> pixels = ReadPixels(file);
    // A size of its own has to be that of an image which is there, or a few bytes could take much memory.
    const std::int64_t customSize =
        std::int64_t{thumbnail.CustomWidth().Get()} * thumbnail.CustomHeight().Get();
    if (size != FbxThumbnail::kCustomSize || customSize <= std::ssize(pixels)) thumbnail.SetSize(size);
    if (thumbnail.GetImageData() && !pixels.empty()) {
        const auto room = static_cast<std::size_t>(thumbnail.GetSizeInBytes());
        std::memcpy(thumbnail.GetImageData(), pixels.data(), std::min(pixels.size(), room));
    }
}

bool ReadThumbnail(FbxReadEngine& engine, FbxThumbnail& thumbnail) {
    FbxPropertyBlockReader properties(engine.file, engine.status);
    ReadThumbnailContent(engine.file, properties, thumbnail);
    return true;
}

void FbxSceneInfoHeaderRecord::Reset() {
    FbxFileHeaderRecord::Reset();
    SetDocumentInfo(nullptr);
}

bool FbxSceneInfoHeaderRecord::OnHeaderExtension(FbxFieldFile& file) {
    SetDocumentInfo(ReadSceneInfo(file, manager, status));
    return true;
}

void FbxSceneInfoHeaderRecord::SetDocumentInfo(FbxDocumentInfo* info) {
    FbxDestroyQuietly(std::exchange(documentInfo, info));
}

}  // namespace fbxkit
