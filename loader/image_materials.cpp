#include "loader/image_materials.h"

#include <cstring>
#include <limits>

#include "fbxkit/documents/document.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/fileio/texture_path.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/layered_texture.h"
#include "fbxkit/shading/surface_material.h"
#include "loader/image_memory.h"

namespace fbxkit {
namespace {

struct ChannelRow {
    FbxMemoryMaterialChannel FbxMemoryMaterial::*channel;
    const char* colourName;
    const char* factorName;
    double factor;  // of a material that doesn't say
};

constexpr ChannelRow kChannels[] = {
    {&FbxMemoryMaterial::emissive, "EmissiveColor", "EmissiveFactor", 1},
    {&FbxMemoryMaterial::ambient, "AmbientColor", "AmbientFactor", 1},
    {&FbxMemoryMaterial::diffuse, "DiffuseColor", "DiffuseFactor", 1},
    {&FbxMemoryMaterial::specular, "SpecularColor", "SpecularFactor", 1},
    {&FbxMemoryMaterial::transparent, "TransparentColor", "TransparencyFactor", 0},
};

FbxUtf8String GetSceneFolder(const FbxFileTexture& texture) {
    const auto* const document = texture.GetRootDocument<FbxDocument>();
    const FbxDocumentInfo* const info = document ? document->GetDocumentInfo() : nullptr;
    return info ? FbxPathGetFolder(info->SrcDocumentUrl().Get()) : FbxUtf8String();
}

}  // namespace

const FbxFileTexture* FbxFindShownTexture(const FbxPropertyRef& colour) {
    if (const FbxFileTexture* texture = colour.GetSrcObject<FbxFileTexture>()) return texture;
    const FbxLayeredTexture* layers = colour.GetSrcObject<FbxLayeredTexture>();
    return layers ? layers->GetSrcObject<FbxFileTexture>() : nullptr;
}

FbxMaterialTable::FbxMaterialTable(FbxMemoryImage& image, int capacity) : image(image) {
    if (capacity <= 0) return;
    records = image.MakeZeroed<FbxMemoryMaterial>(capacity);
    image.materials = records.data();
    image.materialCapacity = capacity;
}

/// Unique ids count all objects of the process, in 64 bits. Only 31 of them are taken: a negative id would
/// mean "no material".
std::int32_t FbxMaterialTable::GetId(const FbxSurfaceMaterial* material) {
    constexpr std::int64_t kMask = std::numeric_limits<std::int32_t>::max();
    return material ? static_cast<std::int32_t>(material->GetUniqueId() & kMask) : -1;
}

void FbxMaterialTable::Add(const FbxSurfaceMaterial& material) {
    if (image.materialCount == image.materialCapacity || !ids.insert(GetId(&material)).second) return;
    FbxMemoryMaterial& record = records[image.materialCount];
    record.id = GetId(&material);
    for (const ChannelRow& row : kChannels)
        readFbxMaterialChannel(material, row.colourName, row.factorName, row.factor, record.*row.channel);
    if (const FbxPropertyRef shininess = material.FindProperty("ShininessExponent"); shininess.IsValid())
        record.shininess = static_cast<float>(FbxFiniteOrZero(static_cast<float>(shininess.Get<double>())));
    for (const ChannelRow& row : kChannels) FbxMakeFinite((record.*row.channel).colour);
    ++image.materialCount;
}

void readFbxMaterialChannel(const FbxSurfaceMaterial& material, const char* colourName,
                            const char* factorName, double otherwise, FbxMemoryMaterialChannel& channel) {
    const FbxPropertyRef colour = material.FindProperty(colourName);
    if (!colour.IsValid()) return;
    const FbxVec3 value = colour.Get<FbxVec3>();
    const FbxPropertyRef factor = material.FindProperty(factorName);
    const double scale = factor.IsValid() ? factor.Get<double>() : otherwise;
    channel.colour[0] = value.x * scale;
    channel.colour[1] = value.y * scale;
    channel.colour[2] = value.z * scale;
    const FbxFileTexture* const texture = FbxFindShownTexture(colour);
    if (!texture) return;
    const FbxUtf8String& fileName =
        texture->GetFileName().IsEmpty() ? texture->GetRelativeFileName() : texture->GetFileName();
    if (fileName.IsEmpty()) return;
    // More than fits into the field, and less than a crafted file can give to thousands of materials.
    const std::string_view name = fileName.View().substr(0, 2 * std::size(channel.texture));
    const FbxUtf8String path =
        FbxPathIsRelative(name) ? FbxPlaceFileOfScene(GetSceneFolder(*texture), name) : FbxUtf8String(name);
    FbxCopyText(channel.texture, path);
    // What lies on disk under a name that isn't UTF-8 can be opened by no other.
    const bool fits = path.GetLength() < std::size(channel.texture);
    if (fits && path != channel.texture && FbxFileExists(path))
        std::strncpy(channel.texture, path.GetText(), std::size(channel.texture));
}

}  // namespace fbxkit
