#include "fbxkit/geometry/nurbs.h"

#include <algorithm>
#include <limits>

namespace fbxkit {
namespace {

constexpr std::int64_t kLargestCount = std::numeric_limits<std::int32_t>::max();
constexpr int kLargestOrder = 24;

/// The number of knots that a periodic or closed direction needs beyond those of an open one.
std::int64_t CountFormKnots(std::int64_t order, bool isPeriodic, bool isClosed) {
    return isPeriodic ? order - 1 : isClosed ? 1 : 0;
}

int CountKnots(std::int64_t pointCount, int order, bool isPeriodic, bool isClosed) {
    const std::int64_t count = pointCount + order + CountFormKnots(order, isPeriodic, isClosed);
    return static_cast<int>(std::clamp<std::int64_t>(count, 0, kLargestCount));
}

/// Makes the knots, all 0; none for an order beyond kLargestOrder, with which a damaged file could ask for
/// any number.
void InitKnots(Vector<double>& knots, int order, int knotCount) {
    knots.assign(order <= kLargestOrder ? knotCount : 0, 0.0);
}

bool IsValidOrder(int order) {
    return order >= 1 && order <= kLargestOrder;
}

}  // namespace

// Surfaces

int FbxNurbsDirection::GetKnotCount() const {
    return CountKnots(count, order, type == kPeriodic, type == kClosed);
}

void FbxNurbsGeometry::SetOrder(int uOrder, int vOrder) {
    u.order = uOrder;
    v.order = vOrder;
}

void FbxNurbsGeometry::SetStep(int uStep, int vStep) {
    u.step = uStep;
    v.step = vStep;
}

void FbxNurbsGeometry::InitControlPoints(int uCount, int uType, int vCount, int vType) {
    if (uCount < 0 || vCount < 0 || std::int64_t{uCount} * vCount > kLargestCount) uCount = vCount = 0;
    u.count = uCount;
    u.type = uType;
    v.count = vCount;
    v.type = vType;
    FbxGeometryBase::InitControlPoints(uCount * vCount);
    for (FbxNurbsDirection* direction : {&u, &v})
        InitKnots(direction->knots, direction->order, direction->GetKnotCount());
}

/// The number of knots is compared with the order of U and with all control points, for both directions:
/// files that other programs accept must not be refused here.
bool FbxNurbsGeometry::IsValid() const {
    return std::ranges::all_of(std::array{&u, &v}, [this](const FbxNurbsDirection* direction) {
        const std::int64_t most =
            std::int64_t{GetControlPointsCount()} + u.order +
            CountFormKnots(direction->order, direction->type == FbxNurbsDirection::kPeriodic,
                           direction->type == FbxNurbsDirection::kClosed);
        return IsValidOrder(direction->order) && !direction->knots.empty() &&
               direction->GetKnotCount() <= most;
    });
}

void FbxNurbsGeometry::CopyContent(const FbxLayerContainer& other) {
    FbxGeometry::CopyContent(other);
    const auto& surface = static_cast<const FbxNurbsGeometry&>(other);
    u = surface.u;
    v = surface.v;
    surfaceDisplayMode = surface.surfaceDisplayMode;
    flipU = surface.flipU;
    flipV = surface.flipV;
}

void FbxNurbs::InitControlPoints(int uCount, int uType, int vCount, int vType) {
    FbxNurbsGeometry::InitControlPoints(uCount, uType, vCount, vType);
    for (FbxNurbsDirection* direction : {&u, &v}) direction->multiplicities.assign(direction->count, 0);
}

bool FbxNurbsSurface::IsValid() const {
    return FbxNurbsGeometry::IsValid() && CheckKnotVectors() &&
           GetControlPointsCount() >= std::int64_t{u.count} * v.count;
}

bool FbxNurbsSurface::CheckKnotVectors() const {
    return std::ranges::all_of(std::array{&u, &v}, [](const FbxNurbsDirection* direction) {
        const Vector<double>& knots = direction->knots;
        if (knots.empty() || !std::ranges::is_sorted(knots)) return false;
        const std::size_t order = std::max(direction->order, 0);
        for (std::size_t i = order; i < knots.size(); ++i) {
            if (!(knots[i] - knots[i - order] > kComponentTolerance)) return false;  // also for a NaN
        }
        return true;
    });
}

void FbxNurbsSurface::CopyContent(const FbxLayerContainer& other) {
    FbxNurbsGeometry::CopyContent(other);
    flipNormals = static_cast<const FbxNurbsSurface&>(other).flipNormals;
}

// Curves

int FbxNurbsCurve::GetKnotCount() const {
    return CountKnots(GetControlPointsCount(), order, type == kPeriodic, type == kClosed);
}

void FbxNurbsCurve::InitControlPoints(int count, int curveType) {
    type = curveType;
    FbxGeometryBase::InitControlPoints(std::max(count, 0));
    InitKnots(knots, order, GetKnotCount());
}

bool FbxNurbsCurve::IsValid() const {
    return IsValidOrder(order);
}

void FbxNurbsCurve::CopyContent(const FbxLayerContainer& other) {
    FbxGeometry::CopyContent(other);
    const auto& curve = static_cast<const FbxNurbsCurve&>(other);
    order = curve.order;
    type = curve.type;
    dimension = curve.dimension;
    isRational = curve.isRational;
    knots = curve.knots;
}

}  // namespace fbxkit
