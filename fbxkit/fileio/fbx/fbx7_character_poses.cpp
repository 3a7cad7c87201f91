// Poses of characters, which are small scenes within the file.

#include "fbxkit/fileio/fbx/fbx7_engine.h"
#include "fbxkit/fileio/fbx/fbx7_object_readers.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/character_pose.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

// Nodes that stand in the block itself.

/// Properties are known by their order here.
void ReadVector(FbxFieldFile& file, int index, FbxPropertyT<FbxVec3> property) {
    constexpr int kTextsBeforeValue = 4;  // name, type, data type and flags
    if (!file.OpenFieldByIndex("P", index)) return;
    for (int i = 0; i < kTextsBeforeValue; ++i) file.NextString();
    property.Set(file.NextDouble3());
    file.CloseField();
}

void ReadNodes(FbxFieldFile& file, FbxScene& scene) {
    HashMap<FbxUtf8String, FbxNode*> nodes = {{"RootNode", scene.GetRootNode()}};
    file.ForEachBlock("PoseNode", [&] {
        const FbxUtf8String name = file.ReadStringField("Node");
        FbxNode* const node = FbxNode::CreateInContainer(&scene, name);
        ReadVector(file, 0, node->LclTranslation());
        ReadVector(file, 1, node->LclRotation());
        ReadVector(file, 2, node->LclScaling());
        const auto parent = nodes.find(file.ReadStringField("Parent"));
        if (parent != nodes.end()) parent->second->AddChildNode(node);
        if (name != "RootNode") nodes[name] = node;
    });
}

// A document within the document.

constexpr const char* kUnwanted[] = {"Model", "Material", "Texture",   "Shape",
                                     "Gobo",  "Pivot",    "Animation", "Global_Settings"};

/// Marks the file as inside such a document.
struct PoseSection {
    explicit PoseSection(FbxFieldFile& file) : file(file) { file.SetPoseSectionFlag(true); }
    ~PoseSection() { file.SetPoseSectionFlag(false); }
    FbxFieldFile& file;
};

/// Documents can't be nested any deeper: each level would cost a whole import.
bool ReadNestedDocument(FbxV7ReadEngine& engine, FbxScene& scene) {
    FbxFieldFile& file = engine.file;
    if (file.GetPoseSectionFlag()) return false;
    FbxImporter* const importer = FbxImporter::Create(&engine.manager, "");
    FbxIOSettings& settings = importer->GetIOSettings();
    settings.Copy(engine.importer.GetIOSettings());
    for (const char* option : kUnwanted) {
        settings.WriteBool(FbxUtf8StringConcat("Import|AdvOptGrp|FileFormat|Fbx|", option), false);
    }
    const PoseSection section(file);
    const bool isRead = importer->ImportFromFieldFile(scene, file);
    importer->Destroy();
    return isRead;
}

}  // namespace

bool ReadCharacterPose(FbxV7ReadEngine& engine, FbxCharacterPose& pose) {
    constexpr int kFirstVersionWithNodes = 7300;
    FbxFieldFile& file = engine.file;
    engine.ReadObjectProperties(pose);
    const FbxFieldBlock block(file, "PoseScene");
    if (!block) return false;
    if (file.GetVersionNumber() < kFirstVersionWithNodes)
        return ReadNestedDocument(engine, *pose.GetPoseScene());
    ReadNodes(file, *pose.GetPoseScene());
    return ReadCharacter(engine, *pose.GetCharacter());
}

}  // namespace fbxkit
