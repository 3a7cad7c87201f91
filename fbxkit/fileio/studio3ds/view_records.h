// What a 3DS file says of the air, of the editor's views and of the data that plug-ins keep, for whoever
// needs more than the scene.
#pragma once

#include <optional>

#include "fbxkit/fileio/studio3ds/object_records.h"

namespace fbxkit {

/// Fog, or with less light instead of fog a distance cue, which grows from the near to the far plane.
struct Fbx3dsFog {
    float nearPlane = 0, nearDensity = 0;
    float farPlane = 0, farDensity = 0;
    Fbx3dsColor color;              // of fog
    bool coversBackground = false;  // as far as the far plane
};
/// Fog between two heights.
struct Fbx3dsLayerFog {
    float bottom = 0, top = 0;
    float density = 0;
    std::uint32_t flags = 0;
    Fbx3dsColor color;
};

/// Where a renderer looks from when nobody chooses a camera.
struct Fbx3dsView {
    Fbx3dsTag tag = {};  // VIEW_TOP to VIEW_CAMERA
    Fbx3dsPoint target;
    float width = 0;
    // Degrees, of a view that the user has turned.
    float horizontalAngle = 0, verticalAngle = 0, rollAngle = 0;
    std::string_view camera;
};

/// A window of the editor.
struct Fbx3dsViewport {
    std::array<std::int16_t, 7> state = {};  // flags, lock, place and kind
    float zoom = 0;
    Fbx3dsPoint center;
    float horizontalAngle = 0, verticalAngle = 0;
    std::string_view camera;
};

/// What a plug-in has stored: chunks from XDATA_STRING to XDATA_GROUP.
struct Fbx3dsApplicationData {
    std::string_view application;
    Fbx3dsChunk values;
};

struct Fbx3dsViewSettings {
    enum class Air { kClear, kFog, kLayerFog, kDistanceCue };
    Air air = Air::kClear;
    std::optional<Fbx3dsFog> fog;
    std::optional<Fbx3dsLayerFog> layerFog;
    std::optional<Fbx3dsFog> distanceCue;
    std::optional<Fbx3dsView> defaultView;
    std::array<std::int16_t, 7> viewportLayout = {};
    std::array<std::uint16_t, 4> viewportSize = {};
    Vector<Fbx3dsViewport> viewports;
};
/// Reads the section of the file that holds settings, materials and objects.
Fbx3dsViewSettings Fbx3dsReadViewSettings(Fbx3dsChunk section);
/// Reads a chunk XDATA_SECTION, which can stand below any other.
Vector<Fbx3dsApplicationData> Fbx3dsReadApplicationData(Fbx3dsChunk section);

}  // namespace fbxkit
