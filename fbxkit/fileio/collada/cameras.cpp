#include <algorithm>
#include <cmath>
#include <optional>

#include "fbxkit/attributes/camera.h"
#include "fbxkit/fileio/collada/cameras_and_lights.h"
#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// What a camera takes from several parameters together.
struct View {
    std::optional<double> fieldX;
    std::optional<double> fieldY;
    double width = 0;
    double height = 0;
};

void SetAspectRatio(FbxCamera& camera, double ratio) {
    if (!(ratio > 0) || std::isinf(ratio)) return;
    const double width = camera.AspectWidth().Get();
    camera.SetAspect(FbxCamera::Aspect::kWindowSize, width, width / ratio);
    camera.SetApertureWidth(camera.GetApertureHeight() * ratio);
}

template <class Target>
struct Parameter {
    std::string_view name;
    void (*set)(Target& target, double value);
};

constexpr Parameter<FbxCamera> kCameraParameters[] = {
    {"znear", [](FbxCamera& camera, double value) { camera.SetNearPlane(value); }},
    {"zfar", [](FbxCamera& camera, double value) { camera.SetFarPlane(value); }},
    {"xmag", [](FbxCamera& camera, double value) { camera.OrthoZoom().Set(value); }},
    {"ymag", [](FbxCamera& camera, double value) { camera.OrthoZoom().Set(value); }},
    {"aspect_ratio", SetAspectRatio},
};
constexpr Parameter<View> kViewParameters[] = {
    {"xfov", [](View& view, double value) { view.fieldX = value; }},
    {"yfov", [](View& view, double value) { view.fieldY = value; }},
    {"LEFT", [](View& view, double value) { view.width -= value; }},
    {"RIGHT", [](View& view, double value) { view.width += value; }},
    {"BOTTOM", [](View& view, double value) { view.height -= value; }},
    {"TOP", [](View& view, double value) { view.height += value; }},
};
constexpr Parameter<FbxCamera> kTechniqueParameters[] = {
    {"vertical_aperture", [](FbxCamera& camera, double value) { camera.SetApertureHeight(value); }},
    {"horizontal_aperture", [](FbxCamera& camera, double value) { camera.SetApertureWidth(value); }},
    {"lens_squeeze", [](FbxCamera& camera, double value) { camera.SetSqueezeRatio(value); }},
};

template <class Target, std::size_t count>
bool SetParameter(Target& target, const _xmlNode* element, const Parameter<Target> (&parameters)[count]) {
    const auto found = std::ranges::find(parameters, FbxColladaGetName(element), &Parameter<Target>::name);
    if (found == std::end(parameters)) return false;
    found->set(target, FbxColladaReadDouble(element));
    return true;
}

/// A negative field of view stands for none.
void ApplyView(const View& view, FbxCamera& camera) {
    if (view.width != 0 && view.height != 0)
        camera.SetAspect(FbxCamera::Aspect::kWindowSize, std::abs(view.width), std::abs(view.height));
    const bool hasX = view.fieldX.value_or(-1) >= 0;
    const bool hasY = view.fieldY.value_or(-1) >= 0;
    if (hasX && hasY) {
        camera.SetApertureMode(FbxCamera::Aperture::kHorizontalAndVertical);
        camera.FieldOfViewX().Set(*view.fieldX);
        camera.FieldOfViewY().Set(*view.fieldY);
    } else if (hasX || hasY) {
        camera.SetApertureMode(hasX ? FbxCamera::Aperture::kHorizontal : FbxCamera::Aperture::kVertical);
        camera.FieldOfView().Set(hasX ? *view.fieldX : *view.fieldY);
    }
}

void ReadProjection(FbxColladaContext& context, const _xmlNode* projection, std::string_view id,
                    FbxCamera& camera) {
    const std::string_view type = FbxColladaGetName(projection);
    const bool isOrthogonal = type == "orthographic";
    if (!isOrthogonal && type != "perspective")
        context.ReportWarning("Unknown camera type: ", type, ". Camera type will be set to Perspective.");
    camera.SetProjection(isOrthogonal ? FbxCamera::Projection::kOrthogonal
                                      : FbxCamera::Projection::kPerspective);

    View view;
    for (const _xmlNode* element : FbxColladaChildren(projection)) {
        if (!SetParameter(camera, element, kCameraParameters) &&
            !SetParameter(view, element, kViewParameters)) {
            context.ReportWarning("Unrecognized camera parameter: ", FbxColladaGetName(element));
        }
        if (FbxXmlNameIs(element, "xfov") || FbxXmlNameIs(element, "yfov")) {
            context.animations.AnimateProperty(
                camera.FieldOfView(), FbxUtf8StringConcat(id, '/', FbxXmlGetAttributeText(element, "sid")));
        }
    }
    ApplyView(view, camera);
}

}  // namespace

FbxCamera* FbxColladaImportCamera(FbxColladaContext& context, const _xmlNode* element) {
    const FbxUtf8String id = FbxXmlGetAttributeText(element, "id");
    FbxCamera& camera = *FbxCamera::CreateInContainer(&context.scene, "");
    FbxColladaSetNameAndId(camera, FbxXmlGetAttributeText(element, "name"), id);

    const _xmlNode* const optics = FbxXmlFindChild(element, "optics");
    const _xmlNode* const common = FbxXmlFindChild(optics, "technique_common");
    if (!common) {
        context.ReportError("No <", optics ? "technique_common" : "optics",
                            "> element found for camera element with ID ", '"', id, "\".");
        return nullptr;
    }
    for (const _xmlNode* projection : FbxColladaChildren(common))
        ReadProjection(context, projection, id, camera);
    camera.InterestPosition().Set({0, 0, -1});
    camera.FocusDistance().Set(5.0);

    for (const _xmlNode* technique : FbxColladaChildren(optics, "technique")) {
        for (const _xmlNode* parameter : FbxColladaChildren(technique)) {
            if (!SetParameter(camera, parameter, kTechniqueParameters)) {
                context.ReportWarning("Unrecognized camera technique parameter: ",
                                      FbxColladaGetName(parameter));
            }
        }
    }
    return &camera;
}

}  // namespace fbxkit
