// What a 3DS file says of the places and movements of its objects, in the file's own axes (Z up).
#pragma once

#include "fbxkit/fileio/studio3ds/object_records.h"

namespace fbxkit {

struct Fbx3dsKeyHeader {
    std::int32_t frame = 0;
    std::uint16_t flags = 0;  // a bit for each of the numbers below that the file has
    // Where the curve goes between the keys, and how slowly it comes and leaves.
    float tension = 0, continuity = 0, bias = 0, easeTo = 0, easeFrom = 0;
};
template <class Value>
struct Fbx3dsKey {
    Fbx3dsKeyHeader header;
    Value value;
};
template <class Value>
struct Fbx3dsTrack : Vector<Fbx3dsKey<Value>> {
    std::uint16_t flags = 0;
};

struct Fbx3dsAxisAngle {
    float angle;  // radians, clockwise around the axis
    Fbx3dsPoint axis;
};

/// An object's node: where it stands in the tree, and its tracks. Lights, cameras and what they point at have
/// nodes as well.
struct Fbx3dsMotion {
    Fbx3dsTag tag = {};
    std::string_view name;  // of the object
    std::string_view instanceName;
    Fbx3dsPoint pivot;
    std::array<Fbx3dsPoint, 2> boundingBox;  // the lowest and the highest corner
    std::array<std::uint16_t, 2> flags = {};
    // As the file numbers the nodes; -1 for none.
    int id = -1;
    int parentId = -1;

    /// The index of the mesh, light or camera that has the name; -1 for none.
    int object = -1;
    // Other nodes, by their places in the list; -1 for none.
    int parent = -1;
    int target = -1;  // of a spot light or a camera
    /// Whether no track places the node: it is where its object is in the scene, whatever its parent does.
    bool isPlacedByObject = false;

    Fbx3dsTrack<Fbx3dsPoint> position;
    Fbx3dsTrack<Fbx3dsAxisAngle> rotation;  // each key turns on from the one before
    Fbx3dsTrack<Fbx3dsPoint> scale;
    Fbx3dsTrack<Fbx3dsColor> color;
    Fbx3dsTrack<float> hotspot;  // these four in degrees
    Fbx3dsTrack<float> falloff;
    Fbx3dsTrack<float> fieldOfView;
    Fbx3dsTrack<float> roll;
    Fbx3dsTrack<std::string_view> morph;  // the names of the meshes that the object turns into
    float morphSmoothing = 24;            // degrees
    Vector<Fbx3dsKeyHeader> hide;         // each key hides the object or shows it again
};

/// Reads the nodes of the key-frame section and finds their parents.
Vector<Fbx3dsMotion> Fbx3dsReadMotions(Fbx3dsChunk section);
/// Gives the nodes their objects, and adds nodes for objects without one and for targets. Afterwards the
/// hierarchy has no cycles, and every spot light and camera has a target.
void Fbx3dsCompleteMotions(Vector<Fbx3dsMotion>& motions, Fbx3dsObjects& objects);

}  // namespace fbxkit
