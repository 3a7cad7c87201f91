#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/object_readers.h"
#include "fbxkit/fileio/fbx/pose_nodes.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {

bool ReadPose(FbxLegacyReadEngine& engine, FbxPose& pose, const FbxLegacyObjectEntry& entry) {
    FbxFieldFile& file = engine.file;
    pose.SetPoseKind(entry.subType == "BindPose");
    ReadPoseNodes(file, pose, [&] { return engine.FindObject<FbxNode>(file.ReadStringField("Node")); });
    return true;
}

}  // namespace fbxkit
