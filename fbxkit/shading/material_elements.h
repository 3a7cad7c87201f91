// How old files tie polygons to materials: by elements of the geometry that have lists of their own. Here
// these come to agree with the nodes, which is where materials belong. Only for sources of this folder: the
// header needs geometry's.
#pragma once

#include "fbxkit/geometry/geometry.h"

namespace fbxkit {

class FbxScene;

/// Takes memory for as many materials of nodes that share their geometry: files can ask for as many as they
/// have nodes times materials. False when the load can't afford it.
bool FbxSpendSharedMaterials(const FbxScene& scene, std::size_t count);

constexpr bool FbxIsUniform(FbxMappingMode mapping) {
    return mapping == FbxMappingMode::kAllSame || mapping == FbxMappingMode::kNone;
}

/// Tells where the direct array of an element has the value of each polygon.
class FbxPolygonPositions {
public:
    /// An element that maps by something other than polygons has no values for them, unless it maps kAllSame.
    explicit FbxPolygonPositions(const FbxLayerElement& element);

    /// Whether polygons may have different values.
    bool IsByPolygon() const { return isByPolygon; }
    /// The position of a polygon's value. -1 when there is none, or when an index leads out of the element's
    /// arrays.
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

/// The material elements of all layers of a geometry.
std::vector<FbxLayerElementMaterial*> FbxGetMaterialElements(const FbxGeometry& geometry);

/// Gives nodes the materials that only their geometry has. Afterwards, the indices of all material elements
/// are positions in the list of materials of the first node that uses the geometry.
void FbxAlignMaterialsWithNodes(const FbxScene& scene);

/// Replaces materials that only refer to an asset elsewhere by plain objects that name the asset. The
/// polygons that had such a material then have none.
void FbxReplaceAssetReferences(FbxScene& scene);

}  // namespace fbxkit
