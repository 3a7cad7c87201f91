#include "fbxkit/attributes/camera.h"

#include <algorithm>
#include <cmath>

#include "fbxkit/shading/texture.h"

namespace fbxkit {
namespace {

constexpr auto kAnimatable = FbxPropertyFlag::kAnimatable;

// clang-format off
constexpr const char* kAspectRatioModeNames[] = {"Window Size", "Fixed Ratio", "Fixed Resolution", "Fixed Width", "Fixed Height"};
constexpr const char* kFilmFormatIndexNames[] = {"Aperture Format", "16mm Theatrical", "Super 16mm", "35mm Academy", "35mm TV Projection", "35mm Full Aperture", "35mm 185 Projection", "35mm Anamorphic", "70mm Projection", "VistaVision", "DynaVision", "IMax"};
constexpr const char* kFilmRollOrderNames[] = {"Rotate-Translate", "Translate-Rotate"};
constexpr const char* kApertureModeNames[] = {"Horizontal And Vertical", "Horizontal", "Vertical", "Focal Length"};
constexpr const char* kGateFitNames[] = {"No Fit", "Vertical Fit", "Horizontal Fit", "Fill Fit", "Overscan Fit", "Stretch Fit"};
constexpr const char* kCameraFormatNames[] = {"Custom Format", "D1 NTSC", "NTSC", "PAL", "D1 PAL", "HD", "640 x 480", "320 x 200", "320 x 240", "128 x 128", "Full Screen"};
constexpr const char* kPlaneModeNames[] = {"Disabled", "Always", "When Media"};
constexpr const char* kPlaneDistanceModeNames[] = {"Relative To Interest", "Absolute From Camera"};
constexpr const char* kSafeAreaDisplayStyleNames[] = {"Round", "Square"};
constexpr const char* kCameraProjectionTypeNames[] = {"Perspective", "Orthogonal"};
constexpr const char* kFocusSourceNames[] = {"Camera Interest", "Specific Distance"};
constexpr const char* kFrameSamplingTypeNames[] = {"Uniform", "Stochastic"};

using Camera = FbxCamera;
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = Camera::kPosition, .name = "Position", .type = kVectorType, .flags = kAnimatable},
    {.id = Camera::kUpVector, .name = "UpVector", .type = kVectorType, .value = {0.0, 1.0, 0.0}, .flags = kAnimatable},
    {.id = Camera::kInterestPosition, .name = "InterestPosition", .type = kVectorType, .flags = kAnimatable},
    {.id = Camera::kRoll, .name = "Roll", .type = kRollType, .flags = kAnimatable},
    {.id = Camera::kOpticalCenterX, .name = "OpticalCenterX", .type = kOpticalCenterXType, .flags = kAnimatable},
    {.id = Camera::kOpticalCenterY, .name = "OpticalCenterY", .type = kOpticalCenterYType, .flags = kAnimatable},
    {.id = Camera::kBackgroundColor, .name = "BackgroundColor", .type = kColorType, .value = {0.63, 0.63, 0.63}, .flags = kAnimatable},
    {.id = Camera::kTurnTable, .name = "TurnTable", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kDisplayTurnTableIcon, .name = "DisplayTurnTableIcon", .type = kBoolType},
    {.id = Camera::kUseMotionBlur, .name = "UseMotionBlur", .type = kBoolType},
    {.id = Camera::kUseRealTimeMotionBlur, .name = "UseRealTimeMotionBlur", .type = kBoolType, .value = true},
    {.id = Camera::kMotionBlurIntensity, .name = "Motion Blur Intensity", .type = kNumberType, .value = 1.0, .flags = kAnimatable},
    {.id = Camera::kAspectRatioMode, .name = "AspectRatioMode", .type = kEnumType, .enumNames = kAspectRatioModeNames},
    {.id = Camera::kAspectWidth, .name = "AspectWidth", .type = kNumberType, .value = 320.0},
    {.id = Camera::kAspectHeight, .name = "AspectHeight", .type = kNumberType, .value = 200.0},
    {.id = Camera::kPixelAspectRatio, .name = "PixelAspectRatio", .type = kNumberType, .value = 1.0, .minimum = 0.05, .maximum = 20.0},
    {.id = Camera::kFilmOffsetX, .name = "FilmOffsetX", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kFilmOffsetY, .name = "FilmOffsetY", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kFilmWidth, .name = "FilmWidth", .type = kNumberType, .value = 0.816},
    {.id = Camera::kFilmHeight, .name = "FilmHeight", .type = kNumberType, .value = 0.612},
    {.id = Camera::kFilmAspectRatio, .name = "FilmAspectRatio", .type = kNumberType, .value = 0.816 / 0.612},
    {.id = Camera::kFilmSqueezeRatio, .name = "FilmSqueezeRatio", .type = kNumberType, .value = 1.0},
    {.id = Camera::kFilmFormatIndex, .name = "FilmFormatIndex", .type = kEnumType, .enumNames = kFilmFormatIndexNames},
    {.id = Camera::kPreScale, .name = "PreScale", .type = kNumberType, .value = 1.0, .flags = kAnimatable},
    {.id = Camera::kFilmTranslateX, .name = "FilmTranslateX", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kFilmTranslateY, .name = "FilmTranslateY", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kFilmRollPivotX, .name = "FilmRollPivotX", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kFilmRollPivotY, .name = "FilmRollPivotY", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kFilmRollValue, .name = "FilmRollValue", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kFilmRollOrder, .name = "FilmRollOrder", .type = kEnumType, .enumNames = kFilmRollOrderNames},
    {.id = Camera::kApertureMode, .name = "ApertureMode", .type = kEnumType, .value = 2, .enumNames = kApertureModeNames},
    {.id = Camera::kGateFit, .name = "GateFit", .type = kEnumType, .enumNames = kGateFitNames},
    {.id = Camera::kFieldOfView, .name = "FieldOfView", .type = kFieldOfViewType, .value = 25.115f, .flags = kAnimatable, .minimum = 1.0, .maximum = 179.0},
    {.id = Camera::kFieldOfViewX, .name = "FieldOfViewX", .type = kFieldOfViewXType, .value = 40.0, .flags = kAnimatable, .minimum = 1.0, .maximum = 179.0},
    {.id = Camera::kFieldOfViewY, .name = "FieldOfViewY", .type = kFieldOfViewYType, .value = 40.0, .flags = kAnimatable, .minimum = 1.0, .maximum = 179.0},
    {.id = Camera::kFocalLength, .name = "FocalLength", .type = kNumberType, .value = 34.89327621672628, .flags = kAnimatable},
    {.id = Camera::kCameraFormat, .name = "CameraFormat", .type = kEnumType, .enumNames = kCameraFormatNames},
    {.id = Camera::kUseFrameColor, .name = "UseFrameColor", .type = kBoolType},
    {.id = Camera::kFrameColor, .name = "FrameColor", .type = kColorType, .value = {0.3, 0.3, 0.3}},
    {.id = Camera::kShowName, .name = "ShowName", .type = kBoolType, .value = true},
    {.id = Camera::kShowInfoOnMoving, .name = "ShowInfoOnMoving", .type = kBoolType, .value = true},
    {.id = Camera::kShowGrid, .name = "ShowGrid", .type = kBoolType, .value = true},
    {.id = Camera::kShowOpticalCenter, .name = "ShowOpticalCenter", .type = kBoolType},
    {.id = Camera::kShowAzimut, .name = "ShowAzimut", .type = kBoolType, .value = true},
    {.id = Camera::kShowTimeCode, .name = "ShowTimeCode", .type = kBoolType},
    {.id = Camera::kShowAudio, .name = "ShowAudio", .type = kBoolType},
    {.id = Camera::kAudioColor, .name = "AudioColor", .type = kVectorType, .value = {0.0, 1.0, 0.0}},
    {.id = Camera::kNearPlane, .name = "NearPlane", .type = kNumberType, .value = 10.0, .minimum = 0.001, .maximum = 600000.0},
    {.id = Camera::kFarPlane, .name = "FarPlane", .type = kNumberType, .value = 4000.0, .minimum = 0.001, .maximum = 600000.0},
    {.id = Camera::kAutoComputeClipPanes, .name = "AutoComputeClipPanes", .type = kBoolType},
    {.id = Camera::kViewCameraToLookAt, .name = "ViewCameraToLookAt", .type = kBoolType, .value = true},
    {.id = Camera::kViewFrustumNearFarPlane, .name = "ViewFrustumNearFarPlane", .type = kBoolType},
    {.id = Camera::kViewFrustumBackPlaneMode, .name = "ViewFrustumBackPlaneMode", .type = kEnumType, .value = 2, .enumNames = kPlaneModeNames},
    {.id = Camera::kBackPlaneDistance, .name = "BackPlaneDistance", .type = kNumberType, .value = 4000.0, .flags = kAnimatable},
    {.id = Camera::kBackPlaneDistanceMode, .name = "BackPlaneDistanceMode", .type = kEnumType, .value = 1, .enumNames = kPlaneDistanceModeNames},
    {.id = Camera::kViewFrustumFrontPlaneMode, .name = "ViewFrustumFrontPlaneMode", .type = kEnumType, .value = 2, .enumNames = kPlaneModeNames},
    {.id = Camera::kFrontPlaneDistance, .name = "FrontPlaneDistance", .type = kNumberType, .value = 10.0, .flags = kAnimatable},
    {.id = Camera::kFrontPlaneDistanceMode, .name = "FrontPlaneDistanceMode", .type = kEnumType, .value = 1, .enumNames = kPlaneDistanceModeNames},
    {.id = Camera::kLockMode, .name = "LockMode", .type = kBoolType},
    {.id = Camera::kLockInterestNavigation, .name = "LockInterestNavigation", .type = kBoolType},
    {.id = Camera::kBackPlateFitImage, .name = "BackPlateFitImage", .type = kBoolType},
    {.id = Camera::kBackPlateCrop, .name = "BackPlateCrop", .type = kBoolType},
    {.id = Camera::kBackPlateCenter, .name = "BackPlateCenter", .type = kBoolType, .value = true},
    {.id = Camera::kBackPlateKeepRatio, .name = "BackPlateKeepRatio", .type = kBoolType, .value = true},
    {.id = Camera::kBackgroundAlphaTreshold, .name = "BackgroundAlphaTreshold", .type = kNumberType, .value = 0.5},
    {.id = Camera::kShowBackplate, .name = "ShowBackplate", .type = kBoolType, .value = true},
    {.id = Camera::kBackPlaneOffsetX, .name = "BackPlaneOffsetX", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kBackPlaneOffsetY, .name = "BackPlaneOffsetY", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kBackPlaneRotation, .name = "BackPlaneRotation", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kBackPlaneScaleX, .name = "BackPlaneScaleX", .type = kNumberType, .value = 1.0, .flags = kAnimatable},
    {.id = Camera::kBackPlaneScaleY, .name = "BackPlaneScaleY", .type = kNumberType, .value = 1.0, .flags = kAnimatable},
    {.id = Camera::kBackgroundTexture, .name = "Background Texture", .type = kObjectType},
    {.id = Camera::kFrontPlateFitImage, .name = "FrontPlateFitImage", .type = kBoolType, .value = true},
    {.id = Camera::kFrontPlateCrop, .name = "FrontPlateCrop", .type = kBoolType},
    {.id = Camera::kFrontPlateCenter, .name = "FrontPlateCenter", .type = kBoolType, .value = true},
    {.id = Camera::kFrontPlateKeepRatio, .name = "FrontPlateKeepRatio", .type = kBoolType, .value = true},
    {.id = Camera::kForegroundOpacity, .name = "Foreground Opacity", .type = kNumberType, .value = 1.0},
    {.id = Camera::kShowFrontplate, .name = "ShowFrontplate", .type = kBoolType, .value = true},
    {.id = Camera::kFrontPlaneOffsetX, .name = "FrontPlaneOffsetX", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kFrontPlaneOffsetY, .name = "FrontPlaneOffsetY", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kFrontPlaneRotation, .name = "FrontPlaneRotation", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kFrontPlaneScaleX, .name = "FrontPlaneScaleX", .type = kNumberType, .value = 1.0, .flags = kAnimatable},
    {.id = Camera::kFrontPlaneScaleY, .name = "FrontPlaneScaleY", .type = kNumberType, .value = 1.0, .flags = kAnimatable},
    {.id = Camera::kForegroundTexture, .name = "Foreground Texture", .type = kObjectType},
    {.id = Camera::kDisplaySafeArea, .name = "DisplaySafeArea", .type = kBoolType},
    {.id = Camera::kDisplaySafeAreaOnRender, .name = "DisplaySafeAreaOnRender", .type = kBoolType},
    {.id = Camera::kSafeAreaDisplayStyle, .name = "SafeAreaDisplayStyle", .type = kEnumType, .value = 1, .enumNames = kSafeAreaDisplayStyleNames},
    {.id = Camera::kSafeAreaAspectRatio, .name = "SafeAreaAspectRatio", .type = kNumberType, .value = 1.33333333333333},
    {.id = Camera::kUse2DMagnifierZoom, .name = "Use2DMagnifierZoom", .type = kBoolType},
    {.id = Camera::kMagnifierZoom, .name = "2D Magnifier Zoom", .type = kNumberType, .value = 100.0, .flags = kAnimatable},
    {.id = Camera::kMagnifierX, .name = "2D Magnifier X", .type = kNumberType, .value = 50.0, .flags = kAnimatable},
    {.id = Camera::kMagnifierY, .name = "2D Magnifier Y", .type = kNumberType, .value = 50.0, .flags = kAnimatable},
    {.id = Camera::kCameraProjectionType, .name = "CameraProjectionType", .type = kEnumType, .enumNames = kCameraProjectionTypeNames},
    {.id = Camera::kOrthoZoom, .name = "OrthoZoom", .type = kNumberType, .value = 1.0},
    {.id = Camera::kUseRealTimeDOFAndAA, .name = "UseRealTimeDOFAndAA", .type = kBoolType},
    {.id = Camera::kUseDepthOfField, .name = "UseDepthOfField", .type = kBoolType},
    {.id = Camera::kFocusSource, .name = "FocusSource", .type = kEnumType, .enumNames = kFocusSourceNames},
    {.id = Camera::kFocusAngle, .name = "FocusAngle", .type = kNumberType, .value = 3.5},
    {.id = Camera::kFocusDistance, .name = "FocusDistance", .type = kNumberType, .value = 200.0},
    {.id = Camera::kUseAntialiasing, .name = "UseAntialiasing", .type = kBoolType},
    {.id = Camera::kAntialiasingIntensity, .name = "AntialiasingIntensity", .type = kNumberType, .value = 0.77777},
    {.id = Camera::kAntialiasingMethod, .name = "AntialiasingMethod", .type = kEnumType, .enumNames = kFocusSourceNames},
    {.id = Camera::kUseAccumulationBuffer, .name = "UseAccumulationBuffer", .type = kBoolType},
    {.id = Camera::kFrameSamplingCount, .name = "FrameSamplingCount", .type = kIntegerType, .value = 7},
    {.id = Camera::kFrameSamplingType, .name = "FrameSamplingType", .type = kEnumType, .value = 1, .enumNames = kFrameSamplingTypeNames},
};
// clang-format on

/// The picture formats that the property "CameraFormat" names after "Custom Format".
struct PictureFormat {
    double width;
    double height;
    double pixelRatio;
};
constexpr PictureFormat kPictureFormats[] = {
    {720, 486, 0.8999999999775},    {640, 480, 0.999999999975},     {570, 486, 1.1368421052347366},
    {720, 576, 1.06666666664},      {1920, 1080, 0.99999999995625}, {640, 480, 0.999999999975},
    {320, 200, 0.8333333333124999}, {320, 240, 0.999999999975},     {128, 128, 1.3333333333},
    {1280, 1024, 1.06666666664},
};

/// The film formats that the property "FilmFormatIndex" names after "Aperture Format", in inches.
struct FilmFormat {
    double width;
    double height;
    double squeezeRatio = 1.0;
};
constexpr FilmFormat kFilmFormats[] = {
    {0.404, 0.295},      {0.493, 0.292}, {0.864, 0.63},  {0.816, 0.612}, {0.98, 0.735},  {0.825, 0.446},
    {0.864, 0.732, 2.0}, {2.066, 0.906}, {1.485, 0.991}, {2.08, 1.48},   {2.772, 2.072},
};

template <class Format, std::size_t count>
const Format* FindFormat(const Format (&formats)[count], std::int32_t index) {
    return index >= 1 && static_cast<std::size_t>(index) <= count ? &formats[index - 1] : nullptr;
}

// Unlike std::clamp this also works for limits in the wrong order, which anybody may set.
double ClampToLimits(const FbxPropertyRef& property, double value) {
    return std::max(std::min(value, property.GetMaxLimit()), property.GetMinLimit());
}

/// The side of the film that the field of view is measured on, in millimetres.
double GetFilmSize(const FbxCamera& camera) {
    if (camera.GetApertureMode() == FbxCamera::Aperture::kVertical) {
        return camera.FilmHeight().Get() * FbxCamera::kMillimetresPerInch;
    }
    return camera.FilmWidth().Get() * FbxCamera::kMillimetresPerInch * camera.FilmSqueezeRatio().Get();
}

}  // namespace

void FbxCamera::ConstructProperties(FbxPropertyTable& table) {
    FbxNodeAttribute::ConstructProperties(table);
    table.DefineProperties<FbxCamera>(kProperties);
}

FbxStringListT FbxCamera::GetTypeFlags() const {
    return {"Camera"};
}

FbxObject& FbxCamera::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxNodeAttribute::Copy(other);
    const auto& camera = static_cast<const FbxCamera&>(other);
    backgroundMediaName = camera.backgroundMediaName;
    backgroundFileName = camera.backgroundFileName;
    foregroundMediaName = camera.foregroundMediaName;
    foregroundFileName = camera.foregroundFileName;
    return *this;
}

// The picture

bool FbxCamera::SetAspect(Aspect mode, double width, double height) {
    constexpr double kLeastRatio = 0.001;
    constexpr double kLeastSize = 1.0;
    const auto setSize = [this](double newWidth, double newHeight) {
        AspectWidth().Set(newWidth);
        AspectHeight().Set(newHeight);
    };
    switch (mode) {
        case Aspect::kWindowSize:
            setSize(width, height);
            break;
        case Aspect::kFixedRatio:
            setSize(std::max(kLeastRatio, width), 1.0);
            break;
        case Aspect::kFixedResolution:
            setSize(std::max(kLeastSize, width), std::max(kLeastSize, height));
            break;
        case Aspect::kFixedWidth:
            setSize(std::max(kLeastSize, width), std::max(kLeastRatio, height));
            break;
        case Aspect::kFixedHeight:
            setSize(std::max(kLeastRatio, width), std::max(kLeastSize, height));
            break;
    }
    CameraFormat().Set(0);
    return AspectRatioMode().Set(static_cast<std::int32_t>(mode));
}

void FbxCamera::SetPixelRatio(double ratio) {
    if (ratio == GetPixelRatio()) return;
    PixelAspectRatio().Set(ClampToLimits(PixelAspectRatio(), ratio));
    CameraFormat().Set(0);
}

double FbxCamera::ScaleByPixelCounts(std::uint32_t pixels, std::uint32_t basePixels, double length) {
    const double ratio = static_cast<double>(std::max(pixels, 1U)) / std::max(basePixels, 1U);
    return length / ratio;
}

void FbxCamera::SetFormat(std::int32_t format) {
    const PictureFormat* preset = FindFormat(kPictureFormats, format);
    if (!preset) {
        CameraFormat().Set(0);
        return;
    }
    const Aspect mode = GetAspectRatioMode();
    SetAspect(Aspect::kFixedResolution, preset->width, preset->height);
    SetPixelRatio(preset->pixelRatio);
    CameraFormat().Set(format);

    // The same picture as the former mode states it.
    if (mode == Aspect::kFixedRatio) {
        AspectWidth().Set(preset->width / preset->height * GetPixelRatio());
        AspectHeight().Set(1.0);
    } else if (mode == Aspect::kFixedWidth) {
        AspectHeight().Set(preset->height / preset->width);
    } else if (mode == Aspect::kFixedHeight) {
        AspectWidth().Set(preset->width / preset->height);
    } else {
        return;
    }
    AspectRatioMode().Set(static_cast<std::int32_t>(mode));
}

FbxTexture* FbxCamera::GetForegroundTexture() const {
    return ForegroundTexture().GetReferredObject<FbxTexture>();
}

// Film and lens

void FbxCamera::SetApertureFormat(std::int32_t format) {
    const FilmFormat* preset = FindFormat(kFilmFormats, format);
    FilmFormatIndex().Set(preset ? format : 0);
    if (preset) {
        FilmWidth().Set(preset->width);
        FilmHeight().Set(preset->height);
        FilmSqueezeRatio().Set(preset->squeezeRatio);
    }
    FilmAspectRatio().Set(FilmWidth().Get() / FilmHeight().Get());
}

void FbxCamera::SetFilmValue(FbxPropertyT<double> property, double value) {
    if (value == property.Get()) return;
    property.Set(std::max(0.0001, value));
    SetApertureFormat(0);
}

double FbxCamera::ComputeFieldOfView(double focalLength) const {
    if (focalLength == 0.0) return 0.0;
    return std::atan(GetFilmSize(*this) / focalLength * 0.5) * 2.0 * kDegreesPerRadian;
}

double FbxCamera::ComputeFocalLength(double fieldOfView) const {
    if (fieldOfView == 0.0) return 0.0;
    return GetFilmSize(*this) / std::tan(fieldOfView * kRadiansPerDegree * 0.5) * 0.5;
}

// Clip planes

void FbxCamera::SetNearPlane(double distance) {
    NearPlane().Set(ClampToLimits(NearPlane(), distance));
    FarPlane().Set(std::max(GetFarPlane(), GetNearPlane()));
}

void FbxCamera::SetFarPlane(double distance) {
    FarPlane().Set(ClampToLimits(FarPlane(), distance));
    NearPlane().Set(std::min(GetFarPlane(), GetNearPlane()));
}

}  // namespace fbxkit
