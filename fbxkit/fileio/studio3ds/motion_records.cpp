#include "fbxkit/fileio/studio3ds/motion_records.h"

#include <algorithm>
#include <utility>

namespace fbxkit {
namespace {

using enum Fbx3dsTag;

// Tracks

constexpr std::size_t kSmallestKeyHeader = sizeof(std::uint32_t) + sizeof(std::uint16_t);

Fbx3dsKeyHeader ReadKeyHeader(Fbx3dsChunk& chunk) {
    Fbx3dsKeyHeader key{.frame = chunk.Read<std::int32_t>()};
    const auto flags = chunk.Read<std::uint16_t>();
    float easeTo = 0, easeFrom = 0;
    float* const values[] = {&key.tension, &key.continuity, &key.bias, &easeTo, &easeFrom};
    for (std::size_t i = 0; i < std::size(values); ++i) {
        if (flags >> i & 1) *values[i] = chunk.Read<float>();
    }
    return key;
}

template <class Value>
void ReadTrack(Fbx3dsChunk& chunk, Fbx3dsTrack<Value>& track) {
    chunk.Skip(sizeof(std::uint16_t) + 2 * sizeof(std::uint32_t));
    const auto count = chunk.Read<std::uint32_t>();
    if (count > chunk.GetRest() / (kSmallestKeyHeader + sizeof(Value))) Fbx3dsChunk::FailReading();
    track.resize(count);
    for (Fbx3dsKey<Value>& key : track) {
        key.header = ReadKeyHeader(chunk);
        key.value = chunk.Read<Value>();
    }
}

// Nodes

bool IsNode(Fbx3dsTag tag) {
    return tag >= OBJECT_NODE_TAG && tag <= SPOTLIGHT_NODE_TAG;
}

constexpr int kNoId = -1;
struct NodeIds {
    int own = kNoId;
    int parent = kNoId;
};

Fbx3dsMotion ReadMotion(Fbx3dsChunk& node, NodeIds& ids) {
    Fbx3dsMotion motion;
    motion.tag = node.GetTag();
    bool hasHeader = false;
    for (Fbx3dsChunk chunk; node.ReadChunk(chunk);) {
        switch (chunk.GetTag()) {
            case NODE_ID:
                ids.own = chunk.Read<std::int16_t>();
                break;
            case NODE_HDR:
                motion.name = chunk.ReadText();
                chunk.Skip(2 * sizeof(std::uint16_t));
                ids.parent = chunk.Read<std::int16_t>();
                hasHeader = true;
                break;
            case INSTANCE_NAME:
                motion.instanceName = chunk.ReadText();
                break;
            case PIVOT:
                motion.pivot = chunk.Read<Fbx3dsPoint>();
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
        int& parent = motions[found->second].parent;
        if (parent < 0) parent = motions[i].parent;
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
    Vector<NodeIds> ids;
    for (Fbx3dsChunk chunk; section.ReadChunk(chunk);) {
        if (IsNode(chunk.GetTag())) motions.push_back(ReadMotion(chunk, ids.emplace_back()));
    }

    // Old files count the nodes instead.
    if (std::ranges::find(ids, kNoId, &NodeIds::own) != ids.end()) {
        for (std::size_t i = 0; i < ids.size(); ++i) ids[i].own = static_cast<int>(i);
    }
    HashMap<int, int> places;
    for (std::size_t i = 0; i < ids.size(); ++i) places.try_emplace(ids[i].own, static_cast<int>(i));
    places[kNoId] = -1;
    for (std::size_t i = 0; i < ids.size(); ++i) {
        const auto parent = places.find(ids[i].parent);
        if (parent != places.end()) motions[i].parent = parent->second;
    }
    return motions;
}

void Fbx3dsCompleteMotions(Vector<Fbx3dsMotion>& motions, Fbx3dsObjects& objects) {
    const auto isAny = [](const auto&) { return true; };
    const auto isSpot = [](const Fbx3dsLight& light) { return light.spot.has_value(); };
    const std::size_t readCount = motions.size();
    FindObjects(motions, OBJECT_NODE_TAG, objects.meshes, isAny);
    // These don't move their meshes out of their own spaces, so they stay in that of the scene.
    for (const Fbx3dsMotion& added : std::span(motions).subspan(readCount))
        objects.meshes[added.object].localMatrix.reset();
    FindObjects(motions, LIGHT_NODE_TAG, objects.lights, std::not_fn(isSpot));
    FindObjects(motions, SPOTLIGHT_NODE_TAG, objects.lights, isSpot);
    FindObjects(motions, CAMERA_NODE_TAG, objects.cameras, isAny);
    FindTargets(motions, SPOTLIGHT_NODE_TAG, L_TARGET_NODE_TAG);
    FindTargets(motions, CAMERA_NODE_TAG, TARGET_NODE_TAG);
    BreakRings(motions);
}

}  // namespace fbxkit
