#include "fbxkit/fileio/motion/asf_reader.h"

#include "fbxkit/fileio/motion/acclaim_options.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

void FbxAsfReader::PrepareReadOptions() {
    FbxAcclaimOptions().Write(GetSettings(), kAsfOptions);
}

void FbxAsfReader::ReadScene(FbxScene& scene) {
    FbxAcclaimOptions options;
    options.Read(GetSettings(), kAsfOptions);
    const auto skeleton = std::allocate_shared<FbxAsfSkeleton>(Allocator<FbxAsfSkeleton>());
    Require(asfFile.Read(*skeleton) && skeleton->Arrange(!options.hasDummyNodes), kStatusInvalidFile);
    Spend(kNodeSize * std::ssize(skeleton->order), "joints");
    FbxNode& parent = options.hasReferenceNode ? CreateReferenceNode(scene, skeleton->GetReferenceName())
                                               : *scene.GetRootNode();
    FbxNode& root = *skeleton->BuildNodes(scene, parent, options.pose)[0];
    Require(CheckNames(root));
    GetSettings().GetImportMotionInfo().SetASFScene(skeleton, true);
}

}  // namespace fbxkit
