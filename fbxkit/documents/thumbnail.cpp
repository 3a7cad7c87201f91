#include "fbxkit/documents/thumbnail.h"

#include <algorithm>

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxThumbnail::kCustomHeight, .name = "CustomHeight", .type = kIntegerType, .value = 100},
    {.id = FbxThumbnail::kCustomWidth, .name = "CustomWidth", .type = kIntegerType, .value = 100},
};

/// The largest image. A damaged file can ask for any size, and the memory is taken before its pixels are
/// read.
constexpr std::int64_t kMostPixels = 4096 * 4096;

}  // namespace

void FbxThumbnail::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxThumbnail>(kProperties);
}

void FbxThumbnail::SetDataFormat(std::int32_t newFormat) {
    if (newFormat == kRgb || newFormat == kRgba) format = newFormat;
}

void FbxThumbnail::SetSize(std::int32_t newSize) {
    std::int64_t width = 0;
    std::int64_t height = 0;
    if (newSize == kSize64 || newSize == kSize128) width = height = newSize;
    if (newSize == kCustomSize) {
        width = CustomWidth().Get();
        height = CustomHeight().Get();
    }
    const bool isUsable = width > 0 && height > 0 && width * height <= kMostPixels;
    const std::int64_t pixelCount = isUsable ? width * height : 0;
    size = isUsable ? newSize : std::int32_t{kNoImage};
    pixels.assign(pixelCount * (format == kRgba ? 4 : 3), 0);
}

bool FbxThumbnail::SetImage(const std::uint8_t* image) {
    if (size == kNoImage || !image) return false;
    std::copy_n(image, pixels.size(), pixels.begin());
    return true;
}

FbxObject& FbxThumbnail::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxObject::Copy(other);
    const auto& thumbnail = static_cast<const FbxThumbnail&>(other);
    format = thumbnail.format;
    size = thumbnail.size;
    pixels = thumbnail.pixels;
    return *this;
}

}  // namespace fbxkit
