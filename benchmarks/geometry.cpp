#include <benchmark/benchmark.h>

#include <vector>

#include "benchmarks/ratio.h"
#include "benchmarks/terrain.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/registration/kit.h"

// Meshes of a million quads, against copying the arrays that they are made from.

namespace fbxkit::bench {
namespace {

const Terrain& GetArrays() {
    static const Terrain arrays;
    return arrays;
}

void Spread(std::span<const double> numbers, FbxLayerArray<FbxVec4>& vectors) {
    vectors.Resize(static_cast<std::int64_t>(numbers.size() / 3));
    const double* from = numbers.data();
    for (FbxVec4& vector : vectors) {
        vector = {from[0], from[1], from[2], 0};
        from += 3;
    }
}

FbxMesh& BuildMesh(FbxKitManager& manager) {
    const Terrain& arrays = GetArrays();
    FbxMesh& mesh = *FbxMesh::Create(&manager, "Quads");
    Spread(arrays.vertices, mesh.GetControlPointArray());
    mesh.SetPolygonsInFileOrder(Vector<std::int32_t>(arrays.corners.begin(), arrays.corners.end()));

    FbxLayerElementNormal& normals = *mesh.CreateNormalElement();
    Spread(arrays.normals, normals.RequireDirectArray());

    FbxLayerElementUV& uvs = *mesh.CreateUVSet("map", FbxLayerElement::kDiffuse);
    uvs.mappingMode = FbxMappingMode::kByPolygonVertex;
    uvs.referenceMode = FbxReferenceMode::kIndexToDirect;
    uvs.RequireDirectArray().Resize(static_cast<std::int64_t>(arrays.uvs.size() / 2));
    std::memcpy(static_cast<void*>(uvs.RequireDirectArray().data()), arrays.uvs.data(),
                arrays.uvs.size() * sizeof(double));
    uvs.indexArray.Assign(arrays.uvIndices);
    return mesh;
}

void CopyArrays() {
    const Terrain copy = GetArrays();
    benchmark::DoNotOptimize(copy.uvs.data());
}

template <class Operation>
void MeasureOnMesh(benchmark::State& state, Operation&& operation) {
    const auto manager = FbxCreateKitManager();
    FbxMesh& mesh = BuildMesh(*manager);
    MeasureRatio(
        state, [&] { operation(mesh); }, CopyArrays);
}

void QuadMeshBuild(benchmark::State& state) {
    GetArrays();  // made outside the measured time
    const auto manager = FbxCreateKitManager();
    MeasureRatio(
        state, [&] { BuildMesh(*manager).Destroy(); }, CopyArrays);
}

void QuadMeshReadCorners(benchmark::State& state) {
    MeasureOnMesh(state, [](FbxMesh& mesh) {
        const FbxCornerValues normals(mesh.GetNormalElement());
        const FbxCornerValues uvs(mesh.GetUVSetElement());
        const auto corners = mesh.GetPolygonVertices();
        double sum = 0;
        for (int i = 0; i < mesh.GetPolygonVertexCount(); ++i) {
            const int point = corners[static_cast<std::size_t>(i)];
            sum += normals.Find(point, i, 0)->x + uvs.Find(point, i, 0)->y;
        }
        benchmark::DoNotOptimize(sum);
    });
}

void QuadMeshNormals(benchmark::State& state) {
    MeasureOnMesh(state, [&](FbxMesh& mesh) { mesh.GenerateNormals(true, state.range(0) != 0); });
}

void QuadMeshEdges(benchmark::State& state) {
    MeasureOnMesh(state, [](FbxMesh& mesh) { mesh.BuildMeshEdgeArray(); });
}

void QuadMeshAdjacency(benchmark::State& state) {
    MeasureOnMesh(state, [](FbxMesh& mesh) { benchmark::DoNotOptimize(mesh.ComputeEdgeAdjacency()); });
}

BENCHMARK(QuadMeshBuild)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(QuadMeshReadCorners)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(QuadMeshNormals)->ArgName("smooth")->Arg(0)->Arg(1)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(QuadMeshEdges)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(QuadMeshAdjacency)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
