#pragma once

#include "fbxkit/geometry/geometry.h"

namespace fbxkit {

/// Polylines: the control points that they pass, one line after another, and where each line ends among
/// these.
class FbxLine : public FbxGeometry {
    FBX_OBJECT_CLASS(FbxLine, FbxGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kLine; }

    int GetIndexArraySize() const { return static_cast<int>(pointIndices.size()); }
    std::span<const std::int32_t> GetIndexArray() const { return pointIndices; }
    /// New entries are 0. Without entries there are no end points either.
    void ResizeIndexArray(int count);
    /// False when there is no such position or control point.
    bool SetPointIndex(int controlPoint, int position, bool isSegmentEnd = false);
    void AppendPointIndex(int controlPoint) { pointIndices.push_back(controlPoint); }

    int GetEndPointCount() const { return static_cast<int>(endPoints.size()); }
    std::span<const std::int32_t> GetEndPointArray() const { return endPoints; }
    /// False for a position outside the index array, and for one that isn't behind the last end point.
    bool AddSegmentEnd(int position);

protected:
    void CopyContent(const FbxLayerContainer& other) override;

private:
    Vector<std::int32_t> pointIndices;
    Vector<std::int32_t> endPoints;
};

}  // namespace fbxkit
