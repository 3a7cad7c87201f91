#pragma once

#include "fbxkit/attributes/camera.h"
#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {

/// Two cameras that stand for the eyes of a viewer, and the place between them.
///
/// The properties of the rig say where the eyes are. The eye cameras are objects of their own, which don't
/// follow it.
class FbxCameraStereo : public FbxCamera {
    FBX_OBJECT_CLASS(FbxCameraStereo, FbxCamera)
public:
    void SetLeftCamera(FbxCamera* camera) { LeftCamera().SetReferredObject(camera); }
    FbxCamera* GetLeftCamera() const { return LeftCamera().GetReferredObject<FbxCamera>(); }
    void SetRightCamera(FbxCamera* camera) { RightCamera().SetReferredObject(camera); }
    FbxCamera* GetRightCamera() const { return RightCamera().GetReferredObject<FbxCamera>(); }
    /// Connects film, focal length and clip planes of the rig to those of both eyes, whose values stay as
    /// they are. False when an eye is missing.
    bool ConnectProperties();

    /// From the space of an eye to that of the rig.
    FbxTransformMatrix GetLeftCameraLocalMatrix() const { return GetLocalMatrix(kLeftEye); }
    FbxTransformMatrix GetRightCameraLocalMatrix() const { return GetLocalMatrix(kRightEye); }
    /// From the space of an eye to the scene, at time 0. The identity when no node uses the rig.
    FbxTransformMatrix GetLeftCameraGlobalMatrix() const { return GetGlobalMatrix(kLeftEye); }
    FbxTransformMatrix GetRightCameraGlobalMatrix() const { return GetGlobalMatrix(kRightEye); }
    /// The shift of an eye's film in inches; 0 when the eye has no camera.
    double ComputeLeftFilmOffsetX() const;
    double ComputeRightFilmOffsetX() const;

    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kCameraStereo; }
    FbxStringListT GetTypeFlags() const override { return {"CameraStereo"}; }

    /// How the two eyes look at the scene.
    enum class Mode : std::int32_t {
        kNone,       // both eyes are where the rig is
        kConverged,  // turned towards the zero-parallax plane
        kOffAxis,    // parallel, with shifted films
        kParallel
    };

    // clang-format off
    enum PropertyId {
        kStereo = FbxCamera::kPropertyEnd, kInteraxialSeparation, kZeroParallax, kToeInAdjust,
        kFilmOffsetRightCam, kFilmOffsetLeftCam, kRightCamera, kLeftCamera, kPrecompFileName,
        kRelativePrecompFileName, kPropertyEnd
    };
    // clang-format on
    FbxPropertyT<Mode> Stereo() const { return Property<Mode>(kStereo); }
    /// The distance between the eyes.
    FbxPropertyT<double> InteraxialSeparation() const { return Property<double>(kInteraxialSeparation); }
    /// The distance from the rig to the plane that both eyes see in the same place.
    FbxPropertyT<double> ZeroParallax() const { return Property<double>(kZeroParallax); }
    /// Degrees by which each eye is turned further.
    FbxPropertyT<double> ToeInAdjust() const { return Property<double>(kToeInAdjust); }
    /// A further shift of each eye's film, in inches.
    FbxPropertyT<double> FilmOffsetRightCam() const { return Property<double>(kFilmOffsetRightCam); }
    FbxPropertyT<double> FilmOffsetLeftCam() const { return Property<double>(kFilmOffsetLeftCam); }
    FbxPropertyRef RightCamera() const { return Property(kRightCamera); }
    FbxPropertyRef LeftCamera() const { return Property(kLeftCamera); }
    FbxPropertyT<FbxUtf8String> PrecompFileName() const { return Property<FbxUtf8String>(kPrecompFileName); }
    FbxPropertyT<FbxUtf8String> RelativePrecompFileName() const {
        return Property<FbxUtf8String>(kRelativePrecompFileName);
    }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;

private:
    // Eyes by their side of the rig on its X axis.
    static constexpr double kLeftEye = -1.0;
    static constexpr double kRightEye = 1.0;
    FbxTransformMatrix GetLocalMatrix(double side) const;
    FbxTransformMatrix GetGlobalMatrix(double side) const;
    double ComputeFilmOffsetX(double side, const FbxCamera* camera, double ownOffset) const;
    double GetConvergence() const;
};

}  // namespace fbxkit
