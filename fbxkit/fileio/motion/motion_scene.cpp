#include "fbxkit/fileio/motion/motion_scene.h"

#include "fbxkit/attributes/skeleton.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

FbxNode& FbxCreateMotionJoint(FbxScene& scene, std::string_view name) {
    FbxNode* const node = FbxNode::CreateInContainer(&scene, name);
    FbxSkeleton* const skeleton = FbxSkeleton::CreateInContainer(&scene, "");
    skeleton->SetSkeletonType(FbxSkeletonType::kLimbNode);
    node->SetNodeAttribute(skeleton);
    return *node;
}

}  // namespace fbxkit
