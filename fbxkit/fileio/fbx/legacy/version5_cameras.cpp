#include "fbxkit/fileio/fbx/legacy/version5_cameras.h"

#include "fbxkit/attributes/camera.h"
#include "fbxkit/fileio/fbx/fields/keywords.h"
#include "fbxkit/fileio/fbx/objects/model_fields.h"

namespace fbxkit {
namespace {

/// The names of the picture formats, in the order of their numbers. Other names are 0, a custom format.
constexpr std::string_view kFormats[] = {"",        "D1 NTSC", "NTSC",    "PAL",     "D1 PAL",     "HD",
                                         "640x480", "320x200", "320x240", "128x128", "Full Screen"};
constexpr std::string_view kFilmFormats[] = {"",
                                             "16mm Theatrical",
                                             "Super 16mm",
                                             "35mm Academy",
                                             "35mm TV Projection",
                                             "35mm Full Aperture",
                                             "35mm 1.85 Projection",
                                             "35mm Anamorphic",
                                             "70mm Projection",
                                             "VistaVision",
                                             "Dynavision",
                                             "Imax"};

/// A field that became a property, and what cameras without the field have.
template <class T>
struct Row {
    const char* field;
    FbxPropertyT<T> (FbxCamera::*property)() const;
    T absent;
};
constexpr Row<double> kNumbers[] = {
    {"Roll", &FbxCamera::Roll, 0},
    {"BackgroundTreshold", &FbxCamera::BackgroundAlphaTreshold, 0.5},
    {"ViewFrustumPlaneDistance", &FbxCamera::BackPlaneDistance, 100},
    {"FieldOfViewXProperty", &FbxCamera::FieldOfViewX, 40},
    {"FieldOfViewYProperty", &FbxCamera::FieldOfViewY, 40},
    {"OpticalCenterXProperty", &FbxCamera::OpticalCenterX, 0},
    {"OpticalCenterYProperty", &FbxCamera::OpticalCenterY, 0},
    {"TurnTable", &FbxCamera::TurnTable, 0},
};
constexpr Row<std::int32_t> kModes[] = {
    {"Type", &FbxCamera::CameraProjectionType, 0},
    {"ApertureMode", &FbxCamera::ApertureMode, 0},
    {"ViewFrustumPlane", &FbxCamera::ViewFrustumBackPlaneMode, 2},
    {"ViewFrustumPlaneDistanceMode", &FbxCamera::BackPlaneDistanceMode, 0},
    {"SafeAreaStyle", &FbxCamera::SafeAreaDisplayStyle, 1},
};
constexpr Row<bool> kFlags[] = {
    {"CameraLock", &FbxCamera::LockMode, false},
    {"ForegroundTransparent", &FbxCamera::ShowFrontplate, true},
    {"ViewLookAt", &FbxCamera::ViewCameraToLookAt, true},
    {"ViewFrustum", &FbxCamera::ViewFrustumNearFarPlane, false},
    {"ShowGrid", &FbxCamera::ShowGrid, true},
    {"ShowAzimut", &FbxCamera::ShowAzimut, true},
    {"ShowName", &FbxCamera::ShowName, true},
    {"ShowTimeCode", &FbxCamera::ShowTimeCode, false},
    {"DisplaySafeArea", &FbxCamera::DisplaySafeArea, false},
    {"DisplaySafeAreaOnRender", &FbxCamera::DisplaySafeAreaOnRender, false},
    {"UseFrameColor", &FbxCamera::UseFrameColor, false},
};
struct ColorRow {
    const char* field;
    FbxPropertyT<FbxVec3> (FbxCamera::*property)() const;
};
constexpr ColorRow kColors[] = {
    {"BackGroundColor", &FbxCamera::BackgroundColor},
    {"FrameColor", &FbxCamera::FrameColor},
};

void ReadPicture(FbxFieldFile& file, int version, FbxCamera& camera) {
    constexpr int kFirstVersionWithFractions = 117;
    const auto readSize = [&](std::string_view field) {
        return version < kFirstVersionWithFractions ? file.ReadIntField(field) : file.ReadDoubleField(field);
    };
    const double height = readSize("AspectH");
    const double width = readSize("AspectW");
    const auto mode = static_cast<FbxCamera::Aspect>(file.ReadIntField("AspectType"));
    if (width > 0 && height > 0) camera.SetAspect(mode, width, height);
    camera.SetPixelRatio(file.ReadDoubleField("PixelRatio", 1));
    if (const auto format = ReadKeyword<std::int32_t>(file, "FormatName", kFormats)) camera.SetFormat(format);
}

void ReadFilm(FbxFieldFile& file, FbxCamera& camera) {
    double size[2];
    const bool hasSize = file.ReadDoublesField("CameraAperture", size);
    if (hasSize) {
        camera.SetApertureWidth(size[0]);
        camera.SetApertureHeight(size[1]);
    }
    if (const double ratio = file.ReadDoubleField("SqueezeRatio"); ratio > 0) camera.SetSqueezeRatio(ratio);
    const std::string_view absentFormat = hasSize ? "" : "35mm TV Projection";
    const std::string_view format = file.ReadStringField("ApertureFormat", absentFormat);
    camera.SetApertureFormat(std::max(FindKeyword(kFilmFormats, FbxObject::StripTypePrefix(format)), 0));
}

void ReadLens(FbxFieldFile& file, int version, FbxCamera& camera) {
    constexpr int kFirstVersionWithFocalLength = 210;
    camera.SetNearPlane(file.ReadDoubleField("NearPlane", 10));
    camera.SetFarPlane(file.ReadDoubleField("FarPlane", 4000));
    if (version < kFirstVersionWithFocalLength) {
        camera.FieldOfView().Set(file.ReadDoubleField("Aperture"));
    } else {
        camera.FocalLength().Set(file.ReadDoubleField("FocalLength", 35));
    }
}

void ReadBackground(FbxFieldFile& file, int version, FbxCamera& camera) {
    constexpr int kFirstVersionWithMedia = 200;
    if (version >= kFirstVersionWithMedia) {
        camera.SetBackgroundMediaName(FbxObject::StripTypePrefix(file.ReadStringField("Media")));
    } else {
        const std::string_view texture = file.ReadStringField("BackgroundTexture");
        camera.SetBackgroundFileName(file.ReadStringField("VideoClipTexture", texture));
    }
    enum { kFit = 1, kCenter = 2, kKeepRatio = 4, kCrop = 8 };
    const int mode = file.ReadIntField("DisplayMode", kCenter | kKeepRatio);
    camera.BackPlateFitImage().Set((mode & kFit) != 0);
    camera.BackPlateCenter().Set((mode & kCenter) != 0);
    camera.BackPlateKeepRatio().Set((mode & kKeepRatio) != 0);
    camera.BackPlateCrop().Set((mode & kCrop) != 0);
}

void ReadLensEffects(FbxFieldFile& file, const FbxCamera& camera) {
    if (file.OpenField("DepthOfField")) {
        camera.UseDepthOfField().Set(file.NextBool());
        camera.FocusSource().Set(file.NextInt());
        camera.FocusAngle().Set(file.NextDouble());
        camera.FocusDistance().Set(file.NextDouble());
        file.CloseField();
    }
    if (file.OpenField("Antialiasing")) {
        camera.UseAntialiasing().Set(file.NextBool());
        camera.AntialiasingMethod().Set(file.NextInt());
        camera.AntialiasingIntensity().Set(file.NextDouble());
        file.CloseField();
    }
    if (file.OpenField("OverSampling")) {
        camera.FrameSamplingCount().Set(file.NextInt());
        camera.FrameSamplingType().Set(file.NextInt());
        camera.UseAccumulationBuffer().Set(file.NextBool());
        file.CloseField();
    }
    camera.UseRealTimeDOFAndAA().Set(file.ReadIntField("UseOverSamplingTime", 1) == 0);
}

}  // namespace

void ReadFbx5CameraFields(FbxFieldFile& file, FbxCamera& camera) {
    const int version = file.ReadIntField("Version");
    ReadCameraFields(file, camera);
    ReadPicture(file, version, camera);
    ReadFilm(file, camera);
    ReadLens(file, version, camera);
    ReadBackground(file, version, camera);
    for (const auto& [field, property, absent] : kNumbers) {
        (camera.*property)().Set(file.ReadDoubleField(field, absent));
    }
    for (const auto& [field, property, absent] : kModes) {
        (camera.*property)().Set(file.ReadIntField(field, absent));
    }
    for (const auto& [field, property, absent] : kFlags) {
        (camera.*property)().Set(file.ReadBoolField(field, absent));
    }
    for (const auto& [field, property] : kColors) {
        FbxVec3 color;
        if (file.ReadDouble3Field(field, color)) (camera.*property)().Set(color);
    }
    if (const FbxFieldBlock block(file, "CameraAndLens"); block) ReadLensEffects(file, camera);
}

}  // namespace fbxkit
