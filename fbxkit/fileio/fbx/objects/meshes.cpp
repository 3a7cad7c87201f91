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
    if (mesh.SetPolygonsInFileOrder(std::move(corners)) || !engine.options.isStrict) return;
    ReportBadIndex(engine, "PolygonVertexIndex");
    engine.ReportDamage(mesh, "has polygons with corners that don't exist");
}

void ReadEdges(FbxReadEngine& engine, FbxMesh& mesh) {
    Vector<std::int32_t> edges;
    if (!engine.file.ReadArrayField("Edges", edges)) return;
    if (!mesh.SetMeshEdges(std::move(edges))) ReportBadIndex(engine, "Edges");
}

}  // namespace

bool ReadMesh(FbxReadEngine& engine, FbxMesh& mesh) {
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
