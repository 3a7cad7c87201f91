#include <zlib.h>

#include <cmath>
#include <cstdint>
#include <vector>

#include "benchmarks/ratio.h"
#include "fbxkit/fileio/fbx/field_file.h"
#include "fbxkit/fileio/fbx/memory_stream.h"
#include "fbxkit/foundation/result_status.h"
#include "tests/support/fbx_file_writer.h"

namespace fbxkit::bench {
namespace {

/// The arrays of a grid of a million quads, as exporters write them.
struct Grid {
    std::vector<double> vertices, normals;
    std::vector<std::int32_t> corners;

    Grid() {
        constexpr int kSide = 1000;
        for (int i = 0; i < (kSide + 1) * (kSide + 1); ++i) {
            const double x = i % (kSide + 1), y = i / (kSide + 1);
            vertices.insert(vertices.end(), {x * 0.01, std::sin(x * 0.1) * std::cos(y * 0.07), y * 0.01});
        }
        for (int i = 0; i < kSide * kSide; ++i) {
            const int first = i / kSide * (kSide + 1) + i % kSide;
            corners.insert(corners.end(), {first, first + 1, first + kSide + 2, ~(first + kSide + 1)});
            for (int corner = 0; corner < 4; ++corner) {
                const double angle = (i % kSide + corner % 2) * 0.1;
                normals.insert(normals.end(), {std::cos(angle), 1.0, std::sin(angle)});
            }
        }
    }
};

template <class T>
std::vector<Bytef> Pack(const std::vector<T>& elements) {
    const uLong size = static_cast<uLong>(elements.size() * sizeof(T));
    uLongf packedSize = compressBound(size);
    std::vector<Bytef> packed(packedSize);
    compress2(packed.data(), &packedSize, reinterpret_cast<const Bytef*>(elements.data()), size, 3);
    packed.resize(packedSize);
    return packed;
}

template <class T>
void Inflate(const std::vector<Bytef>& packed, std::size_t count) {
    std::vector<T> elements(count);
    uLongf size = static_cast<uLongf>(count * sizeof(T));
    uncompress(reinterpret_cast<Bytef*>(elements.data()), &size, packed.data(),
               static_cast<uLong>(packed.size()));
    benchmark::DoNotOptimize(elements.data());
}

/// From the closed file to vectors and indices, against zlib on the same arrays.
void ReadArraysOfAMillionQuads(benchmark::State& state) {
    const Grid grid;
    const std::vector<std::byte> file = test::WriteFbxFile({
        {"Vertices", {grid.vertices}},
        {"PolygonVertexIndex", {grid.corners}},
        {"Normals", {grid.normals}},
    });
    const std::vector<Bytef> packed[] = {Pack(grid.vertices), Pack(grid.corners), Pack(grid.normals)};

    const auto read = [&] {
        FbxResultStatus status;
        FbxMemoryStream memory;
        FbxFieldFile fields(false, status);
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
        Inflate<double>(packed[0], grid.vertices.size());
        Inflate<std::int32_t>(packed[1], grid.corners.size());
        Inflate<double>(packed[2], grid.normals.size());
    };
    MeasureRatio(state, read, inflate);
}

BENCHMARK(ReadArraysOfAMillionQuads)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
