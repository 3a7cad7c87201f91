#include "fbxkit/fileio/motion/asf_reader.h"

#include "fbxkit/fileio/motion/acclaim_options.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

bool FbxAsfReader::PrepareReadOptions() {
    FbxAcclaimOptions().Write(GetSettings(), FbxAcclaimOptions::kSkeletonGroup);
    return true;
}

bool FbxAsfReader::ReadScene(FbxScene& scene) {
    FbxAcclaimOptions options;
    options.Read(GetSettings(), FbxAcclaimOptions::kSkeletonGroup);
    const auto skeleton = std::allocate_shared<FbxAsfSkeleton>(Allocator<FbxAsfSkeleton>());
    if (!asfFile.Read(*skeleton) || !skeleton->Arrange(!options.hasDummyNodes)) {
        return ReportCorruptFile(kStatusInvalidFile);
    }
    FbxNode& parent = options.hasReferenceNode ? CreateReferenceNode(scene, skeleton->GetReferenceName())
                                               : *scene.GetRootNode();
    FbxNode& root = *skeleton->BuildNodes(scene, parent, options.pose)[0];
    if (!CheckNames(root)) return ReportCorruptFile();
    GetSettings().GetImportMotionInfo().SetASFScene(skeleton, true);
    return true;
}

}  // namespace fbxkit
