#pragma once

namespace fbxkit {

class FbxIOSettings;

/// What an import wants of a 3DS file.
struct Fbx3dsReadOptions {
    explicit Fbx3dsReadOptions(const FbxIOSettings& settings);

    bool meshes = true;
    bool materials = true;
    bool textures = true;
    bool lights = true;
    bool cameras = true;
    bool ambientLight = true;
    bool animation = true;
    /// Whether curves lose keys that hardly show.
    bool reduceKeys = true;
    /// Whether edges between smoothing groups are sharp.
    bool smoothingGroups = true;
    /// Whether one node above all others scales the scene. Else all lengths are scaled.
    bool referenceNode = true;
    /// Whether lengths are inches.
    bool rescaling = true;
};

}  // namespace fbxkit
