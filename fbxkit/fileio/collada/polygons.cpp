#include <algorithm>
#include <utility>

#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/geometry.h"
#include "fbxkit/fileio/collada/source_values.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/manager/load_budget.h"

namespace fbxkit {
namespace {

template <class Element, std::size_t kComponents>
void AppendValues(FbxLayerElement& element, const _xmlNode* source) {
    typename Element::Value initial;
    if constexpr (requires { initial.w; }) initial.w = 1;
    FbxColladaAppendVectors(source, kComponents, initial,
                            static_cast<Element&>(element).RequireDirectArray());
}

void AppendColors(FbxLayerElement& element, const _xmlNode* source) {
    const bool hasAlpha = FbxColladaSource(source, FbxColladaSource::kNumbers).stride > 3;
    hasAlpha ? AppendValues<FbxLayerElementVertexColor, 4>(element, source)
             : AppendValues<FbxLayerElementVertexColor, 3>(element, source);
}

struct Semantic {
    std::string_view name;
    int kind;
    void (*append)(FbxLayerElement& element, const _xmlNode* source);
};
constexpr Semantic kSemantics[] = {
    {"NORMAL", FbxLayerElement::kNormal, &AppendValues<FbxLayerElementNormal, 3>},
    {"COLOR", FbxLayerElement::kVertexColor, &AppendColors},
    {"UV", FbxLayerElement::kUV, &AppendValues<FbxLayerElementUV, 2>},
    {"TEXCOORD", FbxLayerElement::kUV, &AppendValues<FbxLayerElementUV, 2>},
    {"TEXTANGENT", FbxLayerElement::kTangent, &AppendValues<FbxLayerElementTangent, 3>},
    {"TEXBINORMAL", FbxLayerElement::kBinormal, &AppendValues<FbxLayerElementBinormal, 3>},
};

const Semantic* FindSemantic(const _xmlNode* input) {
    const FbxUtf8String name = FbxXmlGetAttributeText(input, "semantic");
    const auto found = std::ranges::find(kSemantics, name.View(), &Semantic::name);
    return found == std::end(kSemantics) ? nullptr : found;
}

bool IsPrimitive(const _xmlNode* element) {
    constexpr std::string_view kNames[] = {"triangles", "polylist", "polygons"};
    return std::ranges::find(kNames, FbxColladaGetName(element)) != std::end(kNames);
}

/// Whether a primitive has no polygons. Some files have such primitives for materials that nothing uses.
bool IsEmpty(const _xmlNode* primitive) {
    return !FbxXmlFindChild(primitive, "p") && !FbxXmlFindChild(primitive, "ph");
}

/// Collects the polygons of all primitives of a mesh: "triangles", "polylist" and "polygons".
class PolygonImport {
public:
    PolygonImport(FbxColladaContext& context, const _xmlNode* meshElement, FbxMesh& mesh,
                  const FbxColladaMaterialSymbols& materialSymbols)
        : context(context), mesh(mesh), materialSymbols(materialSymbols) {
        for (_xmlNode* child : FbxColladaChildren(meshElement)) {
            if (IsPrimitive(child)) {
                primitives.push_back(child);
            } else if (FbxXmlNameIs(child, "source")) {
                sources.emplace(FbxXmlGetAttributeText(child, "id"), child);
            } else if ((FbxXmlNameIs(child, "tristrips") || FbxXmlNameIs(child, "trifans")) &&
                       !IsEmpty(child)) {
                context.ReportMissingContent('<', FbxColladaGetName(child), "> is not supported.");
            }
        }
    }

    bool Import() {
        if (primitives.empty()) return true;
        std::erase_if(primitives, IsEmpty);
        FindSharedSemantics();
        for (const _xmlNode* primitive : primitives) {
            if (!ImportPrimitive(primitive)) return false;
        }
        if (polygonStarts.size() == 1) return false;
        FinishMesh();
        return true;
    }

private:
    /// An element of a layer, which the primitives fill one after another.
    struct Attribute {
        int kind;
        std::int32_t set;
        FbxLayerElement* element;
        Vector<std::int32_t> indices = {};
        HashMap<const _xmlNode*, std::int32_t> firstValues = {};  // of each source in the element
    };
    /// What one of the integers that a corner has stands for.
    struct Input {
        std::size_t offset;
        Attribute* attribute;
        std::int32_t firstValue;
    };
    struct Layout {
        std::size_t cornerSize = 0;
        std::size_t vertexOffset = 0;
        Vector<Input> inputs = {};
    };

    void FindSharedSemantics();
    bool ReadLayout(const _xmlNode* primitive, Layout& layout);
    bool AddInput(const _xmlNode* element, std::size_t offset, Layout& layout);
    Attribute* RequireAttribute(int kind, std::int32_t set);
    FbxElementLayer& RequireLayer(int kind, std::int32_t set);

    bool ImportPrimitive(const _xmlNode* primitive);
    void AddCorners(std::span<const std::int32_t> integers, std::size_t count, const Layout& layout);
    void AddPolygon(std::size_t size, int material) {
        polygonStarts.push_back(polygonStarts.back() + static_cast<std::int32_t>(size));
        polygonMaterials.push_back(material);
    }

    int FindMaterial(const _xmlNode* primitive) const;
    void FinishMesh();
    void FinishMaterials();

    FbxColladaContext& context;
    FbxMesh& mesh;
    const FbxColladaMaterialSymbols& materialSymbols;
    Vector<const _xmlNode*> primitives;
    HashMap<FbxUtf8String, _xmlNode*> sources;
    bool isShared[std::size(kSemantics)];

    Vector<std::int32_t> corners;
    Vector<std::int32_t> polygonStarts{0};
    Vector<std::int32_t> polygonMaterials;
    Vector<Owned<Attribute>> attributes;
};

/// What only some of the polygons have is left out, except for texture coordinates: polygons without texture
/// need none.
void PolygonImport::FindSharedSemantics() {
    std::ranges::fill(isShared, true);
    for (const _xmlNode* primitive : primitives) {
        bool isUsed[std::size(kSemantics)] = {};
        for (const _xmlNode* input : FbxColladaChildren(primitive, "input")) {
            if (const Semantic* semantic = FindSemantic(input)) isUsed[semantic - kSemantics] = true;
        }
        for (std::size_t i = 0; i < std::size(kSemantics); ++i)
            isShared[i] &= isUsed[i] || kSemantics[i].kind == FbxLayerElement::kUV;
    }
}

bool PolygonImport::ReadLayout(const _xmlNode* primitive, Layout& layout) {
    bool hasVertices = false;
    std::int32_t offset = 0;
    for (const _xmlNode* input : FbxColladaChildren(primitive, "input")) {
        offset = std::max(FbxXmlGetAttributeInt(input, "offset", offset), 0);
        const auto position = static_cast<std::size_t>(offset);
        layout.cornerSize = std::max(layout.cornerSize, position + 1);
        if (FbxXmlGetAttributeText(input, "semantic") == "VERTEX") {
            hasVertices = true;
            layout.vertexOffset = position;
        } else if (!AddInput(input, position, layout)) {
            return false;
        }
    }
    if (!hasVertices) context.ReportMissingByError("No vertices defined in mesh ");
    return hasVertices;
}

bool PolygonImport::AddInput(const _xmlNode* element, std::size_t offset, Layout& layout) {
    const Semantic* const semantic = FindSemantic(element);
    if (!semantic || !isShared[semantic - kSemantics]) return true;
    const FbxUtf8String sourceId = FbxColladaGetSourceId(element);
    const auto source = sources.find(sourceId);
    if (source == sources.end()) {
        context.ReportMissingByError("source \"", sourceId, "\" not found as <source> for <input>");
        return false;
    }
    Attribute* const attribute = RequireAttribute(semantic->kind, FbxXmlGetAttributeInt(element, "set", 0));
    if (!attribute || std::ranges::find(layout.inputs, attribute, &Input::attribute) != layout.inputs.end())
        return true;
    const auto [place, isNew] =
        attribute->firstValues.try_emplace(source->second, attribute->element->directArray->GetCount());
    if (isNew) {
        if (!context.MayRead(source->second, "points")) return false;
        semantic->append(*attribute->element, source->second);
    }
    layout.inputs.push_back({offset, attribute, place->second});
    return true;
}

/// Null beyond what any real file has, which is reported: each costs memory for all corners of the mesh.
PolygonImport::Attribute* PolygonImport::RequireAttribute(int kind, std::int32_t set) {
    constexpr std::size_t kMostAttributes = 32;
    for (const Owned<Attribute>& known : attributes) {
        if (known->kind == kind && known->set == set) return known.get();
    }
    if (attributes.size() == kMostAttributes) {
        context.ReportMissingContent("Geometry \"", mesh.GetName(), "\" has too many sets of inputs.");
        return nullptr;
    }
    FbxElementLayer& layer = RequireLayer(kind, set);
    FbxLayerElement* element = layer.GetElementOfKind(kind);
    if (!element) element = layer.CreateElementOfKind(kind);
    element->Clear();  // of what the control points have
    element->mappingMode = FbxMappingMode::kByPolygonVertex;
    element->referenceMode = FbxReferenceMode::kIndexToDirect;
    attributes.push_back(MakeOwned<Attribute>(Attribute{kind, set, element}));
    return attributes.back().get();
}

/// Sets are numbered as their makers like. Those with high numbers take the next free layers.
FbxElementLayer& PolygonImport::RequireLayer(int kind, std::int32_t set) {
    constexpr std::int32_t kNumberedLayers = 100;
    if (set >= 0 && set < kNumberedLayers) return mesh.RequireLayer(set);
    int layer = kNumberedLayers;
    while (mesh.RequireLayer(layer).GetElementOfKind(kind)) ++layer;
    return mesh.RequireLayer(layer);
}

bool PolygonImport::ImportPrimitive(const _xmlNode* primitive) {
    Layout layout;
    if (!ReadLayout(primitive, layout)) return false;
    // Former primitives may have lacked what this one has.
    for (const Input& input : layout.inputs) input.attribute->indices.resize(corners.size());

    const int material = FindMaterial(primitive);
    const bool isPolylist = FbxXmlNameIs(primitive, "polylist");
    const bool isTriangles = FbxXmlNameIs(primitive, "triangles");
    Vector<std::int32_t> sizes;
    if (isPolylist) sizes = FbxColladaTextCursor(FbxXmlFindChild(primitive, "vcount")).ReadInts();
    std::erase_if(sizes, [](std::int32_t size) { return size <= 0; });

    if (FbxXmlFindChild(primitive, "ph"))
        context.ReportMissingContent("Polygons with holes are not supported.");
    // Inputs that share their integers make more indices than the file has.
    const std::size_t sharedInputs =
        layout.inputs.size() + 1 - std::min(layout.inputs.size() + 1, layout.cornerSize);
    for (const _xmlNode* p : FbxColladaChildren(primitive, "p")) {
        const Vector<std::int32_t> integers = FbxColladaTextCursor(p).ReadInts();
        const std::size_t available = integers.size() / layout.cornerSize;
        constexpr std::size_t kIndex = 8;
        if (!context.budget.Spend(static_cast<std::int64_t>(kIndex * sharedInputs * available),
                                  "corners of polygons"))
            return false;
        std::size_t used = 0;
        const auto add = [&](std::size_t size) {
            if (size == 0 || size > available - used) return false;
            AddPolygon(size, material);
            used += size;
            return true;
        };
        if (isTriangles) {
            while (add(3)) {
            }
        } else if (isPolylist) {
            static_cast<void>(std::ranges::all_of(sizes, add));
        } else {
            add(available);
        }
        AddCorners(integers, used, layout);
    }
    return true;
}

void PolygonImport::AddCorners(std::span<const std::int32_t> integers, std::size_t count,
                               const Layout& layout) {
    const std::size_t first = corners.size();
    corners.resize(first + count);
    for (std::size_t i = 0; i < count; ++i)
        corners[first + i] = integers[i * layout.cornerSize + layout.vertexOffset];
    for (const auto& [offset, attribute, firstValue] : layout.inputs) {
        attribute->indices.resize(first + count);
        for (std::size_t i = 0; i < count; ++i) {
            const std::int32_t index = integers[i * layout.cornerSize + offset];
            const bool isUsable = index >= 0 && index <= INT32_MAX - firstValue;
            attribute->indices[first + i] = isUsable ? firstValue + index : -1;
        }
    }
}

/// -1 without choice, and for a symbol that the node has no material for.
int PolygonImport::FindMaterial(const _xmlNode* primitive) const {
    if (materialSymbols.size() < 2) return -1;
    const auto found = materialSymbols.find(FbxXmlGetAttributeText(primitive, "material"));
    return found == materialSymbols.end() ? -1 : found->second;
}

void PolygonImport::FinishMesh() {
    for (const Owned<Attribute>& attribute : attributes) {
        attribute->indices.resize(corners.size());
        attribute->element->indexArray.Assign(attribute->indices);
    }
    FbxPolygonArray polygons;
    polygons.Assign(std::move(corners), std::move(polygonStarts));
    mesh.SetPolygons(std::move(polygons));
    if (!materialSymbols.empty()) FinishMaterials();
}

void PolygonImport::FinishMaterials() {
    auto& element = mesh.RequireLayer(0).RequireElement<FbxLayerElementMaterial>(FbxLayerElement::kMaterial);
    element.referenceMode = FbxReferenceMode::kIndexToDirect;
    if (primitives.size() == 1 || materialSymbols.size() == 1) {
        element.mappingMode = FbxMappingMode::kAllSame;
        element.indexArray.Assign({{std::max(polygonMaterials.front(), 0)}});
    } else {
        element.mappingMode = FbxMappingMode::kByPolygon;
        element.indexArray.Assign(polygonMaterials);
    }
}

}  // namespace

bool FbxColladaImportPolygons(FbxColladaContext& context, const _xmlNode* meshElement, FbxMesh& mesh,
                              const FbxColladaMaterialSymbols& materialSymbols) {
    return PolygonImport(context, meshElement, mesh, materialSymbols).Import();
}

}  // namespace fbxkit
