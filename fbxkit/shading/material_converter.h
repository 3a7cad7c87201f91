#pragma once

namespace fbxkit {

class FbxScene;
class FbxSurfaceMaterial;

/// Moves textures from geometry to materials. Older files state for each polygon of a geometry which texture
/// it shows; after the conversion, the material of the polygon has that texture.
class FbxMaterialConverter {
public:
    /// Polygons without material get the default material; with null, they stay without one.
    explicit FbxMaterialConverter(FbxSurfaceMaterial* defaultMaterial = nullptr)
        : defaultMaterial(defaultMaterial) {}

    /// Connects the textures of all geometry to the materials that its polygons use. Where a material is used
    /// with different textures, clones of it take the further ones. Running it again changes nothing.
    void ConnectTexturesToMaterials(FbxScene& scene);

private:
    FbxSurfaceMaterial* defaultMaterial;
};

}  // namespace fbxkit
