#include "fbxkit/geometry/patch.h"

#include <limits>

namespace fbxkit {

void FbxPatch::InitControlPoints(int uCount, int uType, int vCount, int vType) {
    const std::int64_t count = std::int64_t{uCount} * vCount;
    if (uCount < 0 || vCount < 0 || count > std::numeric_limits<std::int32_t>::max()) uCount = vCount = 0;
    u.count = uCount;
    u.type = uType;
    v.count = vCount;
    v.type = vType;
    FbxGeometryBase::InitControlPoints(uCount * vCount);
}

void FbxPatch::SetStep(int uStep, int vStep) {
    u.step = uStep;
    v.step = vStep;
}

void FbxPatch::SetClosed(bool uClosed, bool vClosed) {
    u.isClosed = uClosed;
    v.isClosed = vClosed;
}

void FbxPatch::SetUCapped(bool atStart, bool atEnd) {
    u.isCappedAtStart = atStart;
    u.isCappedAtEnd = atEnd;
}

void FbxPatch::SetVCapped(bool atStart, bool atEnd) {
    v.isCappedAtStart = atStart;
    v.isCappedAtEnd = atEnd;
}

void FbxPatch::CopyContent(const FbxLayerContainer& other) {
    FbxGeometry::CopyContent(other);
    const auto& patch = static_cast<const FbxPatch&>(other);
    u = patch.u;
    v = patch.v;
    surfaceDisplayMode = patch.surfaceDisplayMode;
}

}  // namespace fbxkit
