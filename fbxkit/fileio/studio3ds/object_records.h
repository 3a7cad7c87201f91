// What a 3DS file says of its objects and materials, in the file's own axes (Z up).
#pragma once

#include <array>
#include <optional>
#include <string_view>

#include "fbxkit/fileio/studio3ds/chunk.h"

namespace fbxkit {

struct Fbx3dsPoint {
    float x = 0, y = 0, z = 0;
};
struct Fbx3dsColor {
    float red = 0, green = 0, blue = 0;
};

/// An image and how it lies on the surface.
struct Fbx3dsMapBlock {
    std::string_view fileName;  // empty without a map
    float percent = 1;
    bool isTiled = true;
    float uScale = 1, vScale = 1;
    float uOffset = 0, vOffset = 0;
    float rotation = 0;  // degrees
};

struct Fbx3dsMaterial {
    std::string_view name;
    Fbx3dsColor ambient, diffuse, specular;
    // Parts of 1.
    float shininess = 0;
    float shininessStrength = 0;
    float transparency = 0;
    float selfIllumination = 0;
    std::array<Fbx3dsMapBlock, 2> maps;
};

/// The faces that have a material.
struct Fbx3dsMaterialGroup {
    std::string_view materialName;
    Vector<std::uint16_t> faces;
};

struct Fbx3dsMeshObject {
    struct TexVert {
        float u, v;
    };
    struct Face {
        std::uint16_t vertices[3];
        std::uint16_t flags;
    };

    std::string_view name;
    Vector<Fbx3dsPoint> vertices;           // in the space of the scene
    Vector<TexVert> texVerts;               // one for each vertex, or none
    Vector<Face> faces;                     // of vertices that exist
    Vector<std::uint32_t> smoothingGroups;  // a mask for each face, or none at all
    Vector<Fbx3dsMaterialGroup> materialGroups;
    /// The axes and the origin of the object's own space.
    std::optional<std::array<Fbx3dsPoint, 4>> localMatrix;
};

struct Fbx3dsLight {
    std::string_view name;
    Fbx3dsPoint position;
    Fbx3dsColor color{0.708852F, 0.708852F, 0.708852F};
    float multiplier = 1;
    struct Spot {
        Fbx3dsPoint target;
        float hotspot;  // degrees
        std::string_view projectedFile;
    };
    std::optional<Spot> spot;
};

struct Fbx3dsCamera {
    std::string_view name;
    Fbx3dsPoint position;
    Fbx3dsPoint target;
    float roll = 0;
    // They go together, in degrees and millimetres.
    float fieldOfView = 45;
    float focalLength = 2400 / 45.0F;
    float nearRange = 10, farRange = 1000;
};

/// What holds for the whole scene.
struct Fbx3dsMeshSettings {
    float masterScale = 1;
    Fbx3dsColor ambientLight{100 / 255.0F, 100 / 255.0F, 100 / 255.0F};
    Fbx3dsColor background;
};

struct Fbx3dsObjects {
    Fbx3dsMeshSettings settings;
    Vector<Fbx3dsMaterial> materials;
    Vector<Fbx3dsMeshObject> meshes;
    Vector<Fbx3dsLight> lights;
    Vector<Fbx3dsCamera> cameras;
};
/// Reads the section of the file that holds settings, materials and objects, and adds them.
void Fbx3dsReadObjects(Fbx3dsChunk section, Fbx3dsObjects& objects);

}  // namespace fbxkit
