#pragma once

#include "fbxkit/geometry/geometry.h"

namespace fbxkit {

/// One of the two directions of a surface.
struct FbxNurbsDirection {
    enum Type : std::int32_t { kPeriodic = 0, kClosed = 1, kOpen = 2 };

    std::int32_t order = 0;
    std::int32_t count = 0;  // of control points
    std::int32_t type = kOpen;
    std::int32_t step = 4;
    Vector<double> knots;
    Vector<std::int32_t> multiplicities;  // only of FbxNurbs

    /// How many knots the direction needs.
    int GetKnotCount() const;
};

/// What both classes of NURBS surfaces are. Control point (u, v) is number u + v * u.count. This is data
/// only; conversion/ evaluates it.
class FbxNurbsGeometry : public FbxGeometry {
public:
    FbxNurbsDirection u;
    FbxNurbsDirection v;
    std::int32_t surfaceDisplayMode = 0;
    bool flipU = false;
    bool flipV = false;

    // Orders come first: they decide how many knots InitControlPoints makes.

    void SetOrder(int uOrder, int vOrder);
    /// Zero control points and knots. A negative count, and more points than can be counted, give none.
    void InitControlPoints(int uCount, int uType, int vCount, int vType);
    void SetStep(int uStep, int vStep);
    void SetSurfaceDisplayMode(int mode) { surfaceDisplayMode = mode; }

    int GetUKnotCount() const { return u.GetKnotCount(); }
    int GetVKnotCount() const { return v.GetKnotCount(); }
    std::span<double> GetUKnotVector() { return u.knots; }
    std::span<double> GetVKnotVector() { return v.knots; }

    /// Whether orders and knots are within their limits.
    virtual bool IsValid() const;

protected:
    using FbxGeometry::FbxGeometry;
    void CopyContent(const FbxLayerContainer& other) override;
};

class FbxNurbs : public FbxNurbsGeometry {
    FBX_OBJECT_CLASS(FbxNurbs, FbxNurbsGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kNurbs; }

    /// Also makes the multiplicities, one for each control point of a direction.
    void InitControlPoints(int uCount, int uType, int vCount, int vType);
    std::span<std::int32_t> GetUMultiplicityVector() { return u.multiplicities; }
    std::span<std::int32_t> GetVMultiplicityVector() { return v.multiplicities; }
};

class FbxNurbsSurface : public FbxNurbsGeometry {
    FBX_OBJECT_CLASS(FbxNurbsSurface, FbxNurbsGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kNurbsSurface; }

    void SetFlipNormals(bool flip) { flipNormals = flip; }
    bool GetFlipNormals() const { return flipNormals; }

    /// Also whether the knots rise, and there are enough control points.
    bool IsValid() const override;
    /// False when knots are missing, fall, or when more than `order` of them are the same.
    bool CheckKnotVectors() const;

protected:
    void CopyContent(const FbxLayerContainer& other) override;

private:
    bool flipNormals = false;
};

class FbxNurbsCurve : public FbxGeometry {
    FBX_OBJECT_CLASS(FbxNurbsCurve, FbxGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kNurbsCurve; }

    /// Numbered otherwise than the types of surfaces.
    enum Type : std::int32_t { kUnset = -1, kOpen = 0, kClosed = 1, kPeriodic = 2 };

    std::int32_t order = 0;
    std::int32_t type = kOpen;
    std::int32_t dimension = 3;  // 2 for a curve on a surface
    bool isRational = false;
    Vector<double> knots;

    /// Zero control points and knots. The order comes first.
    void InitControlPoints(int count, int curveType);
    int GetKnotCount() const;
    bool IsValid() const;

protected:
    void CopyContent(const FbxLayerContainer& other) override;
};

}  // namespace fbxkit
