#include <benchmark/benchmark.h>

#include <map>
#include <random>
#include <string>
#include <vector>

#include "benchmarks/ratio.h"
#include "fbxkit/foundation/sorted_maps.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit::bench {
namespace {

/// Names as scene files have them, in no order.
const std::vector<std::string>& NodeNames() {
    static const std::vector<std::string> names = [] {
        std::vector<std::string> made;
        std::mt19937 random(7);
        for (int i = 0; i < 20000; ++i) made.push_back("Model::Part_" + std::to_string(random()));
        return made;
    }();
    return names;
}

template <class String>
void AppendNames() {
    String text;
    for (const std::string& name : NodeNames()) {
        text += name;
        text += '/';
    }
    benchmark::DoNotOptimize(text);
}

void StringAppend(benchmark::State& state) {
    MeasureRatio(state, AppendNames<FbxUtf8String>, AppendNames<std::string>);
}

void StringMapFind(benchmark::State& state) {
    FbxStringMap<int> map{FbxTextCase::kExact};
    std::multimap<std::string, int> standard;
    for (const std::string& name : NodeNames()) {
        map.Add(name, 1);
        standard.emplace(name, 1);
    }
    int found = 0;
    MeasureRatio(
        state,
        [&] {
            for (const std::string& name : NodeNames()) found += map.Find(name);
        },
        [&] {
            for (const std::string& name : NodeNames()) found += standard.find(name)->second;
        });
    benchmark::DoNotOptimize(found);
}

BENCHMARK(StringAppend)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(StringMapFind)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace fbxkit::bench
