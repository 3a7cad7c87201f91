// Reads 3-D scene files into plain memory, ready to draw. This is all that a host includes:
//
//     FbxIOSetting settings;
//     settings.unit = kFbxCentimetres;
//     FbxMemoryScene* scene = nullptr;
//     if (loadFbxMemory("castle.fbx", &scene, &settings)) {
//         for (int i = 0; i < scene->childCount; ++i) Draw(*scene->children[i]);
//     }
//     freeFbxMemory(&scene);
//
// Texts are UTF-8 and end with a NUL. Coordinates follow the axes and the unit that the settings ask for.
#pragma once

#include <cstdint>

#if !defined(_WIN32)
#define MESHLOOM_API __attribute__((visibility("default")))
#elif defined(MESHLOOM_BUILDS_LIBRARY)
#define MESHLOOM_API __declspec(dllexport)
#else
#define MESHLOOM_API __declspec(dllimport)
#endif

// What a load is asked for

/// Other numbers stand for one of these: 0 for kFbxZUp, 6 for kFbxYUpLeftHanded, the rest for kFbxYUp.
enum FbxAxes : std::int32_t {
    kFbxZUp = 2,            // the front is -Y, right-handed
    kFbxYUp = 3,            // the front is +Z, right-handed
    kFbxYUpLeftHanded = 5,  // the front is +Z
};

/// Other numbers mean metres.
enum FbxLengthUnit : std::int32_t {
    kFbxMillimetres = 0,
    kFbxDecimetres = 1,
    kFbxCentimetres = 2,
    kFbxMetres = 3,
    kFbxKilometres = 4,
    kFbxInches = 5,
    kFbxFeet = 6,
    kFbxMiles = 7,
    kFbxYards = 8,
};

struct MESHLOOM_API FbxIOSetting {
    FbxIOSetting();
    ~FbxIOSetting();
    FbxIOSetting(const FbxIOSetting&) = default;
    FbxIOSetting& operator=(const FbxIOSetting& other);

    std::int32_t axes;  // FbxAxes
    std::int32_t unit;  // FbxLengthUnit

    // What to read of FBX files; 0 leaves it out.
    std::uint8_t materials;
    std::uint8_t textures;
    std::uint8_t animation;

    char password[64];  // of a protected FBX file
    char message[512];  // a load that answers false writes here why
    char reserved[5];

    /// Called on the thread of the load with numbers from 0 to 1. May be null.
    void (*progress)(float);
};

// What it gives. All of it is read-only and lives until freeFbxMemory; nodes that show the same mesh share
// their vertices and indices.

struct FbxMemoryVertex {
    double position[3];  // in the space of the mesh: the node's transform leads to the scene
    double reserved[3];  // 0
    double normal[3];
    double uv[2];
    double colour[4];  // red, green, blue, alpha
};

/// The triangles of a node that have the same material.
struct FbxMemoryIndexGroup {
    std::int32_t triangleCount;
    const std::int32_t* indices;  // three vertices of the node for each triangle
    std::int32_t materialId;      // the id of an FbxMemoryMaterial; -1 for none
};

struct FbxMemoryNode {
    char name[64];         // empty without a mesh
    double transform[16];  // four rows; points are rows on its left, so the last row is the translation
    std::int32_t vertexCount;
    const FbxMemoryVertex* vertices;
    std::int32_t indexGroupCount;
    const FbxMemoryIndexGroup* indexGroups;
    std::int32_t childCount;
    const FbxMemoryNode* const* children;
};

struct FbxMemoryMaterialChannel {
    char texture[256];  // path of the image file; empty without one
    double colour[3];   // red, green, blue
    double reserved;    // 0
};

struct FbxMemoryMaterial {
    std::int32_t id;
    FbxMemoryMaterialChannel emissive;
    FbxMemoryMaterialChannel ambient;
    FbxMemoryMaterialChannel diffuse;
    FbxMemoryMaterialChannel specular;
    FbxMemoryMaterialChannel transparent;
    float shininess;
};

struct FbxMemoryScene {
    char name[64];
    std::int32_t materialCount;
    std::int32_t materialCapacity;  // records in the array; those behind the count are zero
    const FbxMemoryMaterial* materials;
    std::int32_t childCount;
    const FbxMemoryNode* const* children;

    // Around all meshes; zero when there is none.
    double boxMinimum[3];
    double boxMaximum[3];
    double boxCentre[3];
};

extern "C" {

/// Reads a file. `scene` gets a new image in any case, an empty one when nothing could be read; it is only
/// null when there is no memory even for that. The answer is false for an unreadable file, and also for one
/// with faults that leave the rest of it usable. Without settings the load uses those of a new FbxIOSetting.
/// Any number of threads may load at once.
MESHLOOM_API bool loadFbxMemory(const char* path, FbxMemoryScene** scene, FbxIOSetting* settings);

/// Ends an image and sets the pointer to null. A null image is allowed.
MESHLOOM_API void freeFbxMemory(FbxMemoryScene** scene);
}
