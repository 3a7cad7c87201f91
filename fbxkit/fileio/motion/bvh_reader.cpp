#include "fbxkit/fileio/motion/bvh_reader.h"

#include "fbxkit/fileio/motion/bvh_scene_builder.h"
#include "fbxkit/fileio/motion/options.h"
#include "fbxkit/fileio/takes.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

void FbxBvhReader::PrepareReadOptions() {
    GetSettings().GetImportMotionInfo().Reset();
    GetSettings().WriteBool(kBvhOptions.referenceNode, true);
    Require(bvhFile.Prescan());
    StoreFrameRange(bvhFile.GetFrameCount(), bvhFile.GetFrameRate());
}

void FbxBvhReader::ReadScene(FbxScene& scene) {
    Require(bvhFile.ReadHierarchy());
    Spend(kNodeSize * std::ssize(bvhFile.GetJoints()), "joints");
    StoreFrameRange(bvhFile.GetFrameCount(), bvhFile.GetFrameRate());
    const bool hasReference = GetSettings().ReadBool(kBvhOptions.referenceNode, true);
    FbxNode& parent = hasReference ? CreateReferenceNode(scene, "BVH:reference") : *scene.GetRootNode();
    FbxBvhSceneBuilder builder(bvhFile, scene);
    builder.BuildNodes(parent);

    const FbxUtf8String takeName = GetTakeName();
    FbxAnimLayer& layer = MakeTake(scene, takeName);
    const FbxMotionTiming timing = GetTiming();
    Require(CheckNames(parent) && builder.AnimateNodes(layer, timing));
    FbxStoreTake(scene, takeName, timing.SpanOf(bvhFile.GetFrameCount()));
}

}  // namespace fbxkit
