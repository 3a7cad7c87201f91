#include "fbxkit/conversion/scene_unit_conversion.h"

#include "fbxkit/animation/curve_node.h"
#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/conversion/conversion_nodes.h"
#include "fbxkit/conversion/scene_objects.h"
#include "fbxkit/conversion/scene_remapping.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/foundation/unit_scale.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

/// The unit, or centimetres for one of a senseless size: files can state anything, and transforms have to
/// stay finite.
FbxUnitScale MakeUsable(const FbxUnitScale& unit) {
    constexpr double kLargest = 0x1p52;
    const bool isUsable = unit.scaleFactor > 1 / kLargest && unit.scaleFactor < kLargest;
    return isUsable ? unit : FbxUnitScale::Centimeter;
}

// Attributes

void Scale(FbxPropertyT<double> length, double factor) {
    length.Set(length.Get() * factor);
}

/// Scales the animated intensity of a light that gets weaker with the distance, since distances become other
/// numbers.
void ConvertIntensity(const FbxLight& light, double factor, FbxCurveRemapper& curves) {
    double decay = 1;
    switch (light.DecayType().Get()) {
        case FbxLight::Decay::kLinear:
            decay = factor;
            break;
        case FbxLight::Decay::kQuadratic:
            decay = factor * factor;
            break;
        case FbxLight::Decay::kCubic:
            decay = factor * factor * factor;
            break;
        default:
            return;
    }
    for (int i = 0; auto* curveNode = light.Intensity().GetSrcObject<FbxAnimCurveNode>(i); ++i) {
        curves.Remap(*curveNode, FbxVectorMap::Scaling(decay));
    }
}

/// Converts the sizes that some files state in further properties of lights.
void ConvertPhotometricSizes(const FbxLight& light, double factor) {
    for (const char* name : {"illuminanceAt", "disc_radius", "cylinder_radius", "sphere_radius",
                             "rectangle_width", "rectangle_length"}) {
        Scale(FbxPropertyT<double>(light.FindProperty(name)), factor);
    }
    FbxPropertyT<FbxVec3> axis(light.FindProperty("cylinder_axis"));
    axis.Set(FbxVectorMap::Scaling(factor).Apply(axis.Get()));
}

void ConvertLight(const FbxLight& light, double factor, const FbxUnitConversionOptions& options,
                  FbxCurveRemapper& curves) {
    if (options.scaleLightIntensity) ConvertIntensity(light, factor, curves);
    if (options.scalePhotometricProperties) ConvertPhotometricSizes(light, factor);
}

void ConvertAttributes(const FbxNode& root, double factor, const FbxUnitConversionOptions& options,
                       FbxSceneRemapper& remapper) {
    if (!FbxHasObjectsOf<FbxCamera, FbxLight, FbxSkin>(root)) return;
    for (const FbxNodeAttribute* attribute : FbxCollectAttributesBelow(root)) {
        if (attribute->GetAttributeType() == FbxNodeAttributeType::kLight) {
            ConvertLight(static_cast<const FbxLight&>(*attribute), factor, options, remapper.GetCurves());
        } else if (attribute->GetAttributeType() == FbxNodeAttributeType::kCamera) {
            if (!options.scaleCameraClipPlanes) continue;
            const FbxCamera& camera = static_cast<const FbxCamera&>(*attribute);
            Scale(camera.NearPlane(), factor);
            Scale(camera.FarPlane(), factor);
        } else if (options.scaleSkinClusters) {
            remapper.RemapSkins(*attribute);
        }
    }
}

// Scenes

FbxScalingOptions GetScalingOptions(const FbxUnitScale& target, const FbxUnitConversionOptions& options) {
    return {.limits = options.scaleLimits,
            .nodesBelow = options.scaleRrsDescendants,
            .multiplier = target.GetMultiplier()};
}

void ConvertScene(FbxScene& scene, const FbxUnitScale& source, const FbxUnitScale& target, FbxNode* carrier,
                  const FbxUnitConversionOptions& options) {
    if (source.IsEqual(target)) return;
    const double factor = FbxUnitScale::ComputeFactor(source, target);
    FbxSceneRemapper remapper(FbxVectorMap::Scaling(factor));
    remapper.RemapScene(scene, carrier, GetScalingOptions(target, options));
    ConvertAttributes(carrier ? *carrier : *scene.GetRootNode(), factor, options, remapper);
}

}  // namespace

void FbxConvertSceneUnit(FbxScene* scene, const FbxUnitScale& target,
                         const FbxUnitConversionOptions& options) {
    if (!scene || !scene->GetRootNode()) return;
    FbxGlobalSettings& settings = *scene->GetGlobalSettings();
    const FbxUnitScale source = MakeUsable(settings.GetUnitScale());
    ConvertScene(*scene, source, target, nullptr, options);
    settings.SetOriginalUnitScale(source);
    settings.SetUnitScale(target);
}

void FbxConvertSceneUnitUnderRoot(FbxScene* scene, FbxNode* fbxRoot, const FbxUnitScale& target,
                                  const FbxUnitConversionOptions& options) {
    if (!scene || !FbxIsFbxRootNode(fbxRoot)) return;
    FbxGlobalSettings& settings = *scene->GetGlobalSettings();
    ConvertScene(*scene, MakeUsable(settings.GetUnitScale()), target, fbxRoot, options);
    settings.SetUnitScale(target);
}

void FbxConvertChildrenUnit(FbxNode& root, const FbxUnitScale& source, const FbxUnitScale& target,
                            const FbxUnitConversionOptions& options) {
    if (source.IsEqual(target)) return;
    const double factor = FbxUnitScale::ComputeFactor(source, target);
    FbxSceneRemapper remapper(FbxVectorMap::Scaling(factor));
    remapper.RemapChildren(root, GetScalingOptions(target, options));
    ConvertAttributes(root, factor, options, remapper);
}

}  // namespace fbxkit
