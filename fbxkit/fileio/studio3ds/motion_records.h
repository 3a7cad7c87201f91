// What a 3DS file says of the places and movements of its objects, in the file's own axes (Z up).
#pragma once

#include "fbxkit/fileio/studio3ds/object_records.h"

namespace fbxkit {

struct Fbx3dsKeyHeader {
    std::int32_t frame = 0;
    // Where the curve goes between the keys.
    float tension = 0, continuity = 0, bias = 0;
};
template <class Value>
struct Fbx3dsKey {
    Fbx3dsKeyHeader header;
    Value value;
};
template <class Value>
using Fbx3dsTrack = Vector<Fbx3dsKey<Value>>;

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

    /// The index of the mesh, light or camera that has the name; -1 for none.
    int object = -1;
    // Other nodes, by their places in the list; -1 for none.
    int parent = -1;
    int target = -1;  // of a spot light or a camera

    Fbx3dsTrack<Fbx3dsPoint> position;
    Fbx3dsTrack<Fbx3dsAxisAngle> rotation;  // each key turns on from the one before
    Fbx3dsTrack<Fbx3dsPoint> scale;
    Fbx3dsTrack<Fbx3dsColor> color;
    Fbx3dsTrack<float> hotspot;  // these three in degrees
    Fbx3dsTrack<float> fieldOfView;
    Fbx3dsTrack<float> roll;
};

/// Reads the nodes of the key-frame section and finds their parents.
Vector<Fbx3dsMotion> Fbx3dsReadMotions(Fbx3dsChunk section);
/// Gives the nodes their objects, and adds nodes for objects without one and for targets. Afterwards the
/// hierarchy has no cycles, and every spot light and camera has a target.
void Fbx3dsCompleteMotions(Vector<Fbx3dsMotion>& motions, Fbx3dsObjects& objects);

}  // namespace fbxkit
