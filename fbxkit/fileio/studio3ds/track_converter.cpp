#include "fbxkit/fileio/studio3ds/track_converter.h"

#include <algorithm>
#include <cmath>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/key_algorithms.h"
#include "fbxkit/fileio/sampled_curves.h"
#include "fbxkit/fileio/studio3ds/scene_axes.h"
#include "fbxkit/mathematics/rotation_order.h"
#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {
namespace {

float GetChannel(double number, std::size_t) {
    return static_cast<float>(number);
}
float GetChannel(const FbxVec3& vector, std::size_t channel) {
    return static_cast<float>(FbxVec4(vector)[static_cast<int>(channel)]);
}

/// Answers a curve without keys for each number of the property.
std::vector<FbxAnimCurve*> MakeCurves(const FbxPropertyRef& property, FbxAnimLayer& layer, int keyCount) {
    std::vector<FbxAnimCurve*> curves;
    const FbxAnimCurveNode* const node = FbxAnimateProperty(property, layer);
    for (int channel = 0; node && channel < node->GetChannelCount(); ++channel) {
        curves.push_back(node->GetCurve(channel));
        curves.back()->KeyClear();
        curves.back()->ReserveKeys(keyCount);
    }
    return curves;
}

/// Adds the keys up, as each one turns on from the one before. Angles count whole turns: it goes in steps so
/// small that each has one closest angle.
class Turn {
public:
    FbxVec3 operator()(const Fbx3dsAxisAngle& key) {
        FbxVec4 axis(Fbx3dsToSceneAxes(key.axis));
        axis.Normalize3();
        const double degrees = -key.angle * kDegreesPerRadian;
        const double stepCount = std::min(kMostSteps, std::ceil(std::fabs(degrees) / kLargestStep));
        const FbxQuat step(axis, degrees / stepCount);
        for (int i = 0; i < stepCount && axis.SquaredLength3() != 0; ++i) {
            rotation = step.Product(rotation);
            rotation.Normalize();
            FbxVec4 next = FbxQuatToEulerDegrees(rotation);
            FbxUnrollEulerXYZ(next, angles);
            angles = next;
        }
        return {angles.x, angles.y, angles.z};
    }

private:
    static constexpr double kLargestStep = 60, kMostSteps = 60;

    FbxQuat rotation;
    FbxVec4 angles;
};

}  // namespace

template <class Value, class Number, class Convert>
std::vector<FbxAnimCurve*> Fbx3dsTrackConverter::ConvertTrack(const Fbx3dsTrack<Value>& track,
                                                              FbxPropertyT<Number>& property,
                                                              const Number& otherwise,
                                                              const Convert& convert) const {
    property.Set(track.empty() ? otherwise : Convert(convert)(track.front().value));
    if (track.empty() || !layer) return {};

    const std::int64_t frameTicks = FbxTimeModeTicksPerFrame(FbxTimeMode::kFps30);
    const std::vector<FbxAnimCurve*> curves = MakeCurves(property, *layer, static_cast<int>(track.size()));
    Convert convertKey(convert);
    std::int64_t lastFrame = INT64_MIN;
    int keyCount = 0;
    for (const auto& [key, value] : track) {
        if (key.frame <= lastFrame) continue;
        lastFrame = key.frame;
        const Number number = convertKey(value);
        for (std::size_t channel = 0; channel < curves.size(); ++channel) {
            curves[channel]->KeySetTCB(keyCount, FbxTimeValue(key.frame * frameTicks),
                                       GetChannel(number, channel), key.tension, key.continuity, key.bias);
        }
        ++keyCount;
    }
    return curves;
}

/// Keys go whose absence hardly shows beside the whole movement.
void Fbx3dsTrackConverter::ReduceKeys(const std::vector<FbxAnimCurve*>& curves) const {
    constexpr float kPartOfMovement = 0.01F, kLargestTolerance = 1;
    if (!reduceKeys) return;
    float movement = 0;
    for (const FbxAnimCurve* curve : curves) {
        const auto [lowest, highest] = std::ranges::minmax(curve->GetKeyValues());
        movement = std::max(movement, highest - lowest);
    }
    const float tolerance = std::min(kPartOfMovement * movement, kLargestTolerance);
    for (FbxAnimCurve* curve : curves) FbxReduceFittedKeys(*curve, tolerance, 0, curve->KeyGetCount() - 1);
}

void Fbx3dsTrackConverter::ConvertPositionTrack(const Fbx3dsTrack<Fbx3dsPoint>& track,
                                                FbxPropertyT<FbxVec3> property,
                                                const Fbx3dsPoint& otherwise) const {
    const auto convert = [this](const Fbx3dsPoint& point) { return Fbx3dsToSceneAxes(point, scale); };
    ReduceKeys(ConvertTrack(track, property, convert(otherwise), convert));
}

void Fbx3dsTrackConverter::ConvertRotationTrack(const Fbx3dsTrack<Fbx3dsAxisAngle>& track,
                                                FbxPropertyT<FbxVec3> property) const {
    ReduceKeys(ConvertTrack(track, property, FbxVec3(), Turn()));
}

void Fbx3dsTrackConverter::ConvertScaleTrack(const Fbx3dsTrack<Fbx3dsPoint>& track,
                                             FbxPropertyT<FbxVec3> property) const {
    ReduceKeys(ConvertTrack(track, property, FbxVec3{1, 1, 1}, &Fbx3dsToSceneScaling));
}

void Fbx3dsTrackConverter::ConvertColorTrack(const Fbx3dsTrack<Fbx3dsColor>& track,
                                             FbxPropertyT<FbxVec3> property,
                                             const Fbx3dsColor& otherwise) const {
    ReduceKeys(ConvertTrack(track, property, Fbx3dsToSceneColor(otherwise), &Fbx3dsToSceneColor));
}

void Fbx3dsTrackConverter::ConvertAngleTrack(const Fbx3dsTrack<float>& track, FbxPropertyT<double> property,
                                             double otherwise) const {
    ReduceKeys(ConvertTrack(track, property, otherwise, [](float angle) { return double(angle); }));
}

}  // namespace fbxkit
