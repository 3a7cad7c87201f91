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

    /// The number of knots that order, control points and type ask for, whatever `knots` holds.
    int GetKnotCount() const;
};

/// A NURBS surface. Control point (u, v) is number u + v * u.count. This class only holds the data;
/// triangulation/ makes polygons from it.
class FbxNurbsGeometry : public FbxGeometry {
public:
    FbxNurbsDirection u;
    FbxNurbsDirection v;
    std::int32_t surfaceDisplayMode = 0;
    bool flipU = false;
    bool flipV = false;

    // Building: first SetOrder, which decides how many knots there are, then InitControlPoints, then the
    // values.

    void SetOrder(int uOrder, int vOrder);
    /// Makes uCount * vCount control points at (0, 0, 0), and the knots, all 0. The types are
    /// FbxNurbsDirection::Type. A negative count, and more points than an int can count, give no points.
    void InitControlPoints(int uCount, int uType, int vCount, int vType);
    void SetStep(int uStep, int vStep);
    void SetSurfaceDisplayMode(int mode) { surfaceDisplayMode = mode; }

    int GetUKnotCount() const { return u.GetKnotCount(); }
    int GetVKnotCount() const { return v.GetKnotCount(); }
    std::span<double> GetUKnotVector() { return u.knots; }
    std::span<double> GetVKnotVector() { return v.knots; }

    /// Whether both orders are from 1 to 24 and the number of knots fits the control points.
    virtual bool IsValid() const;

protected:
    using FbxGeometry::FbxGeometry;
    void CopyContent(const FbxLayerContainer& other) override;
};

/// A NURBS surface as older files have it: with a multiplicity for each control point of a direction.
class FbxNurbs : public FbxNurbsGeometry {
    FBX_OBJECT_CLASS(FbxNurbs, FbxNurbsGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kNurbs; }

    /// As FbxNurbsGeometry::InitControlPoints; also makes the multiplicities, all 0.
    void InitControlPoints(int uCount, int uType, int vCount, int vType);
    std::span<std::int32_t> GetUMultiplicityVector() { return u.multiplicities; }
    std::span<std::int32_t> GetVMultiplicityVector() { return v.multiplicities; }
};

/// A NURBS surface as newer files have it.
class FbxNurbsSurface : public FbxNurbsGeometry {
    FBX_OBJECT_CLASS(FbxNurbsSurface, FbxNurbsGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kNurbsSurface; }

    void SetFlipNormals(bool flip) { flipNormals = flip; }
    bool GetFlipNormals() const { return flipNormals; }

    /// As FbxNurbsGeometry::IsValid; also false when CheckKnotVectors is, or control points are missing.
    bool IsValid() const override;
    /// Whether both directions have knots that never fall, with at most `order` equal ones.
    bool CheckKnotVectors() const;

protected:
    void CopyContent(const FbxLayerContainer& other) override;

private:
    bool flipNormals = false;
};

/// A NURBS curve, in space or on a surface.
class FbxNurbsCurve : public FbxGeometry {
    FBX_OBJECT_CLASS(FbxNurbsCurve, FbxGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kNurbsCurve; }

    /// How the curve ends. The numbers differ from those of FbxNurbsDirection::Type.
    enum Type : std::int32_t { kUnset = -1, kOpen = 0, kClosed = 1, kPeriodic = 2 };

    std::int32_t order = 0;
    std::int32_t type = kOpen;
    std::int32_t dimension = 3;  // 2 for a curve on a surface
    bool isRational = false;
    Vector<double> knots;

    /// Makes control points at (0, 0, 0), and the knots, all 0. Set `order` before: it decides how many knots
    /// there are.
    void InitControlPoints(int count, int curveType);
    /// The number of knots that order, control points and type ask for, whatever `knots` holds.
    int GetKnotCount() const;
    /// Whether the order is from 1 to 24.
    bool IsValid() const;

protected:
    void CopyContent(const FbxLayerContainer& other) override;
};

}  // namespace fbxkit
