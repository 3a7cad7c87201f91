#include "fbxkit/fileio/fbx/fbx7_post_read.h"

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/fileio/fbx/fbx7_engine.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"
#include "fbxkit/scene/node_walk.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

void ResolveAnimatedTransforms(FbxScene& scene) {
    for (FbxAnimCurveNode* curveNode : scene.GetSrcObjects<FbxAnimCurveNode>()) {
        if (curveNode->RootProperty().GetDstPropertyCount() != 1) continue;
        curveNode->SetTransformKindFromProperty(curveNode->RootProperty().GetDstProperty());
    }
}

void AddMissingLayers(FbxScene& scene) {
    for (FbxAnimStack* stack : scene.GetSrcObjects<FbxAnimStack>()) {
        if (stack->GetSrcObjectCount<FbxAnimLayer>() != 0) continue;
        stack->ConnectSrcObject(FbxAnimLayer::CreateInContainer(&scene, "Base Layer"));
    }
}

bool IsSkeleton(const FbxNode* node) {
    const FbxNodeAttribute* attribute = node ? node->GetNodeAttribute() : nullptr;
    return attribute && attribute->GetAttributeType() == FbxNodeAttributeType::kSkeleton;
}

/// In old files the first joint of a skeleton was scaled by the node above it, whatever it says.
void MendSkeletonScaling(FbxScene& scene) {
    constexpr std::int32_t kFollowsScaling = 1;
    constexpr std::int32_t kIgnoresScaling = 2;
    for (FbxNodeWalk walk(*scene.GetRootNode()); FbxNode* node = walk.Next();) {
        const bool isFirstJoint =
            IsSkeleton(node) && node->GetParentNode() && !IsSkeleton(node->GetParentNode());
        if (node->IsLegacyModel() && isFirstJoint && node->GetInheritType() == kIgnoresScaling) {
            node->SetInheritType(kFollowsScaling);
        }
    }
}

}  // namespace

void FinishScene(FbxV7ReadEngine& engine) {
    FbxScene& scene = *engine.scene;
    ResolveAnimatedTransforms(scene);
    AddMissingLayers(scene);
    MendSkeletonScaling(scene);
    for (FbxTrimNurbsSurface* surface : scene.GetSrcObjects<FbxTrimNurbsSurface>()) {
        surface->RebuildTrimRegions();
    }
}

void StripDocumentPrefixes(FbxDocument& readDocument) {
    Vector<FbxDocument*> documents = {&readDocument};
    // A document is a member of one other at most, so this ends.
    for (std::size_t i = 0; i < documents.size(); ++i) {
        FbxDocument& document = *documents[i];
        for (FbxDocument* nested : document.GetSrcObjects<FbxDocument>()) documents.push_back(nested);
        if (!document.FindDocument()) continue;
        const FbxUtf8String prefix = document.GetNameWithoutNameSpace() + "::";
        for (FbxObject* object : document.GetSrcObjects()) {
            const FbxUtf8String name = object->GetNameWithoutNameSpace();
            if (!name.View().starts_with(prefix)) continue;
            const FbxUtf8String ownName = name.Tail(name.GetLength() - prefix.GetLength());
            object->SetInitialName(ownName);
            object->SetName(ownName);
        }
    }
}

}  // namespace fbxkit
