#include "fbxkit/fileio/fbx/legacy/version5_models.h"

#include "fbxkit/attributes/camera.h"
#include "fbxkit/conversion/node_limits_editor.h"
#include "fbxkit/fileio/fbx/legacy/channels.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/object_readers.h"
#include "fbxkit/fileio/fbx/legacy/version5_cameras.h"
#include "fbxkit/fileio/fbx/legacy/version5_layers.h"
#include "fbxkit/fileio/fbx/objects/model_fields.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/geometry/shape.h"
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

/// Adds a property to the node for the weight of each shape, since the channels of the weights stand among
/// those of the node. ConvertLegacyShapes moves them to the shapes.
void AddShapeWeights(FbxNode& node) {
    const FbxGeometry* const geometry = node.GetGeometry();
    if (!geometry) return;
    for (const FbxShape* shape : geometry->CollectShapes()) {
        if (node.FindProperty(shape->GetName()).IsValid()) continue;
        FbxPropertyRef weight = node.RootProperty().CreateChild(shape->GetName(), kNumberType);
        weight.ModifyFlag(FbxPropertyFlag::kAnimatable | FbxPropertyFlag::kAddedByReader, true);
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
    if (file.ReadBoolField("PivotEnabled")) node.SetPivotSetState(set, FbxNodePivotSetState::kEnabled);
    for (const PivotRow& row : kPivots) {
        FbxVec3 value;
        if (file.ReadDouble3Field(row.field, value)) (node.*row.set)(set, {value.x, value.y, value.z, 0});
    }
}

void ReadPivots(FbxFieldFile& file, FbxNode& node) {
    if (const FbxFieldBlock block(file, "Package"); block) ReadPivotSet(file, node, kSourcePivotSet);
    if (const FbxFieldBlock block(file, "File"); block) ReadPivotSet(file, node, kDestinationPivotSet);
}

// Properties that users made

void ReadUserValue(FbxFieldFile& file, FbxPropertyRef property) {
    switch (property.GetTypeCode()) {
        using enum FbxTypeCode;
        case kBool:
            property.Set(file.ReadBoolField("Value"));
            break;
        case kInteger:
            property.Set(file.ReadIntField("Value"));
            break;
        case kFloat:
        case kNumber:
            property.Set(file.ReadDoubleField("Value"));
            break;
        case kVector:
        case kVector4: {
            FbxVec3 value;
            if (file.ReadDouble3Field("Value", value)) property.Set(value);
            break;
        }
        default:
            break;
    }
}

void ReadUserProperty(FbxFieldFile& file, FbxNode& node) {
    const std::string_view typeName = file.ReadStringField("Type");
    const FbxValueType type = FbxFindValueTypeByName(typeName);
    if (!type.IsValid()) return;
    FbxUtf8String name = file.ReadStringField("Name", "UserProp");
    if (!FbxEqualNoCase(typeName, "Vector")) name = FbxUtf8StringConcat(name, " (", typeName, ")");
    FbxPropertyRef property =
        FbxPropertyRef::FindOrCreateOnObject(&node, type, name, file.ReadStringField("Label"));
    if (!property.IsValid()) return;
    property.ModifyFlag(
        FbxPropertyFlag::kUserDefined | FbxPropertyFlag::kAnimatable | FbxPropertyFlag::kAddedByReader, true);
    ReadUserValue(file, property);
    if (file.FieldCount("Min") != 0) property.SetMinLimit(file.ReadDoubleField("Min"));
    if (file.FieldCount("Max") != 0) property.SetMaxLimit(file.ReadDoubleField("Max"));
}

// The tree

FbxUtf8String MakeFullName(std::string_view name) {
    return FbxUtf8StringConcat("Model::", FbxObject::StripTypePrefix(name));
}

/// Reads the models and joins them to a tree. Models name others that can come later in the file, so that is
/// done at the end.
class ModelTree {
public:
    explicit ModelTree(FbxLegacyReadEngine& engine) : engine(engine) {}

    /// Makes a node of the open field.
    void ReadModel() {
        const FbxUtf8String name = MakeFullName(engine.file.NextString());
        FbxNode* const node = FbxNode::CreateInContainer(engine.scene, FbxObject::StripTypePrefix(name));
        nodes.push_back(node);
        engine.RegisterObject(name, *node);
        const FbxFieldBlock block(engine.file);
        if (!block) return;
        ReadFbx5Model(engine, *node);
        ReadAim("LookAtModel", *node, &FbxNode::SetLookAtTarget);
        ReadAim("UpVectorModel", *node, &FbxNode::SetUpVectorTarget);
        if (!engine.file.OpenField("Children")) return;
        for (std::string_view child; !(child = engine.file.NextString()).empty();) {
            node->AddPendingChildName(child);
        }
        engine.file.CloseField();
    }

    /// Connects nodes with their children and targets. False when there are no nodes, or some are below
    /// themselves.
    bool Link() {
        for (FbxNode* node : nodes) {
            for (int i = 0; i < node->GetPendingChildNameCount(); ++i) {
                FbxNode* const child = FindNode(node->GetPendingChildName(i));
                if (child == node) return false;
                node->AddChildNode(child);
            }
        }
        for (const Aim& aim : aims) (aim.node->*aim.set)(FindNode(aim.target));
        FbxNode& root = *engine.scene->GetRootNode();
        for (FbxNode* node : nodes) {
            if (!node->GetParentNode()) root.AddChildNode(node);
        }
        return !nodes.empty() && root.GetChildNodeCount(true) == std::ssize(nodes);
    }

private:
    using SetTarget = bool (FbxNode::*)(FbxNode* target);
    struct Aim {
        FbxNode* node;
        SetTarget set;
        FbxUtf8String target;
    };

    void ReadAim(std::string_view field, FbxNode& node, SetTarget set) {
        if (engine.file.FieldCount(field) == 0) return;
        aims.push_back({&node, set, engine.file.ReadStringField(field)});
    }
    FbxNode* FindNode(std::string_view name) const { return engine.FindObject<FbxNode>(MakeFullName(name)); }

    FbxLegacyReadEngine& engine;
    Vector<FbxNode*> nodes;
    Vector<Aim> aims;
};

}  // namespace

bool ReadFbx5Model(FbxLegacyReadEngine& engine, FbxNode& node) {
    FbxFieldFile& file = engine.file;
    ReadModelFields(file, node);
    const bool isHidden = FbxEqualNoCase(file.ReadStringField("Hidden"), "True");
    node.SetVisibility(!isHidden);
    node.Show().Set(!isHidden);
    ReadAttribute(engine, node);
    if (engine.isBefore58) {
        file.ForEachBlock("UserProperty", [&] { ReadUserProperty(file, node); });
        if (const FbxFieldBlock block(file, "Limits"); block) ReadLimits(file, node);
        if (engine.options.pivots) {
            if (const FbxFieldBlock block(file, "Pivots"); block) ReadPivots(file, node);
        }
        node.UpdatePropertiesFromTransformData();
    } else {
        file.RewindScope();  // attributes look into the properties too
        engine.ReadObjectProperties(node);
        node.UpdateTransformDataFromProperties();
    }
    AddShapeWeights(node);
    ReadChannelValues(file, engine.status, node);
    return true;
}

bool ReadFbx5ModelTree(FbxLegacyReadEngine& engine) {
    ModelTree tree(engine);
    engine.file.ForEachField("Model", [&] { tree.ReadModel(); });
    if (tree.Link()) return true;
    engine.status.SetCodeFormatted(kStatusInvalidFile, "Malformed scene graph");
    return false;
}

}  // namespace fbxkit
