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

    /// Whether the object moves with the one around it, as most do, or stands in the scene by itself.
    bool MovesWithParent() const;
    /// The transform at a time, in seconds: that of the nearest sample.
    FbxTransformMatrix GetMatrixAt(double time) const;
    /// Gives the node the transform of a time.
    void Place(FbxNode& node, double time = 0) const;
    /// Gives the node a key for each sample. Nothing when they are all the same.
    void Animate(FbxNode& node, FbxAnimLayer& layer) const;

private:
    FbxTransformMatrix ReadMatrix(std::uint64_t sample) const;

    FbxOgawaArchive& archive;
    const FbxOgawaProperty* values;
    const FbxOgawaProperty* inherits;
    Vector<std::uint8_t> operations;  // none without a transform
};

/// The transform that places an object in the scene at a time, in seconds. The path has the indices of the
/// object and of those around it, from the top down. Throws FbxReadError.
FbxTransformMatrix FbxAlembicGetWorldMatrix(FbxOgawaArchive& archive, std::span<const std::int32_t> path,
                                            double time);

}  // namespace fbxkit
