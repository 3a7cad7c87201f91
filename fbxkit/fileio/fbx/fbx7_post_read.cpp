#include "fbxkit/fileio/fbx/fbx7_post_read.h"

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/conversion/legacy_scene.h"
#include "fbxkit/fileio/fbx/fbx7_engine.h"
#include "fbxkit/fileio/fbx/fbx7_legacy_shapes.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "fbxkit/scene/light.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/layered_texture.h"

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

/// Before version 7.2 each texture said how much of it shows.
void MoveTextureAlphas(FbxScene& scene) {
    for (FbxLayeredTexture* layered : scene.GetSrcObjects<FbxLayeredTexture>()) {
        int index = 0;
        for (const FbxTexture* texture : layered->GetSrcObjects<FbxTexture>()) {
            layered->SetTextureAlpha(index++, texture->FindProperty("Texture alpha").Get<double>());
        }
    }
}

/// Before version 7.3 these angles had other names.
void RenameLightAngles(FbxScene& scene) {
    for (FbxLight* light : scene.GetSrcObjects<FbxLight>()) {
        const std::pair<const char*, FbxPropertyRef> angles[] = {{"HotSpot", light->InnerAngle()},
                                                                 {"Cone angle", light->OuterAngle()}};
        for (auto [oldName, angle] : angles) {
            const FbxPropertyRef old = light->FindProperty(oldName);
            if (old.IsValid() && !angle.HasOwnValue()) angle.CopyValue(old);
        }
    }
}

}  // namespace

void FinishScene(FbxV7ReadEngine& engine) {
    FbxScene& scene = *engine.scene;
    ResolveAnimatedTransforms(scene);
    AddMissingLayers(scene);
    FinishCameras(engine);
    FbxFixSkeletonInheritTypes(scene);
    for (FbxTrimNurbsSurface* surface : scene.GetSrcObjects<FbxTrimNurbsSurface>()) {
        surface->RebuildTrimRegions();
    }
    if (engine.options.shapes) ConvertLegacyShapes(engine);
    const int version = engine.file.GetVersionNumber();
    if (version < 7200) MoveTextureAlphas(scene);
    if (version <= 7200) RenameLightAngles(scene);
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
            object->SetInitialName(name.Tail(name.GetLength() - prefix.GetLength()));
        }
    }
}

}  // namespace fbxkit
