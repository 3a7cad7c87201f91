#pragma once

namespace fbxkit {

class FbxScene;
class FbxSurfaceMaterial;

/// Older files say by the geometry which texture a polygon shows. After the conversion its material says so.
class FbxMaterialConverter {
public:
    /// Polygons without material get the default material, if there is one.
    explicit FbxMaterialConverter(FbxSurfaceMaterial* defaultMaterial = nullptr)
        : defaultMaterial(defaultMaterial) {}

    /// Connects the textures of all geometry to the materials that its polygons use. Where a material is used
    /// with different textures, clones of it take the further ones. Running it again changes nothing.
    void ConnectTexturesToMaterials(FbxScene& scene);

private:
    FbxSurfaceMaterial* defaultMaterial;
};

}  // namespace fbxkit
