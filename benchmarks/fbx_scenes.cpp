#include <string>

#include "benchmarks/ratio.h"
#include "fbxkit/fileio/fbx/field_file.h"
#include "fbxkit/foundation/result_status.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit::bench {
namespace {

using test::FbxField;
using test::Properties;
using test::SceneObject;

constexpr int kNodeCount = 100'000;

/// As exporters write them: most properties are those of the class, and groups have some thousand children.
std::vector<std::byte> WriteNodes() {
    std::vector<FbxField> objects;
    std::vector<FbxField> links;
    for (int i = 1; i <= kNodeCount; ++i) {
        const double place = i * 0.25;
        objects.push_back(SceneObject(
            "Model", i, "Part_" + std::to_string(i), "Null",
            {{"Version", {232}},
             Properties({{"P", {"InheritType", "enum", "", "", 1}},
                         {"P", {"DefaultAttributeIndex", "int", "Integer", "", 0}},
                         {"P", {"Lcl Translation", "Lcl Translation", "", "A", place, 1.0, -place}},
                         {"P", {"Lcl Rotation", "Lcl Rotation", "", "A", 0.0, place, 0.0}},
                         {"P", {"Lcl Scaling", "Lcl Scaling", "", "A", 1.0, 1.0, 1.0}},
                         {"P", {"currentUVSet", "KString", "", "U", "map1"}}}),
             {"Shading", {'Y'}},
             {"Culling", {"CullingOff"}}}));
        links.push_back(test::Link("OO", i, i / 1000));
    }
    return test::WriteFbxFile(test::SceneFields(std::move(objects), std::move(links)), {.version = 7500});
}

std::size_t CountValues(FbxFieldFile& file) {
    std::size_t count = 0;
    while (file.OpenNextField()) {
        while (file.RemainingValueCount() > 0) count += file.NextString().size() + 1;
        if (const FbxFieldBlock block(file); block) count += CountValues(file);
        file.CloseField();
    }
    return count;
}

/// From the closed file to the scene and back to nothing, against a walk through the fields of the file.
void ReadAHundredThousandNodes(benchmark::State& state) {
    const std::vector<std::byte> bytes = WriteNodes();
    const auto load = [&] {
        const test::LoadedScene loaded(bytes);
        if (loaded.scene->GetSrcObjectCount<FbxNode>() != kNodeCount + 1)
            state.SkipWithError("nodes are missing");
    };
    const auto walk = [&] {
        FbxResultStatus status;
        FbxMemoryStream memory;
        memory.Open(bytes);
        FbxFieldFile file(true, status);
        file.AllowVersion7(true);
        if (file.OpenFileObject(memory, {.selectFirstSection = true})) {
            benchmark::DoNotOptimize(CountValues(file));
        }
    };
    MeasureRatio(state, load, walk);
}
BENCHMARK(ReadAHundredThousandNodes)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
