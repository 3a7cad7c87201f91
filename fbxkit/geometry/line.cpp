#include "fbxkit/geometry/line.h"

#include <algorithm>

namespace fbxkit {

void FbxLine::ResizeIndexArray(int count) {
    pointIndices.resize(std::max(count, 0));
    if (pointIndices.empty()) endPoints.clear();
}

bool FbxLine::SetPointIndex(int controlPoint, int position, bool isSegmentEnd) {
    if (position < 0 || position >= GetIndexArraySize()) return false;
    if (controlPoint < 0 || controlPoint >= GetControlPointsCount()) return false;
    pointIndices[position] = controlPoint;
    if (isSegmentEnd) AddSegmentEnd(position);
    return true;
}

bool FbxLine::AddSegmentEnd(int position) {
    if (position < 0 || position >= GetIndexArraySize()) return false;
    if (!endPoints.empty() && position <= endPoints.back()) return false;
    endPoints.push_back(position);
    return true;
}

void FbxLine::CopyContent(const FbxLayerContainer& other) {
    FbxGeometry::CopyContent(other);
    const auto& line = static_cast<const FbxLine&>(other);
    pointIndices = line.pointIndices;
    endPoints = line.endPoints;
}

}  // namespace fbxkit
