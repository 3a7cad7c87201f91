#pragma once

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxCamera;
class FbxNode;

/// Moves a camera as the user of a viewer wants it: around what it looks at, closer to it, or sideways.
///
///     manipulator->SetCamera(camera);
///     manipulator->ViewportWidth().Set(800);
///     manipulator->ViewportHeight().Set(600);
///     manipulator->BeginAction(FbxCameraManipulator::Action::kOrbit, mouse.x, mouse.y);
///     manipulator->NotifyAction(mouse.x, mouse.y);  // whenever the mouse moves
///     manipulator->EndAction();
///     manipulator->UpdateCamera(elapsed);           // for each picture
///
/// Only UpdateCamera moves the camera; everything else changes where it is going. Without a camera, nothing
/// happens.
class FbxCameraManipulator : public FbxObject {
    FBX_OBJECT_CLASS(FbxCameraManipulator, FbxObject)
public:
    /// Turns the camera towards its point of interest. False for null and for a camera that is animated.
    bool SetCamera(FbxCamera* camera);
    FbxCamera* GetCamera() const;
    /// Ends the action, and leaves the camera where it is.
    void Reset();

    enum class Action : std::int32_t {
        kNone,
        kOrbit,  // with a parallel projection: kFreePan
        kDolly,
        kPan,
        kFreePan  // `scale` moves the camera forwards
    };
    /// Pixels, from the upper left corner.
    void BeginAction(Action newAction, float x, float y);
    void NotifyAction(float x, float y, float scale = 0);
    void EndAction() { action = Action::kNone; }
    /// A whole action that moves by so much.
    void DoAction(Action newAction, float x, float y, float scale = 0);
    Action GetCurrentAction() const { return action; }

    /// Moves the camera on its way, for the time since the last call.
    void UpdateCamera(FbxTimeValue elapsed);

    // Looking at something else. False when there are no such meshes.

    bool FrameAllNodes(FbxTimeValue time = FbxTimeInfinite) { return FrameNodes(false, time); }
    bool FrameSelectedNodes(FbxTimeValue time = FbxTimeInfinite) { return FrameNodes(true, time); }
    /// The nearest mesh at a pixel. Only triangles count.
    void FrameScreenPoint(float x, float y, bool cullBackFaces = false, FbxTimeValue time = FbxTimeInfinite);
    /// Puts the camera upright at once.
    void ApplyCameraUpVector();

    enum PropertyId {
        kCamera = FbxObject::kPropertyEnd,
        kViewportWidth,
        kViewportHeight,
        kSmooth,
        kSmoothSpeed,
        kInvertX,
        kInvertY,
        kRestore,
        kPropertyEnd
    };
    FbxPropertyRef Camera() const { return Property(kCamera); }
    FbxPropertyT<float> ViewportWidth() const { return Property<float>(kViewportWidth); }
    FbxPropertyT<float> ViewportHeight() const { return Property<float>(kViewportHeight); }
    /// Otherwise the camera gets where it is going with the next update.
    FbxPropertyT<bool> Smooth() const { return Property<bool>(kSmooth); }
    /// How many times a second the camera would make its way at the pace that it begins with.
    FbxPropertyT<double> SmoothSpeed() const { return Property<double>(kSmoothSpeed); }
    FbxPropertyT<bool> InvertX() const { return Property<bool>(kInvertX); }
    FbxPropertyT<bool> InvertY() const { return Property<bool>(kInvertY); }
    /// Whether a camera goes back to where it was when the manipulator gets another one, or ends.
    FbxPropertyT<bool> Restore() const { return Property<bool>(kRestore); }

    static constexpr unsigned kNotices =
        FbxPropertyTable::kSetRequest | FbxPropertyTable::kSet | FbxPropertyTable::kConnectRequest;
    bool PropertyNotify(PropertyEvent event, FbxPropertyRef property) override;
    bool ConnectNotify(const FbxConnectEvent& event) override;

protected:
    void Construct(FbxObject* prototype) override;
    void ConstructProperties(FbxPropertyTable& table) override;
    void Destruct(bool recursive) override;

private:
    /// Where a camera is and what it looks at.
    struct View {
        FbxVec4 position;
        FbxVec4 interest;
        FbxVec4 upTarget;                // of the node that gives the up direction, if there is one
        FbxTransformMatrix orientation;  // rows: from the interest to the camera, up, and to the left
        double zoom = 0;                 // of a parallel projection

        void Move(const FbxVec4& way);  // not the interest
    };
    View ReadView() const;
    void WriteView(const View& view);
    static View Approach(View view, const View& goal, double part);

    void Orbit(double dx, double dy);
    void Dolly(const FbxVec4& step);
    void Zoom(double steps);
    bool FrameNodes(bool selectedOnly, FbxTimeValue time);
    double GetFramingDistance(const FbxVec4& minimum, const FbxVec4& maximum, const FbxVec4& direction,
                              FbxTimeValue time);
    void RestoreCamera();

    Action action = Action::kNone;
    float lastX = 0;
    float lastY = 0;
    float lastScale = 0;
    FbxVec4 startPosition;
    FbxVec4 startAxes[3];  // as rows of the orientation
    bool isUpsideDown = false;
    View goal;

    FbxVec3 savedPosition;
    FbxVec3 savedRotation;
    FbxVec3 savedInterest;
};

}  // namespace fbxkit
