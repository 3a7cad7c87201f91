// Reads the elements of a geometry, and then what says which layers they are for:
//
//     Layer: 0 {
//         LayerElement:  {
//             Type: "LayerElementNormal"
//             TypedIndex: 0              the first of the geometry's normal elements
//         }
//     }

#include "fbxkit/fileio/fbx/objects/layer_elements.h"

#include <algorithm>
#include <array>

#include "fbxkit/fileio/fbx/objects/element_reader.h"
#include "fbxkit/fileio/fbx/objects/user_data_elements.h"
#include "fbxkit/shading/texture.h"

namespace fbxkit {
namespace {

using Format = FbxElementFormat;
using Layer = FbxElementLayer;
using Options = FbxReadOptions;

// Values

template <class T>
void ReadValues(FbxFieldFile& file, FbxLayerArray<T>& values, int) {
    file.NextArrayInto(values);
}
void ReadVectors(FbxFieldFile& file, FbxLayerArray<FbxVec4>& values, int) {
    file.NextPointsInto(values);
}
void ReadSmoothing(FbxFieldFile& file, FbxLayerArray<std::int32_t>& values, int version) {
    constexpr int kFirstVersionWithGroups = 102;
    if (version >= kFirstVersionWithGroups) {
        file.NextArrayInto(values);
        return;
    }
    const std::span<const bool> flags = file.NextBoolArray();
    values.Resize(std::ssize(flags));
    std::ranges::copy(flags, values.begin());
}
/// Stands for the reader of values in kinds that only have indices.
void ReadNothing(FbxFieldFile&, FbxLayerDataArray&, int) {}

// Elements

template <class Element, auto ReadElementValues>
void ReadElement(FbxElementReader& reader, Element& element, const Format& format) {
    constexpr int kFirstVersionWithWeights = 102;
    const int version = reader.ReadHead(element, format);
    const bool hasValues = format.values.name && reader.file.OpenField(format.values.name);
    if (hasValues) {
        ReadElementValues(reader.file, element.RequireDirectArray(), version);
        reader.file.CloseField();
    }
    if ((hasValues || format.isPlain) && !reader.CheckValueCount(element, format)) return;
    if constexpr (std::is_same_v<typename Element::Value, FbxVec4>) {
        if (hasValues && version >= kFirstVersionWithWeights)
            reader.ReadWeights(element.RequireDirectArray(), format);
    }
    reader.ReadIndices(element, format, element.directArray->GetCount());
}

template <class Element, auto ReadElementValues>
void ReadElements(FbxElementReader& reader, std::string_view field, const Format& format,
                  FbxElementList& elements) {
    reader.file.ForEachField(field, [&] {
        Element* const element = Element::Create(&reader.geometry, {});
        elements.push_back(element);
        const FbxFieldBlock block(reader.file);
        if (block) ReadElement<Element, ReadElementValues>(reader, *element, format);
    });
}

// Textures, which only files before version 7 give to geometries

/// The keywords of the blend modes, in the order of their numbers, which begin with 1.
constexpr std::string_view kBlendModes[] = {
    "Add",          "Modulate",   "Modulate2",   "Over",       "Normal",      "Dissolve",   "Darken",
    "Colorburn",    "Linearburn", "Darkercolor", "Lighten",    "Screen\t",    "Colordodge", "Lineardodge",
    "Lightercolor", "Softlight",  "Hardlight\t", "Vividlight", "Linearlight", "Pinlight",   "Hardmix",
    "Difference",   "Exclusion",  "Subtract",    "Divide",     "Hue",         "Saturation", "Color",
    "Luminosity",   "Overlay",    "MaxBlend",
};

std::int32_t MapBlendMode(std::string_view keyword, int fileVersion) {
    constexpr std::string_view kOfVersion5[] = {"Add", "Modulate", "Modulate2", "Over", "MaxBlend"};
    if (fileVersion < 6000 && std::ranges::count(kOfVersion5, keyword) == 0)
        return FbxBlendMode::kTranslucent;
    const auto* found = std::ranges::find(kBlendModes, keyword);
    if (found == std::end(kBlendModes)) found = std::ranges::find(kBlendModes, "Normal");
    return static_cast<std::int32_t>(found - std::begin(kBlendModes)) + 1;
}

/// Reads the texture elements of a channel. Elements without indices name no textures and don't count when
/// layers choose an element by its place.
void ReadTextureElements(FbxElementReader& reader, std::string_view field, FbxElementList& elements) {
    constexpr Format kFormat = {.indices = {"TextureId", "Texture"}, .indexed = Format::kWhenIndexed};
    FbxFieldFile& file = reader.file;
    file.ForEachBlock(field, [&] {
        if (file.FieldCount("TextureId") == 0) return;
        auto* const element = FbxLayerElementTexture::Create(&reader.geometry, {});
        reader.ReadHead(*element, kFormat);
        element->blendMode = MapBlendMode(file.ReadStringField("BlendMode"), file.GetVersionNumber());
        const double alpha = file.ReadDoubleField("TextureAlpha");
        element->alpha = alpha > 0 ? std::min(alpha, 1.0) : 0;  // also for what is no number
        reader.ReadIndices(*element, kFormat, 0);
        if (!element->indexArray.IsEmpty()) elements.push_back(element);
    });
}

// Kinds of elements

struct ElementKind {
    std::string_view field;
    bool Options::*option;  // null when every import wants them
    void (*read)(FbxElementReader& reader, std::string_view field, const Format& format,
                 FbxElementList& elements);
    void (*assign)(Layer& layer, FbxLayerElement* element);
    Format format;
};

template <class Element>
Element* ElementOf(void (Layer::*)(Element*));

template <auto Set>
void Assign(Layer& layer, FbxLayerElement* element) {
    (layer.*Set)(static_cast<decltype(ElementOf(Set))>(element));
}

/// Describes a kind of elements. `Set` is the operation of a layer that takes such an element,
/// `ReadElementValues` reads the values.
template <auto Set, auto ReadElementValues>
constexpr ElementKind Kind(std::string_view field, bool Options::*option, const Format& format) {
    using Element = std::remove_pointer_t<decltype(ElementOf(Set))>;
    return {field, option, ReadElements<Element, ReadElementValues>, Assign<Set>, format};
}

constexpr Format Vectors(const char* values, const char* weights, const char* indices) {
    return {.values = {values}, .weights = {weights}, .indices = {indices}, .indexed = Format::kWhenIndexed};
}
constexpr Format Plain(const char* values, const char* label) {
    return {.values = {values, label}, .isPlain = true};
}
constexpr Format Numbers(const char* indices, bool isUnchecked) {
    return {.indices = {indices}, .indexed = Format::kAlways, .isUnchecked = isUnchecked};
}

constexpr Format kColorFormat = {.values = {"Colors", "VertexColor"},
                                 .indices = {"ColorIndex", "VertexColorsIndex"}};
constexpr Format kUserDataFormat = {.values = {"UserData"}, .indices = {"UserDataIndex", "UserData"}};
constexpr Format kUVFormat = {.values = {"UV"}, .indices = {"UVIndex"}};

constexpr ElementKind kKinds[] = {
    Kind<&Layer::SetMaterials, ReadNothing>("LayerElementMaterial", nullptr, Numbers("Materials", true)),
    Kind<&Layer::SetNormals, ReadVectors>("LayerElementNormal", &Options::normals,
                                          Vectors("Normals", "NormalsW", "NormalsIndex")),
    Kind<&Layer::SetBinormals, ReadVectors>("LayerElementBinormal", &Options::binormals,
                                            Vectors("Binormals", "BinormalsW", "BinormalsIndex")),
    Kind<&Layer::SetTangents, ReadVectors>("LayerElementTangent", &Options::tangents,
                                           Vectors("Tangents", "TangentsW", "TangentsIndex")),
    Kind<&Layer::SetVertexColors, ReadValues<FbxVec4>>("LayerElementColor", &Options::vertexColors,
                                                       kColorFormat),
    Kind<&Layer::SetPolygonGroups, ReadNothing>("LayerElementPolygonGroup", &Options::polygonGroups,
                                                Numbers("PolygonGroup", false)),
    Kind<&Layer::SetSmoothing, ReadSmoothing>("LayerElementSmoothing", &Options::smoothing,
                                              Plain("Smoothing", "Smoothing")),
    {"LayerElementUserData", &Options::userData, ReadUserDataElements, Assign<&Layer::SetUserData>,
     kUserDataFormat},
    Kind<&Layer::SetVisibility, ReadValues<bool>>("LayerElementVisibility", &Options::visibility,
                                                  Plain("Visibility", "Visibility")),
    Kind<&Layer::SetEdgeCrease, ReadValues<double>>("LayerElementEdgeCrease", &Options::edgeCreases,
                                                    Plain("EdgeCrease", "Crease")),
    Kind<&Layer::SetVertexCrease, ReadValues<double>>("LayerElementVertexCrease", &Options::vertexCreases,
                                                      Plain("VertexCrease", "Crease")),
    Kind<&Layer::SetHoles, ReadValues<bool>>("LayerElementHole", &Options::holes, Plain("Hole", "Hole")),
};
constexpr std::size_t kMaterialKind = 0;

/// The two fields of a channel of materials, such as diffuse colour: texture coordinates and textures.
struct Channel {
    std::string_view uvField;
    std::string_view textureField;
};
constexpr Channel kChannels[] = {
    {"LayerElementUV", "LayerElementTexture"},
    {"LayerElementDiffuseFactorUV", "LayerElementDiffuseFactorTextures"},
    {"LayerElementEmissiveUV", "LayerElementEmissive_Textures"},
    {"LayerElementEmissiveFactorUV", "LayerElementEmissiveFactorTextures"},
    {"LayerElementAmbientUV", "LayerElementAmbientTextures"},
    {"LayerElementAmbientFactorUV", "LayerElementAmbientFactorTextures"},
    {"LayerElementSpecularUV", "LayerElementSpecularTextures"},
    {"LayerElementSpecularFactorUV", "LayerElementSpecularFactorTextures"},
    {"LayerElementShininessUV", "LayerElementShininessTextures"},
    {"LayerElementNormalMapUV", "LayerElementNormalMapTextures"},
    {"LayerElementBumpUV", "LayerElementBumpTextures"},
    {"LayerElementTransparentUV", "LayerElementTransparentTextures"},
    {"LayerElementTransparencyFactorUV", "LayerElementTransparencyFactorTextures"},
    {"LayerElementReflectionUV", "LayerElementReflectionTextures"},
    {"LayerElementReflectionFactorUV", "LayerElementReflectionFactorTextures"},
    {"LayerElementDisplacementUV", "LayerElementDisplacementTextures"},
    {"LayerElementVectorDisplacementUV", "LayerElementVectorDisplacementTextures"},
};
static_assert(std::size(kChannels) == FbxLayerElement::kLastChannel - FbxLayerElement::kFirstChannel + 1);

// Layers

class LayerReader {
public:
    LayerReader(FbxReadEngine& engine, FbxLayerContainer& geometry) : file(engine.file), geometry(geometry) {
        constexpr int kFirstVersionWithoutTextures = 7000;
        const bool hasTextures = file.GetVersionNumber() < kFirstVersionWithoutTextures;
        FbxElementReader reader(engine, geometry);
        for (std::size_t i = 0; i < std::size(kKinds); ++i) {
            const ElementKind& kind = kKinds[i];
            if (!kind.option || engine.options.*kind.option)
                kind.read(reader, kind.field, kind.format, elements[i]);
        }
        for (std::size_t i = 0; i < std::size(kChannels); ++i) {
            if (hasTextures) ReadTextureElements(reader, kChannels[i].textureField, textures[i]);
            ReadElements<FbxLayerElementUV, ReadValues<FbxVec2>>(reader, kChannels[i].uvField, kUVFormat,
                                                                 uvs[i]);
        }
    }

    void ReadLayers() {
        file.ForEachField("Layer", [&] {
            const int index = file.NextInt();
            const FbxFieldBlock block(file);
            Layer* const layer = block ? FindOrMakeLayer(index) : nullptr;
            if (!layer) return;
            file.ForEachBlock("LayerElement", [&] {
                const std::string_view type = file.ReadStringField("Type");
                SetElement(*layer, type, file.ReadIntField("TypedIndex"));
            });
        });
    }

private:
    /// Finds the layer with a number, or makes it and those before it. Null for a number that would make more
    /// new layers than this one has elements: a few bytes of a file must not make millions of layers.
    Layer* FindOrMakeLayer(int index) {
        const std::int64_t missing = std::int64_t{index} - geometry.GetLayerCount() + 1;
        if (index < 0 || missing > file.FieldCount("LayerElement")) return nullptr;
        return &geometry.RequireLayer(index);
    }

    void SetElement(Layer& layer, std::string_view type, int index) {
        const auto kind = std::ranges::find(kKinds, type, &ElementKind::field);
        if (kind != std::end(kKinds)) {
            const auto i = static_cast<std::size_t>(kind - std::begin(kKinds));
            FbxLayerElement* element = Find(elements[i], index);
            if (!element && i == kMaterialKind && index == 0) element = Create<FbxLayerElementMaterial>();
            if (element) kind->assign(layer, element);
            return;
        }
        for (std::size_t i = 0; i < std::size(kChannels); ++i) {
            const int channel = FbxLayerElement::kFirstChannel + static_cast<int>(i);
            if (type == kChannels[i].uvField) {
                if (FbxLayerElement* const uv = Find(uvs[i], index))
                    layer.SetChannelUVs(static_cast<FbxLayerElementUV*>(uv), channel);
            } else if (type == kChannels[i].textureField) {
                FbxLayerElement* texture = Find(textures[i], index);
                if (!texture && index == 0) texture = Create<FbxLayerElementTexture>();
                if (texture) layer.SetChannelTextures(channel, static_cast<FbxLayerElementTexture*>(texture));
            }
        }
    }

    static FbxLayerElement* Find(const FbxElementList& list, int index) {
        return static_cast<std::uint32_t>(index) < list.size() ? list[static_cast<std::size_t>(index)]
                                                               : nullptr;
    }

    /// Makes an element that a layer names, but that the file lacks. The whole geometry has the first
    /// material or texture then.
    template <class Element>
    Element* Create() {
        Element* const element = Element::Create(&geometry, {});
        element->mappingMode = FbxMappingMode::kAllSame;
        element->referenceMode = FbxReferenceMode::kIndexToDirect;
        element->indexArray.Resize(1);
        return element;
    }

    FbxFieldFile& file;
    FbxLayerContainer& geometry;
    std::array<FbxElementList, std::size(kKinds)> elements;
    std::array<FbxElementList, std::size(kChannels)> uvs;
    std::array<FbxElementList, std::size(kChannels)> textures;
};

}  // namespace

void ReadLayerElements(FbxReadEngine& engine, FbxLayerContainer& geometry) {
    LayerReader(engine, geometry).ReadLayers();
}

}  // namespace fbxkit
