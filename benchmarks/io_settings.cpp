#include "fbxkit/manager/io_settings.h"

#include <string>
#include <unordered_map>

#include "benchmarks/ratio.h"
#include "fbxkit/registration/kit.h"

// Every load makes settings and reads dozens of options. Both are compared with a
// plain hash map of the same paths.

namespace fbxkit::bench {
namespace {

using PlainSettings = std::unordered_map<std::string, double>;

PlainSettings CopyPaths(const FbxIOSettings& settings) {
    PlainSettings copy;
    const FbxPropertyRef root = settings.RootProperty();
    for (FbxPropertyRef o = root.GetFirstDescendent(); o.IsValid(); o = root.GetNextDescendent(o)) {
        copy.emplace(o.GetHierarchicalName().GetText(), 0);
    }
    return copy;
}

void CreateIOSettings(benchmark::State& state) {
    const auto manager = FbxCreateKitManager();
    const PlainSettings plain = CopyPaths(*FbxIOSettings::Create(manager.get(), "IOSRoot"));
    MeasureRatio(
        state, [&] { FbxIOSettings::Create(manager.get(), "IOSRoot")->Destroy(); },
        [&] { benchmark::DoNotOptimize(PlainSettings(plain)); });
}
BENCHMARK(CreateIOSettings)->UseManualTime();

void ReadOption(benchmark::State& state) {
    const auto manager = FbxCreateKitManager();
    const FbxIOSettings& settings = *FbxIOSettings::Create(manager.get(), "IOSRoot");
    const PlainSettings plain = CopyPaths(settings);
    constexpr int kReads = 1000;
    const char* path = "Import|AdvOptGrp|FileFormat|Fbx|Material";
    MeasureRatio(
        state,
        [&] {
            for (int i = 0; i < kReads; ++i) benchmark::DoNotOptimize(settings.ReadBool(path, false));
        },
        [&] {
            for (int i = 0; i < kReads; ++i) benchmark::DoNotOptimize(plain.find(path)->second);
        });
}
BENCHMARK(ReadOption)->UseManualTime();

}  // namespace
}  // namespace fbxkit::bench
