#pragma once

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {

class FbxTexture;
struct FbxMatrix4;
struct FbxTransformMatrix;

// The camera's own properties in their order. Those of type OBJECT stand for what is connected to them.
// clang-format off
#define FBX_CAMERA_PROPERTIES(PROPERTY, OBJECT) \
    PROPERTY(FbxVec3, Position) PROPERTY(FbxVec3, UpVector) PROPERTY(FbxVec3, InterestPosition) \
    PROPERTY(double, Roll) PROPERTY(double, OpticalCenterX) PROPERTY(double, OpticalCenterY) \
    PROPERTY(FbxVec3, BackgroundColor) PROPERTY(double, TurnTable) PROPERTY(bool, DisplayTurnTableIcon) \
    PROPERTY(bool, UseMotionBlur) PROPERTY(bool, UseRealTimeMotionBlur) PROPERTY(double, MotionBlurIntensity) \
    /* The picture */ \
    PROPERTY(std::int32_t, AspectRatioMode) PROPERTY(double, AspectWidth) PROPERTY(double, AspectHeight) \
    PROPERTY(double, PixelAspectRatio) \
    /* The film; inches */ \
    PROPERTY(double, FilmOffsetX) PROPERTY(double, FilmOffsetY) PROPERTY(double, FilmWidth) \
    PROPERTY(double, FilmHeight) PROPERTY(double, FilmAspectRatio) PROPERTY(double, FilmSqueezeRatio) \
    PROPERTY(std::int32_t, FilmFormatIndex) PROPERTY(double, PreScale) PROPERTY(double, FilmTranslateX) \
    PROPERTY(double, FilmTranslateY) PROPERTY(double, FilmRollPivotX) PROPERTY(double, FilmRollPivotY) \
    PROPERTY(double, FilmRollValue) PROPERTY(std::int32_t, FilmRollOrder) \
    /* The lens; degrees and millimetres */ \
    PROPERTY(std::int32_t, ApertureMode) PROPERTY(std::int32_t, GateFit) PROPERTY(double, FieldOfView) \
    PROPERTY(double, FieldOfViewX) PROPERTY(double, FieldOfViewY) PROPERTY(double, FocalLength) \
    PROPERTY(std::int32_t, CameraFormat) \
    /* What a viewer shows besides */ \
    PROPERTY(bool, UseFrameColor) PROPERTY(FbxVec3, FrameColor) PROPERTY(bool, ShowName) \
    PROPERTY(bool, ShowInfoOnMoving) PROPERTY(bool, ShowGrid) PROPERTY(bool, ShowOpticalCenter) \
    PROPERTY(bool, ShowAzimut) PROPERTY(bool, ShowTimeCode) PROPERTY(bool, ShowAudio) \
    PROPERTY(FbxVec3, AudioColor) \
    /* Planes */ \
    PROPERTY(double, NearPlane) PROPERTY(double, FarPlane) PROPERTY(bool, AutoComputeClipPanes) \
    PROPERTY(bool, ViewCameraToLookAt) PROPERTY(bool, ViewFrustumNearFarPlane) \
    PROPERTY(std::int32_t, ViewFrustumBackPlaneMode) PROPERTY(double, BackPlaneDistance) \
    PROPERTY(std::int32_t, BackPlaneDistanceMode) PROPERTY(std::int32_t, ViewFrustumFrontPlaneMode) \
    PROPERTY(double, FrontPlaneDistance) PROPERTY(std::int32_t, FrontPlaneDistanceMode) \
    PROPERTY(bool, LockMode) PROPERTY(bool, LockInterestNavigation) \
    /* Images behind and before the scene */ \
    PROPERTY(bool, BackPlateFitImage) PROPERTY(bool, BackPlateCrop) PROPERTY(bool, BackPlateCenter) \
    PROPERTY(bool, BackPlateKeepRatio) PROPERTY(double, BackgroundAlphaTreshold) PROPERTY(bool, ShowBackplate) \
    PROPERTY(double, BackPlaneOffsetX) PROPERTY(double, BackPlaneOffsetY) PROPERTY(double, BackPlaneRotation) \
    PROPERTY(double, BackPlaneScaleX) PROPERTY(double, BackPlaneScaleY) OBJECT(BackgroundTexture) \
    PROPERTY(bool, FrontPlateFitImage) PROPERTY(bool, FrontPlateCrop) PROPERTY(bool, FrontPlateCenter) \
    PROPERTY(bool, FrontPlateKeepRatio) PROPERTY(double, ForegroundOpacity) PROPERTY(bool, ShowFrontplate) \
    PROPERTY(double, FrontPlaneOffsetX) PROPERTY(double, FrontPlaneOffsetY) PROPERTY(double, FrontPlaneRotation) \
    PROPERTY(double, FrontPlaneScaleX) PROPERTY(double, FrontPlaneScaleY) OBJECT(ForegroundTexture) \
    /* Aids */ \
    PROPERTY(bool, DisplaySafeArea) PROPERTY(bool, DisplaySafeAreaOnRender) \
    PROPERTY(std::int32_t, SafeAreaDisplayStyle) PROPERTY(double, SafeAreaAspectRatio) \
    PROPERTY(bool, Use2DMagnifierZoom) PROPERTY(double, MagnifierZoom) PROPERTY(double, MagnifierX) \
    PROPERTY(double, MagnifierY) \
    /* Rendering */ \
    PROPERTY(std::int32_t, CameraProjectionType) PROPERTY(double, OrthoZoom) PROPERTY(bool, UseRealTimeDOFAndAA) \
    PROPERTY(bool, UseDepthOfField) PROPERTY(std::int32_t, FocusSource) PROPERTY(double, FocusAngle) \
    PROPERTY(double, FocusDistance) PROPERTY(bool, UseAntialiasing) PROPERTY(double, AntialiasingIntensity) \
    PROPERTY(std::int32_t, AntialiasingMethod) PROPERTY(bool, UseAccumulationBuffer) \
    PROPERTY(std::int32_t, FrameSamplingCount) PROPERTY(std::int32_t, FrameSamplingType)
// clang-format on

/// A view of the scene: where from, through which lens, onto which film and
/// into which picture.
///
/// Every setting is a property, which can be set to anything; the operations
/// below keep those that belong together in step.
class FbxCamera : public FbxNodeAttribute {
    FBX_OBJECT_CLASS(FbxCamera, FbxNodeAttribute)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kCamera; }

    // The picture.

    enum class Aspect : std::int32_t {
        kWindowSize = 0,
        kFixedRatio = 1,       // the width is the ratio, the height 1
        kFixedResolution = 2,  // both in pixels
        kFixedWidth = 3,       // the height is its part of the width
        kFixedHeight = 4,      // the other way round
    };
    /// Makes the format custom, as setting the pixel ratio does.
    bool SetAspect(Aspect mode, double width, double height);
    Aspect GetAspectRatioMode() const { return static_cast<Aspect>(AspectRatioMode().Get()); }
    /// Width by height.
    void SetPixelRatio(double ratio);
    double GetPixelRatio() const { return PixelAspectRatio().Get(); }
    /// An index of "CameraFormat": sets size and pixel ratio, and keeps the aspect mode. Others are 0,
    /// custom.
    void SetFormat(std::int32_t format);
    std::int32_t GetFormat() const { return CameraFormat().Get(); }

    // Film and lens.

    static constexpr double kMillimetresPerInch = 25.4;
    /// An index of "FilmFormatIndex": sets size and squeeze ratio. Others are 0, custom.
    void SetApertureFormat(std::int32_t format);
    std::int32_t GetApertureFormat() const { return FilmFormatIndex().Get(); }
    /// These three make the format custom.
    void SetApertureWidth(double inches) { SetFilmValue(FilmWidth(), inches); }
    double GetApertureWidth() const { return FilmWidth().Get(); }
    void SetApertureHeight(double inches) { SetFilmValue(FilmHeight(), inches); }
    double GetApertureHeight() const { return FilmHeight().Get(); }
    void SetSqueezeRatio(double ratio) { SetFilmValue(FilmSqueezeRatio(), ratio); }
    double GetSqueezeRatio() const { return FilmSqueezeRatio().Get(); }
    /// What the field of view is an angle of.
    enum class Aperture : std::int32_t {
        kHorizontalAndVertical = 0,
        kHorizontal = 1,
        kVertical = 2,
        kFocalLength = 3,
    };
    void SetApertureMode(Aperture mode) { ApertureMode().Set(static_cast<std::int32_t>(mode)); }
    Aperture GetApertureMode() const { return static_cast<Aperture>(ApertureMode().Get()); }
    /// Degrees from millimetres and back, on this camera's film. 0 gives 0.
    double ComputeFieldOfView(double focalLength) const;
    double ComputeFocalLength(double fieldOfView) const;
    enum class Projection : std::int32_t { kPerspective = 0, kOrthogonal = 1 };
    void SetProjection(Projection type) { CameraProjectionType().Set(static_cast<std::int32_t>(type)); }
    Projection GetProjection() const { return static_cast<Projection>(CameraProjectionType().Get()); }

    // The clip planes. Setting one moves the other along when it would pass it.

    void SetNearPlane(double distance);
    double GetNearPlane() const { return NearPlane().Get(); }
    void SetFarPlane(double distance);
    double GetFarPlane() const { return FarPlane().Get(); }

    // Images behind and before the scene: the name under which a file lists a clip, and the clip's file.

    void SetBackgroundMediaName(FbxTextView name) { backgroundMediaName = name; }
    const FbxUtf8String& GetBackgroundMediaName() const { return backgroundMediaName; }
    void SetBackgroundFileName(FbxTextView name) { backgroundFileName = name; }
    const FbxUtf8String& GetBackgroundFileName() const { return backgroundFileName; }
    void SetForegroundMediaName(FbxTextView name) { foregroundMediaName = name; }
    const FbxUtf8String& GetForegroundMediaName() const { return foregroundMediaName; }
    void SetForegroundFileName(FbxTextView name) { foregroundFileName = name; }
    const FbxUtf8String& GetForegroundFileName() const { return foregroundFileName; }
    void SetForegroundTexture(FbxObject* texture) { ForegroundTexture().SetReferredObject(texture); }
    /// Callers include the header of the class.
    template <class T = FbxTexture>
    T* GetForegroundTexture() const {
        return ForegroundTexture().GetReferredObject<T>();
    }

    // The view, as a viewer needs it. The camera looks along the X axis of its node, unless the node has a
    // target or isn't animated: then towards that target, or the camera's point of interest.

    FbxVec4 EvaluatePosition(FbxTimeValue time = FbxTimeInfinite) const;
    FbxVec4 EvaluateLookAtPosition(FbxTimeValue time = FbxTimeInfinite) const;
    /// Remembers its answer: the next one doesn't point the other way.
    FbxVec4 EvaluateUpDirection(const FbxVec4& position, const FbxVec4& lookAt,
                                FbxTimeValue time = FbxTimeInfinite);
    /// For a view along -Z and a picture of that many pixels, across which the film lies. Without `byHeight`
    /// the view is as high as the picture is wide. The identity when film, lens or picture have no size.
    FbxMatrix4 ComputeProjectionMatrix(int width, int height, bool byHeight = true) const;
    /// From the scene to the square from -1 to 1 that stands for the picture. The other matrix is the inverse
    /// of where the camera's node is.
    FbxMatrix4 ComputeWorldToScreen(int width, int height, const FbxMatrix4& worldToCamera) const;
    /// The direction from the camera through a pixel, counted from the upper left corner. The projection is
    /// `byHeight` for pictures that are wider than high.
    FbxVec4 ComputeScreenToWorldRay(float x, float y, float width, float height,
                                    FbxTimeValue time = FbxTimeInfinite);
    bool IsPointInFrustum(const FbxMatrix4& worldToScreen, const FbxMatrix4& worldToCamera,
                          const FbxVec4& point) const;
    /// False only when all corners lie beyond one side of what the camera sees.
    bool IsBoundingBoxInFrustum(const FbxMatrix4& worldToScreen, const FbxMatrix4& worldToCamera,
                                std::span<const FbxVec4, 8> corners) const;

    void Reset();
    FbxObject& Copy(const FbxObject& other) override;
    FbxStringListT GetTypeFlags() const override;

    // Properties: kPosition and Position(), kUpVector and UpVector(), and so on.

#define FBX_PROPERTY(Type, Name) k##Name,
#define FBX_OBJECT(Name) k##Name,
    enum PropertyId {
        kBeforeFirst = FbxNodeAttribute::kPropertyEnd - 1,
        FBX_CAMERA_PROPERTIES(FBX_PROPERTY, FBX_OBJECT) kPropertyEnd
    };
#undef FBX_PROPERTY
#undef FBX_OBJECT

#define FBX_PROPERTY(Type, Name)        \
    FbxPropertyT<Type> Name() const {   \
        return Property<Type>(k##Name); \
    }
#define FBX_OBJECT(Name)          \
    FbxPropertyRef Name() const { \
        return Property(k##Name); \
    }
    FBX_CAMERA_PROPERTIES(FBX_PROPERTY, FBX_OBJECT)
#undef FBX_PROPERTY
#undef FBX_OBJECT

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

/// The axes of a view as rows: from the target to the eye, up, and to the left. Where `up` says nothing, some
/// other direction takes its place.
FbxTransformMatrix FbxComputeLookAtMatrix(const FbxVec4& eye, const FbxVec4& target, const FbxVec4& up);

}  // namespace fbxkit
