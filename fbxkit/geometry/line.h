#pragma once

#include "fbxkit/geometry/geometry.h"

namespace fbxkit {

/// Polylines: lines that pass from one control point to the next.
///
/// The index array names the control points that the lines pass, one line after another. The end points are
/// the positions in the index array at which each line ends.
class FbxLine : public FbxGeometry {
    FBX_OBJECT_CLASS(FbxLine, FbxGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kLine; }

    int GetIndexArraySize() const { return static_cast<int>(pointIndices.size()); }
    std::span<const std::int32_t> GetIndexArray() const { return pointIndices; }
    /// Changes the number of entries; new ones name control point 0. With no entries, the end points go as
    /// well.
    void ResizeIndexArray(int count);
    /// Writes the entry at `position`, and makes it the end of a line with `isSegmentEnd`. False when there
    /// is no such position or control point.
    bool SetPointIndex(int controlPoint, int position, bool isSegmentEnd = false);
    void AppendPointIndex(int controlPoint) { pointIndices.push_back(controlPoint); }

    int GetEndPointCount() const { return static_cast<int>(endPoints.size()); }
    std::span<const std::int32_t> GetEndPointArray() const { return endPoints; }
    /// Ends a line at a position of the index array. False when there is no such position, or when it isn't
    /// behind the end of the line before.
    bool AddSegmentEnd(int position);

protected:
    void CopyContent(const FbxLayerContainer& other) override;

private:
    Vector<std::int32_t> pointIndices;
    Vector<std::int32_t> endPoints;
};

}  // namespace fbxkit
