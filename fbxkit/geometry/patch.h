#pragma once

#include "fbxkit/geometry/geometry.h"

namespace fbxkit {

/// One of the two directions of a patch.
struct FbxPatchDirection {
    enum Type : std::int32_t { kBezier = 0, kQuadraticBezier = 1, kCardinal = 2, kBSpline = 3, kLinear = 4 };

    std::int32_t type = kLinear;
    std::int32_t count = 0;  // of control points
    std::int32_t step = 4;
    bool isClosed = false;
    bool isCappedAtStart = false;
    bool isCappedAtEnd = false;
};

/// A surface of spline patches. Control point (u, v) is number u + v * u.count.
class FbxPatch : public FbxGeometry {
    FBX_OBJECT_CLASS(FbxPatch, FbxGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kPatch; }

    FbxPatchDirection u;
    FbxPatchDirection v;
    std::int32_t surfaceDisplayMode = 0;

    /// Makes uCount * vCount control points at (0, 0, 0). The types are FbxPatchDirection::Type. A negative
    /// count, and more points than an int can count, give none.
    void InitControlPoints(int uCount, int uType, int vCount, int vType);
    void SetSurfaceDisplayMode(int mode) { surfaceDisplayMode = mode; }
    void SetStep(int uStep, int vStep);
    void SetClosed(bool uClosed, bool vClosed);
    void SetUCapped(bool atStart, bool atEnd);
    void SetVCapped(bool atStart, bool atEnd);

protected:
    void CopyContent(const FbxLayerContainer& other) override;
};

}  // namespace fbxkit
