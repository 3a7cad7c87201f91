// Which programs can read a 3DS file, and the part of its animation that its editor shows.
#pragma once

#include "fbxkit/fileio/studio3ds/chunk.h"

namespace fbxkit {

/// The release of the editor that a version in a file stands for.
enum class Fbx3dsRelease { k1, k2, k3, kUnknown };

struct Fbx3dsVersions {
    Fbx3dsRelease file = Fbx3dsRelease::kUnknown;
    Fbx3dsRelease meshes = Fbx3dsRelease::kUnknown;
    Fbx3dsRelease keyFrames = Fbx3dsRelease::kUnknown;
    /// The one that counts for this kind of file.
    Fbx3dsRelease level = Fbx3dsRelease::kUnknown;
};
/// Reads the versions from the chunk that spans the file.
Fbx3dsVersions Fbx3dsReadVersions(const Fbx3dsChunk& top);

struct Fbx3dsKeyFrameSettings {
    std::int32_t length = 30;  // this and all others in frames
    std::int32_t currentFrame = 0;
    bool hasSegment = false;  // whether only a part is shown
    std::int32_t firstFrame = 0;
    std::int32_t lastFrame = 30;
};
/// Reads the settings from the chunk that spans the file.
Fbx3dsKeyFrameSettings Fbx3dsReadKeyFrameSettings(const Fbx3dsChunk& top);

}  // namespace fbxkit
