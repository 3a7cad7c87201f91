#include "fbxkit/fileio/studio3ds/file_settings.h"

#include <initializer_list>
#include <optional>

namespace fbxkit {
namespace {

using enum Fbx3dsTag;

/// Answers the chunk that the path leads to, a tag for each level.
std::optional<Fbx3dsChunk> FindChunk(Fbx3dsChunk parent, std::initializer_list<Fbx3dsTag> path) {
    for (const Fbx3dsTag tag : path) {
        Fbx3dsChunk chunk;
        do {
            if (!parent.ReadChunk(chunk)) return {};
        } while (chunk.GetTag() != tag);
        parent = chunk;
    }
    return parent;
}

Fbx3dsRelease GetRelease(std::optional<Fbx3dsChunk> version) {
    if (!version) return Fbx3dsRelease::kUnknown;
    const bool isKeyFrames = version->GetTag() == KFHDR;
    const int number = isKeyFrames ? version->Read<std::int16_t>() : version->Read<std::int32_t>();
    if (number == 1) return Fbx3dsRelease::k1;
    if (number == 2) return Fbx3dsRelease::k2;
    return number == (isKeyFrames ? 5 : 3) ? Fbx3dsRelease::k3 : Fbx3dsRelease::kUnknown;
}

}  // namespace

Fbx3dsVersions Fbx3dsReadVersions(const Fbx3dsChunk& top) {
    Fbx3dsVersions versions;
    versions.file = GetRelease(FindChunk(top, {M3D_VERSION}));
    versions.meshes = GetRelease(FindChunk(top, {MDATA, MESH_VERSION}));
    versions.keyFrames = GetRelease(FindChunk(top, {KFDATA, KFHDR}));
    if (top.GetTag() == M3DMAGIC) versions.level = versions.file;
    if (top.GetTag() == CMAGIC) versions.level = versions.meshes;
    if (top.GetTag() == MLIBMAGIC) versions.level = Fbx3dsRelease::k3;
    return versions;
}

Fbx3dsKeyFrameSettings Fbx3dsReadKeyFrameSettings(const Fbx3dsChunk& top) {
    Fbx3dsKeyFrameSettings settings;
    if (std::optional<Fbx3dsChunk> header = FindChunk(top, {KFDATA, KFHDR})) {
        header->Skip(sizeof(std::int16_t));
        header->ReadText();
        settings.length = header->Read<std::int32_t>();
    }
    if (std::optional<Fbx3dsChunk> time = FindChunk(top, {KFDATA, KFCURTIME}))
        settings.currentFrame = time->Read<std::int32_t>();
    if (std::optional<Fbx3dsChunk> segment = FindChunk(top, {KFDATA, KFSEG})) {
        settings.hasSegment = true;
        settings.firstFrame = segment->Read<std::int32_t>();
        settings.lastFrame = segment->Read<std::int32_t>();
    }
    return settings;
}

}  // namespace fbxkit
