#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

/// The preview image of a document: rows of pixels as the file had them.
class FbxThumbnail : public FbxObject {
    FBX_OBJECT_CLASS(FbxThumbnail, FbxObject)
public:
    enum DataFormat : std::int32_t { kRgb = 0, kRgba = 1 };
    /// Any other number is ignored. The format counts when the size is set.
    void SetDataFormat(std::int32_t newFormat);
    std::int32_t GetDataFormat() const { return format; }

    enum SizeCode : std::int32_t {
        kNoImage = 0,
        kSize64 = 64,  // as wide as high
        kSize128 = 128,
        kCustomSize = -1,  // what the two properties say now
    };
    /// Makes a black image. Unknown sizes, and those that no preview has, leave none.
    void SetSize(std::int32_t newSize);
    std::int32_t GetSize() const { return size; }

    std::int32_t GetSizeInBytes() const { return static_cast<std::int32_t>(pixels.size()); }
    /// For reading and writing the pixels; null without an image.
    std::uint8_t* GetImageData() { return pixels.empty() ? nullptr : pixels.data(); }
    const std::uint8_t* GetImageData() const { return pixels.empty() ? nullptr : pixels.data(); }
    /// Copies as many bytes as the image has. False without an image.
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
