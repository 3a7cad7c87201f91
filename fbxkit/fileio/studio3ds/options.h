#pragma once

#include "fbxkit/manager/io_option.h"

namespace fbxkit {

class FbxIOSettings;

/// The options of 3DS files.
namespace studio3ds_options {

inline constexpr FbxOptionPath kFormatGroup(kImportFormatsOption, "Max_3ds");
inline constexpr FbxOptionPath kReferenceNode(kFormatGroup, "ReferenceNode");
inline constexpr FbxOptionPath kTexture(kFormatGroup, "Texture");
inline constexpr FbxOptionPath kMaterial(kFormatGroup, "Material");
inline constexpr FbxOptionPath kAnimation(kFormatGroup, "Animation");
inline constexpr FbxOptionPath kMesh(kFormatGroup, "Mesh");
inline constexpr FbxOptionPath kLight(kFormatGroup, "Light");
inline constexpr FbxOptionPath kCamera(kFormatGroup, "Camera");
inline constexpr FbxOptionPath kAmbientLight(kFormatGroup, "AmbientLight");
inline constexpr FbxOptionPath kRescaling(kFormatGroup, "Rescaling");
inline constexpr FbxOptionPath kFilter(kFormatGroup, "Filter");
inline constexpr FbxOptionPath kSmoothgroup(kFormatGroup, "Smoothgroup");

}  // namespace studio3ds_options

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

/// Adds the options to new settings.
void FbxFill3dsReaderSettings(FbxIOSettings& settings);

}  // namespace fbxkit
