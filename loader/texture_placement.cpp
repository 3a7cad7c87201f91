#include "loader/texture_placement.h"

#include <cmath>

#include "fbxkit/mathematics/finite.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_material.h"
#include "loader/image_materials.h"

namespace fbxkit {
namespace {

/// A scaling of 0 would leave one colour of the whole image.
double GetUsableScaling(double scaling) {
    return std::isfinite(scaling) && scaling != 0 ? scaling : 1;
}

/// From the coordinates of the mesh to those in the texture. The identity for null.
FbxTransformMatrix GetPlacement(const FbxTexture* texture) {
    if (!texture) return {};
    const FbxVec3 shift = texture->Translation().Get();
    const FbxVec3 scaling = texture->Scaling().Get();
    const double angle = FbxFiniteOrZero(texture->Rotation().Get().z);
    const FbxTransformMatrix placement({FbxFiniteOrZero(shift.x), FbxFiniteOrZero(shift.y), 0, 0},
                                       {0, 0, angle, 0},
                                       {GetUsableScaling(scaling.x), GetUsableScaling(scaling.y), 1, 0});
    constexpr FbxTransformMatrix kExchange({0, 1, 0, 0}, {1, 0, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1});
    return texture->UVSwap().Get() ? placement.Product(kExchange) : placement;
}

}  // namespace

Vector<FbxTransformMatrix> FbxTexturePlacements::GetForNode(const FbxNode& node) {
    Vector<FbxTransformMatrix> result;
    std::size_t count = 0;  // up to the last one that changes anything
    for (const FbxSurfaceMaterial* material : node.GetSrcObjects<FbxSurfaceMaterial>()) {
        const auto [known, isNew] = placements.try_emplace(material);
        if (isNew) known->second = GetPlacement(FbxFindShownTexture(material->FindProperty("DiffuseColor")));
        result.push_back(known->second);
        if (!known->second.IsIdentity(0)) count = result.size();
    }
    result.resize(count);
    return result;
}

}  // namespace fbxkit
