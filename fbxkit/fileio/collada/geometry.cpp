#include "fbxkit/fileio/collada/geometry.h"

#include <algorithm>

#include "fbxkit/deformation/parts.h"
#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/source_values.h"
#include "fbxkit/geometry/line.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

// --- What control points have -----------------------------------------------

bool ReadPositions(const _xmlNode* source, FbxGeometry& geometry) {
    geometry.InitControlPoints(0);
    return FbxColladaAppendVectors(source, 3, FbxVec4(0, 0, 0, 1), geometry.GetControlPointArray());
}

template <class Element>
bool ReadElement(const _xmlNode* source, FbxGeometry& geometry, int kind, std::size_t kept,
                 const typename Element::Value& initial) {
    FbxLayerArray<typename Element::Value> values;
    if (!FbxColladaAppendVectors(source, kept, initial, values)) return false;
    auto& element = geometry.RequireLayer(0).RequireElement<Element>(kind);
    element.Clear();
    element.referenceMode = FbxReferenceMode::kDirect;
    element.mappingMode = values.GetCount() == geometry.GetControlPointsCount()
                              ? FbxMappingMode::kByControlPoint
                              : FbxMappingMode::kByPolygonVertex;
    element.RequireDirectArray() = std::move(values);
    return true;
}

bool ReadNormals(const _xmlNode* source, FbxGeometry& geometry) {
    return ReadElement<FbxLayerElementNormal>(source, geometry, FbxLayerElement::kNormal, 3, {0, 0, 0, 1});
}

bool ReadColors(const _xmlNode* source, FbxGeometry& geometry) {
    const int stride = FbxColladaSource(source, FbxColladaSource::kNumbers).stride;
    return (stride == 3 || stride == 4) &&
           ReadElement<FbxLayerElementVertexColor>(source, geometry, FbxLayerElement::kVertexColor,
                                                   static_cast<std::size_t>(stride), {1, 1, 1, 1});
}

bool ReadTextureCoordinates(const _xmlNode* source, FbxGeometry& geometry) {
    return ReadElement<FbxLayerElementUV>(source, geometry, FbxLayerElement::kUV, 2, {});
}

/// Positions come first: the others are compared with them.
constexpr struct {
    std::string_view semantic;
    bool (*read)(const _xmlNode* source, FbxGeometry& geometry);
} kVertexInputs[] = {
    {"POSITION", &ReadPositions},
    {"NORMAL", &ReadNormals},
    {"COLOR", &ReadColors},
    {"TEXCOORD", &ReadTextureCoordinates},
};

/// False without usable positions. Others that can't be used are left out.
bool ImportVertices(FbxColladaContext& context, const _xmlNode* vertices, FbxGeometry& geometry) {
    for (const auto& [semantic, read] : kVertexInputs) {
        if (!FbxColladaFindChildByAttribute(vertices, "semantic", semantic)) continue;
        const _xmlNode* const source = context.TakeInputSource(vertices, semantic);
        if (source && read(source, geometry)) continue;
        context.ReportMissingByError("Geometry \"", geometry.GetName(), "\" has no usable source for ",
                                     semantic, '.');
        if (read == &ReadPositions) return false;
    }
    for (const _xmlNode* input : FbxColladaChildren(vertices, "input")) {
        const FbxUtf8String semantic = FbxXmlGetAttributeText(input, "semantic");
        if (std::ranges::none_of(kVertexInputs, [&](const auto& row) { return semantic == row.semantic; }))
            context.ReportError(semantic, " not supported in vertices element");
    }
    return true;
}

// --- Lines ------------------------------------------------------------------

/// The control points that a "p" element of lines names. Lines have nothing else.
Vector<std::int32_t> ReadPointIndices(const _xmlNode* p, std::size_t offset, std::size_t groupSize) {
    const Vector<std::int32_t> all = FbxColladaTextCursor(p).ReadInts();
    Vector<std::int32_t> points;
    for (std::size_t i = offset; i < all.size(); i += groupSize) points.push_back(all[i]);
    return points;
}

void EndLine(FbxLine& line) {
    line.AddSegmentEnd(line.GetIndexArraySize() - 1);
}

/// Segments that follow each other become one line.
void AddSegments(FbxLine& line, std::span<const std::int32_t> points) {
    for (std::size_t i = 0; i + 1 < points.size(); i += 2) {
        if (i == 0 || points[i] != points[i - 1]) {
            EndLine(line);
            line.AppendPointIndex(points[i]);
        }
        line.AppendPointIndex(points[i + 1]);
    }
    EndLine(line);
}

void AddStrip(FbxLine& line, std::span<const std::int32_t> points) {
    for (const std::int32_t point : points) line.AppendPointIndex(point);
    EndLine(line);
}

// --- Geometries -------------------------------------------------------------

/// Takes what the vertices of a "geometry" element have for a copy, which needs as much memory as reading
/// it again. False when that is too much: the sources can belong to other geometries.
bool TakeVertexSources(FbxColladaContext& context, const _xmlNode* geometryElement) {
    const _xmlNode* const mesh = FbxXmlFindChild(geometryElement, "mesh");
    const _xmlNode* const vertices = FbxXmlFindChild(mesh, "vertices");
    return std::ranges::all_of(kVertexInputs, [&](const auto& input) {
        return !context.FindInputSource(vertices, input.semantic) ||
               context.TakeInputSource(vertices, input.semantic);
    });
}

/// Makes the geometries of one "geometry" element.
class GeometryImport {
public:
    GeometryImport(FbxColladaContext& context, const _xmlNode* geometryElement,
                   const FbxColladaMaterialSymbols& materialSymbols)
        : context(context), geometryElement(geometryElement), materialSymbols(materialSymbols) {}

    Vector<FbxGeometry*> Import() {
        double scale = 1;
        for (const _xmlNode* child : FbxColladaChildren(geometryElement)) {
            if (FbxXmlNameIs(child, "mesh")) {
                if (geometries.empty()) ImportMesh(child);
            } else if (FbxXmlNameIs(child, "asset")) {
                if (const _xmlNode* const unit = FbxXmlFindChild(child, "unit"))
                    scale = FbxColladaReadUnit(unit).GetConversionFactorTo(context.unit);
            } else {
                context.ReportWarning("Unrecognized <geometry> element: ", FbxColladaGetName(child));
            }
        }
        if (scale != 1) ScalePoints(scale);
        return std::move(geometries);
    }

private:
    template <class Geometry>
    Geometry& Create() const {
        Geometry* const geometry = Geometry::CreateInContainer(&context.scene, "");
        FbxColladaSetNameAndId(*geometry, FbxXmlGetAttributeText(geometryElement, "name"),
                               FbxXmlGetAttributeText(geometryElement, "id"));
        return *geometry;
    }

    void ImportMesh(const _xmlNode* element) {
        ImportLines(element, "lines", &AddSegments);
        ImportLines(element, "linestrips", &AddStrip);

        auto& mesh = Create<FbxMesh>();
        mesh.RequireLayer(0);
        if (ImportVertices(context, FbxXmlFindChild(element, "vertices"), mesh) &&
            FbxColladaImportPolygons(context, element, mesh, materialSymbols) &&
            (geometries.empty() || mesh.CountPolygons() > 0)) {
            geometries.insert(geometries.begin(), &mesh);
        } else {
            mesh.Destroy();
        }
    }

    void ImportLines(const _xmlNode* mesh, std::string_view name,
                     void (*add)(FbxLine& line, std::span<const std::int32_t> points)) {
        if (!FbxXmlFindChild(mesh, name)) return;
        auto& line = Create<FbxLine>();
        if (!ImportVertices(context, FbxXmlFindChild(mesh, "vertices"), line)) {
            line.Destroy();
            return;
        }
        for (const _xmlNode* lines : FbxColladaChildren(mesh, name)) {
            const FbxColladaInputLayout layout(lines);
            const std::size_t offset = layout.FindOffset("VERTEX", 0);
            for (const _xmlNode* p : FbxColladaChildren(lines, "p"))
                add(line, ReadPointIndices(p, offset, layout.groupSize));
        }
        geometries.push_back(&line);
    }

    void ScalePoints(double scale) const {
        for (FbxGeometry* geometry : geometries) {
            for (FbxVec4& point : geometry->GetControlPoints())
                point = {point.x * scale, point.y * scale, point.z * scale, point.w};
        }
    }

    FbxColladaContext& context;
    const _xmlNode* const geometryElement;
    const FbxColladaMaterialSymbols& materialSymbols;
    Vector<FbxGeometry*> geometries;
};

}  // namespace

std::span<FbxGeometry* const> FbxColladaImportGeometry(FbxColladaContext& context, std::string_view id,
                                                       const FbxColladaGeometryUse& use) {
    FbxColladaItem* const item = context.FindShownItem(FbxColladaLibrary::kGeometries, id);
    if (!item) return {};
    if (const FbxColladaGeometryVersion* const known = context.FindVersion(*item, use))
        return known->geometries;
    const auto similar = std::ranges::find_if(item->versions, [&](const FbxColladaGeometryVersion& other) {
        return other.use.symbols == use.symbols;
    });
    Vector<FbxGeometry*> geometries;
    if (similar == item->versions.end()) {
        geometries = GeometryImport(context, item->element, use.symbols).Import();
    } else if (TakeVertexSources(context, item->element)) {  // copying is quicker than reading
        for (const FbxGeometry* geometry : similar->geometries)
            geometries.push_back(FbxCloneWithoutParts(*geometry, &context.scene)->As<FbxGeometry>());
    } else {
        geometries = similar->geometries;
    }
    item->versions.push_back({use, std::move(geometries)});
    return item->versions.back().geometries;
}

}  // namespace fbxkit
