// Reads 3-D scene files into plain memory, ready to draw. This is all that a host includes:
//
//     FbxIOSetting settings;  // Z up, metres
//     FbxMemoryScene* scene = nullptr;
//     if (!loadFbxMemory("castle.fbx", &scene, &settings)) Log(settings.message);
//     for (int i = 0; scene && i < scene->childCount; ++i) Draw(*scene->children[i]);  // and its children
//     freeFbxMemory(&scene);
//
// Vertices are in the space of their mesh, in whatever axes and unit the file has. The transform of their
// node leads from there straight to the scene, in the axes and the unit that the settings ask for.
//
// Texts are UTF-8, end with a NUL and are cut where they don't fit. Only a path that the disk has in
// another encoding stays as it is there.
//
// The header is for C as well, where the records have `struct` before their names.
#pragma once

#include <stdbool.h>
#include <stdint.h>

#if !defined(_WIN32)
#define MESHLOOM_API __attribute__((visibility("default")))
#elif defined(MESHLOOM_BUILDS_LIBRARY)
#define MESHLOOM_API __declspec(dllexport)
#else
#define MESHLOOM_API __declspec(dllimport)
#endif

// What a load is asked for

/// Other numbers stand for one of these: 0 for kFbxZUp, 6 for kFbxYUpLeftHanded, the rest for kFbxYUp. An OBJ
/// file doesn't say which axis is up and counts as Y up: one that means Z lies on its side.
enum FbxAxes {
    kFbxZUp = 2,            // the front is -Y, right-handed
    kFbxYUp = 3,            // the front is +Z, right-handed
    kFbxYUpLeftHanded = 5,  // the front is +Z
};

/// Other numbers mean metres. Files that don't say their own unit count as centimetres, Collada files as
/// metres, 3DS files as inches. DXF files count as centimetres whatever they say.
enum FbxLengthUnit {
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

/// A new record asks for kFbxZUp, kFbxMetres and all content, with the rest 0. Hosts in C and other languages
/// write these values themselves, since a record of zeros asks for millimetres without materials. All records
/// have the usual padding of C, and `bool` is a byte.
struct FbxIOSetting {
#ifdef __cplusplus
    MESHLOOM_API FbxIOSetting();
    MESHLOOM_API ~FbxIOSetting();
    FbxIOSetting(const FbxIOSetting&) = default;
    MESHLOOM_API FbxIOSetting& operator=(const FbxIOSetting& other);
#endif

    int32_t axes;  // FbxAxes
    int32_t unit;  // FbxLengthUnit

    // What to read of FBX files: 1, or 0 to leave it out. Other formats are read in full.
    uint8_t materials;
    uint8_t textures;
    uint8_t animation;  // the image has none either way; 0 can save time

    char password[64];  // of a protected FBX file
    char message[512];  // why the last load that answered false did so
    char reserved[5];

    /// Called on the thread of the load, unless null: with 0 until the file is read, then with the part of
    /// the scene's children that is done, up to 1. A host in C++ can throw here to end the load, which then
    /// answers false with an empty image and the text of the exception as message.
    void (*progress)(float);
};

// What a load gives: the meshes of the scene as they stand, without animation, lights and cameras. All of it
// is read-only and lives until freeFbxMemory. Nodes that show the same mesh can share vertices and indices.
// Their tree has 1,000 levels at most: a function that calls itself can walk it, on small stacks too. Colours
// are the numbers of the file, which are sRGB as a rule.

struct FbxMemoryVertex {
    double position[3];  // in the space of the mesh
    double reserved[3];  // 0
    /// In the space of the mesh too, of any length. 0 when the file has none, and in some formats also when
    /// it has them for only a part of the mesh. 3DS meshes get computed ones, as do Alembic meshes without
    /// any.
    double normal[3];
    double uv[2];  // (0, 0) is the lower left corner of the texture, (1, 1) the upper right; it repeats outside
    /// Red, green, blue, alpha, to multiply with the material. White unless the file has one for each point,
    /// in Collada in <vertices>.
    double colour[4];
};

/// The triangles of a node that have the same material. Seen from outside, their corners run
/// counter-clockwise in all axes that can be asked for. They run clockwise in mirrored nodes: where the
/// determinant of the transform is negative, or positive with kFbxYUpLeftHanded.
struct FbxMemoryIndexGroup {
    int32_t triangleCount;
    const int32_t* indices;  // three vertices of the node for each triangle
    int32_t materialId;      // the id of an FbxMemoryMaterial; -1 for none
};

/// A node without a mesh has only its children: no name, and 16 zeros as transform. One whose mesh is empty
/// can have a name and a transform.
struct FbxMemoryNode {
    char name[64];
    /// From the vertices to the scene: the transforms of all parents are in it already. Four rows; points are
    /// rows on its left, so the last row is the translation.
    double transform[16];
    int32_t vertexCount;
    const struct FbxMemoryVertex* vertices;
    int32_t indexGroupCount;
    const struct FbxMemoryIndexGroup* indexGroups;
    int32_t childCount;
    const struct FbxMemoryNode* const* children;
};

struct FbxMemoryMaterialChannel {
    char texture[256];  // absolute path of an image file, which may be missing; empty without a texture
    double colour[3];   // red, green, blue; where there is a texture, it takes the place of the colour
    double reserved;    // 0
};

struct FbxMemoryMaterial {
    int32_t id;  // other numbers in every load
    struct FbxMemoryMaterialChannel emissive;
    struct FbxMemoryMaterialChannel ambient;
    struct FbxMemoryMaterialChannel diffuse;
    struct FbxMemoryMaterialChannel specular;
    /// A colour of 0 is opaque, of 1 invisible. A texture is often the diffuse one again: the alpha of its
    /// image says how opaque the surface is. In an image without alpha the pixels say it as the colour does:
    /// black is opaque, white invisible.
    struct FbxMemoryMaterialChannel transparent;
    float shininess;  // the exponent of the highlight
};

struct FbxMemoryScene {
    char name[64];
    int32_t materialCount;
    int32_t materialCapacity;  // records in the array; those behind the count are zero
    const struct FbxMemoryMaterial* materials;
    int32_t childCount;
    const struct FbxMemoryNode* const* children;

    // A box around all points of the scene, in the axes and the unit of the settings; 0 when there are none.
    // It can be larger than the triangles, and leaves out meshes that the file hides, though the image has
    // them.
    double boxMinimum[3];
    double boxMaximum[3];
    double boxCentre[3];
};

#ifdef __cplusplus
extern "C" {
#endif

/// Reads a file into a new image; null for the settings means those of a new FbxIOSetting. False with a
/// message when the file can't be read, which gives an empty image, and also when the image lacks something
/// that the file should show, which gives all the rest. Faults in what an image never has, such as animation,
/// don't count, nor do other files that are missing: an image names its pictures in any case, and an OBJ
/// model without its MTL file has no material. `scene` gets null only when there is no memory even for an
/// empty image. Free the image that it held before.
///
/// A load can write files, but changes none that are there. Pictures that are inside an FBX file go to the
/// folder NAME.fbm beside it or, where that can't be written, into the temporary folder, and stay. Where
/// another picture has the name already, they go to a numbered folder beside that one. Zip packages are
/// unpacked into the temporary folder. They stay there if the scene names files of the package, such as
/// textures, and later loads of the same package use them again.
///
/// Any number of threads may load at once, each with settings of its own. One message is in GBK instead of
/// UTF-8: "FBXKIT" and five Chinese characters, when there was no memory to begin the load.
MESHLOOM_API bool loadFbxMemory(const char* path, struct FbxMemoryScene** scene,
                                struct FbxIOSetting* settings);

/// Frees an image and sets the pointer to null. A null image is allowed.
MESHLOOM_API void freeFbxMemory(struct FbxMemoryScene** scene);

#ifdef __cplusplus
}
#endif
