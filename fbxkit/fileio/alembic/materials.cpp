#include "fbxkit/fileio/alembic/materials.h"

#include <algorithm>
#include <cmath>

#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_phong.h"

namespace fbxkit {
namespace {

/// The larger the eccentricity, the wider the highlight.
double EccentricityToShininess(double eccentricity) {
    if (eccentricity < 0.05) return 300;
    return static_cast<float>(0.5 * std::pow(std::min(static_cast<float>(eccentricity), 0.5F), -2.106F));
}

/// Inputs of shaders, and what they are for a material. A matt one lacks some of the properties.
constexpr struct Input {
    std::string_view name;
    std::string_view property;
    std::uint32_t extent = 3;  // 3 for a colour
    double (*convert)(double number) = nullptr;
} kInputs[] = {
    {"ambientColor", "AmbientColor"},
    {"color", "DiffuseColor"},
    {"transparency", "TransparentColor"},
    {"incandescence", "EmissiveColor"},
    {"specularColor", "SpecularColor"},
    {"diffuse", "DiffuseFactor", 1},
    {"cosinePower", "ShininessExponent", 1},
    {"eccentricity", "ShininessExponent", 1, &EccentricityToShininess},
};

const Input* FindInput(std::string_view name) {
    const auto found = std::ranges::find(kInputs, name, &Input::name);
    return found == std::end(kInputs) ? nullptr : found;
}

/// Archives have the parts of a node with and without a dot before the name.
const FbxOgawaProperty* FindPart(const FbxOgawaCompound& node, std::string_view dottedName) {
    const FbxOgawaProperty* const part = node.Find(dottedName);
    return part ? part : node.Find(dottedName.substr(1));
}

/// Shaders are transparent by their colour alone, materials by colour and factor.
void UseTransparency(FbxSurfaceLambert& material, const Input& input) {
    if (input.name == "transparency") material.TransparencyFactor().Set(1.0);
}

class MaterialConverter {
public:
    MaterialConverter(FbxOgawaArchive& archive, FbxScene& scene, std::string_view name, double time)
        : archive(archive), scene(scene), name(name), time(time) {}

    /// Of several shaders the first one counts. Files may stand before or behind the shaders that use them.
    FbxSurfaceMaterial* Convert(const FbxOgawaCompound& network) {
        struct Shader {
            FbxOgawaCompound node;
            FbxSurfaceLambert* material;
        };
        Vector<Shader> shaders;
        for (const FbxOgawaProperty& property : network.GetProperties()) {
            FbxOgawaCompound node = archive.ReadCompound(&property);
            const FbxUtf8String type = ReadType(property, node);
            if (type == "file") {
                files.try_emplace(property.name, ReadFileName(node));
            } else if (FbxSurfaceLambert* const material = CreateMaterial(type)) {
                shaders.push_back({std::move(node), material});
            }
        }
        for (const auto& [node, material] : shaders) {
            ReadParameters(node, *material);
            ConnectTextures(node, *material);
        }
        return shaders.empty() ? nullptr : shaders.front().material;
    }

private:
    FbxUtf8String ReadType(const FbxOgawaProperty& property, const FbxOgawaCompound& node) {
        const FbxOgawaProperty* const type = FindPart(node, ".type");
        const Vector<FbxUtf8String> texts = type ? archive.ReadTexts(*type, 0) : Vector<FbxUtf8String>();
        return texts.empty() ? FbxUtf8String(FbxOgawaFindMetadata(property.metadata, "type")) : texts.front();
    }

    FbxSurfaceLambert* CreateMaterial(std::string_view type) {
        archive.SpendObject(name.size());
        if (type == "lambert") return FbxSurfaceLambert::CreateInContainer(&scene, name);
        if (type == "phong" || type == "blinn") return FbxSurfacePhong::CreateInContainer(&scene, name);
        return nullptr;
    }

    void ReadParameters(const FbxOgawaCompound& node, FbxSurfaceLambert& material) {
        const FbxOgawaCompound parameters = archive.ReadCompound(FindPart(node, ".params"));
        for (const FbxOgawaProperty& parameter : parameters.GetProperties()) {
            const Input* const input = FindInput(parameter.name);
            if (!input || parameter.kind != FbxOgawaProperty::Kind::kScalar ||
                parameter.type != FbxOgawaType::kFloat32 || parameter.extent != input->extent)
                continue;
            const Vector<float> numbers = archive.ReadSampleAt<float>(parameter, time);
            FbxPropertyRef property = material.FindProperty(input->property);
            if (input->extent == 3) {
                property.Set(FbxVec3{numbers[0], numbers[1], numbers[2]});
            } else {
                property.Set(input->convert ? input->convert(numbers[0]) : double{numbers[0]});
            }
            UseTransparency(material, *input);
        }
    }

    FbxUtf8String ReadFileName(const FbxOgawaCompound& node) {
        const FbxOgawaCompound parameters = archive.ReadCompound(FindPart(node, ".params"));
        const FbxOgawaProperty* const fileName = parameters.Find("fileTextureName");
        const Vector<FbxUtf8String> texts =
            fileName ? archive.ReadTexts(*fileName, 0) : Vector<FbxUtf8String>();
        return texts.empty() ? FbxUtf8String() : texts.front();
    }

    /// The texts are pairs: an input, and "node.output" for what it gets.
    void ConnectTextures(const FbxOgawaCompound& node, FbxSurfaceLambert& material) {
        const FbxOgawaProperty* const connections = FindPart(node, ".connections");
        if (!connections) return;
        const Vector<FbxUtf8String> texts = archive.ReadTexts(*connections, 0);
        for (std::size_t i = 0; i + 1 < texts.size(); i += 2) {
            const std::string_view source = texts[i + 1];
            const auto file = files.find(source.substr(0, source.find('.')));
            const Input* const input = FindInput(texts[i]);
            if (file == files.end() || !input) continue;
            FbxPropertyRef property = material.FindProperty(input->property);
            if (!property.IsValid()) continue;
            constexpr std::uint64_t kSizePerCharacter = 200;  // the file is looked for in several places
            archive.SpendObject(file->second.GetLength(), kSizePerCharacter);
            FbxFileTexture* const texture = FbxFileTexture::CreateInContainer(&scene, "");
            texture->SetFileName(file->second);
            if (input->name == "color") property.Set(FbxVec3{1, 1, 1});
            UseTransparency(material, *input);
            property.ConnectSrcObject(texture);
        }
    }

    FbxOgawaArchive& archive;
    FbxScene& scene;
    std::string_view name;
    const double time;                               // seconds
    HashMap<std::string_view, FbxUtf8String> files;  // by the names of their nodes
};

}  // namespace

FbxSurfaceMaterial* FbxAlembicConvertMaterial(FbxOgawaArchive& archive, const FbxOgawaObject& object,
                                              FbxScene& scene, double time) {
    const FbxOgawaCompound properties = archive.ReadProperties(object);
    const FbxOgawaCompound material = archive.ReadCompound(properties.Find(".material"));
    const FbxOgawaCompound network = archive.ReadCompound(FindPart(material, ".nodes"));
    return MaterialConverter(archive, scene, object.name, time).Convert(network);
}

}  // namespace fbxkit
