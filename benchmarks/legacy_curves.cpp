#include "benchmarks/ratio.h"
#include "fbxkit/animation/kf_curve.h"
#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/fields/memory_stream.h"
#include "fbxkit/fileio/fbx/legacy/curve_keys.h"
#include "fbxkit/foundation/result_status.h"
#include "tests/support/fbx_file_writer.h"

namespace fbxkit::bench {
namespace {

std::vector<std::byte> WriteKeys(bool isAscii) {
    constexpr int kKeyCount = 200'000;
    constexpr std::int64_t kFrame = 1'924'423'250;
    test::FbxField keys{"Key"};
    for (int i = 0; i < kKeyCount; ++i) {
        for (const test::FbxValue& value :
             std::initializer_list<test::FbxValue>{i * kFrame, i * 0.37, 'U', 's', 0.5, 0.25, 'n'})
            keys.values.push_back(value);
    }
    return test::WriteFbxFile({{"Default", {0.0}}, keys}, {.version = 6100, .isAscii = isAscii});
}

/// Against reading the list as plain numbers.
void ReadLegacyKeys(benchmark::State& state) {
    const std::vector<std::byte> file = WriteKeys(state.range(0) != 0);
    const auto open = [&](const auto& visit) {
        FbxResultStatus status;
        FbxMemoryStream memory;
        FbxFieldFile fields(status);
        memory.Open(file);
        if (!fields.OpenFileObject(memory, {.selectFirstSection = true})) state.SkipWithError("no file");
        visit(fields);
    };
    const auto read = [&] {
        open([](FbxFieldFile& fields) {
            KFCurve curve;
            benchmark::DoNotOptimize(ReadLegacyCurve(fields, curve));
        });
    };
    const auto readNumbers = [&] {
        open([](FbxFieldFile& fields) {
            benchmark::DoNotOptimize(fields.ReadListField<double>("Key").data());
        });
    };
    MeasureRatio(state, read, readNumbers);
}

BENCHMARK(ReadLegacyKeys)->ArgName("ascii")->Arg(0)->Arg(1)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
