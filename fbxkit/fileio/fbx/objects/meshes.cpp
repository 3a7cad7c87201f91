#include <utility>

#include "fbxkit/fileio/fbx/objects/inner_deformers.h"
#include "fbxkit/fileio/fbx/objects/layer_elements.h"
#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/sub_div.h"

namespace fbxkit {
namespace {

void ReadSubdivisionSettings(FbxFieldFile& file, FbxMesh& mesh) {
    if (file.FieldCount("Smoothness") == 0) return;
    FbxSubdivisionSettings settings = mesh.GetSubdivisionSettings();
    const auto readLevel = [&](const char* name, std::int32_t& level) {
        level = file.ReadIntField(name, level);
    };
    const auto readFlag = [&](const char* name, bool& flag) { flag = file.ReadBoolField(name, flag); };
    readLevel("Smoothness", settings.smoothness);
    readLevel("PreviewDivisionLevels", settings.previewDivisionLevels);
    readLevel("RenderDivisionLevels", settings.renderDivisionLevels);
    readFlag("DisplaySubdivisions", settings.displaySubdivisions);
    readLevel("BoundaryRule", settings.boundaryRule);
    readFlag("PreserveBorders", settings.preserveBorders);
    readFlag("PreserveHardEdges", settings.preserveHardEdges);
    readFlag("PropagateEdgeHardness", settings.propagateEdgeHardness);
    mesh.SetSubdivisionSettings(settings);
}

void ReportBadIndex(FbxReadEngine& engine, const char* array) {
    engine.status.SetCodeFormatted(
        kStatusIndexOutOfRange, "[Mesh] Bad value in array (%s) would cause an out of bounds access", array);
}

/// Reads the polygons. Corners that name no control point stay, since all else counts by corners.
void ReadPolygons(FbxReadEngine& engine, FbxMesh& mesh) {
    Vector<std::int32_t> corners;
    const int unreadableArrayCount = engine.file.CountUnreadableArrays();
    if (!engine.file.ReadArrayField("PolygonVertexIndex", corners)) return;
    if (engine.file.CountUnreadableArrays() != unreadableArrayCount) {
        engine.ReportDamage(mesh, "has polygons that can't be read");
        return;
    }
    if (!engine.SpendCorners(std::ssize(corners), "polygons")) return;
    if (mesh.SetPolygonsInFileOrder(std::move(corners)) || !engine.options.isStrict) return;
    ReportBadIndex(engine, "PolygonVertexIndex");
    engine.ReportDamage(mesh, "has polygons with corners that don't exist");
}

void ReadEdges(FbxReadEngine& engine, FbxMesh& mesh) {
    Vector<std::int32_t> edges;
    if (!engine.file.ReadArrayField("Edges", edges)) return;
    if (!mesh.SetMeshEdges(std::move(edges))) ReportBadIndex(engine, "Edges");
}

// Meshes that stand for another one

/// Roughly the number of values in a layer. Each letter of a name and each array count as well.
std::int64_t CountValues(const FbxElementLayer& layer) {
    constexpr std::int64_t kArray = 10;
    std::int64_t count = kArray;
    for (int kind = FbxLayerElement::kNormal; kind <= FbxLayerElement::kLastChannel; ++kind) {
        for (const bool uv : {false, true}) {
            const FbxLayerElement* const element = layer.GetElementOfKind(kind, uv);
            if (!element) continue;
            count += kArray + std::ssize(element->name.View()) + element->indexArray.GetCount();
            if (element->directArray) count += element->directArray->GetCount();
        }
    }
    const FbxLayerElementUserData* const userData = layer.GetUserData();
    for (int i = 0; userData && i < userData->GetColumnCount(); ++i) {
        count += kArray + std::ssize(std::string_view(userData->GetColumnName(i))) +
                 userData->GetColumn(i)->GetCount();
    }
    return count;
}

/// Roughly the number of values in the points, polygons and layers of a mesh. A point takes as much as
/// several others.
std::int64_t CountValues(const FbxMesh& mesh) {
    constexpr std::int64_t kPoint = 4;
    std::int64_t count = kPoint * mesh.GetControlPointsCount() + mesh.GetPolygonVertexCount() +
                         mesh.CountPolygons() + mesh.GetMeshEdgeCount();
    for (int i = 0; i < mesh.GetLayerCount(); ++i) count += CountValues(*mesh.GetLayer(i));
    return count;
}

/// Gives a mesh the points, polygons and layers of another one.
void CopyShape(FbxReadEngine& engine, const FbxMesh& from, FbxMesh& to) {
    constexpr std::int64_t kMemoryPerValue = 30;  // in the image too
    if (!engine.budget.Spend(kMemoryPerValue * CountValues(from), "shapes that meshes share")) return;
    to.GetControlPointArray().Assign(from.GetControlPoints());
    to.SetPolygons(FbxPolygonArray(from.GetPolygons()));
    const std::span<const std::int32_t> edges = from.GetMeshEdges();
    to.SetMeshEdges({edges.begin(), edges.end()});
    to.CopyLayersFrom(from);
}

}  // namespace

bool ReadMesh(FbxReadEngine& engine, FbxMesh& mesh) {
    const FbxObject* const prototype = mesh.GetPrototype();
    const FbxMesh* const original = prototype ? prototype->As<FbxMesh>() : nullptr;
    if (original && engine.file.FieldCount("Vertices") == 0) CopyShape(engine, *original, mesh);
    engine.ReadObjectProperties(mesh);
    return ReadMeshFields(engine, mesh);
}

bool ReadMeshFields(FbxReadEngine& engine, FbxMesh& mesh) {
    ReadSubdivisionSettings(engine.file, mesh);
    engine.file.ReadPointsField("Vertices", mesh.GetControlPointArray());
    ReadPolygons(engine, mesh);
    ReadEdges(engine, mesh);
    ReadLayerElements(engine, mesh);
    ReadInnerDeformers(engine, mesh);
    return true;
}

void PlanMeshArrays(FbxReadEngine& engine) {
    using Points = FbxLayerArray<FbxVec4>;
    using Indices = FbxLayerArray<std::int32_t>;
    FbxFieldFile& file = engine.file;
    file.PlanArrayField<Points>("Vertices");
    file.PlanArrayField<Vector<std::int32_t>>("PolygonVertexIndex");
    if (engine.options.normals) {
        file.ForEachBlock("LayerElementNormal", [&] {
            file.PlanArrayField<Points>("Normals");
            file.PlanArrayField<Indices>("NormalsIndex");
        });
    }
    file.ForEachBlock("LayerElementUV", [&] {
        file.PlanArrayField<FbxLayerArray<FbxVec2>>("UV");
        file.PlanArrayField<Indices>("UVIndex");
    });
}

bool ReadSubDiv(FbxReadEngine& engine, FbxSubDiv& subDiv) {
    constexpr int kFirstMode = 0;
    constexpr int kSecondMode = 3;
    engine.ReadObjectProperties(subDiv);
    subDiv.SetLevelCount(engine.file.ReadIntField("LevelCount"), kFirstMode, kSecondMode);
    subDiv.SetCurrentLevel(engine.file.ReadIntField("CurrentLevel"));
    subDiv.SetSmoothness(engine.file.ReadIntField("Smoothness"));
    return true;
}

}  // namespace fbxkit
