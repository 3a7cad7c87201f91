// What a camera sees.
#include <algorithm>

#include "fbxkit/animation/property_animation.h"
#include "fbxkit/attributes/camera.h"
#include "fbxkit/mathematics/matrix4.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

constexpr double kCentimetresPerInch = 2.54;
constexpr double kCentimetresPerMillimetre = 0.1;

bool HasView(const FbxCamera& camera, int width, int height) {
    const bool hasLens =
        camera.GetProjection() != FbxCamera::Projection::kPerspective || camera.FocalLength().Get() > 0;
    return width > 0 && height > 0 && camera.GetApertureWidth() > 0 && camera.GetApertureHeight() > 0 &&
           camera.GetNearPlane() > 0 && camera.GetFarPlane() >= camera.GetNearPlane() && hasLens;
}

FbxMatrix4 GetPerspective(const FbxCamera& camera, double width, double height, bool byHeight) {
    const double nearPlane = camera.GetNearPlane();
    const double depth = nearPlane - camera.GetFarPlane();
    const double focalPixels = width / (camera.GetApertureWidth() * kCentimetresPerInch) *
                               camera.FocalLength().Get() * kCentimetresPerMillimetre;
    const double scale = 2 * focalPixels / (byHeight ? height : width);
    FbxMatrix4 projection;
    projection.rows[0].x = scale * height / width;
    projection.rows[1].y = scale;
    projection.rows[2] = {0, 0, (camera.GetFarPlane() + nearPlane) / depth, -1};
    projection.rows[3] = {0, 0, 2 * camera.GetFarPlane() * nearPlane / depth, 0};
    return projection;
}

FbxMatrix4 GetParallelProjection(const FbxCamera& camera, double width, double height) {
    const double zoom = camera.OrthoZoom().Get();
    const double depth = camera.GetNearPlane() - camera.GetFarPlane();
    FbxMatrix4 projection;
    projection.rows[0].x = 2 / (zoom * width);
    projection.rows[1].y = 2 / (zoom * height);
    projection.rows[2].z = 1 / depth;
    projection.rows[3].z = camera.GetNearPlane() / depth;
    return projection;
}

/// The axes of the view of a camera on this node, ordered as those of FbxComputeLookAtMatrix. Cameras look
/// along the X axis of their node.
FbxTransformMatrix GetViewAxes(const FbxNode& node, FbxTimeValue time) {
    FbxTransformMatrix axes = node.ComputeGlobalTransformAt(time);
    for (int axis = 0; axis < 3; ++axis) axes.rows[axis].Normalize3();
    return {axes.rows[0].Negated(), axes.rows[1], axes.rows[2].Negated(), {0, 0, 0, 1}};
}

FbxVec4 TransformWithoutDivision(const FbxMatrix4& matrix, const FbxVec4& point) {
    FbxMatrix4 points;
    points.rows[0] = {point.x, point.y, point.z, 1};
    return matrix.Product(points).rows[0];
}

}  // namespace

FbxTransformMatrix FbxComputeLookAtMatrix(const FbxVec4& eye, const FbxVec4& target, const FbxVec4& up) {
    FbxVec4 forward = eye.Difference(target);
    forward.w = 0;
    if (forward.IsEqual3({})) forward = {1, 0, 0, 0};
    forward.Normalize3();
    FbxVec4 side;
    for (const FbxVec4& hint : {up, FbxVec4(0, 1, 0, 0), FbxVec4(0, 0, 1, 0)}) {
        side = forward.Cross3(hint);
        if (!side.IsEqual3({})) break;
    }
    side.w = 0;
    side.Normalize3();
    FbxVec4 usedUp = side.Cross3(forward);
    usedUp.w = 0;
    return {forward, usedUp, side, {0, 0, 0, 1}};
}

void FbxCamera::Reset() {
    ResetPropertiesToClassDefaults();
    lastUpDirection = {0, 1, 0, 0};
}

FbxVec4 FbxCamera::EvaluatePosition(FbxTimeValue time) const {
    const FbxNode* node = GetNode();
    return node ? node->ComputeGlobalTransformAt(time).GetTranslation() : FbxVec4(Position().Get());
}

FbxVec4 FbxCamera::EvaluateLookAtPosition(FbxTimeValue time) const {
    const FbxNode* node = GetNode();
    if (const FbxNode* target = node ? node->GetLookAtTarget() : nullptr) {
        return target->ComputeGlobalTransformAt(time).GetTranslation();
    }
    if (node && FbxGetCurveNodeInCurrentLayer(node->LclRotation())) {
        return node->ComputeGlobalTransformAt(time).TransformPoint({1, 0, 0, 1});
    }
    return InterestPosition().Get();
}

FbxVec4 FbxCamera::EvaluateUpDirection(const FbxVec4& position, const FbxVec4& lookAt, FbxTimeValue time) {
    const FbxNode* node = GetNode();
    const FbxNode* upTarget = node ? node->GetUpVectorTarget() : nullptr;
    FbxVec4 hint = UpVector().Get();
    if (upTarget) {
        hint = upTarget->ComputeGlobalTransformAt(time).GetTranslation().Difference(position);
    } else if (position.Difference(lookAt).Cross3(hint).IsEqual3({})) {
        hint = lastUpDirection;
    }
    FbxTransformMatrix axes = FbxComputeLookAtMatrix(position, lookAt, hint);
    if (node && !upTarget) {
        const FbxTransformMatrix nodeAxes = GetViewAxes(*node, time);
        if (nodeAxes.rows[0].IsEqual3(axes.rows[0])) axes = nodeAxes;
    }
    double roll = FbxEvaluateNumber(Roll(), time);
    if (axes.rows[1].Dot3(lastUpDirection) < 0) roll = 180;
    const double angle = roll * kRadiansPerDegree;
    lastUpDirection = axes.rows[1].Scaled(std::cos(angle)).Sum(axes.rows[2].Scaled(std::sin(angle)));
    return lastUpDirection;
}

FbxMatrix4 FbxCamera::ComputeProjectionMatrix(int width, int height, bool byHeight) const {
    if (!HasView(*this, width, height)) return {};
    const bool isParallel = GetProjection() == Projection::kOrthogonal;
    const FbxMatrix4 projection = isParallel ? GetParallelProjection(*this, width, height)
                                             : GetPerspective(*this, width, height, byHeight);
    const double zoom = isParallel ? OrthoZoom().Get() : 1;
    FbxMatrix4 filmOffset;
    filmOffset.rows[3].x = -2 * zoom * FilmOffsetX().Get() / GetApertureWidth();
    filmOffset.rows[3].y = -2 * zoom * FilmOffsetY().Get() / GetApertureHeight();
    return filmOffset.Product(projection);
}

FbxMatrix4 FbxCamera::ComputeWorldToScreen(int width, int height, const FbxMatrix4& worldToCamera) const {
    if (!HasView(*this, width, height)) return {};
    const FbxMatrix4 fromXToMinusZ({}, {0, 90, 0, 0}, {1, 1, 1, 0});
    return ComputeProjectionMatrix(width, height).Product(fromXToMinusZ).Product(worldToCamera);
}

FbxVec4 FbxCamera::ComputeScreenToWorldRay(float x, float y, float width, float height, FbxTimeValue time) {
    const FbxVec4 position = EvaluatePosition(time), lookAt = EvaluateLookAtPosition(time);
    const FbxVec4 up = EvaluateUpDirection(position, lookAt, time);
    const int columns = static_cast<int>(width), lines = static_cast<int>(height);
    FbxVec4 ray = FbxComputeLookAtMatrix(position, lookAt, up).rows[0].Negated();
    if (HasView(*this, columns, lines)) {
        FbxMatrix4 view;
        view.SetLookAtDirection(position, ray.Negated(), up);
        const FbxMatrix4 toWorld =
            ComputeProjectionMatrix(columns, lines, width > height).Product(view).Inverse();
        const double right = 2 * x / width - 1, above = 1 - 2 * y / height;
        const FbxVec4 nearPoint = toWorld.TransformPointProjective({right, above, -1, 1});
        ray = toWorld.TransformPointProjective({right, above, 1, 1}).Difference(nearPoint);
        ray.Normalize3();
    }
    return ray;
}

bool FbxCamera::IsPointInFrustum(const FbxMatrix4& worldToScreen, const FbxMatrix4& worldToCamera,
                                 const FbxVec4& point) const {
    const double distance = worldToCamera.TransformPointProjective(point).x;
    if (!(distance >= GetNearPlane() && distance <= GetFarPlane())) return false;
    const FbxVec4 place = worldToScreen.TransformPointProjective(point);
    return std::fabs(place.x) <= 1 && std::fabs(place.y) <= 1;
}

bool FbxCamera::IsBoundingBoxInFrustum(const FbxMatrix4& worldToScreen, const FbxMatrix4& worldToCamera,
                                       std::span<const FbxVec4, 8> corners) const {
    bool isBeforeFar = false, isBehindNear = false;
    bool isRightOfLeft = false, isLeftOfRight = false, isAboveBottom = false, isBelowTop = false;
    for (const FbxVec4& corner : corners) {
        const double distance = worldToCamera.TransformPointProjective(corner).x;
        isBehindNear |= distance >= GetNearPlane();
        isBeforeFar |= distance <= GetFarPlane();
        // Without a division: it would bring corners behind the camera to the other side.
        const FbxVec4 place = TransformWithoutDivision(worldToScreen, corner);
        isRightOfLeft |= place.x > -place.w;
        isLeftOfRight |= place.x < place.w;
        isAboveBottom |= place.y > -place.w;
        isBelowTop |= place.y < place.w;
    }
    return isBeforeFar && isBehindNear && isRightOfLeft && isLeftOfRight && isAboveBottom && isBelowTop;
}

}  // namespace fbxkit
