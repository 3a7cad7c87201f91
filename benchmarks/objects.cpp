#include <benchmark/benchmark.h>

#include <vector>

#include "benchmarks/ratio.h"
#include "tests/support/test_classes.h"

// The life of objects as a load sees it. Its cost per object must not grow with
// the number of objects, and creating one must stay close to allocating its bytes.

namespace fbxkit::bench {
namespace {

class Part : public FbxObject {
    FBX_OBJECT_CLASS(Part, FbxObject)

public:
    enum PropertyId { kWeight = FbxObject::kPropertyEnd, kPlace, kTitle, kPropertyEnd };
    FbxPropertyT<double> Weight() const { return Property<double>(kWeight); }
    FbxPropertyT<FbxVec3> Place() const { return Property<FbxVec3>(kPlace); }
    FbxPropertyT<FbxUtf8String> Title() const { return Property<FbxUtf8String>(kTitle); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override {
        static constexpr FbxPropertyDefinition kProperties[] = {
            {.id = kWeight, .name = "Weight", .type = kNumberType},
            {.id = kPlace, .name = "Place", .type = kVectorType},
            {.id = kTitle, .name = "Title", .type = kKStringType},
        };
        table.DefineProperties(kProperties);
    }
};

/// A document whose parts were made, connected, named and given three values.
struct Scene {
    explicit Scene(int partCount) : parts(static_cast<std::size_t>(partCount)) {
        test::RegisterClass<Part>({"Part"}, FbxObject::ClassId());
        document = test::TestDocument::Create(&context, "document");
        for (Part*& part : parts) {
            part = Part::CreateInContainer(document, "part");
            part->SetName("a longer name");
            part->Weight().Set(3);
            part->Place().Set({1, 2, 3});
            part->Title().Set(FbxUtf8String("title"));
        }
    }

    test::TestContext context;
    test::TestDocument* document;
    std::vector<Part*> parts;
};

enum class Ending { kOneByOne, kTogether };

/// All scenes live at once, so that a few large and many small ones use the same memory.
void LiveThrough(int sceneCount, int partCount, Ending ending) {
    std::vector<std::unique_ptr<Scene>> scenes;
    for (int i = 0; i < sceneCount; ++i) scenes.push_back(std::make_unique<Scene>(partCount));
    for (const auto& scene : scenes) {
        const int count = scene->document->GetSrcObjectCount<Part>();
        for (int i = 0; i < count; ++i) benchmark::DoNotOptimize(scene->document->GetSrcObject<Part>(i));
    }
    if (ending == Ending::kTogether) return;
    for (const auto& scene : scenes) {
        for (Part* part : scene->parts) part->Destroy();
    }
}

/// The ratio is the cost of 500,000 objects in one scene to that of as many in scenes of 10,000.
void ObjectLife(benchmark::State& state, Ending ending) {
    MeasureRatio(
        state, [&] { LiveThrough(1, 500000, ending); }, [&] { LiveThrough(50, 10000, ending); });
}
BENCHMARK_CAPTURE(ObjectLife, DestroyedOneByOne, Ending::kOneByOne)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond)
    ->MinTime(2);
BENCHMARK_CAPTURE(ObjectLife, DestroyedTogether, Ending::kTogether)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond)
    ->MinTime(2);

/// The ratio is the cost of an object with its properties to that of allocating its bytes.
void ObjectCreation(benchmark::State& state) {
    constexpr int kCount = 100000;
    double objectSeconds = 0, blockSeconds = 0;
    for (auto _ : state) {
        std::vector<void*> blocks(kCount);
        blockSeconds += SecondsOf([&] {
            for (void*& block : blocks) block = FbxAllocate(sizeof(Part));
        });
        for (void* block : blocks) FbxRelease(block);

        Scene scene(1);  // its part makes the class defaults
        const double seconds = SecondsOf([&] {
            for (int i = 0; i < kCount; ++i) Part::Create(&scene.context, "part");
        });
        state.SetIterationTime(seconds);
        objectSeconds += seconds;
    }
    state.counters["ratio"] = objectSeconds / blockSeconds;
}
BENCHMARK(ObjectCreation)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
