// Poses of characters, which are small scenes within the file.

#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/fileio/fbx/version7/object_readers.h"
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

/// Sets a property to the vector in the entry "P" with this index. Entries are known by their order here.
void ReadVector(FbxFieldFile& file, int index, FbxPropertyT<FbxVec3> property) {
    constexpr std::pair<char, std::uint32_t> kFlags[] = {{'A', FbxPropertyFlag::kAnimatable},
                                                         {'U', FbxPropertyFlag::kUserDefined},
                                                         {'+', FbxPropertyFlag::kAnimated},
                                                         {'H', FbxPropertyFlag::kHidden}};
    if (!file.OpenFieldByIndex("P", index)) return;
    for (int i = 0; i < 3; ++i) file.NextString();  // name, type and data type
    const std::string_view letters = file.NextString();
    for (const auto& [letter, flag] : kFlags) property.ModifyFlag(flag, letters.find(letter) != letters.npos);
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

constexpr std::string_view kUnwanted[] = {
    fbx_options::kModel, fbx_options::kMaterial, fbx_options::kTexture,   fbx_options::kShape,
    fbx_options::kGobo,  fbx_options::kPivot,    fbx_options::kAnimation, fbx_options::kGlobalSettings};

/// Marks the file as inside the document of a pose for as long as this exists.
struct PoseSection {
    explicit PoseSection(FbxFieldFile& file) : file(file) { file.SetPoseSectionFlag(true); }
    ~PoseSection() { file.SetPoseSectionFlag(false); }
    FbxFieldFile& file;
};

/// Whether the document of a pose may be read, which costs a whole import. No for one within another.
bool CanReadNestedDocument(FbxV7ReadEngine& engine) {
    constexpr std::int64_t kCost = 1 << 17;
    return !engine.file.GetPoseSectionFlag() && engine.budget.Spend(kCost, "poses of characters");
}

bool ReadNestedDocument(FbxV7ReadEngine& engine, FbxScene& scene) {
    FbxImporter* const importer = FbxImporter::Create(&engine.manager, "");
    FbxIOSettings& settings = importer->GetIOSettings();
    settings.Copy(engine.importer.GetIOSettings());
    for (const std::string_view option : kUnwanted) settings.WriteBool(option, false);
    const PoseSection section(engine.file);
    const bool isRead = importer->ImportFromFieldFile(scene, engine.file);
    importer->Destroy();
    return isRead;
}

}  // namespace

FbxObject* ReadCharacterPose(FbxV7ReadEngine& engine, const FbxV7ObjectEntry& entry) {
    constexpr int kFirstVersionWithNodes = 7300;
    const bool isDocument = engine.file.GetVersionNumber() < kFirstVersionWithNodes;
    FbxCharacterPose* pose = nullptr;
    if (const FbxFieldBlock block(engine.file, "PoseScene"); block) {
        // A pose takes long to make, so this comes after all that speaks against it.
        if (isDocument && !CanReadNestedDocument(engine)) return nullptr;
        pose = engine.CreateObject<FbxCharacterPose>(entry);
        if (!pose || !pose->GetCharacter()) return nullptr;
        if (!isDocument) {
            ReadNodes(engine.file, *pose->GetPoseScene());
            ReadCharacter(engine, *pose->GetCharacter());
        } else if (!ReadNestedDocument(engine, *pose->GetPoseScene())) {
            if (pose != entry.reference) pose->Destroy();
            return nullptr;
        }
    }
    if (pose) engine.ReadObjectProperties(*pose);
    return pose;
}

}  // namespace fbxkit
