#include <utility>

#include "fbxkit/fileio/fbx/fbx7_engine.h"
#include "fbxkit/fileio/fbx/fbx7_inner_deformers.h"
#include "fbxkit/fileio/fbx/fbx7_object_readers.h"
#include "fbxkit/geometry/mesh.h"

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

void ReportBadIndex(FbxV7ReadEngine& engine, const char* array) {
    engine.status.SetCodeFormatted(
        kStatusIndexOutOfRange, "[Mesh] Bad value in array (%s) would cause an out of bounds access", array);
}

/// False when a corner names no control point.
bool ReadPolygons(FbxV7ReadEngine& engine, FbxMesh& mesh) {
    Vector<std::int32_t> corners;
    if (!engine.file.ReadArrayField("PolygonVertexIndex", corners)) return true;
    if (mesh.SetPolygonsInFileOrder(std::move(corners)) || !engine.options.isStrict) return true;
    ReportBadIndex(engine, "PolygonVertexIndex");
    return false;
}

void ReadEdges(FbxV7ReadEngine& engine, FbxMesh& mesh) {
    Vector<std::int32_t> edges;
    if (!engine.file.ReadArrayField("Edges", edges)) return;
    if (!mesh.SetMeshEdges(std::move(edges))) ReportBadIndex(engine, "Edges");
}

}  // namespace

bool ReadMesh(FbxV7ReadEngine& engine, FbxMesh& mesh) {
    engine.ReadObjectProperties(mesh);
    ReadSubdivisionSettings(engine.file, mesh);
    engine.file.ReadPointsField("Vertices", mesh.GetControlPointArray());
    if (!ReadPolygons(engine, mesh)) return false;
    ReadEdges(engine, mesh);
    ReadLayerElements(engine, mesh);
    ReadInnerDeformers(engine, mesh);
    return true;
}

}  // namespace fbxkit
