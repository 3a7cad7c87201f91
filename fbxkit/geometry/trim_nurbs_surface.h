#pragma once

#include "fbxkit/geometry/geometry.h"

namespace fbxkit {

/// A border of a region that is cut out of a NURBS surface. All it says is in the properties that its file
/// gave it.
class FbxBoundary : public FbxGeometry {
    FBX_OBJECT_CLASS(FbxBoundary, FbxGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kBoundary; }
    /// Whether this is the outer border of a region. Boundaries that follow cut holes into that region.
    bool StartsRegion() const;
};

/// A NURBS surface that shows only some regions. Their boundaries, and the surface, are its sources.
class FbxTrimNurbsSurface : public FbxGeometry {
    FBX_OBJECT_CLASS(FbxTrimNurbsSurface, FbxGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kTrimNurbsSurface; }

    void SetFlipNormals(bool flip) { flipNormals = flip; }
    bool GetFlipNormals() const { return flipNormals; }

    /// Finds out which boundaries start a region; call this after connecting them. The first one always does.
    void RebuildTrimRegions();
    /// The indices of the boundaries that start a region.
    std::span<const std::int32_t> GetTrimRegionStarts() const { return regionStarts; }

protected:
    void CopyContent(const FbxLayerContainer& other) override;

private:
    Vector<std::int32_t> regionStarts;
    bool flipNormals = false;
};

}  // namespace fbxkit
