#pragma once

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {

class FbxTexture;
struct FbxMatrix4;
struct FbxTransformMatrix;

/// A view of the scene: from where, through which lens, onto which film and into which picture.
///
///     FbxCamera* camera = node->GetCamera();
///     FbxVec4 from = camera->EvaluatePosition(time);
///     FbxVec4 to = camera->EvaluateLookAtPosition(time);
///     double degrees = camera->ComputeFieldOfView(camera->FocalLength().Get());
///
/// The film is measured in inches, the lens in millimetres and degrees, all else in the unit of the scene.
/// Every setting is a property, which files fill with anything; the setters below also change the properties
/// that depend on the one that is set.
class FbxCamera : public FbxNodeAttribute {
    FBX_OBJECT_CLASS(FbxCamera, FbxNodeAttribute)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kCamera; }

    // The picture.

    /// What the width and height of the picture mean.
    enum class Aspect : std::int32_t {
        kWindowSize = 0,       // the picture fills the window
        kFixedRatio = 1,       // the width is the ratio, the height 1
        kFixedResolution = 2,  // both are pixels
        kFixedWidth = 3,       // the width is pixels, the height a part of it
        kFixedHeight = 4,      // the height is pixels, the width a part of it
    };
    /// Sets the size of the picture, raised to at least one pixel or a ratio of 0.001. The picture format
    /// becomes custom.
    bool SetAspect(Aspect mode, double width, double height);
    Aspect GetAspectRatioMode() const { return static_cast<Aspect>(AspectRatioMode().Get()); }
    /// Sets the width of a pixel divided by its height, within 0.05 to 20. The picture format becomes custom.
    void SetPixelRatio(double ratio);
    double GetPixelRatio() const { return PixelAspectRatio().Get(); }
    /// A length divided by the ratio of two counts of pixels. A count of 0 stands for 1.
    static double ScaleByPixelCounts(std::uint32_t pixels, std::uint32_t basePixels, double length);
    /// Sets size and pixel ratio to those of a format, such as "PAL", and keeps the aspect mode. Formats are
    /// indices into the names of the property "CameraFormat"; 0, and numbers that have no name, stand for a
    /// custom one.
    void SetFormat(std::int32_t format);
    std::int32_t GetFormat() const { return CameraFormat().Get(); }

    // Film and lens.

    static constexpr double kMillimetresPerInch = 25.4;
    /// Sets size and squeeze ratio of the film to those of a format, such as "35mm Academy". Formats are
    /// indices into the names of the property "FilmFormatIndex"; 0, and numbers that have no name, stand for
    /// a custom one.
    void SetApertureFormat(std::int32_t format);
    std::int32_t GetApertureFormat() const { return FilmFormatIndex().Get(); }
    /// Size and squeeze ratio of the film. Setting one makes the film format custom; the least value is
    /// 0.0001.
    void SetApertureWidth(double inches) { SetFilmValue(FilmWidth(), inches); }
    double GetApertureWidth() const { return FilmWidth().Get(); }
    void SetApertureHeight(double inches) { SetFilmValue(FilmHeight(), inches); }
    double GetApertureHeight() const { return FilmHeight().Get(); }
    void SetSqueezeRatio(double ratio) { SetFilmValue(FilmSqueezeRatio(), ratio); }
    double GetSqueezeRatio() const { return FilmSqueezeRatio().Get(); }
    /// Which side of the film the field of view is an angle of.
    enum class Aperture : std::int32_t {
        kHorizontalAndVertical = 0,
        kHorizontal = 1,
        kVertical = 2,
        kFocalLength = 3,
    };
    void SetApertureMode(Aperture mode) { ApertureMode().Set(static_cast<std::int32_t>(mode)); }
    Aperture GetApertureMode() const { return static_cast<Aperture>(ApertureMode().Get()); }
    /// The angle in degrees that a lens of that focal length (millimetres) shows on this camera's film. 0
    /// gives 0.
    double ComputeFieldOfView(double focalLength) const;
    /// The focal length in millimetres that shows an angle in degrees on this camera's film. 0 gives 0.
    double ComputeFocalLength(double fieldOfView) const;
    enum class Projection : std::int32_t { kPerspective = 0, kOrthogonal = 1 };
    void SetProjection(Projection type) { CameraProjectionType().Set(static_cast<std::int32_t>(type)); }
    Projection GetProjection() const { return static_cast<Projection>(CameraProjectionType().Get()); }

    // The clip planes, as distances from the camera. The far plane is never nearer than the near one: setting
    // one moves the other along if need be.

    void SetNearPlane(double distance);
    double GetNearPlane() const { return NearPlane().Get(); }
    void SetFarPlane(double distance);
    double GetFarPlane() const { return FarPlane().Get(); }

    // Images behind and before the scene. The media name is the one under which a scene file lists the clip,
    // the file name is the clip's own.

    void SetBackgroundMediaName(FbxTextView name) { backgroundMediaName = name; }
    const FbxUtf8String& GetBackgroundMediaName() const { return backgroundMediaName; }
    void SetBackgroundFileName(FbxTextView name) { backgroundFileName = name; }
    const FbxUtf8String& GetBackgroundFileName() const { return backgroundFileName; }
    void SetForegroundMediaName(FbxTextView name) { foregroundMediaName = name; }
    const FbxUtf8String& GetForegroundMediaName() const { return foregroundMediaName; }
    void SetForegroundFileName(FbxTextView name) { foregroundFileName = name; }
    const FbxUtf8String& GetForegroundFileName() const { return foregroundFileName; }
    void SetForegroundTexture(FbxObject* texture) { ForegroundTexture().SetReferredObject(texture); }
    /// Null when there is none.
    FbxTexture* GetForegroundTexture() const;

    // The view at a time, as a viewer needs it, in scene space. At infinite time, animation doesn't count.

    /// Where the node of the camera is; the property "Position" for a camera without node.
    FbxVec4 EvaluatePosition(FbxTimeValue time = FbxTimeInfinite) const;
    /// A point that the camera looks at: the look-at target of its node; else, when the node's rotation is
    /// animated, a point on the node's X axis; else the property "InterestPosition".
    FbxVec4 EvaluateLookAtPosition(FbxTimeValue time = FbxTimeInfinite) const;
    /// The direction that is up in the picture, for a camera at `position` that looks at `lookAt`. The camera
    /// remembers the answer, so that the picture doesn't turn over from one call to the next.
    FbxVec4 EvaluateUpDirection(const FbxVec4& position, const FbxVec4& lookAt,
                                FbxTimeValue time = FbxTimeInfinite);
    /// From camera space, with the view along -Z, to the square from -1 to 1 that stands for a picture of
    /// `width` by `height` pixels. The film is as wide as the picture. Without `byHeight`, the view is as
    /// high as the picture is wide. The identity when film, lens or picture have no size.
    FbxMatrix4 ComputeProjectionMatrix(int width, int height, bool byHeight = true) const;
    /// From scene space to the square from -1 to 1 that stands for the picture. `worldToCamera` is the
    /// inverse of the global transform of the camera's node.
    FbxMatrix4 ComputeWorldToScreen(int width, int height, const FbxMatrix4& worldToCamera) const;
    /// The direction in scene space from the camera through a pixel; (0, 0) is the upper left corner.
    FbxVec4 ComputeScreenToWorldRay(float x, float y, float width, float height,
                                    FbxTimeValue time = FbxTimeInfinite);
    /// Whether the camera sees a point of the scene. The matrices are those of ComputeWorldToScreen.
    bool IsPointInFrustum(const FbxMatrix4& worldToScreen, const FbxMatrix4& worldToCamera,
                          const FbxVec4& point) const;
    /// Whether the camera may see a box. False only when all its corners lie beyond one side of what the
    /// camera sees. The matrices are those of ComputeWorldToScreen.
    bool IsBoundingBoxInFrustum(const FbxMatrix4& worldToScreen, const FbxMatrix4& worldToCamera,
                                std::span<const FbxVec4, 8> corners) const;

    /// Sets all properties to their defaults.
    void Reset();
    FbxObject& Copy(const FbxObject& other) override;
    FbxStringListT GetTypeFlags() const override;

    // Properties. Many have no effect here: they are kept for viewers and renderers.

    // clang-format off
    enum PropertyId {
        kPosition = FbxNodeAttribute::kPropertyEnd, kUpVector, kInterestPosition, kRoll, kOpticalCenterX,
        kOpticalCenterY, kBackgroundColor, kTurnTable, kDisplayTurnTableIcon, kUseMotionBlur,
        kUseRealTimeMotionBlur, kMotionBlurIntensity,
        kAspectRatioMode, kAspectWidth, kAspectHeight, kPixelAspectRatio,
        kFilmOffsetX, kFilmOffsetY, kFilmWidth, kFilmHeight, kFilmAspectRatio, kFilmSqueezeRatio,
        kFilmFormatIndex, kPreScale, kFilmTranslateX, kFilmTranslateY, kFilmRollPivotX, kFilmRollPivotY,
        kFilmRollValue, kFilmRollOrder,
        kApertureMode, kGateFit, kFieldOfView, kFieldOfViewX, kFieldOfViewY, kFocalLength, kCameraFormat,
        kUseFrameColor, kFrameColor, kShowName, kShowInfoOnMoving, kShowGrid, kShowOpticalCenter,
        kShowAzimut, kShowTimeCode, kShowAudio, kAudioColor,
        kNearPlane, kFarPlane, kAutoComputeClipPanes, kViewCameraToLookAt, kViewFrustumNearFarPlane,
        kViewFrustumBackPlaneMode, kBackPlaneDistance, kBackPlaneDistanceMode, kViewFrustumFrontPlaneMode,
        kFrontPlaneDistance, kFrontPlaneDistanceMode, kLockMode, kLockInterestNavigation,
        kBackPlateFitImage, kBackPlateCrop, kBackPlateCenter, kBackPlateKeepRatio, kBackgroundAlphaTreshold,
        kShowBackplate, kBackPlaneOffsetX, kBackPlaneOffsetY, kBackPlaneRotation, kBackPlaneScaleX,
        kBackPlaneScaleY, kBackgroundTexture, kFrontPlateFitImage, kFrontPlateCrop, kFrontPlateCenter,
        kFrontPlateKeepRatio, kForegroundOpacity, kShowFrontplate, kFrontPlaneOffsetX, kFrontPlaneOffsetY,
        kFrontPlaneRotation, kFrontPlaneScaleX, kFrontPlaneScaleY, kForegroundTexture,
        kDisplaySafeArea, kDisplaySafeAreaOnRender, kSafeAreaDisplayStyle, kSafeAreaAspectRatio,
        kUse2DMagnifierZoom, kMagnifierZoom, kMagnifierX, kMagnifierY,
        kCameraProjectionType, kOrthoZoom, kUseRealTimeDOFAndAA, kUseDepthOfField, kFocusSource,
        kFocusAngle, kFocusDistance, kUseAntialiasing, kAntialiasingIntensity, kAntialiasingMethod,
        kUseAccumulationBuffer, kFrameSamplingCount, kFrameSamplingType,
        kPropertyEnd
    };
    // clang-format on

    // Where the camera is, and its surroundings.

    FbxPropertyT<FbxVec3> Position() const { return Property<FbxVec3>(kPosition); }
    FbxPropertyT<FbxVec3> UpVector() const { return Property<FbxVec3>(kUpVector); }
    FbxPropertyT<FbxVec3> InterestPosition() const { return Property<FbxVec3>(kInterestPosition); }
    /// Degrees by which the picture is turned about the direction of view.
    FbxPropertyT<double> Roll() const { return Property<double>(kRoll); }
    FbxPropertyT<double> OpticalCenterX() const { return Property<double>(kOpticalCenterX); }
    FbxPropertyT<double> OpticalCenterY() const { return Property<double>(kOpticalCenterY); }
    FbxPropertyT<FbxVec3> BackgroundColor() const { return Property<FbxVec3>(kBackgroundColor); }
    FbxPropertyT<double> TurnTable() const { return Property<double>(kTurnTable); }
    FbxPropertyT<bool> DisplayTurnTableIcon() const { return Property<bool>(kDisplayTurnTableIcon); }
    FbxPropertyT<bool> UseMotionBlur() const { return Property<bool>(kUseMotionBlur); }
    FbxPropertyT<bool> UseRealTimeMotionBlur() const { return Property<bool>(kUseRealTimeMotionBlur); }
    FbxPropertyT<double> MotionBlurIntensity() const { return Property<double>(kMotionBlurIntensity); }

    // The picture.

    FbxPropertyT<std::int32_t> AspectRatioMode() const { return Property<std::int32_t>(kAspectRatioMode); }
    FbxPropertyT<double> AspectWidth() const { return Property<double>(kAspectWidth); }
    FbxPropertyT<double> AspectHeight() const { return Property<double>(kAspectHeight); }
    FbxPropertyT<double> PixelAspectRatio() const { return Property<double>(kPixelAspectRatio); }

    // The film, in inches.

    FbxPropertyT<double> FilmOffsetX() const { return Property<double>(kFilmOffsetX); }
    FbxPropertyT<double> FilmOffsetY() const { return Property<double>(kFilmOffsetY); }
    FbxPropertyT<double> FilmWidth() const { return Property<double>(kFilmWidth); }
    FbxPropertyT<double> FilmHeight() const { return Property<double>(kFilmHeight); }
    FbxPropertyT<double> FilmAspectRatio() const { return Property<double>(kFilmAspectRatio); }
    FbxPropertyT<double> FilmSqueezeRatio() const { return Property<double>(kFilmSqueezeRatio); }
    FbxPropertyT<std::int32_t> FilmFormatIndex() const { return Property<std::int32_t>(kFilmFormatIndex); }
    FbxPropertyT<double> PreScale() const { return Property<double>(kPreScale); }
    FbxPropertyT<double> FilmTranslateX() const { return Property<double>(kFilmTranslateX); }
    FbxPropertyT<double> FilmTranslateY() const { return Property<double>(kFilmTranslateY); }
    FbxPropertyT<double> FilmRollPivotX() const { return Property<double>(kFilmRollPivotX); }
    FbxPropertyT<double> FilmRollPivotY() const { return Property<double>(kFilmRollPivotY); }
    FbxPropertyT<double> FilmRollValue() const { return Property<double>(kFilmRollValue); }
    FbxPropertyT<std::int32_t> FilmRollOrder() const { return Property<std::int32_t>(kFilmRollOrder); }

    // The lens, in degrees and millimetres.

    FbxPropertyT<std::int32_t> ApertureMode() const { return Property<std::int32_t>(kApertureMode); }
    FbxPropertyT<std::int32_t> GateFit() const { return Property<std::int32_t>(kGateFit); }
    FbxPropertyT<double> FieldOfView() const { return Property<double>(kFieldOfView); }
    FbxPropertyT<double> FieldOfViewX() const { return Property<double>(kFieldOfViewX); }
    FbxPropertyT<double> FieldOfViewY() const { return Property<double>(kFieldOfViewY); }
    FbxPropertyT<double> FocalLength() const { return Property<double>(kFocalLength); }
    FbxPropertyT<std::int32_t> CameraFormat() const { return Property<std::int32_t>(kCameraFormat); }

    // What a viewer shows besides.

    FbxPropertyT<bool> UseFrameColor() const { return Property<bool>(kUseFrameColor); }
    FbxPropertyT<FbxVec3> FrameColor() const { return Property<FbxVec3>(kFrameColor); }
    FbxPropertyT<bool> ShowName() const { return Property<bool>(kShowName); }
    FbxPropertyT<bool> ShowInfoOnMoving() const { return Property<bool>(kShowInfoOnMoving); }
    FbxPropertyT<bool> ShowGrid() const { return Property<bool>(kShowGrid); }
    FbxPropertyT<bool> ShowOpticalCenter() const { return Property<bool>(kShowOpticalCenter); }
    FbxPropertyT<bool> ShowAzimut() const { return Property<bool>(kShowAzimut); }
    FbxPropertyT<bool> ShowTimeCode() const { return Property<bool>(kShowTimeCode); }
    FbxPropertyT<bool> ShowAudio() const { return Property<bool>(kShowAudio); }
    FbxPropertyT<FbxVec3> AudioColor() const { return Property<FbxVec3>(kAudioColor); }

    // Planes.

    FbxPropertyT<double> NearPlane() const { return Property<double>(kNearPlane); }
    FbxPropertyT<double> FarPlane() const { return Property<double>(kFarPlane); }
    FbxPropertyT<bool> AutoComputeClipPanes() const { return Property<bool>(kAutoComputeClipPanes); }
    FbxPropertyT<bool> ViewCameraToLookAt() const { return Property<bool>(kViewCameraToLookAt); }
    FbxPropertyT<bool> ViewFrustumNearFarPlane() const { return Property<bool>(kViewFrustumNearFarPlane); }
    FbxPropertyT<std::int32_t> ViewFrustumBackPlaneMode() const {
        return Property<std::int32_t>(kViewFrustumBackPlaneMode);
    }
    FbxPropertyT<double> BackPlaneDistance() const { return Property<double>(kBackPlaneDistance); }
    FbxPropertyT<std::int32_t> BackPlaneDistanceMode() const {
        return Property<std::int32_t>(kBackPlaneDistanceMode);
    }
    FbxPropertyT<std::int32_t> ViewFrustumFrontPlaneMode() const {
        return Property<std::int32_t>(kViewFrustumFrontPlaneMode);
    }
    FbxPropertyT<double> FrontPlaneDistance() const { return Property<double>(kFrontPlaneDistance); }
    FbxPropertyT<std::int32_t> FrontPlaneDistanceMode() const {
        return Property<std::int32_t>(kFrontPlaneDistanceMode);
    }
    FbxPropertyT<bool> LockMode() const { return Property<bool>(kLockMode); }
    FbxPropertyT<bool> LockInterestNavigation() const { return Property<bool>(kLockInterestNavigation); }

    // Images behind and before the scene.

    FbxPropertyT<bool> BackPlateFitImage() const { return Property<bool>(kBackPlateFitImage); }
    FbxPropertyT<bool> BackPlateCrop() const { return Property<bool>(kBackPlateCrop); }
    FbxPropertyT<bool> BackPlateCenter() const { return Property<bool>(kBackPlateCenter); }
    FbxPropertyT<bool> BackPlateKeepRatio() const { return Property<bool>(kBackPlateKeepRatio); }
    FbxPropertyT<double> BackgroundAlphaTreshold() const {
        return Property<double>(kBackgroundAlphaTreshold);
    }
    FbxPropertyT<bool> ShowBackplate() const { return Property<bool>(kShowBackplate); }
    FbxPropertyT<double> BackPlaneOffsetX() const { return Property<double>(kBackPlaneOffsetX); }
    FbxPropertyT<double> BackPlaneOffsetY() const { return Property<double>(kBackPlaneOffsetY); }
    FbxPropertyT<double> BackPlaneRotation() const { return Property<double>(kBackPlaneRotation); }
    FbxPropertyT<double> BackPlaneScaleX() const { return Property<double>(kBackPlaneScaleX); }
    FbxPropertyT<double> BackPlaneScaleY() const { return Property<double>(kBackPlaneScaleY); }
    FbxPropertyRef BackgroundTexture() const { return Property(kBackgroundTexture); }
    FbxPropertyT<bool> FrontPlateFitImage() const { return Property<bool>(kFrontPlateFitImage); }
    FbxPropertyT<bool> FrontPlateCrop() const { return Property<bool>(kFrontPlateCrop); }
    FbxPropertyT<bool> FrontPlateCenter() const { return Property<bool>(kFrontPlateCenter); }
    FbxPropertyT<bool> FrontPlateKeepRatio() const { return Property<bool>(kFrontPlateKeepRatio); }
    FbxPropertyT<double> ForegroundOpacity() const { return Property<double>(kForegroundOpacity); }
    FbxPropertyT<bool> ShowFrontplate() const { return Property<bool>(kShowFrontplate); }
    FbxPropertyT<double> FrontPlaneOffsetX() const { return Property<double>(kFrontPlaneOffsetX); }
    FbxPropertyT<double> FrontPlaneOffsetY() const { return Property<double>(kFrontPlaneOffsetY); }
    FbxPropertyT<double> FrontPlaneRotation() const { return Property<double>(kFrontPlaneRotation); }
    FbxPropertyT<double> FrontPlaneScaleX() const { return Property<double>(kFrontPlaneScaleX); }
    FbxPropertyT<double> FrontPlaneScaleY() const { return Property<double>(kFrontPlaneScaleY); }
    FbxPropertyRef ForegroundTexture() const { return Property(kForegroundTexture); }

    // Aids.

    FbxPropertyT<bool> DisplaySafeArea() const { return Property<bool>(kDisplaySafeArea); }
    FbxPropertyT<bool> DisplaySafeAreaOnRender() const { return Property<bool>(kDisplaySafeAreaOnRender); }
    FbxPropertyT<std::int32_t> SafeAreaDisplayStyle() const {
        return Property<std::int32_t>(kSafeAreaDisplayStyle);
    }
    FbxPropertyT<double> SafeAreaAspectRatio() const { return Property<double>(kSafeAreaAspectRatio); }
    FbxPropertyT<bool> Use2DMagnifierZoom() const { return Property<bool>(kUse2DMagnifierZoom); }
    FbxPropertyT<double> MagnifierZoom() const { return Property<double>(kMagnifierZoom); }
    FbxPropertyT<double> MagnifierX() const { return Property<double>(kMagnifierX); }
    FbxPropertyT<double> MagnifierY() const { return Property<double>(kMagnifierY); }

    // Rendering.

    FbxPropertyT<std::int32_t> CameraProjectionType() const {
        return Property<std::int32_t>(kCameraProjectionType);
    }
    FbxPropertyT<double> OrthoZoom() const { return Property<double>(kOrthoZoom); }
    FbxPropertyT<bool> UseRealTimeDOFAndAA() const { return Property<bool>(kUseRealTimeDOFAndAA); }
    FbxPropertyT<bool> UseDepthOfField() const { return Property<bool>(kUseDepthOfField); }
    FbxPropertyT<std::int32_t> FocusSource() const { return Property<std::int32_t>(kFocusSource); }
    FbxPropertyT<double> FocusAngle() const { return Property<double>(kFocusAngle); }
    FbxPropertyT<double> FocusDistance() const { return Property<double>(kFocusDistance); }
    FbxPropertyT<bool> UseAntialiasing() const { return Property<bool>(kUseAntialiasing); }
    FbxPropertyT<double> AntialiasingIntensity() const { return Property<double>(kAntialiasingIntensity); }
    FbxPropertyT<std::int32_t> AntialiasingMethod() const {
        return Property<std::int32_t>(kAntialiasingMethod);
    }
    FbxPropertyT<bool> UseAccumulationBuffer() const { return Property<bool>(kUseAccumulationBuffer); }
    FbxPropertyT<std::int32_t> FrameSamplingCount() const {
        return Property<std::int32_t>(kFrameSamplingCount);
    }
    FbxPropertyT<std::int32_t> FrameSamplingType() const {
        return Property<std::int32_t>(kFrameSamplingType);
    }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;

private:
    void SetFilmValue(FbxPropertyT<double> property, double value);

    FbxUtf8String backgroundMediaName;
    FbxUtf8String backgroundFileName;
    FbxUtf8String foregroundMediaName;
    FbxUtf8String foregroundFileName;
    FbxVec4 lastUpDirection;
};

/// The axes of a view as the rows of a matrix: from the target to the eye, up, and to the left. When `up` is
/// zero or lies along the view, the Y or Z axis takes its place.
FbxTransformMatrix FbxComputeLookAtMatrix(const FbxVec4& eye, const FbxVec4& target, const FbxVec4& up);

}  // namespace fbxkit
