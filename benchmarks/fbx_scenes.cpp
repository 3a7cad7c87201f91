#include <string>

#include "benchmarks/ratio.h"
#include "fbxkit/fileio/fbx/fields/file.h"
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

/// The same nodes as version 6 states them: by their names, and each with the properties of its attribute.
std::vector<std::byte> WriteNodesOfVersion6() {
    const auto property = [](const char* name, const char* type, const char* flags, auto... values) {
        return FbxField{"Property", {name, type, flags, values...}};
    };
    FbxField objects{"Objects"}, links{"Connections"};
    for (int i = 1; i <= kNodeCount; ++i) {
        const double place = i * 0.25;
        const std::string name = "Model::Part_" + std::to_string(i);
        const std::string parent = i < 1000 ? "Model::Scene" : "Model::Part_" + std::to_string(i / 1000);
        objects.block.push_back(
            {"Model",
             {name, "Null"},
             {{"Version", {232}},
              {"Properties60",
               {},
               {property("InheritType", "enum", "", 1), property("DefaultAttributeIndex", "int", "", 0),
                property("Lcl Translation", "Lcl Translation", "A+", place, 1.0, -place),
                property("Lcl Rotation", "Lcl Rotation", "A+", 0.0, place, 0.0),
                property("Lcl Scaling", "Lcl Scaling", "A+", 1.0, 1.0, 1.0),
                property("currentUVSet", "KString", "U", "map1")}},
              {"Shading", {'Y'}},
              {"Culling", {"CullingOff"}}}});
        links.block.push_back({"Connect", {"OO", name, parent}});
    }
    return test::WriteFbxFile({{"Definitions", {}, {{"ObjectType", {"Model"}}}}, objects, links},
                              {.version = 6100});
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

void LoadNodes(benchmark::State& state, const std::vector<std::byte>& bytes) {
    const test::LoadedScene loaded(bytes);
    if (loaded.scene->GetSrcObjectCount<FbxNode>() != kNodeCount + 1)
        state.SkipWithError("nodes are missing");
}

/// From the closed file to the scene and back to nothing, against a walk through the fields of the file.
void ReadAHundredThousandNodes(benchmark::State& state) {
    const std::vector<std::byte> bytes = WriteNodes();
    const auto walk = [&] {
        FbxResultStatus status;
        FbxMemoryStream memory;
        memory.Open(bytes);
        FbxFieldFile file(status);
        file.AllowVersion7(true);
        if (file.OpenFileObject(memory, {.selectFirstSection = true})) {
            benchmark::DoNotOptimize(CountValues(file));
        }
    };
    MeasureRatio(
        state, [&] { LoadNodes(state, bytes); }, walk);
}
BENCHMARK(ReadAHundredThousandNodes)->UseManualTime()->Unit(benchmark::kMillisecond);

/// Against the same nodes in version 7. These have attributes too, which is a second object for each.
void ReadAHundredThousandNodesOfVersion6(benchmark::State& state) {
    const std::vector<std::byte> old = WriteNodesOfVersion6();
    const std::vector<std::byte> modern = WriteNodes();
    MeasureRatio(
        state, [&] { LoadNodes(state, old); }, [&] { LoadNodes(state, modern); });
}
BENCHMARK(ReadAHundredThousandNodesOfVersion6)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
