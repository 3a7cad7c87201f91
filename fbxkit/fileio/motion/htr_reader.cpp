#include "fbxkit/fileio/motion/htr_reader.h"

#include "fbxkit/fileio/motion/htr_scene_builder.h"
#include "fbxkit/fileio/motion/options.h"
#include "fbxkit/fileio/takes.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

void FbxHtrReader::PrepareReadOptions() {
    FbxIOSettings& settings = GetSettings();
    settings.GetImportMotionInfo().Reset();
    settings.WriteBool(kHtrOptions.translationInOffset, true);
    settings.WriteBool(kHtrOptions.rotationInPrerotation, true);
    settings.WriteBool(kHtrOptions.referenceNode, true);
    Require(htrFile.Prescan());
    StoreFrameRange(htrFile.GetFrameCount(), htrFile.GetFrameRate());
}

void FbxHtrReader::ReadScene(FbxScene& scene) {
    Require(htrFile.ReadSections());
    Spend(kNodeSize * std::ssize(htrFile.GetSegments()), "joints");
    StoreFrameRange(htrFile.GetFrameCount(), htrFile.GetFrameRate());
    const FbxIOSettings& settings = GetSettings();
    FbxHtrSceneBuilder builder(htrFile, scene,
                               {settings.ReadBool(kHtrOptions.translationInOffset, true),
                                settings.ReadBool(kHtrOptions.rotationInPrerotation, true)});
    const bool hasReference = settings.ReadBool(kHtrOptions.referenceNode, true);
    FbxNode& parent = hasReference ? CreateReferenceNode(scene, "HTR:reference") : *scene.GetRootNode();
    builder.BuildNodes(parent);

    const FbxUtf8String takeName = GetTakeName();
    FbxAnimLayer& layer = MakeTake(scene, takeName);
    const FbxMotionTiming timing = GetTiming();
    Require(CheckNames(parent) && builder.AnimateNodes(layer, timing));
    FbxStoreTake(scene, takeName, timing.SpanOf(htrFile.GetFrameCount()));
    builder.AddRestPose(parent.GetName());
}

}  // namespace fbxkit
