#include <algorithm>

#include "fbxkit/attributes/camera_stereo.h"
#include "fbxkit/documents/document.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/object_readers.h"
#include "fbxkit/fileio/fbx/legacy/version5_models.h"
#include "fbxkit/fileio/fbx/objects/model_fields.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

/// Gives a node its attribute, which the current block describes, or names when another block has described
/// it. True when this block describes it.
bool ReadModelAttribute(FbxLegacyReadEngine& engine, FbxNode& node, std::string_view subType) {
    FbxLegacyObjectEntry entry;
    entry.typeName = "NodeAttribute";
    entry.subType = subType;
    entry.fullName = engine.file.ReadStringField("NodeAttributeName");
    entry.name = FbxObject::StripTypePrefix(entry.fullName);
    const std::string_view referenceName = engine.file.ReadStringField("NodeAttributeRefTo");
    if (!entry.fullName.empty()) {
        FbxObject* const known = referenceName.empty() ? engine.FindObject(entry.fullName) : nullptr;
        if (known) {
            if (auto* attribute = known->As<FbxNodeAttribute>()) node.SetNodeAttribute(attribute);
            return false;
        }
        entry.reference = engine.FindReference(referenceName);
    }
    FbxNodeAttribute* const attribute = ReadNodeAttribute(engine, entry);
    if (!attribute) return false;
    engine.document.ConnectSrcObject(attribute);
    node.SetNodeAttribute(attribute);
    return true;
}

/// Copies the values of properties that the attribute has as well. Files list the properties of both with the
/// model; the classes of nodes and attributes have none in common.
void CopyPropertiesToAttribute(const FbxNode& node, const FbxNodeAttribute& attribute) {
    const FbxPropertyRef root = node.RootProperty();
    FbxPropertyRef added(root.GetTable(), FbxNode::kPropertyEnd - 1);
    while ((added = root.GetNextDescendent(added)).IsValid()) {
        FbxPropertyRef own = attribute.RootProperty().FindOfType(added.GetName(), added.GetValueType());
        if (own.IsValid()) own.CopyValue(added);
    }
}

/// Cameras whose place in space is right in the plain fields; their properties may be out of date.
constexpr std::string_view kProducerCameras[] = {
    "Producer Perspective", "Producer Top",  "Producer Front",  "Producer Back",
    "Producer Right",       "Producer Left", "Producer Bottom",
};

}  // namespace

bool ReadModel(FbxLegacyReadEngine& engine, FbxNode& node, const FbxLegacyObjectEntry& entry) {
    constexpr int kVersion6 = 6000;
    if (engine.file.GetVersionNumber() < kVersion6) return ReadFbx5Model(engine, node);
    ReadModelFields(engine.file, node);
    std::string_view subType = entry.subType;
    if (subType.empty()) subType = entry.name == "Camera Switcher" ? "CameraSwitcher" : "Mesh";
    const bool hasOwnAttribute = ReadModelAttribute(engine, node, subType);
    engine.ReadObjectProperties(node, hasOwnAttribute);
    node.UpdateTransformDataFromProperties();

    FbxNodeAttribute* const attribute = node.GetNodeAttribute();
    if (!attribute) return true;
    CopyPropertiesToAttribute(node, *attribute);
    if (auto* stereo = attribute->As<FbxCameraStereo>()) ExtractStereoFile(engine, *stereo);
    auto* const camera = attribute->As<FbxCamera>();
    if (camera && std::ranges::count(kProducerCameras, entry.name)) {
        engine.file.RewindScope();
        ReadCameraPlace(engine.file, *camera);
    }
    return true;
}

}  // namespace fbxkit
