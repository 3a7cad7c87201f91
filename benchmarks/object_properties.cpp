#include <benchmark/benchmark.h>

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "benchmarks/ratio.h"
#include "fbxkit/object/property_ref.h"
#include "fbxkit/object/string_pool.h"

namespace fbxkit::bench {
namespace {

constexpr int kPropertyCount = 80;  // about as many as a node has
constexpr int kObjectCount = 5000;

const std::vector<std::string>& PropertyNames() {
    static const std::vector<std::string> names = [] {
        std::vector<std::string> made;
        for (int i = 0; i < kPropertyCount; ++i) made.push_back("Lcl Property " + std::to_string(i));
        return made;
    }();
    return names;
}

struct NodeDefaults {
    NodeDefaults() {
        table.CreateRoot(pool, "Node");
        std::vector<FbxPropertyDefinition> schema;
        for (int i = 0; i < kPropertyCount; ++i) {
            schema.push_back({.id = i + 1, .name = PropertyNames()[i].c_str(), .type = kVectorType});
        }
        table.DefineProperties(schema);
    }
    FbxStringPool pool;
    FbxPropertyTable table;
};

constexpr int kWritten[] = {3, 17, 18, 19, 40, 41, 55, 60};  // of these, every other keeps its default

// What a reader does with the property blocks of small objects, against plain maps by name.
void PropertyBlockByName(benchmark::State& state) {
    NodeDefaults defaults;
    const auto readBlocks = [&] {
        for (int i = 0; i < kObjectCount; ++i) {
            FbxPropertyTable table;
            table.InheritFrom(defaults.table);
            const FbxPropertyRef root(&table, 0);
            for (const int id : kWritten) {
                FbxPropertyRef property = root.FindHierarchical(PropertyNames()[id]);
                property.ModifyFlag(FbxPropertyFlag::kHidden, false);
                property.Set(FbxVec3(id % 2, 0, 0));
            }
        }
    };
    const auto fillMaps = [] {
        for (int i = 0; i < kObjectCount; ++i) {
            std::map<std::string, FbxVec3> map;
            for (const int id : kWritten) map[PropertyNames()[id]] = {double(id % 2), 0, 0};
            benchmark::DoNotOptimize(map);
        }
    };
    MeasureRatio(state, readBlocks, fillMaps);
}

// Reading inherited and own values through typed handles, against a hash map by id.
void PropertyRead(benchmark::State& state) {
    NodeDefaults defaults;
    FbxPropertyTable table;
    table.InheritFrom(defaults.table);
    std::unordered_map<int, FbxVec3> map;
    for (int id = 1; id <= kPropertyCount; ++id) map[id] = {};
    for (const int id : kWritten) FbxPropertyT<FbxVec3>(&table, id).Set({1, 2, 3});

    double sum = 0;
    const auto readAll = [&](auto read) {
        for (int i = 0; i < kObjectCount; ++i) sum += read(1 + i % kPropertyCount).x;
    };
    MeasureRatio(
        state, [&] { readAll([&](int id) { return FbxPropertyT<FbxVec3>(&table, id).Get(); }); },
        [&] { readAll([&](int id) { return map.find(id)->second; }); });
    benchmark::DoNotOptimize(sum);
}

BENCHMARK(PropertyBlockByName)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(PropertyRead)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace fbxkit::bench
