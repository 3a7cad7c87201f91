#include "fbxkit/fileio/collada/materials.h"

#include <algorithm>

#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/shaders.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/fileio/collada/textures.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/implementation.h"
#include "fbxkit/shading/surface_phong.h"

namespace fbxkit {
namespace {

// --- The values of channels -------------------------------------------------

/// The element that holds the value of a channel: the channel itself, or that of the parameter that it names.
/// Null for an unknown parameter.
const _xmlNode* FindValueHolder(const FbxColladaContext& context, const _xmlNode* channel) {
    const _xmlNode* const param = FbxXmlFindChild(channel, "param");
    return param ? context.paramScopes.FindParam(FbxXmlGetAttributeText(param, "ref")) : channel;
}

/// Channels have colors, parameters have vectors.
const _xmlNode* FindColor(const _xmlNode* holder) {
    for (const char* name : {"color", "float4", "float3"}) {
        if (const _xmlNode* const color = FbxXmlFindChild(holder, name)) return color;
    }
    return nullptr;
}

void ReadValue(const _xmlNode* holder, FbxPropertyT<double> property) {
    property.Set(FbxColladaReadDouble(FbxXmlFindChild(holder, "float")));
}

void ReadValue(const _xmlNode* holder, FbxPropertyT<FbxVec3> property) {
    FbxVec3 color{0, 0, 0};
    FbxColladaTextCursor(FindColor(holder)).ReadVec3(color);
    property.Set(color);
}

/// Connects the texture of a channel, if it has one.
bool ReadTexture(FbxColladaContext& context, const _xmlNode* channel, FbxPropertyRef property) {
    const _xmlNode* const element = FbxXmlFindChild(channel, "texture");
    if (!element) return false;
    if (FbxFileTexture* const texture = FbxColladaImportTexture(context, element))
        property.ConnectSrcObject(texture);
    return true;
}

template <class T>
void ReadParam(FbxColladaContext& context, const _xmlNode* channel, FbxPropertyT<T> property) {
    const _xmlNode* const holder = FindValueHolder(context, channel);
    if (!holder) return;
    if (holder != channel || !ReadTexture(context, channel, property)) ReadValue(holder, property);
}

// --- Transparency -----------------------------------------------------------

/// How the colour and the amount of a document make one transparency.
struct OpaqueMode {
    std::string_view name;
    bool usesAlpha;      // instead of the colour
    bool statesOpacity;  // 1 is opaque
};
constexpr OpaqueMode kOpaqueModes[] = {
    {"A_ONE", true, true}, {"A_ZERO", true, false}, {"RGB_ONE", false, true}, {"RGB_ZERO", false, false}};

void ReadTransparency(const FbxColladaContext& context, const _xmlNode* model, FbxSurfaceLambert& material) {
    const _xmlNode* const transparency = FbxXmlFindChild(model, "transparency");
    const _xmlNode* const transparent = FbxXmlFindChild(model, "transparent");
    const _xmlNode* const color = FindColor(FindValueHolder(context, transparent));
    FbxUtf8String modeName = FbxXmlGetAttributeText(transparent, "opaque");
    if (modeName.IsEmpty()) modeName = "A_ONE";
    if (FbxXmlFindChild(transparent, "texture") && modeName != "RGB_ZERO")
        context.ReportWarning("Unsupported opaque mode for transparent texture: ", '"', modeName, '"');
    if (!transparency && !color) return;

    const auto mode = std::ranges::find(kOpaqueModes, modeName.View(), &OpaqueMode::name);
    if (mode == std::end(kOpaqueModes)) {
        context.ReportWarning("Invalid opaque mode ", '"', modeName, '"');
        return;
    }
    double amount = transparency ? FbxColladaReadDouble(FindValueHolder(context, transparency)) : 1.0;
    // Some applications write 0 for opaque surfaces. Nobody saves one that can't be seen.
    if (mode->statesOpacity && amount == 0) amount = 1;
    FbxVec4 value{1, 1, 1, 1};
    if (color && !FbxColladaTextCursor(color).ReadVec4(value)) value.w = 1;  // three numbers have no alpha
    const auto combine = [&](double component) {
        const double product = (mode->usesAlpha ? value.w : component) * amount;
        return mode->statesOpacity ? 1 - product : product;
    };
    material.TransparentColor().Set({combine(value.x), combine(value.y), combine(value.z)});
    material.TransparencyFactor().Set(1.0);
}

// --- Channels ---------------------------------------------------------------

template <class Material>
struct ColorChannel {
    std::string_view name;
    FbxPropertyT<FbxVec3> (Material::*color)() const;
    FbxPropertyT<double> (Material::*factor)() const;
};
constexpr ColorChannel<FbxSurfaceLambert> kMattChannels[] = {
    {"emission", &FbxSurfaceLambert::EmissiveColor, &FbxSurfaceLambert::EmissiveFactor},
    {"ambient", &FbxSurfaceLambert::AmbientColor, &FbxSurfaceLambert::AmbientFactor},
    {"diffuse", &FbxSurfaceLambert::DiffuseColor, &FbxSurfaceLambert::DiffuseFactor}};
constexpr ColorChannel<FbxSurfacePhong> kGlossyChannels[] = {
    {"specular", &FbxSurfacePhong::SpecularColor, &FbxSurfacePhong::SpecularFactor},
    {"reflective", &FbxSurfacePhong::ReflectionColor, &FbxSurfacePhong::ReflectionFactor}};

template <class Material, std::size_t count>
bool ReadColorChannel(FbxColladaContext& context, const _xmlNode* channel, const Material& material,
                      const ColorChannel<Material> (&channels)[count]) {
    const auto found = std::ranges::find(channels, FbxColladaGetName(channel), &ColorChannel<Material>::name);
    if (found == std::end(channels)) return false;
    ReadParam(context, channel, (material.*found->color)());
    (material.*found->factor)().Set(1.0);
    return true;
}

bool ReadGlossyChannel(FbxColladaContext& context, const _xmlNode* channel, const FbxSurfacePhong& material) {
    if (FbxXmlNameIs(channel, "shininess")) {
        ReadParam(context, channel, material.ShininessExponent());
    } else if (FbxXmlNameIs(channel, "reflectivity")) {
        ReadParam(context, channel, material.ReflectionFactor());
    } else {
        return ReadColorChannel(context, channel, material, kGlossyChannels);
    }
    return true;
}

/// What matt materials have no use for, or what is read elsewhere.
bool IsIgnoredChannel(std::string_view name) {
    constexpr std::string_view kIgnored[] = {"transparency", "index_of_refraction", "reflective",
                                             "reflectivity"};
    return std::ranges::find(kIgnored, name) != std::end(kIgnored);
}

void ReadChannel(FbxColladaContext& context, const _xmlNode* channel, FbxSurfaceLambert& material) {
    if (ReadColorChannel(context, channel, material, kMattChannels)) return;
    const auto* const phong = material.As<FbxSurfacePhong>();
    if (phong && ReadGlossyChannel(context, channel, *phong)) return;
    const std::string_view name = FbxColladaGetName(channel);
    if (name == "transparent") {
        ReadTexture(context, channel, material.TransparentColor());
    } else if (!IsIgnoredChannel(name)) {
        context.ReportWarning("Material parameter not supported: ", name);
    }
}

// --- Effects ----------------------------------------------------------------

/// The element that the effect describes its surface in. Images and parameters may stand before it.
const _xmlNode* FindShadingModel(const _xmlNode* technique) {
    constexpr std::string_view kOthers[] = {"asset", "annotate", "image", "newparam", "extra"};
    for (const _xmlNode* child : FbxColladaChildren(technique)) {
        if (std::ranges::find(kOthers, FbxColladaGetName(child)) == std::end(kOthers)) return child;
    }
    return nullptr;
}

FbxSurfaceLambert* CreateMaterial(const FbxColladaContext& context, std::string_view model,
                                  std::string_view name) {
    if (FbxEqualNoCase(model, "lambert")) return FbxSurfaceLambert::CreateInContainer(&context.scene, name);
    if (!FbxEqualNoCase(model, "phong")) {
        context.ReportWarning("A <material> element with type ", '"', model, '"',
                              " is converted to Phong material.");
    }
    return FbxSurfacePhong::CreateInContainer(&context.scene, name);
}

FbxSurfaceMaterial* ImportCommonProfile(FbxColladaContext& context, const _xmlNode* technique,
                                        std::string_view name) {
    const _xmlNode* const model = FindShadingModel(technique);
    if (!model) return nullptr;
    FbxSurfaceLambert* const material = CreateMaterial(context, FbxColladaGetName(model), name);
    ReadTransparency(context, model, *material);
    for (const _xmlNode* channel : FbxColladaChildren(model)) ReadChannel(context, channel, *material);
    return material;
}

/// Answers the object of the effect that an <instance_effect> element names; null for none. Materials share
/// that object, but a material that sets parameters of the effect gets a copy.
FbxObject* FindEffect(FbxColladaContext& context, const _xmlNode* instance) {
    const FbxUtf8String id = FbxColladaGetUrl(instance).id;
    const FbxColladaItem* const item = context.FindItem(id);
    const bool isOwn = FbxXmlFindChild(instance, "setparam") && item && FbxXmlNameIs(item->element, "effect");
    if (!isOwn) return context.FindLibraryObject(FbxColladaLibrary::kEffects, id);
    return context.MayRead(item->element, "materials") ? FbxColladaImportEffect(context, item->element)
                                                       : nullptr;
}

/// Of several materials for one symbol, the first counts.
FbxColladaMaterialBinding ReadBinding(FbxColladaContext& context, const _xmlNode* instance) {
    const _xmlNode* const element = FbxXmlFindChild(instance, "bind_material");
    const _xmlNode* technique = FbxXmlFindChild(element, "technique_common");
    if (!technique) technique = FbxXmlFindChild(element, "technique");

    Vector<FbxUtf8String> symbols;
    HashMap<FbxUtf8String, FbxSurfaceMaterial*> materials;
    for (const _xmlNode* use : FbxColladaChildren(technique, "instance_material")) {
        FbxObject* const object =
            context.FindLibraryObject(FbxColladaLibrary::kMaterials, FbxColladaGetTargetId(use));
        auto* const material = object ? object->As<FbxSurfaceMaterial>() : nullptr;
        FbxUtf8String symbol = FbxXmlGetAttributeText(use, "symbol");
        if (material && materials.emplace(symbol, material).second) symbols.push_back(std::move(symbol));
    }
    FbxColladaMaterialBinding binding = {&context.NumberSymbols(symbols),
                                         Vector<FbxSurfaceMaterial*>(symbols.size())};
    for (const auto& [symbol, number] : *binding.symbols) binding.materials[number] = materials.at(symbol);
    return binding;
}

}  // namespace

FbxSurfaceMaterial* FbxColladaImportEffect(FbxColladaContext& context, const _xmlNode* effect) {
    const _xmlNode* const extra = FbxXmlFindChild(effect, "extra");
    if (FbxXmlGetAttributeText(extra, "type") == "import") {
        if (const _xmlNode* const shader = FbxColladaFindTechnique(extra, "NVIDIA_FXCOMPOSER"))
            return FbxColladaImportShader(context, shader);
    }
    const FbxColladaParamScope effectScope(context.paramScopes, effect);
    const _xmlNode* const profile = FbxXmlFindChild(effect, "profile_COMMON");
    const _xmlNode* const technique = FbxXmlFindChild(profile, "technique");
    const FbxColladaParamScope profileScope(context.paramScopes, profile);
    const FbxColladaParamScope techniqueScope(context.paramScopes, technique);
    return ImportCommonProfile(context, technique, FbxXmlGetAttributeText(effect, "name"));
}

/// Materials that share an effect are one object, with the name of the last one.
FbxSurfaceMaterial* FbxColladaImportMaterial(FbxColladaContext& context, const _xmlNode* material) {
    const FbxUtf8String id = FbxXmlGetAttributeText(material, "id");
    const _xmlNode* const instance = FbxXmlFindChild(material, "instance_effect");
    if (!instance) {
        context.ReportError("No <instance_effect> element found for the <material> element with ID ", '"', id,
                            '"');
        return nullptr;
    }
    const FbxColladaParamScope scope(context.paramScopes, instance);
    FbxObject* const effect = FindEffect(context, instance);
    auto* const surface = effect ? effect->As<FbxSurfaceMaterial>() : nullptr;
    if (!surface) return nullptr;
    FbxColladaSetNameAndId(*surface, FbxXmlGetAttributeText(material, "name"), id);
    if (auto* const implementation = surface->GetDefaultImplementation())
        implementation->SetName(surface->GetNameAsString() + "_Implementation");
    return surface;
}

const FbxColladaMaterialSymbols& FbxColladaBindMaterials(FbxColladaContext& context, FbxNode& node,
                                                         const _xmlNode* instance) {
    const auto [place, isNew] = context.materialBindings.try_emplace(instance);
    FbxColladaMaterialBinding& binding = place->second;
    if (isNew) binding = ReadBinding(context, instance);
    node.RemoveAllMaterials();
    for (FbxSurfaceMaterial* material : binding.materials) node.ConnectSrcObject(material);
    return *binding.symbols;
}

}  // namespace fbxkit
