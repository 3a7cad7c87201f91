#include "fbxkit/attributes/camera_stereo.h"

#include <cmath>

#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

constexpr auto kAnimatable = FbxPropertyFlag::kAnimatable;
constexpr const char* kModes[] = {"None", "Converged", "Off-axis", "Parallel"};

using Camera = FbxCameraStereo;
// clang-format off
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = Camera::kStereo, .name = "Stereo", .type = kEnumType, .enumNames = kModes},
    {.id = Camera::kInteraxialSeparation, .name = "InteraxialSeparation", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kZeroParallax, .name = "ZeroParallax", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kToeInAdjust, .name = "ToeInAdjust", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kFilmOffsetRightCam, .name = "FilmOffsetRightCam", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kFilmOffsetLeftCam, .name = "FilmOffsetLeftCam", .type = kNumberType, .flags = kAnimatable},
    {.id = Camera::kRightCamera, .name = "RightCamera", .type = kObjectType},
    {.id = Camera::kLeftCamera, .name = "LeftCamera", .type = kObjectType},
    {.id = Camera::kPrecompFileName, .name = "PrecompFileName", .type = kKStringType},
    {.id = Camera::kRelativePrecompFileName, .name = "RelativePrecompFileName", .type = kKStringType},
};
// clang-format on

}  // namespace

void FbxCameraStereo::ConstructProperties(FbxPropertyTable& table) {
    FbxCamera::ConstructProperties(table);
    table.DefineProperties<FbxCameraStereo>(kProperties);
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

/// The slope of an eye's view towards the point at which the rig looks at the zero-parallax plane. 0 for eyes
/// in one place, even when that plane is at distance 0.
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
