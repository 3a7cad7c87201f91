#include "fbxkit/fileio/fbx/legacy/fbx5_models.h"

#include "fbxkit/conversion/node_limits_editor.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/fbx5_geometry.h"
#include "fbxkit/fileio/fbx/legacy/object_channels.h"
#include "fbxkit/fileio/fbx/legacy/object_readers.h"
#include "fbxkit/fileio/fbx/model_fields.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/scene/camera.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

void ReadAttribute(FbxLegacyReadEngine& engine, FbxNode& node) {
    FbxLegacyObjectEntry entry;
    entry.typeName = "NodeAttribute";
    entry.subType = engine.file.ReadStringField("Type", "Mesh");
    FbxNodeAttribute* const attribute = ReadNodeAttribute(engine, entry);
    if (!attribute) return;
    engine.document.ConnectSrcObject(attribute);
    node.SetNodeAttribute(attribute);
    if (!engine.isBefore58) return;
    if (auto* geometry = attribute->As<FbxGeometry>()) ReadFbx5Layers(engine, *geometry);
    if (auto* camera = attribute->As<FbxCamera>()) {
        engine.file.RewindScope();
        engine.file.ReadStringField("Type");  // that of the model
        ReadFbx5CameraFields(engine.file, *camera);
    }
}

// The transform

void ReadLimits(FbxFieldFile& file, FbxNode& node) {
    struct Row {
        FbxTransformKind kind;
        const char* isAuto;
        const char* isEnabled;
        const char* values[3];
        double absent;
    };
    constexpr Row kRows[] = {
        {kTranslationKind, "TAuto", "TEnable", {"TXDefault", "TYDefault", "TZDefault"}, 0},
        {kRotationKind, "RAuto", "REnable", {"RXDefault", "RYDefault", "RZDefault"}, 0},
        {kScalingKind, "SAuto", "SEnable", {"SXDefault", "SYDefault", "SZDefault"}, 1},
    };
    const auto readVector = [&](const char* const(&fields)[3], double absent) {
        return FbxVec4(file.ReadDoubleField(fields[0], absent), file.ReadDoubleField(fields[1], absent),
                       file.ReadDoubleField(fields[2], absent), 0);
    };
    FbxNodeLimitsEditor editor(node);
    for (const Row& row : kRows) {
        editor.SetLimitAuto(row.kind, file.ReadIntField(row.isAuto, 1) != 0);
        editor.SetLimitAxesEnabled(row.kind, file.ReadIntField(row.isEnabled) != 0);
        editor.SetLimitDefault(row.kind, readVector(row.values, row.absent));
    }
    editor.SetRotationType(file.ReadIntField("RType", 1));
    editor.SetRotationAxis(readVector({"RXAxis", "RYAxis", "RZAxis"}, 0));
}

struct PivotRow {
    const char* field;
    void (FbxNode::*set)(FbxNodePivotSetId set, const FbxVec4& value);
};
constexpr PivotRow kPivots[] = {
    {"TranslationOffset", &FbxNode::SetRotationOffsetVector},
    {"RotationPivot", &FbxNode::SetRotationPivotVector},
    {"PreRotation", &FbxNode::SetPreRotationVector},
    {"PostRotation", &FbxNode::SetPostRotationVector},
    {"ScalingPivot", &FbxNode::SetScalingPivotVector},
};

void ReadPivotSet(FbxFieldFile& file, FbxNode& node, FbxNodePivotSetId set) {
    for (const PivotRow& row : kPivots) {
        FbxVec3 value;
        if (file.ReadDouble3Field(row.field, value)) (node.*row.set)(set, {value.x, value.y, value.z, 0});
    }
}

void ReadPivots(FbxFieldFile& file, FbxNode& node) {
    if (const FbxFieldBlock block(file, "Package"); block) ReadPivotSet(file, node, kSourcePivotSet);
    if (const FbxFieldBlock block(file, "File"); block) ReadPivotSet(file, node, kDestinationPivotSet);
}

// The tree

FbxUtf8String MakeFullName(std::string_view name) {
    return FbxUtf8StringConcat("Model::", FbxObject::StripTypePrefix(name));
}

/// False when the node is its own child.
bool LinkModel(const FbxLegacyReadEngine& engine, FbxNode& node) {
    FbxFieldFile& file = engine.file;
    const auto findNode = [&](std::string_view name) {
        return engine.FindObject<FbxNode>(MakeFullName(name));
    };
    if (file.FieldCount("LookAtModel") != 0) {
        node.SetLookAtTarget(findNode(file.ReadStringField("LookAtModel")));
    }
    if (file.FieldCount("UpVectorModel") != 0) {
        node.SetUpVectorTarget(findNode(file.ReadStringField("UpVectorModel")));
    }
    if (!file.OpenField("Children")) return true;
    bool isTree = true;
    for (std::string_view name; isTree && !(name = file.NextString()).empty();) {
        FbxNode* const child = findNode(name);
        isTree = child != &node;
        if (child && isTree) node.AddChildNode(child);
    }
    file.CloseField();
    return isTree;
}

}  // namespace

bool ReadFbx5Model(FbxLegacyReadEngine& engine, FbxNode& node) {
    FbxFieldFile& file = engine.file;
    ReadModelFields(file, node);
    const bool isHidden = FbxEqualNoCase(file.ReadStringField("Hidden"), "True");
    node.SetVisibility(!isHidden);
    node.Show().Set(!isHidden);
    ReadAttribute(engine, node);
    if (engine.isBefore58) {
        if (const FbxFieldBlock block(file, "Limits"); block) ReadLimits(file, node);
        if (engine.options.pivots) {
            if (const FbxFieldBlock block(file, "Pivots"); block) ReadPivots(file, node);
        }
        node.UpdatePropertiesFromTransformData();
    } else {
        engine.ReadObjectProperties(node);
        node.UpdateTransformDataFromProperties();
    }
    ReadChannelValues(file, engine.status, node);
    return true;
}

bool ReadFbx5ModelTree(FbxLegacyReadEngine& engine) {
    FbxFieldFile& file = engine.file;
    FbxNode& root = *engine.scene->GetRootNode();
    Vector<FbxNode*> nodes;
    file.ForEachField("Model", [&] {
        const FbxUtf8String name = MakeFullName(file.NextString());
        FbxNode* const node = FbxNode::CreateInContainer(engine.scene, FbxObject::StripTypePrefix(name));
        nodes.push_back(node);
        engine.RegisterObject(name, *node);
        if (const FbxFieldBlock block(file); block) ReadFbx5Model(engine, *node);
    });

    file.RewindScope();
    auto node = nodes.begin();
    const bool isTree = file.ForEachField("Model", [&] {
        FbxNode& parent = **node++;
        const FbxFieldBlock block(file);
        return !block || LinkModel(engine, parent);
    });
    for (FbxNode* orphan : nodes) {
        if (!orphan->GetParentNode()) root.AddChildNode(orphan);
    }
    if (isTree && root.GetChildNodeCount() != 0) return true;
    engine.status.SetCodeFormatted(kStatusInvalidFile, "Malformed scene graph");
    return false;
}

}  // namespace fbxkit
