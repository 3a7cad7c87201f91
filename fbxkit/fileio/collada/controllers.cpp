#include "fbxkit/fileio/collada/controllers.h"

#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/geometry.h"
#include "fbxkit/fileio/collada/skin.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

FbxGeometry* FbxColladaControllers::ImportInstance(const _xmlNode* instance,
                                                   const FbxColladaMaterialSymbols& materialSymbols) {
    currentInstance = instance;
    const FbxUtf8String id = FbxColladaGetUrl(instance).id;
    const FbxColladaItem* const item = context.FindShownItem(FbxColladaLibrary::kControllers, id);
    if (!item) return nullptr;
    FbxColladaGeometryUse use{materialSymbols, item->element};
    for (const _xmlNode* skeleton : FbxColladaChildren(instance, "skeleton"))
        use.skeletons.Append(FbxColladaReadToken(skeleton) + ' ');
    return ImportController(id, use, 0);
}

FbxGeometry* FbxColladaControllers::ImportController(std::string_view id, const FbxColladaGeometryUse& use,
                                                     int depth) {
    constexpr int kDeepestController = 16;  // controllers can deform what others have deformed
    FbxColladaItem* const item = context.FindItem(id);
    if (!item || !FbxXmlNameIs(item->element, "controller") || depth > kDeepestController) return nullptr;
    if (item->wasStarted) return nullptr;  // it deforms itself
    if (const FbxColladaGeometryVersion* const known = context.FindVersion(*item, use))
        return known->geometries.front();

    FbxGeometry* geometry = nullptr;
    item->wasStarted = true;
    if (const _xmlNode* const morph = FbxXmlFindChild(item->element, "morph")) {
        geometry = ImportMorph(morph, use, depth);
    } else if (const _xmlNode* const skin = FbxXmlFindChild(item->element, "skin")) {
        geometry = ImportSource(skin, use, depth);
        if (geometry) skins.FindOrInsert(id).push_back({skin, currentInstance, geometry});
    }
    item->wasStarted = false;
    item->versions.push_back({use, {geometry}});
    return geometry;
}

FbxGeometry* FbxColladaControllers::ImportSource(const _xmlNode* element, const FbxColladaGeometryUse& use,
                                                 int depth) {
    const FbxUtf8String id = FbxColladaGetSourceId(element);
    if (FbxGeometry* const geometry = ImportController(id, use, depth + 1)) return geometry;
    const std::span<FbxGeometry* const> geometries = FbxColladaImportGeometry(context, id, use);
    return geometries.empty() ? nullptr : geometries.front();
}

FbxGeometry* FbxColladaControllers::ImportMorph(const _xmlNode* morph, const FbxColladaGeometryUse& use,
                                                int depth) {
    FbxGeometry* const base = ImportSource(morph, use, depth);
    if (!base) return nullptr;
    auto* const blendShape = FbxBlendShape::CreateInContainer(&context.scene, "");
    base->AddDeformer(blendShape);

    const _xmlNode* const inputs = FbxXmlFindChild(morph, "targets");
    FbxColladaSource targets(context.TakeInputSource(inputs, "MORPH_TARGET"), FbxColladaSource::kNames);
    FbxColladaSource weights(context.TakeInputSource(inputs, "MORPH_WEIGHT"), FbxColladaSource::kNumbers);
    std::string_view target;
    double weight;
    while (targets.text.ReadToken(target) && weights.text.Read(weight)) {
        if (!context.FindItem(target)) continue;  // it would count as missing, but nothing shows it
        const std::span<FbxGeometry* const> geometries = FbxColladaImportGeometry(context, target, {});
        if (geometries.empty()) continue;
        if (!context.SpendListedObject()) break;
        auto* const channel = FbxBlendShapeChannel::CreateInContainer(&context.scene, "");
        blendShape->AddChannel(channel);
        channel->AddTargetShape(&RequireShape(*geometries.front()));
        channel->DeformPercent().Set(weight * 100);
    }
    return base;
}

/// All morphs that have the same target share its shape.
FbxShape& FbxColladaControllers::RequireShape(const FbxGeometry& target) {
    FbxShape*& shape = shapes[&target];
    if (!shape) {
        shape = FbxShape::CreateInContainer(&context.scene, target.GetName());
        shape->GetControlPointArray().Assign(target.GetControlPoints());
    }
    return *shape;
}

void FbxColladaControllers::ImportSkins(const FbxColladaNodeIndex& nodes) {
    FbxColladaSkinImport import(context, nodes);
    for (const auto& [id, versions] : skins) {
        for (const Skin& skin : versions) import.ImportSkin(skin.element, skin.instance, *skin.geometry);
    }
}

}  // namespace fbxkit
