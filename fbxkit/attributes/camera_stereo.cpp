#include "fbxkit/attributes/camera_stereo.h"

#include <cmath>

#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

constexpr auto kAnimatable = FbxPropertyFlag::kAnimatable;
constexpr const char* kModes[] = {"None", "Converged", "Off-axis", "Parallel"};

using Camera = FbxCameraStereo;
constexpr FbxPropertyDefinition kProperties[] = {
    {Camera::kStereo, "Stereo", kEnumType, {}, 0, kModes},
    {Camera::kInteraxialSeparation, "InteraxialSeparation", kNumberType, {}, kAnimatable},
    {Camera::kZeroParallax, "ZeroParallax", kNumberType, {}, kAnimatable},
    {Camera::kToeInAdjust, "ToeInAdjust", kNumberType, {}, kAnimatable},
    {Camera::kFilmOffsetRightCam, "FilmOffsetRightCam", kNumberType, {}, kAnimatable},
    {Camera::kFilmOffsetLeftCam, "FilmOffsetLeftCam", kNumberType, {}, kAnimatable},
    {Camera::kRightCamera, "RightCamera", kObjectType},
    {Camera::kLeftCamera, "LeftCamera", kObjectType},
    {Camera::kPrecompFileName, "PrecompFileName", kKStringType},
    {Camera::kRelativePrecompFileName, "RelativePrecompFileName", kKStringType},
};

}  // namespace

void FbxCameraStereo::ConstructProperties(FbxPropertyTable& table) {
    FbxCamera::ConstructProperties(table);
    table.DefineProperties(kProperties);
}

bool FbxCameraStereo::ConnectProperties() {
    FbxCamera* const eyes[] = {GetLeftCamera(), GetRightCamera()};
    if (!eyes[0] || !eyes[1]) return false;
    for (const FbxCamera* eye : eyes) {
        eye->FocalLength().ConnectSrc(FocalLength());
        eye->FarPlane().ConnectSrc(FarPlane());
        eye->NearPlane().ConnectSrc(NearPlane());
        eye->FilmWidth().ConnectSrc(FilmWidth());
        eye->FilmHeight().ConnectSrc(FilmHeight());
        eye->FilmSqueezeRatio().ConnectSrc(FilmSqueezeRatio());
    }
    return true;
}

/// The slope from an eye to where the rig looks at the zero-parallax plane. Eyes in one place look alike,
/// also when the plane is as near as they are.
double FbxCameraStereo::GetConvergence() const {
    const double separation = InteraxialSeparation().Get();
    return separation == 0.0 ? 0.0 : separation / (ZeroParallax().Get() * 2.0);
}

FbxTransformMatrix FbxCameraStereo::GetLocalMatrix(double side) const {
    const Mode mode = Stereo().Get();
    const double distance = mode == Mode::kNone ? 0.0 : InteraxialSeparation().Get() * 0.5;
    double angle = 0.0;
    if (mode == Mode::kOffAxis || mode == Mode::kConverged) angle = ToeInAdjust().Get();
    if (mode == Mode::kConverged) angle += std::atan(GetConvergence()) * kDegreesPerRadian;
    return {{side * distance, 0, 0, 0}, {0, side * angle, 0, 0}, {1, 1, 1, 0}};
}

FbxTransformMatrix FbxCameraStereo::GetGlobalMatrix(double side) const {
    const FbxNode* node = GetNode();
    if (!node) return {};
    return node->ComputeGlobalTransformAt(FbxTimeValue(0)).Product(GetLocalMatrix(side));
}

double FbxCameraStereo::ComputeLeftFilmOffsetX() const {
    return ComputeFilmOffsetX(kLeftEye, GetLeftCamera(), FilmOffsetLeftCam().Get());
}

double FbxCameraStereo::ComputeRightFilmOffsetX() const {
    return ComputeFilmOffsetX(kRightEye, GetRightCamera(), FilmOffsetRightCam().Get());
}

double FbxCameraStereo::ComputeFilmOffsetX(double side, const FbxCamera* camera, double ownOffset) const {
    if (!camera) return 0.0;
    switch (Stereo().Get()) {
        case Mode::kNone:
        case Mode::kParallel:
            return 0.0;
        case Mode::kConverged:
            return ownOffset;
        case Mode::kOffAxis:
            return ownOffset - side * FocalLength().Get() * GetConvergence() / kMillimetresPerInch;
    }
    return camera->FilmOffsetX().Get();
}

}  // namespace fbxkit
