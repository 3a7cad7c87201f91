#include <cstdint>
#include <vector>

#include "benchmarks/packed_array.h"
#include "benchmarks/ratio.h"
#include "benchmarks/terrain.h"
#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/fields/memory_stream.h"
#include "fbxkit/foundation/result_status.h"
#include "tests/support/fbx_file_writer.h"

namespace fbxkit::bench {
namespace {

void Inflate(const PackedArray& array) {
    std::vector<std::byte> bytes(array.size);
    array.InflateTo(bytes.data());
    benchmark::DoNotOptimize(bytes.data());
}

/// From the closed file to vectors and indices, against zlib on the same arrays.
void ReadArraysOfAMillionQuads(benchmark::State& state) {
    const Terrain grid;
    const std::vector<std::byte> file = test::WriteFbxFile({
        {"Vertices", {grid.vertices}},
        {"PolygonVertexIndex", {grid.corners}},
        {"Normals", {grid.normals}},
    });
    const PackedArray packed[] = {PackedArray(grid.vertices), PackedArray(grid.corners),
                                  PackedArray(grid.normals)};

    const auto read = [&] {
        FbxResultStatus status;
        FbxMemoryStream memory;
        FbxFieldFile fields(status);
        fields.AllowVersion7(true);
        memory.Open(file);
        std::vector<FbxVec4> vertices, normals;
        std::vector<std::int32_t> corners;
        const bool isRead = fields.OpenFileObject(memory, {.selectFirstSection = true}) &&
                            fields.OpenField("Vertices") && fields.NextPointsInto(vertices) &&
                            fields.OpenField("PolygonVertexIndex") && fields.NextArrayInto(corners) &&
                            fields.OpenField("Normals") && fields.NextPointsInto(normals);
        if (!isRead) state.SkipWithError("the file doesn't read");
    };
    const auto inflate = [&] {
        for (const PackedArray& array : packed) Inflate(array);
    };
    MeasureRatio(state, read, inflate);
}

BENCHMARK(ReadArraysOfAMillionQuads)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
