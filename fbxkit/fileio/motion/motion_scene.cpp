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

Vector<std::int64_t> FbxMotionTiming::TimesOf(std::size_t frameCount) const {
    Vector<std::int64_t> times(frameCount);
    for (std::size_t i = 0; i < frameCount; ++i)
        times[i] = (start + framePeriod * static_cast<std::int64_t>(i)).GetTicks();
    return times;
}

}  // namespace fbxkit
