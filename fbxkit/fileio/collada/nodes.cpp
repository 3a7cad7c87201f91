#include "fbxkit/fileio/collada/nodes.h"

#include <algorithm>

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/attributes/null.h"
#include "fbxkit/attributes/skeleton.h"
#include "fbxkit/documents/display_layer.h"
#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/geometry.h"
#include "fbxkit/fileio/collada/materials.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/fileio/collada/transforms.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/surface_material.h"

namespace fbxkit {
namespace {

/// How many things a node shows or has below it.
std::ptrdiff_t CountContents(const _xmlNode* element) {
    std::ptrdiff_t count = 0;
    for (const _xmlNode* child : FbxColladaChildren(element)) {
        const std::string_view name = FbxColladaGetName(child);
        count += name == "node" || name.starts_with("instance_");
    }
    return count;
}

bool IsJoint(const _xmlNode* element) {
    return FbxXmlGetAttributeText(element, "type") == "JOINT";
}

/// Some applications have these views in every scene. In others, "left" can be the side of a cupboard.
bool IsViewCamera(const _xmlNode* element, std::string_view id) {
    constexpr std::string_view kViews[] = {"persp", "top",  "bottom", "left",
                                           "right", "side", "front",  "back"};
    if (std::ranges::find(kViews, id) == std::end(kViews)) return false;
    return FbxXmlFindChild(element, "instance_camera") || (CountContents(element) == 0 && !IsJoint(element));
}

}  // namespace

struct FbxColladaNodeImport::ChildKind {
    std::string_view name;
    void (FbxColladaNodeImport::*import)(const _xmlNode* child);
};
constexpr FbxColladaNodeImport::ChildKind FbxColladaNodeImport::kChildKinds[] = {
    {"instance_geometry", &FbxColladaNodeImport::ImportGeometry},
    {"instance_controller", &FbxColladaNodeImport::ImportController},
    {"instance_light", &FbxColladaNodeImport::ImportLight},
    {"instance_camera", &FbxColladaNodeImport::ImportCamera},
    {"instance_node", &FbxColladaNodeImport::ImportNodeCopy},
    {"extra", &FbxColladaNodeImport::ImportExtra},
    // The transform.
    {"lookat", &FbxColladaNodeImport::Ignore},
    {"matrix", &FbxColladaNodeImport::Ignore},
    {"rotate", &FbxColladaNodeImport::Ignore},
    {"scale", &FbxColladaNodeImport::Ignore},
    {"skew", &FbxColladaNodeImport::Ignore},
    {"translate", &FbxColladaNodeImport::Ignore},
};

// --- The tree ---------------------------------------------------------------

FbxColladaNodeImport::FbxColladaNodeImport(FbxColladaContext& context)
    : context(context), controllers(context) {}

FbxNode* FbxColladaNodeImport::ImportNode(_xmlNode* element) {
    FbxNode* node = nullptr;
    Open(element);
    while (!openNodes.empty()) {
        OpenNode& last = openNodes.back();
        _xmlNode* const child = last.nextChild;
        if (!child) {
            node = CloseLast();
        } else {
            last.nextChild = FbxColladaFindNext(child);
            ImportChild(child);
        }
    }
    return node;
}

/// Real files pay for their nodes by their size, but instances are only a few letters.
FbxNode* FbxColladaNodeImport::CreateNode(const _xmlNode* element, std::int64_t textSize) {
    constexpr std::int64_t kNode = 1600, kJoint = 2800;
    if (!context.budget.Spend(std::max(IsJoint(element) ? kJoint : kNode, textSize), "nodes")) return nullptr;
    FbxNode* const node = FbxNode::CreateInContainer(&context.scene, "");
    const FbxUtf8String layerName = FbxXmlGetAttributeText(element, "layer");
    if (!layerName.IsEmpty()) RequireLayer(layerName).ConnectSourceMember(node);
    return node;
}

FbxDisplayLayer& FbxColladaNodeImport::RequireLayer(const FbxUtf8String& name) {
    FbxDisplayLayer*& layer = layers[name];
    if (!layer) layer = FbxDisplayLayer::CreateInContainer(&context.scene, name);
    return *layer;
}

void FbxColladaNodeImport::ImportLayer(const _xmlNode* element) {
    const FbxUtf8String name = FbxXmlGetAttributeText(element, "name");
    if (name.IsEmpty()) return;
    FbxDisplayLayer& layer = RequireLayer(name);
    FbxColladaTextCursor ids(element);
    for (std::string_view id; ids.ReadToken(id);) {
        FbxNode* const node = index.FindById(id);
        if (node && !layer.IsMember(node)) layer.ConnectSourceMember(node);
    }
}

bool FbxColladaNodeImport::Open(_xmlNode* element, FbxColladaItem* copiedItem) {
    const FbxUtf8String id = FbxXmlGetAttributeText(element, "id");
    if (IsViewCamera(element, id)) {
        context.ReportWarning("Camera ", id, " will not be imported.");
        return false;
    }
    FbxNode* const node = CreateNode(element, FbxColladaMeasure(element));
    if (!node) return false;
    const bool isExact = FbxColladaImportTransform(context, element, *node);
    const bool isSkewed = !isExact || (!openNodes.empty() && openNodes.back().isSkewed);
    openNodes.push_back({element, *FbxColladaChildren(element).begin(), FbxXmlFindChild(element, "lookat"),
                         node, index.GetCount(), CountContents(element) == 1, isSkewed, copiedItem});
    return true;
}

FbxNode* FbxColladaNodeImport::CloseLast() {
    const OpenNode last = openNodes.back();
    openNodes.pop_back();
    if (last.copiedItem) last.copiedItem->wasStarted = false;

    const FbxUtf8String name = FbxXmlGetAttributeText(last.element, "name");
    const FbxUtf8String id = FbxXmlGetAttributeText(last.element, "id");
    FbxNode* const node = last.node;
    FbxColladaSetNameAndId(*node, name, id);
    using enum FbxColladaNodeIndex::Role;
    const auto role = IsJoint(last.element) ? kJoint : node->GetNodeAttribute() ? kContent : kGroup;
    index.Add({node, last.firstBelow, index.GetCount(), openNodes.size(), role}, last.element);

    if (!node->GetNodeAttribute()) {
        if (role == kJoint) {
            auto* const skeleton = FbxSkeleton::CreateInContainer(&context.scene, "");
            FbxColladaSetNameAndId(*skeleton, name, id);
            skeleton->SetSkeletonType(FbxSkeletonType::kLimbNode);
            node->SetNodeAttribute(skeleton);
        } else if (!node->GetChildNodeAt(0)) {
            node->SetNodeAttribute(FbxNull::CreateInContainer(&context.scene, ""));
        }
    }
    if (!openNodes.empty()) openNodes.back().node->AddChildNode(node);
    return node;
}

void FbxColladaNodeImport::ImportChild(_xmlNode* child) {
    const std::string_view name = FbxColladaGetName(child);
    if (name == "node") {
        Open(child);
        return;
    }
    const auto kind = std::ranges::find(kChildKinds, name, &ChildKind::name);
    if (kind == std::end(kChildKinds)) {
        context.ReportError("Structure ", name, " unknown");
    } else {
        (this->*kind->import)(child);
    }
}

/// Each instance is a copy of its own.
void FbxColladaNodeImport::ImportNodeCopy(const _xmlNode* instance) {
    const FbxColladaUrl url = FbxColladaGetUrl(instance);
    if (!url.file.IsEmpty()) {
        context.ReportMissingContent("External file reference is not supported: \"", url.file, '#', url.id,
                                     '"');
        return;
    }
    FbxColladaItem* const item = context.FindShownItem(FbxColladaLibrary::kNodes, url.id);
    if (!item) return;
    if (item->wasStarted) {
        context.ReportMissingByError("Node \"", url.id, "\" contains itself.");
    } else if (!item->isRefused) {
        item->wasStarted = Open(item->element, item);
        item->isRefused = !item->wasStarted;
    }
}

void FbxColladaNodeImport::ConnectNodes() {
    controllers.ImportSkins(index);
    for (const _xmlNode* element : layerElements) ImportLayer(element);
    for (const auto& [node, id] : targets) {
        if (FbxNode* const target = index.FindById(id)) node->SetLookAtTarget(target);
    }
}

// --- What nodes show --------------------------------------------------------

FbxNode* FbxColladaNodeImport::CreateChild() {
    FbxNode* const child = CreateNode(openNodes.back().element);
    if (child) openNodes.back().node->AddChildNode(child);
    return child;
}

FbxNode* FbxColladaNodeImport::FindFreeNode() {
    FbxNode* const node = openNodes.back().node;
    return node->GetNodeAttribute() ? CreateChild() : node;
}

void FbxColladaNodeImport::DropWhenUnused(FbxNode& node) {
    if (&node != openNodes.back().node && !node.GetNodeAttribute()) node.Destroy();
}

void FbxColladaNodeImport::AddGeometries(FbxNode& node, std::span<FbxGeometry* const> geometries) {
    if (geometries.empty()) return;
    if (openNodes.back().isSkewed) {
        context.ReportMissingContent("Node \"", FbxXmlGetAttributeText(openNodes.back().element, "id"),
                                     "\" is skewed, which is not supported.");
    }
    node.SetName(geometries.front()->GetName());
    for (FbxGeometry* geometry : geometries) node.AddNodeAttribute(geometry);
}

void FbxColladaNodeImport::ImportGeometry(const _xmlNode* instance) {
    FbxNode* const node = FindFreeNode();
    if (!node) return;
    const FbxColladaGeometryUse use = {FbxColladaBindMaterials(context, *node, instance)};
    AddGeometries(*node, FbxColladaImportGeometry(context, FbxColladaGetUrl(instance).id, use));
    DropWhenUnused(*node);
}

void FbxColladaNodeImport::ImportController(const _xmlNode* instance) {
    FbxNode* const node = FindFreeNode();
    if (!node) return;
    const FbxColladaMaterialSymbols& symbols = FbxColladaBindMaterials(context, *node, instance);
    if (FbxGeometry* const geometry = controllers.ImportInstance(instance, *node, symbols))
        AddGeometries(*node, {&geometry, 1});
    DropWhenUnused(*node);
}

/// The turn must reach nothing else, since what a node has below it turns with it, and replace no other turn.
void FbxColladaNodeImport::AddTurnedAttribute(FbxNodeAttribute& attribute, const FbxVec4& rotation) {
    FbxNode* node = openNodes.back().node;
    if (!openNodes.back().hasOneContent || node->GetPostRotationVector(kSourcePivotSet).IsNotEqual3({}))
        node = CreateChild();
    if (!node) return;
    node->SetName(attribute.GetName());
    node->SetPostRotationVector(kSourcePivotSet, rotation);
    node->SetRotationActiveFlag(true);
    node->UpdatePivotProperties();
    node->AddNodeAttribute(&attribute);
}

void FbxColladaNodeImport::ImportLight(const _xmlNode* instance) {
    FbxObject* const object =
        context.FindLibraryObject(FbxColladaLibrary::kLights, FbxColladaGetUrl(instance).id);
    FbxLight* const light = object ? object->As<FbxLight>() : nullptr;
    if (!light) return;
    if (light->LightType().Get() != FbxLight::Type::kPoint) {
        AddTurnedAttribute(*light, {-90, 0, 0, 0});
    } else if (FbxNode* const node = FindFreeNode()) {
        node->SetName(light->GetName());
        node->AddNodeAttribute(light);
    }
}

void FbxColladaNodeImport::ImportCamera(const _xmlNode* instance) {
    FbxObject* const object =
        context.FindLibraryObject(FbxColladaLibrary::kCameras, FbxColladaGetUrl(instance).id);
    FbxCamera* const camera = object ? object->As<FbxCamera>() : nullptr;
    if (!camera) return;
    if (const _xmlNode* const lookAt = openNodes.back().lookAt) {
        FbxVec4 eye, interest, up;
        FbxColladaTextCursor text(lookAt);
        text.ReadPoint(eye) && text.ReadPoint(interest) && text.ReadPoint(up);
        camera->Position().Set(FbxToVec3(eye));
        camera->InterestPosition().Set(FbxToVec3(interest));
        camera->UpVector().Set(FbxToVec3(up));
        camera->FocusSource().Set(0);
        camera->FocusDistance().Set(interest.Distance3(eye));
    }
    AddTurnedAttribute(*camera, {0, -90, 0, 0});
}

// --- Extras -----------------------------------------------------------------

void FbxColladaNodeImport::ImportExtra(const _xmlNode* extra) {
    constexpr struct {
        std::string_view profile;
        void (FbxColladaNodeImport::*import)(const _xmlNode* technique);
    } kProfiles[] = {
        {"FCOLLADA", &FbxColladaNodeImport::ImportVisibility},
        {"XSI", &FbxColladaNodeImport::ImportSwitches},
        {"FBX", &FbxColladaNodeImport::ImportTarget},
    };
    for (const _xmlNode* technique : FbxColladaChildren(extra, "technique")) {
        const FbxUtf8String profile = FbxXmlGetAttributeText(technique, "profile");
        const auto known =
            std::ranges::find(kProfiles, profile.View(), [](const auto& row) { return row.profile; });
        if (known != std::end(kProfiles)) {
            (this->*known->import)(technique);
        } else {
            context.ReportWarning("The unsupported technique element with profile \"", profile,
                                  "\" in node element \"",
                                  FbxXmlGetAttributeText(openNodes.back().element, "id"), '"');
        }
    }
}

void FbxColladaNodeImport::ImportVisibility(const _xmlNode* technique) {
    for (const _xmlNode* child : FbxColladaChildren(technique)) {
        if (FbxXmlNameIs(child, "visibility")) {
            openNodes.back().node->Visibility().Set(FbxColladaReadDouble(child));
        } else {
            context.ReportWarning("The unsupported element in node FCOLLADA extension: \"",
                                  FbxColladaGetName(child), '"');
        }
    }
}

void FbxColladaNodeImport::ImportSwitches(const _xmlNode* technique) {
    for (const _xmlNode* child : FbxColladaChildren(technique)) {
        if (FbxXmlNameIs(child, "SI_Visibility")) {
            const FbxUtf8String value =
                FbxColladaReadToken(FbxColladaFindChildByAttribute(child, "sid", "visibility"));
            if (value == "TRUE" || value == "FALSE") openNodes.back().node->SetVisibility(value == "TRUE");
        } else {
            context.ReportWarning("The unsupported element in node XSI extension: \"",
                                  FbxColladaGetName(child), '"');
        }
    }
}

void FbxColladaNodeImport::ImportTarget(const _xmlNode* technique) {
    for (const _xmlNode* child : FbxColladaChildren(technique)) {
        const FbxUtf8String target = FbxColladaReadToken(child);
        if (!FbxXmlNameIs(child, "target")) {
            context.ReportWarning("The unsupported element in node FBX extension: \"",
                                  FbxColladaGetName(child), '"');
        } else if (!target.IsEmpty()) {
            targets.emplace_back(openNodes.back().node, target.Substring(1));  // behind the "#"
        }
    }
}

}  // namespace fbxkit
