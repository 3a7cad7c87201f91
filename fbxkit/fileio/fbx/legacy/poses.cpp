#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/object_readers.h"
#include "fbxkit/fileio/fbx/legacy/version5_characters.h"
#include "fbxkit/fileio/fbx/legacy/version5_models.h"
#include "fbxkit/fileio/fbx/objects/pose_nodes.h"
#include "fbxkit/rigging/character_pose.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

bool ReadPose(FbxLegacyReadEngine& engine, FbxPose& pose, const FbxLegacyObjectEntry& entry) {
    FbxFieldFile& file = engine.file;
    pose.SetPoseKind(entry.subType == "BindPose");
    ReadPoseNodes(file, pose, [&] { return engine.FindObject<FbxNode>(file.ReadStringField("Node")); });
    return true;
}

/// Reads a scene within the entry that looks like a whole file before version 5.8. In version 6 the scene has
/// a block of its own, "PoseScene"; in version 5 the block of the entry is the scene.
FbxObject* ReadCharacterPose(FbxLegacyReadEngine& engine, const FbxLegacyObjectEntry& entry) {
    constexpr int kVersion6 = 6000;
    constexpr std::int64_t kCost = 1 << 17;
    const FbxFieldBlock block(engine.file, "PoseScene");
    if (!block && engine.file.GetVersionNumber() >= kVersion6) return nullptr;
    if (!engine.budget.Spend(kCost, "poses of characters")) return nullptr;
    auto* pose = engine.CreateObject<FbxCharacterPose>(entry);
    if (!pose || !pose->GetPoseScene()) return nullptr;
    FbxScene& scene = *pose->GetPoseScene();
    scene.Clear();
    FbxLegacyReadEngine sceneEngine(engine.importer, engine.file, scene);
    sceneEngine.isBefore58 = true;
    FbxReadOptions& options = sceneEngine.options;  // a pose only says where nodes are
    options.materials = options.textures = options.shapes = options.pivots = false;
    const FbxResultStatus status = engine.status;
    if (!ReadFbx5ModelTree(sceneEngine)) {
        engine.status = status;  // the rest of the file is as good as before
        if (pose != entry.reference) pose->Destroy();
        return nullptr;
    }
    ReadFbx5Characters(sceneEngine);
    sceneEngine.FinishScene();
    return pose;
}

}  // namespace fbxkit
