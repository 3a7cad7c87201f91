#include "fbxkit/fileio/studio3ds/material_converter.h"

#include <algorithm>
#include <cmath>

#include "fbxkit/fileio/studio3ds/scene_axes.h"
#include "fbxkit/fileio/texture_path.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_phong.h"

namespace fbxkit {
namespace {

FbxSurfacePhong* ConvertMaterial(const Fbx3dsMaterial& material, FbxScene& scene) {
    constexpr double kFullStrength = 0.75;
    FbxSurfacePhong* const phong = FbxSurfacePhong::CreateInContainer(&scene, material.name);
    phong->AmbientColor().Set(Fbx3dsToSceneColor(material.ambient));
    phong->AmbientFactor().Set(1.0);
    phong->DiffuseColor().Set(Fbx3dsToSceneColor(material.diffuse));
    phong->DiffuseFactor().Set(1.0);
    phong->SpecularColor().Set(Fbx3dsToSceneColor(material.specular));
    phong->SpecularFactor().Set(material.shininessStrength / kFullStrength);
    phong->ShininessExponent().Set(std::exp2(10 * std::min(2.0 * material.shininess, 1.0)));
    if (material.selfIllumination != 0) {
        phong->EmissiveColor().Set(Fbx3dsToSceneColor(material.diffuse));
        phong->EmissiveFactor().Set(material.selfIllumination);
    }
    phong->TransparentColor().Set({1, 1, 1});
    phong->TransparencyFactor().Set(material.transparency);
    return phong;
}

/// Maps turn around the middle of the image.
void Place(FbxFileTexture& texture, const Fbx3dsMapBlock& map) {
    const FbxVec4 rotation(0, 0, -map.rotation, 0);
    const FbxTransformMatrix turn({}, rotation, {1, 1, 1, 0});
    const FbxVec4 corner =
        turn.TransformPoint({-map.uScale * (0.5 + map.uOffset), -map.vScale * (0.5 - map.vOffset), 0, 1});
    texture.Translation().Set({corner.x + 0.5, corner.y + 0.5, 0});
    texture.Rotation().Set({0, 0, rotation.z});
    texture.Scaling().Set({map.uScale, map.vScale, 1});
    const auto wrapMode = map.tiling == Fbx3dsMapBlock::Tiling::kTiled ? FbxTexture::WrapMode::kRepeat
                                                                       : FbxTexture::WrapMode::kClamp;
    texture.SetWrapMode(wrapMode, wrapMode);
}

}  // namespace

Fbx3dsSceneMaterials Fbx3dsConvertMaterials(std::span<const Fbx3dsMaterial> materials,
                                            std::string_view imageFolder, bool withTextures,
                                            FbxScene& scene) {
    HashSet<FbxUtf8String> textureNames;
    const auto convertMap = [&](const Fbx3dsMapBlock& map, const FbxUtf8String& suffix) {
        FbxUtf8String name(map.fileName);
        if (!textureNames.insert(name).second) name.Append(suffix);
        FbxFileTexture* const texture = FbxFileTexture::CreateInContainer(&scene, name);
        // The folders of an absolute name are those of another machine.
        const FbxUtf8String fileName =
            FbxPathIsRelative(map.fileName) ? FbxUtf8String(map.fileName) : FbxPathGetFileName(map.fileName);
        FbxSetTextureFile(*texture, {imageFolder}, fileName);
        texture->TextureAlpha().Set(map.percent);
        texture->SetBlendMode(FbxBlendMode::kTranslucent);
        Place(*texture, map);
        return texture;
    };

    Fbx3dsSceneMaterials converted;
    for (std::size_t i = 0; i < materials.size(); ++i) {
        const Fbx3dsMaterial& material = materials[i];
        Fbx3dsSceneMaterial result{ConvertMaterial(material, scene), {}};
        const Fbx3dsMapBlock* const base = material.FindMap(Fbx3dsMapBlock::kTexture);
        const Fbx3dsMapBlock* const second = material.FindMap(Fbx3dsMapBlock::kSecondTexture);
        if (withTextures && base && !base->fileName.empty()) {
            result.textures[0] = convertMap(*base, FbxUtf8StringConcat("-", i));
            result.textures[0]->UseMaterial().Set(base->percent < 1);
            if (second && !second->fileName.empty())
                result.textures[1] = convertMap(*second, FbxUtf8StringConcat("-", i, ".2"));
        }
        converted.try_emplace(material.name, result);
    }
    return converted;
}

}  // namespace fbxkit
