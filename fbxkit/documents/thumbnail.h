#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

/// The preview image of a document: rows of pixels as the file had them, 3 or 4 bytes each.
///
///     thumbnail->SetDataFormat(FbxThumbnail::kRgba);
///     thumbnail->SetSize(FbxThumbnail::kSize64);
///     thumbnail->SetImage(pixels);
class FbxThumbnail : public FbxObject {
    FBX_OBJECT_CLASS(FbxThumbnail, FbxObject)
public:
    enum DataFormat : std::int32_t { kRgb = 0, kRgba = 1 };
    /// The bytes of a pixel, from the next SetSize on. Numbers that are no DataFormat change nothing.
    void SetDataFormat(std::int32_t newFormat);
    std::int32_t GetDataFormat() const { return format; }

    enum SizeCode : std::int32_t {
        kNoImage = 0,
        kSize64 = 64,  // as wide as high
        kSize128 = 128,
        kCustomSize = -1,  // CustomWidth by CustomHeight
    };
    /// Makes a black image of a SizeCode. Other numbers, and custom sizes of more than 4096 by 4096 pixels,
    /// leave no image.
    void SetSize(std::int32_t newSize);
    std::int32_t GetSize() const { return size; }

    std::int32_t GetSizeInBytes() const { return static_cast<std::int32_t>(pixels.size()); }
    /// The pixels, to read or write; null without an image.
    std::uint8_t* GetImageData() { return pixels.empty() ? nullptr : pixels.data(); }
    const std::uint8_t* GetImageData() const { return pixels.empty() ? nullptr : pixels.data(); }
    /// Copies GetSizeInBytes() bytes into the image. False when there is no image, and for null.
    bool SetImage(const std::uint8_t* image);

    FbxObject& Copy(const FbxObject& other) override;

    enum PropertyId { kCustomHeight = FbxObject::kPropertyEnd, kCustomWidth, kPropertyEnd };
    FbxPropertyT<std::int32_t> CustomHeight() const { return Property<std::int32_t>(kCustomHeight); }
    FbxPropertyT<std::int32_t> CustomWidth() const { return Property<std::int32_t>(kCustomWidth); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;

private:
    std::int32_t format = kRgb;
    std::int32_t size = kNoImage;
    Vector<std::uint8_t> pixels;
};

}  // namespace fbxkit
