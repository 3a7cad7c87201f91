#include "fbxkit/fileio/collada/textures.h"

#include <array>
#include <charconv>

#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/materials.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/fileio/texture_path.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/file_texture.h"

namespace fbxkit {
namespace {

// --- Textures ---------------------------------------------------------------

/// Texture -> sampler -> surface -> image, or the image at once. Where a sampler or a surface that the
/// material sets leads to no image, that of the effect counts.
FbxUtf8String FindImageId(const FbxColladaContext& context, const _xmlNode* texture) {
    const auto findValues = [&scopes = context.paramScopes](std::string_view name, const char* kind) {
        return std::array{FbxXmlFindChild(scopes.FindParam(name), kind),
                          FbxXmlFindChild(scopes.FindNewParam(name), kind)};
    };
    const FbxUtf8String reference = FbxXmlGetAttributeText(texture, "texture");
    for (const _xmlNode* sampler : findValues(reference, "sampler2D")) {
        if (!sampler) continue;
        const FbxUtf8String surfaceName = FbxColladaReadText(FbxXmlFindChild(sampler, "source"));
        for (const _xmlNode* surface : findValues(surfaceName, "surface")) {
            FbxUtf8String image = FbxColladaGetSurfaceImage(surface);
            if (!image.IsEmpty()) return image;
        }
    }
    return reference;
}

FbxTexture::WrapMode ReadWrapMode(std::string_view value) {
    return FbxEqualNoCase(value, "FALSE") ? FbxTexture::WrapMode::kClamp : FbxTexture::WrapMode::kRepeat;
}

std::int32_t ReadBlendMode(const FbxColladaContext& context, std::string_view value) {
    if (FbxEqualNoCase(value, "NONE")) return FbxBlendMode::kTranslucent;
    if (!FbxEqualNoCase(value, "ADD")) context.ReportWarning("Texture blend mode not recognized: ", value);
    return FbxBlendMode::kAdd;
}

void ReadMayaSettings(const FbxColladaContext& context, const _xmlNode* technique, FbxFileTexture& texture) {
    FbxTexture::WrapMode wrapU = FbxTexture::WrapMode::kRepeat;
    FbxTexture::WrapMode wrapV = FbxTexture::WrapMode::kRepeat;
    for (const _xmlNode* setting : FbxColladaChildren(technique)) {
        const std::string_view name = FbxColladaGetName(setting);
        const FbxUtf8String value = FbxColladaReadToken(setting);
        if (name == "wrapU") {
            wrapU = ReadWrapMode(value);
        } else if (name == "wrapV") {
            wrapV = ReadWrapMode(value);
        } else if (name == "blend_mode") {
            texture.SetBlendMode(ReadBlendMode(context, value));
        } else {
            context.ReportWarning("This texture parameter not supported: ", name);
        }
    }
    texture.SetWrapMode(wrapU, wrapV);
    texture.UseMaterial().Set(true);
}

// --- Images -----------------------------------------------------------------

/// The path that a URL means: "/home/a.png" for "file:///home/a.png", "file://localhost/home/a.png" and
/// "file:/home/a.png", "C:/a.png" for "file:///C|/a.png".
FbxUtf8String ReadImagePath(const _xmlNode* initFrom) {
    // Many files have plain blanks in their names.
    const FbxUtf8String url = FbxColladaReadText(initFrom);
    FbxUtf8String text = FbxColladaUnescapeUrl(url);
    if (text.IsEmpty()) text = url;  // never escaped, as in "100%.png"
    std::size_t position = 0;
    text.ReplaceFirst("|", ":", position);
    std::string_view path = text;
    const auto skip = [&path](std::string_view start) {
        const bool isThere = path.starts_with(start);
        if (isThere) path.remove_prefix(start.size());
        return isThere;
    };
    if (!skip("file:")) return text;
    if (skip("//") && path.starts_with("localhost/")) skip("localhost");
    if (path.size() > 2 && path[2] == ':') skip("/");
    return path;
}

}  // namespace

FbxUtf8String FbxColladaGetSurfaceImage(const _xmlNode* surface) {
    if (const _xmlNode* const initFrom = FbxXmlFindChild(surface, "init_from"))
        return FbxColladaReadText(initFrom);
    return FbxXmlGetAttributeText(FbxXmlFindChild(FbxXmlFindChild(surface, "init_planar"), "all"), "ref");
}

FbxUtf8String FbxColladaUnescapeUrl(std::string_view url) {
    FbxUtf8String text;
    text.Reserve(url.size());
    for (std::size_t i = 0; i < url.size(); ++i) {
        if (url[i] != '%') {
            text.Append(url[i]);
            continue;
        }
        const std::string_view code = url.substr(i + 1, 2);
        unsigned char byte = 0;
        if (std::from_chars(code.data(), code.data() + code.size(), byte, 16).ptr != code.data() + 2)
            return {};
        text.Append(static_cast<char>(byte));
        i += 2;
    }
    return text;
}

FbxFileTexture* FbxColladaImportTexture(FbxColladaContext& context, const _xmlNode* element) {
    FbxObject* const image =
        context.FindLibraryObject(FbxColladaLibrary::kImages, FindImageId(context, element));
    auto* const texture = image ? image->As<FbxFileTexture>() : nullptr;
    if (!texture) return nullptr;
    if (const _xmlNode* const maya = FbxColladaFindTechnique(FbxXmlFindChild(element, "extra"), "MAYA"))
        ReadMayaSettings(context, maya, *texture);
    return texture;
}

FbxFileTexture* FbxColladaImportImage(FbxColladaContext& context, const _xmlNode* image) {
    const FbxUtf8String id = FbxXmlGetAttributeText(image, "id");
    const _xmlNode* const initFrom = FbxXmlFindChild(image, "init_from");
    if (!initFrom) {
        context.ReportError("Image ", id, " has no input file.");
        return nullptr;
    }
    auto* const texture = FbxFileTexture::CreateInContainer(&context.scene, "");
    FbxColladaSetNameAndId(*texture, FbxXmlGetAttributeText(image, "name"), id);
    FbxSetTextureFile(*texture, {FbxPathGetFolder(context.filePath)}, ReadImagePath(initFrom));
    return texture;
}

}  // namespace fbxkit
