#include "benchmarks/ratio.h"
#include "fbxkit/conversion/scene_axis_conversion.h"
#include "fbxkit/conversion/scene_unit_conversion.h"
#include "fbxkit/foundation/unit_scale.h"
#include "fbxkit/mathematics/axis_convention.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit::bench {
namespace {

/// There and back for 50,000 nodes, all of them right below the root, against asking each node for its place.
void ConvertAxesAndUnit(benchmark::State& state) {
    const auto manager = FbxCreateKitManager();
    FbxScene& scene = *FbxScene::Create(manager.get(), "Scene");
    FbxNode& root = *scene.GetRootNode();
    for (int i = 0; i < 50'000; ++i) {
        FbxNode* node = FbxNode::CreateInContainer(&scene, "Part");
        root.AddChildNode(node);
        node->LclTranslation().Set({double(i), 1, 2});
    }
    double sum = 0;
    MeasureRatio(
        state,
        [&] {
            FbxConvertSceneAxis(&scene, FbxAxisConvention(2));
            FbxConvertSceneUnit(&scene, FbxUnitScale::Meter);
            FbxConvertSceneAxis(&scene, FbxAxisConvention());
            FbxConvertSceneUnit(&scene, FbxUnitScale::Centimeter);
        },
        [&] {
            root.InvalidateTransform();
            for (int i = 0; const FbxNode* node = root.GetChildNodeAt(i); ++i) {
                sum += node->ComputeGlobalTransformAt().rows[3].x;
            }
        });
    benchmark::DoNotOptimize(sum);
}

BENCHMARK(ConvertAxesAndUnit)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
