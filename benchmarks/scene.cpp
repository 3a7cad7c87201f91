#include <benchmark/benchmark.h>

#include <vector>

#include "benchmarks/ratio.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit::bench {
namespace {

/// Nodes below the root as files have them: mostly wide, here and there deep.
FbxScene* FillScene(FbxKitManager& manager, int nodeCount) {
    FbxScene* scene = FbxScene::Create(&manager, "scene");
    FbxNode* parent = scene->GetRootNode();
    for (int i = 0; i < nodeCount; ++i) {
        FbxNode* node = FbxNode::CreateInContainer(scene, "node");
        node->LclTranslation().Set({1, 2, 3});
        parent->AddChildNode(node);
        if (i % 100 == 0) parent = i % 1000 == 0 ? scene->GetRootNode() : node;
    }
    return scene;
}

void FillAndClearScenes(int sceneCount, int nodeCount) {
    const auto manager = FbxCreateKitManager();
    std::vector<FbxScene*> scenes;
    for (int i = 0; i < sceneCount; ++i) scenes.push_back(FillScene(*manager, nodeCount));
    for (FbxScene* scene : scenes) scene->Clear();
}

/// The ratio is what a node costs in a large scene to what it costs in one of many small ones. These live at
/// the same time, so that both sides take the same memory.
void FillAndClearScene(benchmark::State& state) {
    MeasureRatio(
        state, [] { FillAndClearScenes(1, 200000); }, [] { FillAndClearScenes(40, 5000); });
}

BENCHMARK(FillAndClearScene)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
