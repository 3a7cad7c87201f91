#pragma once

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxIOSettings;

/// What an import wants of an FBX file. Each read takes it from the settings once.
struct FbxReadOptions {
    FbxReadOptions() = default;
    explicit FbxReadOptions(const FbxIOSettings& settings);

    // Kinds of objects.
    bool materials = true;
    bool textures = true;
    bool animation = true;
    bool audio = true;
    bool shapes = true;
    bool links = true;
    bool constraints = true;
    bool pivots = true;  // of FBX 5, as are gobos: images that lights cast
    bool gobos = true;
    bool globalSettings = true;  // the blocks that files before version 7 have for them
    bool characters = true;

    // Layer elements of meshes.
    bool normals = true;
    bool binormals = true;
    bool tangents = true;
    bool vertexColors = true;
    bool polygonGroups = true;
    bool smoothing = true;
    bool userData = true;
    bool visibility = true;
    bool edgeCreases = true;
    bool vertexCreases = true;
    bool holes = true;

    /// Whether data that can't be right is dropped with a message. If not, readers take what there is, and
    /// indices may point anywhere.
    bool isStrict = true;
    /// Whether a producer camera also gets what is connected to the node in the file.
    bool keepProducerCameraSources = false;

    // Embedded files.
    bool extractEmbeddedData = true;
    FbxUtf8String extractFolder;  // empty for the file's own choice

    FbxUtf8String password;
};

}  // namespace fbxkit
