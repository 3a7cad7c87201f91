#include "benchmarks/ratio.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"

namespace fbxkit::bench {
namespace {

FbxPose& BuildPose(FbxKitManager& manager, int nodeCount) {
    FbxPose& pose = *FbxPose::Create(&manager, "Pose");
    for (int i = 0; i < nodeCount; ++i) pose.AddNodeMatrix(FbxNode::Create(&manager, "Joint"), {});
    return pose;
}

/// Takes each entry out and adds it again, as changes of axes and units do.
void RemakeEntries(FbxPose& pose) {
    for (int i = pose.GetEntryCount() - 1; i >= 0; --i) {
        FbxNode* node = pose.GetEntryNode(i);
        const FbxMatrix4 matrix = pose.GetEntryMatrix(i);
        pose.RemoveEntry(i);
        pose.AddNodeMatrix(node, matrix);
    }
}

/// "ratio": how much longer an entry takes in a large pose than in a small one.
void EditPose(benchmark::State& state) {
    const auto manager = FbxCreateKitManager();
    FbxPose &large = BuildPose(*manager, 100'000), &small = BuildPose(*manager, 1'000);
    MeasureRatio(
        state, [&] { RemakeEntries(large); },
        [&] {
            for (int i = 0; i < 100; ++i) RemakeEntries(small);
        });
}

BENCHMARK(EditPose)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
