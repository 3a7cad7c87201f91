#include "benchmarks/ratio.h"
#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/deformed_points.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit::bench {
namespace {

constexpr int kPointCount = 200'000;
constexpr int kClusterCount = 64;
constexpr int kClustersOfAPoint = 4;

/// Each bone moves a part of the body, and parts overlap.
void BindPoints(FbxScene* scene, FbxSkin& skin) {
    constexpr int kPartSize = kPointCount / kClusterCount;
    for (int i = 0; i < kClusterCount; ++i) {
        FbxCluster* cluster = FbxCluster::CreateInContainer(scene, "cluster");
        cluster->SetMode(FbxClusterMode::kNormalize);
        cluster->ConnectLinkNode(FbxNode::CreateInContainer(scene, "bone"));
        for (int point = 0; point < kPartSize * kClustersOfAPoint; ++point) {
            cluster->AddIndexWeight((i * kPartSize + point) % kPointCount, 1.0 / kClustersOfAPoint);
        }
        skin.AddCluster(cluster);
    }
}

/// "ratio": against transforming as many points as there are weights.
void SkinPoints(benchmark::State& state, FbxSkinningType type) {
    const auto manager = FbxCreateKitManager();
    FbxScene* scene = FbxScene::Create(manager.get(), "scene");
    FbxAnimStack::CreateInContainer(scene, "stack")
        ->ConnectSrcObject(FbxAnimLayer::CreateInContainer(scene, "layer"));
    FbxNode* node = FbxNode::CreateInContainer(scene, "node");
    FbxMesh* mesh = FbxMesh::Create(manager.get(), "mesh");
    FbxSkin* skin = FbxSkin::Create(manager.get(), "skin");
    node->AddNodeAttribute(mesh);
    mesh->AddDeformer(skin);
    skin->SetSkinningType(type);
    BindPoints(scene, *skin);

    Vector<FbxVec4> points(kPointCount, {1, 2, 3, 1});
    const FbxTransformMatrix matrix({1, 2, 3, 0}, {10, 20, 30, 0}, {1, 1, 1, 0});
    FbxDeformedPointsEvaluator evaluator;
    evaluator.Init(node, mesh);
    MeasureRatio(
        state, [&] { evaluator.ApplySkin(points, {}); },
        [&] {
            for (int i = 0; i < kClustersOfAPoint; ++i) {
                for (FbxVec4& point : points) point = matrix.TransformPoint(point);
                benchmark::DoNotOptimize(points.data());
            }
        });
}

BENCHMARK_CAPTURE(SkinPoints, linear, FbxSkinningType::kLinear)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SkinPoints, dual_quaternions, FbxSkinningType::kDualQuaternion)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
