#include "fbxkit/deformation/pose.h"
#include "fbxkit/fileio/fbx/fbx7_cluster_fields.h"
#include "fbxkit/fileio/fbx/fbx7_engine.h"
#include "fbxkit/fileio/fbx/fbx7_object_readers.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {

bool ReadPose(FbxV7ReadEngine& engine, FbxPose& pose, const FbxV7ObjectEntry& entry) {
    constexpr std::int64_t kNoNode = -1;
    FbxFieldFile& file = engine.file;
    pose.SetPoseKind(entry.subType == "BindPose");
    engine.ReadObjectProperties(pose);
    file.ForEachBlock("PoseNode", [&] {
        const std::int64_t id = file.ReadInt64Field("Node");
        FbxNode* const node = id == kNoNode ? nullptr : engine.FindObject<FbxNode>(id);
        if (!node) return;
        const bool isLocal = !pose.IsBindPose() && file.ReadIntField("Local") != 0;
        pose.AddNodeMatrix(node, ReadMatrixField(file, "Matrix"), isLocal);
    });
    return true;
}

}  // namespace fbxkit
