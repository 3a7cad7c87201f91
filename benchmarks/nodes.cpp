#include <malloc.h>

#include <limits>
#include <vector>

#include "benchmarks/ratio.h"
#include "fbxkit/animation/anim_evaluator.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit::bench {
namespace {

/// A scene whose nodes all lie below the root, as in most files.
std::vector<FbxNode*> BuildWideTree(FbxKitManager& manager, int count) {
    FbxScene* scene = FbxScene::Create(&manager, "Scene");
    std::vector<FbxNode*> nodes{scene->GetRootNode()};
    for (int i = 1; i < count; ++i) {
        FbxNode* node = FbxNode::CreateInContainer(scene, "Part");
        nodes.front()->AddChildNode(node);
        node->LclTranslation().Set({double(i), 1, 2});
        node->LclRotation().Set({0, double(i % 360), 30});
        nodes.push_back(node);
    }
    return nodes;
}

void BuildAndDestroy(int nodeCount, int times) {
    for (int i = 0; i < times; ++i) {
        const auto manager = FbxCreateKitManager();
        BuildWideTree(*manager, nodeCount);
    }
}

/// "ratio": how much longer a node takes in a large scene than in a small one. Memory is kept between the
/// scenes: otherwise the small ones would use theirs again while the large one gets all of it from the
/// system.
void BuildAndDestroyNodes(benchmark::State& state) {
    mallopt(M_TRIM_THRESHOLD, std::numeric_limits<int>::max());
    BuildAndDestroy(200'000, 1);
    MeasureRatio(
        state, [] { BuildAndDestroy(200'000, 1); }, [] { BuildAndDestroy(5'000, 40); });
}

/// Against a plain loop over arrays that makes each node's matrix and multiplies it with the parent's.
void GlobalTransforms(benchmark::State& state) {
    const auto manager = FbxCreateKitManager();
    const std::vector<FbxNode*> nodes = BuildWideTree(*manager, 20'000);
    struct Place {
        FbxVec4 translation, rotation, scaling;
    };
    std::vector<Place> places;
    for (const FbxNode* node : nodes) {
        places.push_back({node->LclTranslation().Get(), node->LclRotation().Get(), node->LclScaling().Get()});
    }
    std::vector<FbxTransformMatrix> globals(nodes.size());
    double sum = 0;
    MeasureRatio(
        state,
        [&] {
            nodes.front()->InvalidateTransform();
            for (const FbxNode* node : nodes) sum += node->ComputeGlobalTransformAt().rows[3].x;
        },
        [&] {
            for (std::size_t i = 1; i < nodes.size(); ++i) {
                const auto& [translation, rotation, scaling] = places[i];
                globals[i] = globals.front().Product({translation, rotation, scaling});
                sum += globals[i].rows[3].x;
            }
        });
    benchmark::DoNotOptimize(sum);
}

BENCHMARK(BuildAndDestroyNodes)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(GlobalTransforms)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
