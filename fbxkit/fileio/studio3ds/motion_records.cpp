#include "fbxkit/fileio/studio3ds/motion_records.h"

#include <algorithm>
#include <utility>

namespace fbxkit {
namespace {

using enum Fbx3dsTag;

// Tracks

constexpr std::size_t kSmallestKeyHeader = sizeof(std::uint32_t) + sizeof(std::uint16_t);

Fbx3dsKeyHeader ReadKeyHeader(Fbx3dsChunk& chunk) {
    Fbx3dsKeyHeader key;
    key.frame = chunk.Read<std::int32_t>();
    key.flags = chunk.Read<std::uint16_t>();
    float* const values[] = {&key.tension, &key.continuity, &key.bias, &key.easeTo, &key.easeFrom};
    for (std::size_t i = 0; i < std::size(values); ++i) {
        if (key.flags >> i & 1) *values[i] = chunk.Read<float>();
    }
    return key;
}

/// Reads what stands before the keys. Answers how many there are.
std::uint32_t ReadTrackHeader(Fbx3dsChunk& chunk, std::size_t smallestValue, std::uint16_t& flags) {
    flags = chunk.Read<std::uint16_t>();
    chunk.Skip(2 * sizeof(std::uint32_t));
    const auto count = chunk.Read<std::uint32_t>();
    if (count > chunk.GetRest() / (kSmallestKeyHeader + smallestValue)) Fbx3dsChunk::FailReading();
    return count;
}

template <class Value>
void ReadTrack(Fbx3dsChunk& chunk, Fbx3dsTrack<Value>& track) {
    constexpr bool kIsText = std::same_as<Value, std::string_view>;
    track.resize(ReadTrackHeader(chunk, kIsText ? 1 : sizeof(Value), track.flags));
    for (Fbx3dsKey<Value>& key : track) {
        key.header = ReadKeyHeader(chunk);
        if constexpr (kIsText) {
            key.value = chunk.ReadText();
        } else {
            key.value = chunk.Read<Value>();
        }
    }
}

void ReadTrack(Fbx3dsChunk& chunk, Vector<Fbx3dsKeyHeader>& keys) {
    std::uint16_t flags;
    keys.resize(ReadTrackHeader(chunk, 0, flags));
    for (Fbx3dsKeyHeader& key : keys) key = ReadKeyHeader(chunk);
}

/// Reads a track that a scene can do without. A damaged one stays empty.
template <class Track>
void ReadSpareTrack(Fbx3dsChunk& chunk, Track& track) {
    try {
        ReadTrack(chunk, track);
    } catch (const FbxReadError&) {
        track = {};
    }
}

// Nodes

bool IsNode(Fbx3dsTag tag) {
    return tag >= OBJECT_NODE_TAG && tag <= SPOTLIGHT_NODE_TAG;
}

constexpr int kNoId = -1;

Fbx3dsMotion ReadMotion(Fbx3dsChunk& node) {
    Fbx3dsMotion motion;
    motion.morphSmoothing = 0;
    motion.tag = node.GetTag();
    bool hasHeader = false;
    for (Fbx3dsChunk chunk; node.ReadChunk(chunk);) {
        switch (chunk.GetTag()) {
            case NODE_ID:
                motion.id = chunk.Read<std::int16_t>();
                break;
            case NODE_HDR:
                motion.name = chunk.ReadText();
                motion.flags = chunk.Read<std::array<std::uint16_t, 2>>();
                motion.parentId = chunk.Read<std::int16_t>();
                hasHeader = true;
                break;
            case INSTANCE_NAME:
                motion.instanceName = chunk.ReadText();
                break;
            case PIVOT:
                motion.pivot = chunk.Read<Fbx3dsPoint>();
                break;
            case BOUNDBOX:
                chunk.ReadInto(motion.boundingBox);
                break;
            case MORPH_SMOOTH:
                chunk.ReadInto(motion.morphSmoothing);
                break;
            case MORPH_TRACK_TAG:
                ReadSpareTrack(chunk, motion.morph);
                break;
            case HIDE_TRACK_TAG:
                ReadSpareTrack(chunk, motion.hide);
                break;
            case POS_TRACK_TAG:
                ReadTrack(chunk, motion.position);
                break;
            case ROT_TRACK_TAG:
                ReadTrack(chunk, motion.rotation);
                break;
            case SCL_TRACK_TAG:
                ReadTrack(chunk, motion.scale);
                break;
            case COL_TRACK_TAG:
                ReadTrack(chunk, motion.color);
                break;
            case HOT_TRACK_TAG:
                ReadTrack(chunk, motion.hotspot);
                break;
            case FALL_TRACK_TAG:
                ReadSpareTrack(chunk, motion.falloff);
                break;
            case FOV_TRACK_TAG:
                ReadTrack(chunk, motion.fieldOfView);
                break;
            case ROLL_TRACK_TAG:
                ReadTrack(chunk, motion.roll);
                break;
            default:
                break;
        }
    }
    if (!hasHeader) Fbx3dsChunk::FailReading();
    return motion;
}

// Links and what is missing

/// Each node gets the next object of its name: exporters that cut names off leave many equal ones. Further
/// nodes are instances of the last one. Objects that are left get nodes without tracks.
template <class Object, class IsOfKind>
void FindObjects(Vector<Fbx3dsMotion>& motions, Fbx3dsTag tag, const Vector<Object>& objects,
                 const IsOfKind& isOfKind) {
    HashMap<std::string_view, int> first;
    Vector<int> next(objects.size(), -1);
    for (int i = static_cast<int>(objects.size()) - 1; i >= 0; --i) {
        const auto place = static_cast<std::size_t>(i);
        if (!isOfKind(objects[place])) continue;
        const auto [found, isNew] = first.try_emplace(objects[place].name, i);
        if (!isNew) next[place] = std::exchange(found->second, i);
    }
    Vector<bool> hasNode(objects.size());
    for (Fbx3dsMotion& motion : motions) {
        if (motion.tag != tag) continue;
        const auto found = first.find(motion.name);
        if (found == first.end()) continue;
        motion.object = found->second;
        const auto place = static_cast<std::size_t>(motion.object);
        hasNode[place] = true;
        if (next[place] >= 0) found->second = next[place];
    }
    for (std::size_t i = 0; i < objects.size(); ++i) {
        if (hasNode[i] || !isOfKind(objects[i])) continue;
        Fbx3dsMotion& motion = motions.emplace_back();
        motion.tag = tag;
        motion.name = objects[i].name;
        motion.object = static_cast<int>(i);
    }
}

/// A target belongs to the light or the camera of its name.
void FindTargets(Vector<Fbx3dsMotion>& motions, Fbx3dsTag tag, Fbx3dsTag targetTag) {
    HashMap<std::string_view, int> targets;
    for (std::size_t i = 0; i < motions.size(); ++i) {
        if (motions[i].tag == targetTag) targets.try_emplace(motions[i].name, static_cast<int>(i));
    }
    for (std::size_t i = 0, count = motions.size(); i < count; ++i) {
        if (motions[i].tag != tag) continue;
        const auto [found, isNew] = targets.try_emplace(motions[i].name, static_cast<int>(motions.size()));
        if (isNew) {
            Fbx3dsMotion& target = motions.emplace_back();
            target.tag = targetTag;
            target.name = motions[i].name;
        }
        motions[i].target = found->second;
    }
}

/// Meshes that no track moves out of their own spaces stay in that of the scene.
void FindPlaces(Vector<Fbx3dsMotion>& motions, Vector<Fbx3dsMeshObject>& meshes) {
    Vector<bool> haveTracks(meshes.size());
    for (const Fbx3dsMotion& motion : motions) {
        const bool hasTrack = !motion.position.empty() || !motion.rotation.empty() || !motion.scale.empty();
        if (motion.tag == OBJECT_NODE_TAG && motion.object >= 0 && hasTrack) haveTracks[motion.object] = true;
    }
    for (Fbx3dsMotion& motion : motions) {
        if (motion.tag != OBJECT_NODE_TAG) {
            motion.isPlacedByObject = motion.position.empty();
        } else if (motion.object >= 0 && !haveTracks[motion.object]) {
            motion.isPlacedByObject = true;
            motion.pivot = {};
            meshes[motion.object].localMatrix.reset();
        }
    }
}

/// Cuts parent links that form a cycle; damaged files have such.
void BreakRings(std::span<Fbx3dsMotion> motions) {
    Vector<int> visits(motions.size(), -1);
    for (int start = 0; start < static_cast<int>(motions.size()); ++start) {
        for (int node = start; node >= 0;) {
            const auto place = static_cast<std::size_t>(node);
            if (visits[place] == start) motions[place].parent = -1;
            if (visits[place] >= 0) break;
            visits[place] = start;
            node = motions[place].parent;
        }
    }
}

}  // namespace

Vector<Fbx3dsMotion> Fbx3dsReadMotions(Fbx3dsChunk section) {
    Vector<Fbx3dsMotion> motions;
    for (Fbx3dsChunk chunk; section.ReadChunk(chunk);) {
        if (IsNode(chunk.GetTag())) motions.push_back(ReadMotion(chunk));
    }

    // Old files count the nodes instead.
    if (std::ranges::find(motions, kNoId, &Fbx3dsMotion::id) != motions.end()) {
        for (std::size_t i = 0; i < motions.size(); ++i) motions[i].id = static_cast<int>(i);
    }
    HashMap<int, int> places;
    for (std::size_t i = 0; i < motions.size(); ++i) places.try_emplace(motions[i].id, static_cast<int>(i));
    places[kNoId] = -1;
    for (Fbx3dsMotion& motion : motions) {
        const auto parent = places.find(motion.parentId);
        if (parent != places.end()) motion.parent = parent->second;
    }
    return motions;
}

void Fbx3dsCompleteMotions(Vector<Fbx3dsMotion>& motions, Fbx3dsObjects& objects) {
    const auto isAny = [](const auto&) { return true; };
    const auto isSpot = [](const Fbx3dsLight& light) { return light.spot.has_value(); };
    FindObjects(motions, OBJECT_NODE_TAG, objects.meshes, isAny);
    FindObjects(motions, LIGHT_NODE_TAG, objects.lights, std::not_fn(isSpot));
    FindObjects(motions, SPOTLIGHT_NODE_TAG, objects.lights, isSpot);
    FindObjects(motions, CAMERA_NODE_TAG, objects.cameras, isAny);
    FindTargets(motions, SPOTLIGHT_NODE_TAG, L_TARGET_NODE_TAG);
    FindTargets(motions, CAMERA_NODE_TAG, TARGET_NODE_TAG);
    FindPlaces(motions, objects.meshes);
    BreakRings(motions);
}

}  // namespace fbxkit
