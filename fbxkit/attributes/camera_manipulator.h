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
/// The actions set a goal; only UpdateCamera moves the camera there. Without a camera, nothing happens.
class FbxCameraManipulator : public FbxObject {
    FBX_OBJECT_CLASS(FbxCameraManipulator, FbxObject)
public:
    /// Sets the camera to move and turns it towards its point of interest. False for null, which leaves none,
    /// and for a camera that is animated.
    bool SetCamera(FbxCamera* camera);
    /// Null when there is none, or when it has no node.
    FbxCamera* GetCamera() const;
    /// Ends the action and forgets the goal: the camera stays where it is.
    void Reset();

    enum class Action : std::int32_t {
        kNone,
        kOrbit,   // around the point of interest; with a parallel projection, this is kFreePan
        kDolly,   // towards the point of interest and away from it
        kPan,     // sideways, up and down
        kFreePan  // as kPan, and `scale` moves the camera forwards
    };
    /// Begins an action with the mouse at (x, y): pixels from the upper left corner of the view.
    void BeginAction(Action newAction, float x, float y);
    /// Tells where the mouse is now, in pixels, while an action goes on.
    void NotifyAction(float x, float y, float scale = 0);
    void EndAction() { action = Action::kNone; }
    /// Does a whole action at once, for a mouse that moves by x and y pixels.
    void DoAction(Action newAction, float x, float y, float scale = 0);
    Action GetCurrentAction() const { return action; }

    /// Moves the camera towards its goal. `elapsed` is the time since the last call.
    void UpdateCamera(FbxTimeValue elapsed);

    // Looking at something else.

    /// Lets the view take in all meshes that are shown. False when there are none.
    bool FrameAllNodes(FbxTimeValue time = FbxTimeInfinite) { return FrameNodes(false, time); }
    /// Lets the view take in the meshes of selected nodes. False when there are none.
    bool FrameSelectedNodes(FbxTimeValue time = FbxTimeInfinite) { return FrameNodes(true, time); }
    /// Looks at the nearest point of a mesh behind a pixel. Only meshes of triangles count; where there is
    /// none, nothing changes.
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
    /// The size of the view in pixels.
    FbxPropertyT<float> ViewportWidth() const { return Property<float>(kViewportWidth); }
    FbxPropertyT<float> ViewportHeight() const { return Property<float>(kViewportHeight); }
    /// Whether the camera takes several updates to reach its goal. When off, it jumps there with the next
    /// one.
    FbxPropertyT<bool> Smooth() const { return Property<bool>(kSmooth); }
    /// The pace of smooth movement: the part of the remaining way that the camera makes in an update is this
    /// number times the elapsed seconds.
    FbxPropertyT<double> SmoothSpeed() const { return Property<double>(kSmoothSpeed); }
    /// Whether the mouse acts the other way round, from side to side and up and down.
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

        /// Moves camera and up target; the interest stays.
        void Move(const FbxVec4& way);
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
