#pragma once

#include "fbxkit/geometry/geometry.h"

namespace fbxkit {

/// A border within a trimmed surface. What there is to know of it are the properties that its file gave it.
class FbxBoundary : public FbxGeometry {
    FBX_OBJECT_CLASS(FbxBoundary, FbxGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kBoundary; }
    /// Whether it is the outer border of a region.
    bool StartsRegion() const;
};

/// A NURBS surface of which boundaries, its sources, cut regions.
class FbxTrimNurbsSurface : public FbxGeometry {
    FBX_OBJECT_CLASS(FbxTrimNurbsSurface, FbxGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kTrimNurbsSurface; }

    void SetFlipNormals(bool flip) { flipNormals = flip; }
    bool GetFlipNormals() const { return flipNormals; }

    /// Finds anew which boundaries start a region. The first one always does.
    void RebuildTrimRegions();
    std::span<const std::int32_t> GetTrimRegionStarts() const { return regionStarts; }

protected:
    void CopyContent(const FbxLayerContainer& other) override;

private:
    Vector<std::int32_t> regionStarts;
    bool flipNormals = false;
};

}  // namespace fbxkit
