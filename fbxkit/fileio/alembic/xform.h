#pragma once

#include "fbxkit/fileio/alembic/ogawa_archive.h"
#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {

class FbxAnimLayer;
class FbxNode;

/// The transform of an object, which may have samples over time. Everything throws FbxReadError.
class FbxAlembicXform {
public:
    FbxAlembicXform(FbxOgawaArchive& archive, const FbxOgawaCompound& properties);

    /// Gives the node the transform of time 0.
    void Place(FbxNode& node) const;
    /// Gives the node a key for each sample. Nothing when they are all the same.
    void Animate(FbxNode& node, FbxAnimLayer& layer) const;

private:
    FbxTransformMatrix ReadMatrix(std::uint64_t sample) const;

    FbxOgawaArchive& archive;
    const FbxOgawaProperty* values;
    Vector<std::uint8_t> operations;  // none without a transform
};

}  // namespace fbxkit
