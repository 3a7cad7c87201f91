#include "fbxkit/fileio/collada/geometry.h"

#include <algorithm>

#include "fbxkit/deformation/parts.h"
#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/source_values.h"
#include "fbxkit/geometry/line.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/manager/load_budget.h"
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
        _xmlNode* const source = context.FindInputSource(vertices, semantic);
        if (!context.MayRead(source, "points")) return false;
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
        if (FillVertices(element, mesh) &&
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
        if (!FillVertices(mesh, line)) {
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

    /// Lines and polygons share their vertices.
    bool FillVertices(const _xmlNode* mesh, FbxGeometry& geometry) {
        if (geometries.empty()) return ImportVertices(context, FbxXmlFindChild(mesh, "vertices"), geometry);
        geometry.GetControlPointArray() = geometries.front()->GetControlPointArray();
        geometry.CopyLayersFrom(*geometries.front());
        return true;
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

/// Whether the load can afford a copy of geometries, with what the image has of it.
bool SpendCopies(FbxLoadBudget& budget, std::span<FbxGeometry* const> geometries) {
    constexpr std::int64_t kObject = 5000, kPoint = 130, kCorner = 10, kValue = 100, kIndex = 4;
    std::int64_t size = 0;
    for (const FbxGeometry* geometry : geometries) {
        size += kObject + kPoint * geometry->GetControlPointsCount();
        if (const auto* const mesh = geometry->As<FbxMesh>()) size += kCorner * mesh->GetPolygonVertexCount();
        if (const auto* const line = geometry->As<FbxLine>()) size += kCorner * line->GetIndexArraySize();
        for (int i = 0; i < geometry->GetLayerCount(); ++i) {
            for (int kind = FbxLayerElement::kNormal; kind <= FbxLayerElement::kVertexColor; ++kind) {
                const FbxLayerElement* const element = geometry->GetLayer(i)->GetElementOfKind(kind);
                if (element)
                    size +=
                        kValue * element->directArray->GetCount() + kIndex * element->indexArray.GetCount();
            }
        }
    }
    return budget.Spend(size, "copies of geometry");
}

}  // namespace

std::span<FbxGeometry* const> FbxColladaImportGeometry(FbxColladaContext& context, std::string_view id,
                                                       const FbxColladaGeometryUse& use) {
    FbxColladaItem* const item = context.FindShownItem(FbxColladaLibrary::kGeometries, id);
    if (!item) return {};
    auto& versions = item->versions[&use.symbols];
    const auto [place, isNew] = versions.try_emplace(use.deformer);
    FbxColladaGeometries& geometries = place->second;
    if (!isNew) return geometries;
    if (!item->firstVersion) {
        item->firstVersion = &geometries;
    } else if (item->firstVersion->empty() || !SpendCopies(context.budget, *item->firstVersion)) {
        return {};
    }
    const auto similar =
        std::ranges::find_if(versions, [](const auto& version) { return !version.second.empty(); });
    if (similar == versions.end()) {
        constexpr std::int64_t kPrice = 1;  // the sources have their own
        if (!context.MayRead(item->element, "copies of geometry", kPrice)) return {};
        geometries = GeometryImport(context, item->element, use.symbols).Import();
    } else {  // copying is quicker than reading
        for (const FbxGeometry* geometry : similar->second)
            geometries.push_back(FbxCloneWithoutParts(*geometry, &context.scene)->As<FbxGeometry>());
    }
    return geometries;
}

}  // namespace fbxkit
