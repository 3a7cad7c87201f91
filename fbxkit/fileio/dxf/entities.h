#pragma once

#include <functional>
#include <string_view>

#include "fbxkit/fileio/dxf/geometry.h"
#include "fbxkit/fileio/dxf/pairs.h"
#include "fbxkit/foundation/sorted_maps.h"

namespace fbxkit {

/// Where a block is placed, in the file's coordinates.
struct FbxDxfInsertTransform {
    FbxVec3 point;
    FbxVec3 scale{1, 1, 1};
    double rotation = 0;  // around Z, in degrees
};

struct FbxDxfInsert {
    std::string_view blockName;
    FbxDxfInsertTransform transform;
};

/// Layer names and their colour numbers, which are negative for layers that are off.
using FbxDxfLayerColors = FbxStringMap<std::int32_t>;

/// Reads the entities of a section or block: the faces of 3DFACE and of polyface meshes, and INSERT.
class FbxDxfEntityReader {
public:
    FbxDxfEntityReader(FbxDxfPairs& pairs, const FbxDxfLayerColors& layerColors, bool weldsVertices)
        : pairs(pairs), layerColors(layerColors), weldsVertices(weldsVertices) {}

    /// Answers the geometry that takes the faces of an entity, by the kind and the layer of the entity.
    using GeometryOf = std::function<FbxDxfGeometry&(std::string_view entity, std::string_view layer)>;
    using OnInsert = std::function<void(const FbxDxfInsert& insert)>;

    /// Reads the entities up to the end of the section or block. False when the text ends before.
    bool ReadAll(const GeometryOf& geometryOf, const OnInsert& onInsert);

private:
    void Read3dFace(const GeometryOf& geometryOf);
    void ReadPolyline(const GeometryOf& geometryOf);
    void ReadPolyfaceVertex(FbxDxfGeometry& geometry, std::size_t firstPoint, std::int32_t polylineColor);
    FbxDxfInsert ReadInsert();
    std::int32_t ResolveColor(std::int32_t color, std::string_view layer) const;

    FbxDxfPairs& pairs;
    const FbxDxfLayerColors& layerColors;
    bool weldsVertices;
};

}  // namespace fbxkit
