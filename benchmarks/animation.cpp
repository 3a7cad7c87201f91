#include <random>

#include "benchmarks/packed_array.h"
#include "benchmarks/ratio.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/fileio/fbx/fields/array.h"
#include "fbxkit/registration/kit.h"

namespace fbxkit::bench {
namespace {

KFCurve MakeCurve(int keyCount) {
    KFCurve curve;
    for (int i = 0; i < keyCount; ++i) {
        curve.AppendKey(FbxTimeValue(std::int64_t{i} * 1'000'000), static_cast<float>(i % 7));
    }
    return curve;
}

// A million samples in the order of time on a cubic curve of a million keys, against ten keys.
void CurveWithMillionKeys(benchmark::State& state) {
    const KFCurve large = MakeCurve(1'000'000), small = MakeCurve(10);
    const auto sample = [](const KFCurve& curve) {
        constexpr int kSampleCount = 1'000'000;
        const std::int64_t step = curve.KeyGetTime(curve.KeyGetCount() - 1).GetTicks() / kSampleCount;
        int hint = 0;
        float sum = 0;
        for (int i = 0; i < kSampleCount; ++i) sum += curve.Evaluate(FbxTimeValue(i * step), &hint);
        benchmark::DoNotOptimize(sum);
    };
    MeasureRatio(
        state, [&] { sample(large); }, [&] { sample(small); });
}

// The curves of an animated character: making them from their arrays, against unpacking the arrays.
void CharacterCurves(benchmark::State& state) {
    constexpr int kCurveCount = 5000, kKeyCount = 1000;
    std::mt19937 random(1);
    std::vector<std::int64_t> times(kKeyCount);
    std::vector<float> values(kKeyCount);
    for (int i = 0; i < kKeyCount; ++i) {
        times[static_cast<std::size_t>(i)] = i * 1'539'538'600LL;
        values[static_cast<std::size_t>(i)] = static_cast<float>(random() % 100'000) / 1000;
    }
    // Keys share their attributes in short runs.
    const std::vector<std::int32_t> runs(kKeyCount / 4, 4);
    const std::vector<std::int32_t> flags(runs.size(), kKeyCubic | kKeyTangentDefaultAuto);
    const std::vector<float> data(runs.size() * 4);

    const auto pack = [](const auto& items) { return PackedArray(items, Z_DEFAULT_COMPRESSION); };
    const PackedArray arrays[] = {pack(times), pack(values), pack(flags), pack(data), pack(runs)};
    const auto unpack = [&] {
        FbxInflater inflater;
        std::vector<char> bytes(kKeyCount * 8);
        for (int curve = 0; curve < kCurveCount; ++curve) {
            for (const PackedArray& array : arrays) inflater.Inflate(array.packed, bytes.data(), array.size);
            benchmark::DoNotOptimize(bytes.data());
        }
    };
    const auto make = [&] {
        const auto manager = FbxCreateKitManager();
        for (int i = 0; i < kCurveCount; ++i) {
            FbxAnimCurve::Create(manager.get(), "curve")->SetKeys({times, values, flags, data, runs});
        }
    };
    MeasureRatio(state, make, unpack);
}

BENCHMARK(CurveWithMillionKeys)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(CharacterCurves)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
