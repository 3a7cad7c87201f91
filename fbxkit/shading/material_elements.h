// How old files tie polygons to materials: by elements of the geometry that have lists of their own. Here
// these come to agree with the nodes, which is where materials belong. Only for sources of this folder: the
// header needs geometry's.
#pragma once

#include "fbxkit/geometry/geometry.h"

namespace fbxkit {

class FbxScene;

/// How many materials a conversion adds to nodes that share their geometry. Without a limit, files could ask
/// for as many as they have nodes times materials.
inline constexpr std::size_t kMaxSharedMaterials = 1'000'000;

constexpr bool FbxIsUniform(FbxMappingMode mapping) {
    return mapping == FbxMappingMode::kAllSame || mapping == FbxMappingMode::kNone;
}

/// Where in its direct array an element has the value of a polygon.
class FbxPolygonPositions {
public:
    /// Elements that follow something other than polygons have no values for them.
    explicit FbxPolygonPositions(const FbxLayerElement& element);

    /// Whether polygons may have different values.
    bool IsByPolygon() const { return isByPolygon; }
    /// -1 where there is none, also when an index leads out of the element's arrays.
    std::int32_t At(std::size_t polygon) const {
        std::size_t position = isByPolygon ? polygon : 0;
        if (isIndexed) {
            if (position >= indices.size()) return -1;
            position = static_cast<std::uint32_t>(indices[position]);
        }
        return position < valueCount ? static_cast<std::int32_t>(position) : -1;
    }

private:
    std::span<const std::int32_t> indices;
    std::size_t valueCount = 0;
    bool isByPolygon;
    bool isIndexed;
};

/// The material elements of all layers.
std::vector<FbxLayerElementMaterial*> FbxGetMaterialElements(const FbxGeometry& geometry);

/// Gives the nodes the materials that only their geometry has. After that the indices of all material
/// elements are positions in the materials of the first node that uses the geometry.
void FbxAlignMaterialsWithNodes(const FbxScene& scene);

/// Materials that stand for an asset in another place give way to plain objects that name it. Their polygons
/// have no material then.
void FbxReplaceAssetReferences(FbxScene& scene);

}  // namespace fbxkit
