#include <algorithm>

#include "fbxkit/attributes/light.h"
#include "fbxkit/fileio/collada/cameras_and_lights.h"
#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

struct LightType {
    std::string_view name;
    FbxLight::Type type;
};
constexpr LightType kLightTypes[] = {{"directional", FbxLight::Type::kInfinite},
                                     {"point", FbxLight::Type::kPoint},
                                     {"spot", FbxLight::Type::kSpot}};

/// Makes the objects of one "light" element. Without an object, settings go to the scene's ambient light.
class LightImport {
public:
    LightImport(FbxColladaContext& context, const _xmlNode* element)
        : context(context),
          element(element),
          id(FbxXmlGetAttributeText(element, "id")),
          name(FbxXmlGetAttributeText(element, "name")) {}

    FbxLight* Run() {
        const _xmlNode* const common = FbxXmlFindChild(element, "technique_common");
        if (!common) {
            context.ReportError("No <technique_common> element found for light element ", '"', id, "\".");
            return nullptr;
        }
        for (const _xmlNode* type : FbxColladaChildren(common)) {
            if (!CreateLight(FbxColladaGetName(type))) return nullptr;
            for (const _xmlNode* setting : FbxColladaChildren(type)) ReadSetting(setting);
        }
        for (const _xmlNode* setting : FbxColladaChildren(FbxColladaFindTechnique(element, "MAYA")))
            ReadMayaSetting(setting);
        return light;
    }

private:
    bool CreateLight(std::string_view typeName) {
        light = nullptr;
        if (typeName == "ambient") return true;
        const auto type = std::ranges::find(kLightTypes, typeName, &LightType::name);
        if (type == std::end(kLightTypes)) {
            context.ReportWarning("Unknown light type: ", typeName);
            return false;
        }
        light = FbxLight::CreateInContainer(&context.scene, "");
        light->LightType().Set(type->type);
        FbxColladaSetNameAndId(*light, name, id);
        return true;
    }

    void ReadSetting(const _xmlNode* setting) {
        const std::string_view settingName = FbxColladaGetName(setting);
        if (settingName == "color") {
            FbxVec3 color{0, 0, 0};
            FbxColladaTextCursor(setting).ReadVec3(color);
            light ? SetColor(color, TargetPath(setting)) : AddAmbientColor(color);
        } else if (settingName == "falloff_angle") {
            if (light) SetNumber(light->OuterAngle(), setting);
        } else {
            context.ReportWarning("Unsupported light attribute <", settingName, "> on light ", '"', id, '"');
        }
    }

    void ReadMayaSetting(const _xmlNode* setting) {
        if (!FbxXmlNameIs(setting, "intensity")) {
            context.ReportWarning("Unsupported light parameter (MAYA technique): <",
                                  FbxColladaGetName(setting), "> on light element ", '"', id, '"');
        } else if (light) {
            SetNumber(light->Intensity(), setting, 100);
        }
    }

    FbxUtf8String TargetPath(const _xmlNode* setting) const {
        return FbxUtf8StringConcat(id, '/', FbxXmlGetAttributeText(setting, "sid"));
    }

    void SetNumber(FbxPropertyT<double> property, const _xmlNode* setting, double scale = 1) {
        property.Set(FbxColladaReadDouble(setting) * scale);
        context.animations.AnimateProperty(property, TargetPath(setting), {}, scale);
    }

    void SetColor(const FbxVec3& color, const FbxUtf8String& path) {
        light->Color().Set(color);
        context.animations.AnimateProperty(light->Color(), path);
        for (const auto& [suffix, channel] : {std::pair(".R", "X"), {".G", "Y"}, {".B", "Z"}})
            context.animations.AnimateProperty(light->Color(), path + suffix, channel);
    }

    void AddAmbientColor(const FbxVec3& color) {
        FbxGlobalSettings& settings = *context.scene.GetGlobalSettings();
        const FbxVec3 sum = settings.AmbientColor().Get();
        settings.AmbientColor().Set({sum.x + color.x, sum.y + color.y, sum.z + color.z});
    }

    FbxColladaContext& context;
    const _xmlNode* const element;
    const FbxUtf8String id;
    const FbxUtf8String name;
    FbxLight* light = nullptr;
};

}  // namespace

FbxLight* FbxColladaImportLight(FbxColladaContext& context, const _xmlNode* light) {
    return LightImport(context, light).Run();
}

}  // namespace fbxkit
