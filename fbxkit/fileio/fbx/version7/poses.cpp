#include "fbxkit/fileio/fbx/objects/pose_nodes.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/fileio/fbx/version7/object_readers.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {

bool ReadPose(FbxV7ReadEngine& engine, FbxPose& pose, const FbxV7ObjectEntry& entry) {
    constexpr std::int64_t kNoNode = -1;
    pose.SetPoseKind(entry.subType == "BindPose");
    engine.ReadObjectProperties(pose);
    ReadPoseNodes(engine.file, pose, [&] {
        const std::int64_t id = engine.file.ReadInt64Field("Node");
        return id == kNoNode ? nullptr : engine.FindObject<FbxNode>(id);
    });
    return true;
}

}  // namespace fbxkit
