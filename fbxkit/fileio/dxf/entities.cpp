#include "fbxkit/fileio/dxf/entities.h"

#include <algorithm>
#include <cstdint>
#include <limits>

namespace fbxkit {
namespace {

constexpr std::int64_t kLargestInt = std::numeric_limits<std::int32_t>::max();

std::int32_t Magnitude(std::int32_t number) {
    return static_cast<std::int32_t>(std::min(std::abs(std::int64_t{number}), kLargestInt));
}

// These two numbers leave the colour to what the entity belongs to.
constexpr std::int32_t kByBlock = 0;
constexpr std::int32_t kByLayer = 256;

bool HasOwnColor(std::int32_t color) {
    return color != kByBlock && color != kByLayer;
}

/// The colour number, or 0 for one that stands for no colour.
std::int32_t KnownColor(std::int32_t color) {
    return color >= 1 && color <= 255 ? color : 0;
}

/// Whether an entity has surfaces that aren't read.
bool IsOtherSurface(std::string_view entity) {
    constexpr std::string_view kKinds[] = {"3DSOLID", "BODY", "MESH", "REGION"};
    return entity.ends_with("SURFACE") || std::ranges::find(kKinds, entity) != std::end(kKinds);
}

}  // namespace

bool FbxDxfEntityReader::ReadAll(const GeometryOf& geometryOf, const OnInsert& onInsert) {
    while (pairs.NextEntity()) {
        const std::string_view entity = pairs.GetValue();
        // A block without an end doesn't hold those behind it: they would be read again for each such block.
        if (entity == "ENDSEC" || entity == "ENDBLK" || entity == "BLOCK") return true;
        if (entity == "3DFACE") Read3dFace(geometryOf);
        if (entity == "POLYLINE") ReadPolyline(geometryOf);
        if (entity == "INSERT") onInsert(ReadInsert());
        if (unreadSurface.empty() && IsOtherSurface(entity)) unreadSurface = entity;
    }
    return false;
}

void FbxDxfEntityReader::Read3dFace(const GeometryOf& geometryOf) {
    const std::string_view entity = pairs.GetValue();
    std::string_view layer;
    std::int32_t color = kByLayer;
    double corners[4][3] = {};
    bool hasFourthCorner = false;
    while (pairs.NextInEntity()) {
        const int code = pairs.GetCode();
        if (code == 8) layer = pairs.GetValue();
        if (code == 62) color = pairs.GetInteger();
        // 10 to 13 are the x of the corners, 20 to 23 their y, 30 to 33 their z.
        if (code < 10 || code > 33 || code % 10 > 3) continue;
        corners[code % 10][code / 10 - 1] = pairs.GetNumber();
        if (code % 10 == 3) hasFourthCorner = true;
    }
    std::array<FbxVec4, 4> points;
    std::ranges::transform(corners, points.begin(),
                           [](const auto& corner) { return FbxDxfToScene(corner[0], corner[1], corner[2]); });
    if (!hasFourthCorner) points[3] = points[2];
    const std::size_t cornerCount = FbxDxfFindFace(points);
    if (cornerCount == 0) return;
    geometryOf(entity, layer)
        .AddFace(std::span(points).first(cornerCount), ResolveColor(color, layer), weldsVertices);
}

/// The polyline itself only says which layer and colour its VERTEX entities have.
void FbxDxfEntityReader::ReadPolyline(const GeometryOf& geometryOf) {
    const std::string_view entity = pairs.GetValue();
    std::string_view layer;
    std::int32_t color = kByLayer;
    std::int32_t flags = 0;
    while (pairs.NextInEntity()) {
        if (pairs.GetCode() == 8) layer = pairs.GetValue();
        if (pairs.GetCode() == 62) color = pairs.GetInteger();
        if (pairs.GetCode() == 70) flags = pairs.GetInteger();
    }
    constexpr std::int32_t kPolygonMesh = 16;
    if (unreadSurface.empty() && (flags & kPolygonMesh)) unreadSurface = "polygon mesh";
    FbxDxfGeometry& geometry = geometryOf(entity, layer);
    const std::size_t firstPoint = geometry.GetPoints().size();
    color = ResolveColor(color, layer);
    while (pairs.TakeEntity("VERTEX")) ReadPolyfaceVertex(geometry, firstPoint, color);
}

/// Either a point or a face. Faces number the points of their polyline from 1 on; a negative number hides the
/// edge that starts there.
void FbxDxfEntityReader::ReadPolyfaceVertex(FbxDxfGeometry& geometry, std::size_t firstPoint,
                                            std::int32_t polylineColor) {
    constexpr int kPoint = 192;
    constexpr int kFace = 128;
    FbxVec3 position;
    std::int32_t corners[4] = {};
    std::int32_t color = 0;
    std::int32_t flags = 0;
    while (pairs.NextInEntity()) {
        const int code = pairs.GetCode();
        pairs.TakeCoordinate(position);
        if (code == 62) color = pairs.GetInteger();
        if (code == 70) flags = pairs.GetInteger();
        if (code >= 71 && code <= 74) corners[code - 71] = pairs.GetInteger();
    }
    if (flags == kPoint) geometry.AddPoint(FbxDxfToScene(position.x, position.y, position.z));
    if (flags != kFace || corners[0] == 0 || corners[1] == 0 || corners[2] == 0) return;
    std::array<std::int32_t, 4> points;
    std::ranges::transform(corners, points.begin(), [&](std::int32_t corner) {
        const std::int64_t point = static_cast<std::int64_t>(firstPoint) + Magnitude(corner) - 1;
        return corner == 0 ? -1 : static_cast<std::int32_t>(std::min(point, kLargestInt));
    });
    geometry.AddFace(points, HasOwnColor(color) ? KnownColor(color) : polylineColor);
}

FbxDxfInsert FbxDxfEntityReader::ReadInsert() {
    FbxDxfInsert insert;
    FbxDxfInsertTransform& transform = insert.transform;
    std::string_view layer;
    std::int32_t color = kByLayer;
    while (pairs.NextInEntity()) {
        pairs.TakeCoordinate(transform.point);
        switch (pairs.GetCode()) {
            case 2:
                insert.blockName = pairs.GetValue();
                break;
            case 8:
                layer = pairs.GetValue();
                break;
            case 41:
                transform.scale.x = pairs.GetNumber();
                break;
            case 42:
                transform.scale.y = pairs.GetNumber();
                break;
            case 43:
                transform.scale.z = pairs.GetNumber();
                break;
            case 44:
                insert.columnSpacing = pairs.GetNumber();
                break;
            case 45:
                insert.rowSpacing = pairs.GetNumber();
                break;
            case 50:
                transform.rotation = pairs.GetNumber();
                break;
            case 62:
                color = pairs.GetInteger();
                break;
            case 70:
                insert.columnCount = std::max(pairs.GetInteger(), 1);
                break;
            case 71:
                insert.rowCount = std::max(pairs.GetInteger(), 1);
                break;
            case 210:
                transform.extrusion.x = pairs.GetNumber();
                break;
            case 220:
                transform.extrusion.y = pairs.GetNumber();
                break;
            case 230:
                transform.extrusion.z = pairs.GetNumber();
                break;
            default:
                break;
        }
    }
    insert.colors = {ResolveColor(kByLayer, layer), ResolveColor(color, layer)};
    return insert;
}

std::int32_t FbxDxfEntityReader::ResolveColor(std::int32_t color, std::string_view layer) const {
    if (HasOwnColor(color)) return KnownColor(color);
    if (place == kInBlock && color == kByBlock) return FbxDxfInsertColors::kOfInsert;
    if (place == kInBlock && layer == "0") return FbxDxfInsertColors::kOfLayer;
    return KnownColor(Magnitude(layerColors.Find(layer)));
}

}  // namespace fbxkit
