#include "fbxkit/fileio/fbx/objects/textures.h"

#include <algorithm>

#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/layered_texture.h"

namespace fbxkit {
namespace {

void ReadNames(FbxReadEngine& engine, FbxFileTexture& texture) {
    FbxFieldFile& file = engine.file;
    if (file.FieldCount("TextureName") != 0) {
        texture.SetName(FbxObject::StripTypePrefix(file.ReadStringField("TextureName")));
    }
    texture.SetFileName(file.ReadStringField("FileName"));
    texture.SetRelativeFileName(file.ReadStringField("RelativeFilename"));
    FbxUtf8String path = texture.GetFileName();
    if (engine.FindMediaNearby(path, texture.GetRelativeFileName())) texture.SetFileName(path);
    if (file.FieldCount("Media") != 0) {
        texture.SetMediaName(FbxObject::StripTypePrefix(file.ReadStringField("Media")));
    }
}

FbxTexture::AlphaSource ParseAlphaSource(std::string_view name) {
    if (name == "RGB_Intensity") return FbxTexture::AlphaSource::kRgbIntensity;
    return name == "Alpha_Black" ? FbxTexture::AlphaSource::kBlack : FbxTexture::AlphaSource::kNone;
}

void ReadInputs(FbxReadEngine& engine, FbxLayeredTexture& texture) {
    const Vector<std::int32_t> blendModes = engine.file.ReadListField<std::int32_t>("BlendModes");
    const Vector<double> alphas = engine.file.ReadListField<double>("Alphas");
    if (alphas.size() > blendModes.size()) {
        engine.status.SetCodeFormatted(kStatusInvalidParameter,
                                       "Invalid parameter while reading layered texture Alphas");
    }
    texture.ResizeInputs(static_cast<int>(blendModes.size()));
    for (std::size_t i = 0; i < blendModes.size(); ++i) {
        const std::int32_t mode = blendModes[i];
        const bool isKnown = mode >= 0 && mode <= FbxBlendMode::kOverlay;
        const double alpha = i < alphas.size() ? std::clamp(alphas[i], 0.0, 1.0) : 1.0;
        *texture.GetInput(static_cast<int>(i)) = {isKnown ? mode : FbxBlendMode::kNormal, alpha};
    }
}

}  // namespace

void ReadTexturePlacement(FbxFieldFile& file, FbxTexture& texture) {
    constexpr int kFirstVersionWithLeftFirst = 7000;
    double uv[2];
    if (file.ReadDoublesField("ModelUVTranslation", uv)) texture.SetUVTranslation(uv[0], uv[1]);
    if (file.ReadDoublesField("ModelUVScaling", uv)) texture.SetUVScaling(uv[0], uv[1]);
    if (file.FieldCount("Texture_Alpha_Source") != 0) {
        texture.SetAlphaSource(ParseAlphaSource(file.ReadStringField("Texture_Alpha_Source")));
    }
    if (file.OpenField("Cropping")) {
        int left = file.NextInt();
        const int right = file.NextInt();
        const int top = file.NextInt();
        int bottom = file.NextInt();
        file.CloseField();
        if (file.GetVersionNumber() < kFirstVersionWithLeftFirst) std::swap(left, bottom);
        texture.SetCropping(left, top, right, bottom);
    }
}

bool ReadTexture(FbxReadEngine& engine, FbxFileTexture& texture) {
    ReadNames(engine, texture);
    engine.ReadObjectProperties(texture);
    ReadTexturePlacement(engine.file, texture);
    return true;
}

bool ReadLayeredTexture(FbxReadEngine& engine, FbxLayeredTexture& texture) {
    ReadInputs(engine, texture);
    engine.ReadObjectProperties(texture);
    return true;
}

}  // namespace fbxkit
