#include "fbxkit/attributes/camera_manipulator.h"

#include <algorithm>

#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/attributes/camera.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/scene/scene_box.h"

namespace fbxkit {
namespace {

using Manipulator = FbxCameraManipulator;
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = Manipulator::kCamera, .name = "Camera", .type = kObjectType},
    {.id = Manipulator::kViewportWidth, .name = "ViewportWidth", .type = kFloatType},
    {.id = Manipulator::kViewportHeight, .name = "ViewportHeight", .type = kFloatType},
    {.id = Manipulator::kSmooth, .name = "Smooth", .type = kBoolType, .value = true},
    {.id = Manipulator::kSmoothSpeed, .name = "SmoothSpeed", .type = kNumberType, .value = 10.0},
    {.id = Manipulator::kInvertX, .name = "InvertX", .type = kBoolType},
    {.id = Manipulator::kInvertY, .name = "InvertY", .type = kBoolType},
    {.id = Manipulator::kRestore, .name = "Restore", .type = kBoolType},
};

constexpr double kClosest = 1;
constexpr double kSmallestZoom = 0.001;
constexpr double kTurnPerPixel = 1.0 / 3;  // degrees

bool IsParallel(const FbxCamera& camera) {
    return camera.GetProjection() == FbxCamera::Projection::kOrthogonal;
}

FbxVec4 Normalized(FbxVec4 vector) {
    vector.Normalize3();
    return vector;
}

// The camera in the scene

/// The property that holds the camera's point of interest: the place of its look-at target, or its own.
FbxPropertyT<FbxVec3> GetInterest(const FbxCamera& camera) {
    const FbxNode* target = camera.GetNode()->GetLookAtTarget();
    return target ? target->LclTranslation() : camera.InterestPosition();
}

/// Writes a value into a property, and into the channels that animate it, which count where they have no
/// keys.
void SetPlace(FbxPropertyT<FbxVec3> property, const FbxVec3& value) {
    property.Set(value);
    const FbxAnimCurveNode* curveNode = FbxGetCurveNodeInCurrentLayer(property);
    if (!curveNode) return;
    const double numbers[] = {value.x, value.y, value.z};
    for (int i = 0; i < 3; ++i) curveNode->GetChannelProperty(i).Set(numbers[i]);
}

/// Turns the axes of a camera's node into those of a view, and back. The camera looks along the X axis of its
/// node, while the first axis of a view leads from what is looked at back to the camera.
constexpr FbxTransformMatrix kBackwards({-1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, -1, 0}, {0, 0, 0, 1});

FbxTransformMatrix GetOrientation(const FbxNode& node) {
    return node.GetTransformData().ComputeRotationMatrix(node.LclRotation().Get()).Product(kBackwards);
}

void SetOrientation(const FbxNode& node, const FbxTransformMatrix& orientation) {
    const FbxTransformMatrix rotation = orientation.Product(kBackwards);
    SetPlace(node.LclRotation(), FbxToVec3(node.GetTransformData().ComputeRotationAngles(rotation)));
}

bool IsAnimated(const FbxCamera& camera) {
    if (FbxIsAnimated(camera.Roll())) return true;
    HashSet<const FbxNode*> seen;
    for (const FbxNode* node = camera.GetNode(); node && seen.insert(node).second;
         node = node->GetParentNode()) {
        if (FbxIsAnimated(node->LclTranslation()) || FbxIsAnimated(node->LclRotation()) ||
            FbxIsAnimated(node->LclScaling())) {
            return true;
        }
    }
    return false;
}

FbxTransformMatrix Turn(const FbxVec4& axis, double degrees) {
    FbxQuat rotation(Normalized(axis), degrees);
    rotation.Normalize();
    FbxTransformMatrix matrix;
    matrix.SetRotationPartQuat(rotation);
    return matrix;
}

FbxVec4 TurnAbout(const FbxTransformMatrix& turn, const FbxVec4& centre, const FbxVec4& point) {
    return centre.Sum(turn.TransformPoint(point.Difference(centre)));
}

}  // namespace

// The camera

bool FbxCameraManipulator::SetCamera(FbxCamera* camera) {
    return Camera().SetReferredObject(camera);
}

FbxCamera* FbxCameraManipulator::GetCamera() const {
    FbxCamera* camera = Camera().GetReferredObject<FbxCamera>();
    return camera && camera->GetNode() ? camera : nullptr;
}

void FbxCameraManipulator::Construct(FbxObject* prototype) {
    FbxObject::Construct(prototype);
    SetObjectFlags(kSavable, false);
}

void FbxCameraManipulator::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxCameraManipulator>(kProperties);
}

void FbxCameraManipulator::Destruct(bool recursive) {
    if (!GetContext().GetWipeMode()) RestoreCamera();
    FbxObject::Destruct(recursive);
}

bool FbxCameraManipulator::ConnectNotify(const FbxConnectEvent& event) {
    if (event.type == FbxConnectEvent::kConnectRequest && event.destination == Camera()) {
        const FbxObject* source = event.source.GetOwner();
        const FbxCamera* camera = source ? source->As<FbxCamera>() : nullptr;
        if (camera && IsAnimated(*camera)) return false;
    }
    return FbxObject::ConnectNotify(event);
}

bool FbxCameraManipulator::PropertyNotify(PropertyEvent event, FbxPropertyRef property) {
    if (property == Camera() && event == PropertyEvent::kSetRequest) RestoreCamera();
    if (property == Camera() && event == PropertyEvent::kSet) {
        if (const FbxCamera* camera = GetCamera()) {
            savedPosition = camera->GetNode()->LclTranslation().Get();
            savedRotation = camera->GetNode()->LclRotation().Get();
            savedInterest = GetInterest(*camera).Get();
        }
        ApplyCameraUpVector();
        Reset();
    }
    return FbxObject::PropertyNotify(event, property);
}

void FbxCameraManipulator::RestoreCamera() {
    const FbxCamera* camera = Restore().Get() ? GetCamera() : nullptr;
    if (!camera) return;
    SetPlace(camera->GetNode()->LclTranslation(), savedPosition);
    SetPlace(camera->GetNode()->LclRotation(), savedRotation);
    SetPlace(GetInterest(*camera), savedInterest);
}

void FbxCameraManipulator::Reset() {
    action = Action::kNone;
    goal = ReadView();
}

void FbxCameraManipulator::ApplyCameraUpVector() {
    const FbxCamera* camera = GetCamera();
    if (!camera) return;
    const View view = ReadView();
    SetOrientation(*camera->GetNode(),
                   FbxComputeLookAtMatrix(view.position, view.interest, camera->UpVector().Get()));
}

void FbxCameraManipulator::View::Move(const FbxVec4& way) {
    position.AddInPlace(way);
    upTarget.AddInPlace(way);
}

FbxCameraManipulator::View FbxCameraManipulator::ReadView() const {
    const FbxCamera* camera = GetCamera();
    if (!camera) return {};
    const FbxNode& node = *camera->GetNode();
    const FbxNode* upTarget = node.GetUpVectorTarget();
    return {.position = node.LclTranslation().Get(),
            .interest = GetInterest(*camera).Get(),
            .upTarget = upTarget ? upTarget->LclTranslation().Get() : FbxVec3(),
            .orientation = GetOrientation(node),
            .zoom = camera->OrthoZoom().Get()};
}

void FbxCameraManipulator::WriteView(const View& view) {
    const FbxCamera& camera = *GetCamera();
    const FbxNode& node = *camera.GetNode();
    SetOrientation(node, view.orientation);
    SetPlace(node.LclTranslation(), FbxToVec3(view.position));
    SetPlace(GetInterest(camera), FbxToVec3(view.interest));
    if (const FbxNode* upTarget = node.GetUpVectorTarget()) {
        SetPlace(upTarget->LclTranslation(), FbxToVec3(view.upTarget));
    }
    if (IsParallel(camera)) camera.OrthoZoom().Set(view.zoom);
}

// Actions

void FbxCameraManipulator::BeginAction(Action newAction, float x, float y) {
    EndAction();
    const FbxCamera* camera = GetCamera();
    if (!camera) return;
    action = newAction;
    lastX = x;
    lastY = y;
    lastScale = 0;
    startPosition = goal.position;
    std::copy_n(goal.orientation.rows, 3, startAxes);
    if (action != Action::kOrbit) return;
    if (IsParallel(*camera)) {
        action = Action::kFreePan;
    } else {
        isUpsideDown = startAxes[1].y < 0;
        startAxes[1] = camera->UpVector().Get();
    }
}

void FbxCameraManipulator::DoAction(Action newAction, float x, float y, float scale) {
    BeginAction(newAction, 0, 0);
    NotifyAction(x, y, scale);
    EndAction();
}

void FbxCameraManipulator::NotifyAction(float x, float y, float scale) {
    const FbxCamera* camera = GetCamera();
    if (!camera || action == Action::kNone) return;
    double dx = x - lastX, dy = y - lastY;
    const double dScale = scale - lastScale;
    // Small moves add up.
    if (FbxVec4(dx, dy, dScale, 0).IsEqual3({})) return;
    lastX = x;
    lastY = y;
    lastScale = scale;
    if (InvertX().Get()) dx = -dx;
    if (InvertY().Get()) dy = -dy;
    if (action == Action::kOrbit) return Orbit(dx, dy);

    const double distance = goal.interest.Distance3(goal.position);
    const double forwards = action == Action::kDolly ? dx - dy : dScale;
    if (IsParallel(*camera)) {
        if (action != Action::kPan) Zoom(-forwards);
    } else if (action != Action::kPan) {
        Dolly(startAxes[0].Scaled(-forwards * std::clamp(distance / 1000, 0.01, 1000.0)));
    }
    if (action == Action::kDolly) return;
    const double width = ViewportWidth().Get();
    const double unitsPerPixel = IsParallel(*camera) ? goal.zoom : width > 0 ? distance / width : 0;
    const FbxVec4 way = startAxes[2].Scaled(dx).Sum(startAxes[1].Scaled(dy)).Scaled(unitsPerPixel);
    goal.Move(way);
    goal.interest.AddInPlace(way);
}

void FbxCameraManipulator::Orbit(double dx, double dy) {
    const FbxTransformMatrix tilt = Turn(goal.orientation.rows[2], dy * kTurnPerPixel);
    const FbxTransformMatrix turn =
        Turn(startAxes[1], (isUpsideDown ? dx : -dx) * kTurnPerPixel).Product(tilt);
    goal.position = TurnAbout(turn, goal.interest, goal.position);
    goal.upTarget = TurnAbout(turn, goal.interest, goal.upTarget);
    goal.orientation = turn.Product(goal.orientation);
}

/// Moves the goal by a step, but no closer to the point of interest than kClosest, and never past that point.
void FbxCameraManipulator::Dolly(const FbxVec4& step) {
    const FbxVec4 fromStart = goal.interest.Difference(startPosition);
    const FbxVec4 rest = goal.interest.Difference(goal.position.Sum(step));
    const bool isTooClose = rest.Length3() < kClosest || rest.Dot3(fromStart) < 0;
    goal.Move(isTooClose ? rest.Sum(step).Difference(Normalized(fromStart).Scaled(kClosest)) : step);
}

void FbxCameraManipulator::Zoom(double steps) {
    goal.zoom = std::max(kSmallestZoom, goal.zoom + goal.zoom / 1000 * steps);
}

// Moving the camera

void FbxCameraManipulator::UpdateCamera(FbxTimeValue elapsed) {
    const FbxCamera* camera = GetCamera();
    if (!camera) return;
    const View view = ReadView();
    const double way =
        std::max(view.position.Distance3(goal.position), view.interest.Distance3(goal.interest));
    const double zoom = std::fabs(view.zoom - goal.zoom);
    if (way <= kComponentTolerance && zoom <= kComponentTolerance) return;
    const double part = std::min(1.0, std::fabs(elapsed.GetSeconds() * SmoothSpeed().Get()));
    const bool isNearlyThere = way <= 0.01 && zoom <= 1e-5;
    const bool jumps = isNearlyThere || !Smooth().Get() || elapsed.GetTicks() == 0;
    WriteView(jumps ? goal : Approach(view, goal, part));
}

/// A view that has made `part` of the way to the goal: it turns about the point of interest, changes its
/// distance from that point, and follows the point when that moves.
FbxCameraManipulator::View FbxCameraManipulator::Approach(View view, const View& goal, double part) {
    const FbxVec4 oldArm = view.position.Difference(view.interest);
    const FbxVec4 newArm = goal.position.Difference(goal.interest);
    const FbxTransformMatrix orientation = view.orientation.InterpolateRotation(goal.orientation, part);
    const FbxTransformMatrix turn = orientation.Product(view.orientation.Inverted());
    view.orientation = orientation;
    view.position = TurnAbout(turn, view.interest, view.position);
    view.upTarget = TurnAbout(turn, view.interest, view.upTarget);
    const FbxVec4 arm = oldArm.IsEqual3({}) ? newArm : view.position.Difference(view.interest);
    view.Move(Normalized(arm).Scaled((newArm.Length3() - oldArm.Length3()) * part));
    const FbxVec4 way = goal.interest.Difference(view.interest).Scaled(part);
    view.Move(way);
    view.interest.AddInPlace(way);
    view.zoom += (goal.zoom - view.zoom) * part;
    return view;
}

// Looking at something else

bool FbxCameraManipulator::FrameNodes(bool selectedOnly, FbxTimeValue time) {
    const FbxScene* scene = GetScene();
    FbxVec4 minimum, maximum, centre;
    if (!scene || !GetCamera()) return false;
    if (!FbxComputeSceneBox(*scene, minimum, maximum, centre, selectedOnly, time)) return false;
    const FbxVec4 direction = FbxComputeLookAtMatrix(goal.position, goal.interest, {}).rows[0];
    const double distance = GetFramingDistance(minimum, maximum, direction, time);
    centre.w = goal.position.w;
    goal.Move(centre.Sum(direction.Scaled(distance)).Difference(goal.position));
    goal.interest = centre;
    return true;
}

/// The distance from the middle of a box at which the camera sees all of it. With a parallel projection the
/// distance doesn't matter: the zoom of the goal is changed instead.
double FbxCameraManipulator::GetFramingDistance(const FbxVec4& minimum, const FbxVec4& maximum,
                                                const FbxVec4& direction, FbxTimeValue time) {
    const FbxCamera& camera = *GetCamera();
    const FbxTransformMatrix toView = goal.orientation.Inverted();
    const FbxVec4 half = maximum.Difference(minimum).Scaled(0.5);
    FbxVec4 extent;
    double depth = 0;
    for (int corner = 0; corner < 4; ++corner) {  // those opposite lie the same way off
        const FbxVec4 offset(half.x, corner & 1 ? half.y : -half.y, corner & 2 ? half.z : -half.z, 0);
        const double along = offset.Dot3(direction);
        const FbxVec4 across = toView.TransformPoint(offset.Difference(direction.Scaled(along)));
        depth = std::max(depth, std::fabs(along));
        for (int axis = 0; axis < 3; ++axis) {
            extent[axis] = std::max(extent[axis], 2 * std::fabs(across[axis]));
        }
    }
    const double ratio = camera.FilmAspectRatio().Get();
    const double size = extent.Length3() * (IsParallel(camera) ? ratio : 1 / ratio);
    const double nearPlane = FbxEvaluateNumber(camera.NearPlane(), time);
    const double farPlane = FbxEvaluateNumber(camera.FarPlane(), time);
    const double angle = camera.ComputeFieldOfView(FbxEvaluateNumber(camera.FocalLength(), time));
    if (IsParallel(camera)) goal.zoom = std::max(kSmallestZoom, size / 1000);

    double distance = size / std::atan(angle / 2 * kRadiansPerDegree);
    if (!std::isfinite(distance)) return goal.position.Distance3(goal.interest);
    if (distance - depth < nearPlane) distance += 2 * nearPlane;
    if (distance - depth > farPlane) distance -= 2 * nearPlane;
    return distance < 0 ? nearPlane : distance;
}

void FbxCameraManipulator::FrameScreenPoint(float x, float y, bool cullBackFaces, FbxTimeValue time) {
    const FbxScene* scene = GetScene();
    FbxCamera* camera = GetCamera();
    if (!scene || !camera) return;
    const FbxVec4 ray =
        camera->ComputeScreenToWorldRay(x, y, ViewportWidth().Get(), ViewportHeight().Get(), time);
    FbxVec4 nearest = goal.interest, point;
    bool hasHit = false;
    for (const FbxNode* node : scene->GetSrcObjects<FbxNode>()) {
        if (node == scene->GetRootNode() || !node->Show().Get()) continue;
        if (!node->ComputeRayIntersection(point, goal.position, ray, cullBackFaces, time)) continue;
        if (hasHit && point.Distance3(goal.position) >= nearest.Distance3(goal.position)) continue;
        nearest = point;
        hasHit = true;
    }
    const FbxVec4 way = nearest.Difference(goal.interest);
    goal.Move(way);
    goal.interest.AddInPlace(way);
}

}  // namespace fbxkit
