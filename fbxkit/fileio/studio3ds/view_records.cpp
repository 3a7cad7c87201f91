#include "fbxkit/fileio/studio3ds/view_records.h"

namespace fbxkit {
namespace {

using enum Fbx3dsTag;

Fbx3dsFog ReadFog(Fbx3dsChunk& parent) {
    Fbx3dsFog fog;
    for (float* const value : {&fog.nearPlane, &fog.nearDensity, &fog.farPlane, &fog.farDensity})
        *value = parent.Read<float>();
    fog.color = Fbx3dsReadColor(parent);
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);)
        fog.coversBackground |= chunk.GetTag() == FOG_BGND || chunk.GetTag() == DCUE_BGND;
    return fog;
}

Fbx3dsLayerFog ReadLayerFog(Fbx3dsChunk& parent) {
    Fbx3dsLayerFog fog;
    for (float* const value : {&fog.bottom, &fog.top, &fog.density}) *value = parent.Read<float>();
    fog.flags = parent.Read<std::uint32_t>();
    fog.color = Fbx3dsReadColor(parent);
    return fog;
}

std::optional<Fbx3dsView> ReadView(Fbx3dsChunk& parent) {
    Fbx3dsChunk chunk;
    if (!parent.ReadChunk(chunk)) return {};
    Fbx3dsView view;
    view.tag = chunk.GetTag();
    if (view.tag == VIEW_CAMERA) {
        view.camera = chunk.ReadText();
        return view;
    }
    view.width = chunk.Read<float>();
    if (view.tag == VIEW_USER) {
        for (float* const angle : {&view.horizontalAngle, &view.verticalAngle, &view.rollAngle})
            *angle = chunk.Read<float>();
    }
    view.target = chunk.Read<Fbx3dsPoint>();
    return view;
}

Fbx3dsViewport ReadViewport(Fbx3dsChunk& chunk) {
    Fbx3dsViewport viewport;
    viewport.state = chunk.Read<std::array<std::int16_t, 7>>();
    viewport.zoom = chunk.Read<float>();
    viewport.center = chunk.Read<Fbx3dsPoint>();
    viewport.horizontalAngle = chunk.Read<float>();
    viewport.verticalAngle = chunk.Read<float>();
    viewport.camera = chunk.ReadText();
    return viewport;
}

void ReadViewports(Fbx3dsChunk& parent, Fbx3dsViewSettings& settings) {
    settings.viewportLayout = parent.Read<std::array<std::int16_t, 7>>();
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        if (chunk.GetTag() == VIEWPORT_SIZE) chunk.ReadInto(settings.viewportSize);
        if (chunk.GetTag() == VIEWPORT_DATA || chunk.GetTag() == VIEWPORT_DATA_3)
            settings.viewports.push_back(ReadViewport(chunk));
    }
}

}  // namespace

Fbx3dsViewSettings Fbx3dsReadViewSettings(Fbx3dsChunk section) {
    using enum Fbx3dsViewSettings::Air;
    Fbx3dsViewSettings settings;
    for (Fbx3dsChunk chunk; section.ReadChunk(chunk);) {
        switch (chunk.GetTag()) {
            case FOG:
                settings.fog = ReadFog(chunk);
                break;
            case LAYER_FOG:
                settings.layerFog = ReadLayerFog(chunk);
                break;
            case DISTANCE_CUE:
                settings.distanceCue = ReadFog(chunk);
                break;
            case USE_FOG:
                settings.air = kFog;
                break;
            case USE_LAYER_FOG:
                settings.air = kLayerFog;
                break;
            case USE_DISTANCE_CUE:
                settings.air = kDistanceCue;
                break;
            case DEFAULT_VIEW:
                settings.defaultView = ReadView(chunk);
                break;
            case VIEWPORT_LAYOUT:
                ReadViewports(chunk, settings);
                break;
            default:
                break;
        }
    }
    return settings;
}

Vector<Fbx3dsApplicationData> Fbx3dsReadApplicationData(Fbx3dsChunk section) {
    Vector<Fbx3dsApplicationData> entries;
    for (Fbx3dsChunk entry; section.ReadChunk(entry);) {
        if (entry.GetTag() != XDATA_ENTRY) continue;
        Fbx3dsApplicationData& data = entries.emplace_back();
        data.values = entry;
        for (Fbx3dsChunk chunk; entry.ReadChunk(chunk);) {
            if (chunk.GetTag() == XDATA_APPNAME) data.application = chunk.ReadText();
        }
    }
    return entries;
}

}  // namespace fbxkit
