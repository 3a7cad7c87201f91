#include <cmath>
#include <string>

#include "benchmarks/ratio.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/foundation/result_status.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit::bench {
namespace {

using test::FbxField;
using test::SceneObject;

constexpr int kObjectCount = 5'000;

std::vector<std::byte> WriteCurves() {
    constexpr int kKeyCount = 1'000;
    constexpr std::int64_t kFrame = 46'186'158'000 / 24;
    std::vector<std::int64_t> times(kKeyCount);
    std::vector<float> values(kKeyCount);
    for (std::size_t i = 0; i < times.size(); ++i) times[i] = static_cast<std::int64_t>(i) * kFrame;
    std::vector<FbxField> objects;
    for (int curve = 1; curve <= kObjectCount; ++curve) {
        for (std::size_t i = 0; i < values.size(); ++i) {
            values[i] = static_cast<float>(std::sin(static_cast<double>(i) * 0.01 * curve));
        }
        objects.push_back(SceneObject("AnimationCurve", curve, "", "",
                                      {{"Default", {0.0}},
                                       {"KeyVer", {4008}},
                                       {"KeyTime", {times}},
                                       {"KeyValueFloat", {values}},
                                       {"KeyAttrFlags", {std::vector<std::int32_t>{24836}}},
                                       {"KeyAttrDataFloat", {std::vector<float>{0, 0, 9.419963e-30F, 0}}},
                                       {"KeyAttrRefCount", {std::vector<std::int32_t>{kKeyCount}}}}));
    }
    return test::WriteFbxFile(test::SceneFields(std::move(objects)), {.version = 7500});
}

std::vector<std::byte> WriteClusters() {
    constexpr int kPointCount = 500;
    const std::vector<double> matrix = {1, 0, 0, 0, 0, 0.8, 0.6, 0, 0, -0.6, 0.8, 0, 3, 4, 5, 1};
    std::vector<FbxField> objects;
    for (int cluster = 1; cluster <= kObjectCount; ++cluster) {
        std::vector<std::int32_t> indices;
        std::vector<double> weights;
        for (int i = 0; i < kPointCount; ++i) {
            indices.push_back(i * 3 + cluster);
            weights.push_back(std::abs(std::sin(0.1 * i * cluster)));
        }
        objects.push_back(SceneObject("Deformer", cluster, "Cluster_" + std::to_string(cluster), "Cluster",
                                      {{"Version", {100}},
                                       {"UserData", {"", ""}},
                                       {"Indexes", {indices}},
                                       {"Weights", {weights}},
                                       {"Transform", {matrix}},
                                       {"TransformLink", {matrix}}}));
    }
    return test::WriteFbxFile(test::SceneFields(std::move(objects)), {.version = 7500});
}

/// Unpacks whatever arrays the file has.
void ReadArrays(FbxFieldFile& file) {
    while (file.OpenNextField()) {
        while (file.RemainingValueCount() > 0) {
            switch (file.PeekTypeCode()) {
                case 'd':
                    benchmark::DoNotOptimize(file.NextDoubleArray().data());
                    break;
                case 'f':
                    benchmark::DoNotOptimize(file.NextFloatArray().data());
                    break;
                case 'i':
                    benchmark::DoNotOptimize(file.NextIntArray().data());
                    break;
                case 'l':
                    benchmark::DoNotOptimize(file.NextInt64Array().data());
                    break;
                default:
                    file.NextInt64();
            }
        }
        if (const FbxFieldBlock block(file); block) ReadArrays(file);
        file.CloseField();
    }
}

/// From the closed file to the scene and back to nothing, against unpacking all arrays of the file.
template <class Object>
void ReadObjects(benchmark::State& state, const std::vector<std::byte>& bytes) {
    const auto load = [&] {
        const test::LoadedScene loaded(bytes);
        if (loaded.scene->GetSrcObjectCount<Object>() != kObjectCount) {
            state.SkipWithError("objects are missing");
        }
    };
    const auto unpack = [&] {
        FbxResultStatus status;
        FbxMemoryStream memory;
        memory.Open(bytes);
        FbxFieldFile file(status);
        file.AllowVersion7(true);
        if (file.OpenFileObject(memory, {.selectFirstSection = true})) ReadArrays(file);
    };
    MeasureRatio(state, load, unpack);
}

void ReadFiveThousandCurves(benchmark::State& state) {
    ReadObjects<FbxAnimCurve>(state, WriteCurves());
}
BENCHMARK(ReadFiveThousandCurves)->UseManualTime()->Unit(benchmark::kMillisecond);

void ReadFiveThousandClusters(benchmark::State& state) {
    ReadObjects<FbxCluster>(state, WriteClusters());
}
BENCHMARK(ReadFiveThousandClusters)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
