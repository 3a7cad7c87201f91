#include "fbxkit/fileio/studio3ds/object_records.h"

#include <algorithm>

namespace fbxkit {
namespace {

using enum Fbx3dsTag;

// Values that chunks keep in chunks of their own

/// The colour that a chunk has in several forms.
struct ColorForms {
    std::optional<Fbx3dsColor> real, bytes, linearReal, linearBytes;
};

ColorForms ReadColorForms(Fbx3dsChunk& parent, float whiteByte = 255) {
    const auto readBytes = [=](Fbx3dsChunk& chunk) {
        const auto bytes = chunk.Read<std::array<std::uint8_t, 3>>();
        return Fbx3dsColor{bytes[0] / whiteByte, bytes[1] / whiteByte, bytes[2] / whiteByte};
    };
    ColorForms forms;
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        switch (chunk.GetTag()) {
            case COLOR_F:
                forms.real = chunk.Read<Fbx3dsColor>();
                break;
            case COLOR_24:
                forms.bytes = readBytes(chunk);
                break;
            case LIN_COLOR_F:
                forms.linearReal = chunk.Read<Fbx3dsColor>();
                break;
            case LIN_COLOR_24:
                forms.linearBytes = readBytes(chunk);
                break;
            default:
                break;
        }
    }
    return forms;
}

Fbx3dsColor FirstOf(std::initializer_list<std::optional<Fbx3dsColor>> forms) {
    for (const std::optional<Fbx3dsColor>& form : forms) {
        if (form) return *form;
    }
    return {};
}

Fbx3dsColor ReadMaterialColor(Fbx3dsChunk& parent) {
    const ColorForms forms = ReadColorForms(parent);
    return FirstOf({forms.linearBytes, forms.bytes, forms.real, forms.linearReal});
}

/// Parts of 1.
std::optional<float> ReadPercentage(Fbx3dsChunk& chunk) {
    if (chunk.GetTag() == INT_PERCENTAGE) return static_cast<float>(chunk.Read<std::int16_t>()) / 100;
    if (chunk.GetTag() == FLOAT_PERCENTAGE) return chunk.Read<float>();
    return {};
}

float FindPercentage(Fbx3dsChunk& parent) {
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        if (const std::optional<float> percentage = ReadPercentage(chunk)) return *percentage;
    }
    return 0;
}

// Materials

Fbx3dsMapBlock ReadMapBlock(Fbx3dsChunk& parent) {
    constexpr std::uint16_t kNotTiled = 1 << 4 | 1;  // a decal, or both sides of one
    Fbx3dsMapBlock map;
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        switch (chunk.GetTag()) {
            case MAT_MAPNAME:
                map.fileName = chunk.ReadText();
                break;
            case MAT_MAP_TILING:
                map.isTiled = !(chunk.Read<std::uint16_t>() & kNotTiled);
                break;
            case MAT_MAP_USCALE:
                map.uScale = chunk.Read<float>();
                break;
            case MAT_MAP_VSCALE:
                map.vScale = chunk.Read<float>();
                break;
            case MAT_MAP_UOFFSET:
                map.uOffset = chunk.Read<float>();
                break;
            case MAT_MAP_VOFFSET:
                map.vOffset = chunk.Read<float>();
                break;
            case MAT_MAP_ANG:
                map.rotation = chunk.Read<float>();
                break;
            default:
                map.percent = ReadPercentage(chunk).value_or(map.percent);
                break;
        }
    }
    return map;
}

Fbx3dsMaterial ReadMaterial(Fbx3dsChunk& entry) {
    Fbx3dsMaterial material;
    for (Fbx3dsChunk chunk; entry.ReadChunk(chunk);) {
        switch (chunk.GetTag()) {
            case MAT_NAME:
                material.name = chunk.ReadText();
                break;
            case MAT_AMBIENT:
                material.ambient = ReadMaterialColor(chunk);
                break;
            case MAT_DIFFUSE:
                material.diffuse = ReadMaterialColor(chunk);
                break;
            case MAT_SPECULAR:
                material.specular = ReadMaterialColor(chunk);
                break;
            case MAT_SHININESS:
                material.shininess = FindPercentage(chunk);
                break;
            case MAT_SHIN2PCT:
                material.shininessStrength = FindPercentage(chunk);
                break;
            case MAT_TRANSPARENCY:
                material.transparency = FindPercentage(chunk);
                break;
            case MAT_SELF_ILPCT:
                material.selfIllumination = FindPercentage(chunk);
                break;
            case MAT_TEXMAP:
                material.maps[0] = ReadMapBlock(chunk);
                break;
            case MAT_TEX2MAP:
                material.maps[1] = ReadMapBlock(chunk);
                break;
            default:
                break;
        }
    }
    return material;
}

// Objects

Fbx3dsMaterialGroup ReadMaterialGroup(Fbx3dsChunk& chunk) {
    Fbx3dsMaterialGroup group{.materialName = chunk.ReadText(), .faces = {}};
    group.faces = chunk.ReadArray<std::uint16_t>(chunk.Read<std::uint16_t>());
    return group;
}

void ReadFaces(Fbx3dsChunk& parent, Fbx3dsMeshObject& mesh) {
    mesh.faces = parent.ReadArray<Fbx3dsMeshObject::Face>(parent.Read<std::uint16_t>());
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        if (chunk.GetTag() == MSH_MAT_GROUP) {
            mesh.materialGroups.push_back(ReadMaterialGroup(chunk));
        } else if (chunk.GetTag() == SMOOTH_GROUP) {
            mesh.smoothingGroups = chunk.ReadArray<std::uint32_t>(chunk.GetRest() / sizeof(std::uint32_t));
        }
    }
    if (!mesh.smoothingGroups.empty()) mesh.smoothingGroups.resize(mesh.faces.size());
}

void CheckFaces(const Fbx3dsMeshObject& mesh) {
    const auto isVertex = [&](std::uint16_t vertex) { return vertex < mesh.vertices.size(); };
    for (const Fbx3dsMeshObject::Face& face : mesh.faces) {
        if (std::ranges::all_of(face.vertices, isVertex)) continue;
        throw FbxReadError(
            "3DS-ERR_INVALID_DATA: The structure passed as an argument to the function has invalid or out of "
            "range data in its fields.",
            kStatusIndexOutOfRange);
    }
}

Fbx3dsMeshObject ReadMeshObject(std::string_view name, Fbx3dsChunk& parent) {
    Fbx3dsMeshObject mesh;
    mesh.name = name;
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        switch (chunk.GetTag()) {
            case POINT_ARRAY:
                mesh.vertices = chunk.ReadArray<Fbx3dsPoint>(chunk.Read<std::uint16_t>());
                break;
            case TEX_VERTS:
                mesh.texVerts = chunk.ReadArray<Fbx3dsMeshObject::TexVert>(chunk.Read<std::uint16_t>());
                break;
            case FACE_ARRAY:
                ReadFaces(chunk, mesh);
                break;
            case MESH_MATRIX:
                mesh.localMatrix = chunk.Read<std::array<Fbx3dsPoint, 4>>();
                break;
            default:
                break;
        }
    }
    CheckFaces(mesh);
    if (!mesh.texVerts.empty()) mesh.texVerts.resize(mesh.vertices.size());
    return mesh;
}

Fbx3dsLight::Spot ReadSpot(Fbx3dsChunk& parent) {
    Fbx3dsLight::Spot spot{
        .target = parent.Read<Fbx3dsPoint>(), .hotspot = parent.Read<float>(), .projectedFile = {}};
    parent.Skip(sizeof(float));  // where the light ends
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        if (chunk.GetTag() == DL_SPOT_PROJECTOR) spot.projectedFile = chunk.ReadText();
    }
    return spot;
}

Fbx3dsLight ReadLight(std::string_view name, Fbx3dsChunk& parent) {
    Fbx3dsLight light;
    light.name = name;
    light.position = parent.Read<Fbx3dsPoint>();
    Fbx3dsChunk colors = parent;
    const ColorForms forms = ReadColorForms(colors);
    if (forms.real || forms.bytes) light.color = FirstOf({forms.real, forms.bytes});
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        if (chunk.GetTag() == DL_MULTIPLIER) light.multiplier = chunk.Read<float>();
        if (chunk.GetTag() == DL_SPOTLIGHT) light.spot = ReadSpot(chunk);
    }
    return light;
}

Fbx3dsCamera ReadCamera(std::string_view name, Fbx3dsChunk& parent) {
    constexpr float kDegreesTimesMillimetres = 2400;
    Fbx3dsCamera camera;
    camera.name = name;
    camera.position = parent.Read<Fbx3dsPoint>();
    camera.target = parent.Read<Fbx3dsPoint>();
    camera.roll = parent.Read<float>();
    const float lens = parent.Read<float>();
    if (lens > 0) {
        camera.focalLength = lens;
        camera.fieldOfView = kDegreesTimesMillimetres / lens;
    }
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        if (chunk.GetTag() != CAM_RANGES) continue;
        camera.nearRange = chunk.Read<float>();
        camera.farRange = chunk.Read<float>();
    }
    return camera;
}

void ReadNamedObject(Fbx3dsChunk& parent, Fbx3dsObjects& objects) {
    const std::string_view name = parent.ReadText();
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        switch (chunk.GetTag()) {
            case N_TRI_OBJECT:
                objects.meshes.push_back(ReadMeshObject(name, chunk));
                break;
            case N_DIRECT_LIGHT:
                objects.lights.push_back(ReadLight(name, chunk));
                break;
            case N_CAMERA:
                objects.cameras.push_back(ReadCamera(name, chunk));
                break;
            default:
                break;
        }
    }
}

}  // namespace

void Fbx3dsReadObjects(Fbx3dsChunk section, Fbx3dsObjects& objects) {
    Fbx3dsMeshSettings& settings = objects.settings;
    for (Fbx3dsChunk chunk; section.ReadChunk(chunk);) {
        switch (chunk.GetTag()) {
            case MASTER_SCALE:
                settings.masterScale = chunk.Read<float>();
                break;
            case AMBIENT_LIGHT: {
                const ColorForms forms = ReadColorForms(chunk, 256);  // a full byte is not quite white here
                settings.ambientLight =
                    FirstOf({forms.linearReal, forms.linearBytes, forms.real, forms.bytes});
                break;
            }
            case SOLID_BGND: {
                const ColorForms forms = ReadColorForms(chunk);
                settings.background = FirstOf({forms.linearReal, forms.real});
                break;
            }
            case MAT_ENTRY:
                objects.materials.push_back(ReadMaterial(chunk));
                break;
            case NAMED_OBJECT:
                ReadNamedObject(chunk, objects);
                break;
            default:
                break;
        }
    }
}

}  // namespace fbxkit
