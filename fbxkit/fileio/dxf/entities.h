#pragma once

#include <functional>
#include <string_view>

#include "fbxkit/fileio/dxf/geometry.h"
#include "fbxkit/fileio/dxf/pairs.h"
#include "fbxkit/foundation/sorted_maps.h"

namespace fbxkit {

/// Where a block is placed, in the coordinates that its extrusion direction gives.
struct FbxDxfInsertTransform {
    FbxVec3 point;
    FbxVec3 scale{1, 1, 1};
    double rotation = 0;         // around Z, in degrees
    FbxVec3 extrusion{0, 0, 1};  // what Z is in the coordinates around
};

/// An INSERT entity, which shows a block once or in rows and columns.
struct FbxDxfInsert {
    std::string_view blockName;
    FbxDxfInsertTransform transform;
    FbxDxfInsertColors colors;
    std::int32_t columnCount = 1;
    std::int32_t rowCount = 1;
    double columnSpacing = 0;
    double rowSpacing = 0;
};

/// Layer names and their colour numbers, which are negative for layers that are off.
using FbxDxfLayerColors = FbxStringMap<std::int32_t>;

/// Reads the entities of a section or block: the faces of 3DFACE and of polyface meshes, and INSERT.
class FbxDxfEntityReader {
public:
    /// Where the entities are. In a block, faces without a colour of their own get a number of
    /// FbxDxfInsertColors.
    enum Place { kInDrawing, kInBlock };

    FbxDxfEntityReader(FbxDxfPairs& pairs, const FbxDxfLayerColors& layerColors, bool weldsVertices,
                       Place place)
        : pairs(pairs), layerColors(layerColors), weldsVertices(weldsVertices), place(place) {}

    /// Answers the geometry that takes the faces of an entity, by the kind and the layer of the entity.
    using GeometryOf = std::function<FbxDxfGeometry&(std::string_view entity, std::string_view layer)>;
    using OnInsert = std::function<void(const FbxDxfInsert& insert)>;

    /// Reads the entities up to the end of the section or block. False when the text ends before.
    bool ReadAll(const GeometryOf& geometryOf, const OnInsert& onInsert);
    /// The kind of the first surface that was passed over; "" when there was none.
    std::string_view GetUnreadSurface() const { return unreadSurface; }

private:
    void Read3dFace(const GeometryOf& geometryOf);
    void ReadPolyline(const GeometryOf& geometryOf);
    void ReadPolyfaceVertex(FbxDxfGeometry& geometry, std::size_t firstPoint, std::int32_t polylineColor);
    FbxDxfInsert ReadInsert();
    std::int32_t ResolveColor(std::int32_t color, std::string_view layer) const;

    FbxDxfPairs& pairs;
    const FbxDxfLayerColors& layerColors;
    bool weldsVertices;
    Place place;
    std::string_view unreadSurface;
};

}  // namespace fbxkit
