#include "fbxkit/fileio/collada/controllers.h"

#include <algorithm>
#include <utility>

#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/geometry.h"
#include "fbxkit/fileio/collada/skin.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

FbxGeometry* FbxColladaControllers::ImportInstance(const _xmlNode* instance, FbxNode& node,
                                                   const FbxColladaMaterialSymbols& materialSymbols) {
    const FbxUtf8String id = FbxColladaGetUrl(instance).id;
    const FbxColladaItem* const item = context.FindShownItem(FbxColladaLibrary::kControllers, id);
    if (!item) return nullptr;
    FbxUtf8String deformer;
    for (const _xmlNode* skeleton : FbxColladaChildren(instance, "skeleton"))
        deformer.Append(FbxColladaReadToken(skeleton) + ' ');
    deformer.Append(FbxUtf8StringConcat(' ', id));

    const auto [place, isNew] = places[&materialSymbols].try_emplace(deformer, shown.size());
    if (isNew) {
        if (context.onlyStill) deformer.Clear();  // all can share the geometry
        shown.push_back(ImportController(item->element, {materialSymbols, std::move(deformer)}));
        shown.back().instance = instance;
    }
    FbxColladaSkinnedGeometry& result = shown[place->second];
    if (result.geometry) result.nodes.push_back(&node);
    return result.geometry;
}

FbxColladaSkinnedGeometry FbxColladaControllers::ImportController(const _xmlNode* controller,
                                                                  const FbxColladaGeometryUse& use) {
    constexpr int kMostControllers = 16;  // that deform what others have deformed
    FbxColladaSkinnedGeometry result;
    Vector<const _xmlNode*> morphs;
    FbxUtf8String sourceId = FbxXmlGetAttributeText(controller, "id");
    for (int i = 0; i < kMostControllers && FbxXmlNameIs(controller, "controller"); ++i) {
        if (!context.MaySearch(controller, "skins")) return result;
        const _xmlNode* const morph = FbxXmlFindChild(controller, "morph");
        const _xmlNode* const deformer = morph ? morph : FbxXmlFindChild(controller, "skin");
        if (!deformer) break;
        Vector<const _xmlNode*>& kind = morph ? morphs : result.skins;
        kind.insert(kind.begin(), deformer);
        sourceId = FbxColladaGetSourceId(deformer);
        const FbxColladaItem* const source = context.FindItem(sourceId);
        controller = source ? source->element : nullptr;
    }
    const std::span<FbxGeometry* const> geometries = FbxColladaImportGeometry(context, sourceId, use);
    if (geometries.empty()) return result;
    result.geometry = geometries.front();
    if (!context.onlyStill) {
        for (const _xmlNode* morph : morphs) ImportMorph(morph, *result.geometry);
    }
    return result;
}

void FbxColladaControllers::ImportMorph(const _xmlNode* morph, FbxGeometry& base) {
    constexpr std::int64_t kChannelSize = 1500;  // for a few letters in the file
    auto* const blendShape = FbxBlendShape::CreateInContainer(&context.scene, "");
    base.AddDeformer(blendShape);

    const _xmlNode* const inputs = FbxXmlFindChild(morph, "targets");
    _xmlNode* const targetSource = context.FindInputSource(inputs, "MORPH_TARGET");
    _xmlNode* const weightSource = context.FindInputSource(inputs, "MORPH_WEIGHT");
    if (!context.MayRead(targetSource, "morphs") || !context.MayRead(weightSource, "morphs")) return;
    FbxColladaSource targets(targetSource, FbxColladaSource::kNames);
    FbxColladaSource weights(weightSource, FbxColladaSource::kNumbers);
    std::string_view target;
    double weight;
    while (targets.text.ReadToken(target) && weights.text.Read(weight)) {
        if (!context.FindItem(target)) continue;  // it would count as missing, but nothing shows it
        const std::span<FbxGeometry* const> geometries =
            FbxColladaImportGeometry(context, target, {context.NumberSymbols({})});
        if (geometries.empty()) continue;
        if (!context.budget.Spend(kChannelSize, "morphs")) return;
        auto* const channel = FbxBlendShapeChannel::CreateInContainer(&context.scene, "");
        blendShape->AddChannel(channel);
        channel->AddTargetShape(&RequireShape(*geometries.front()));
        channel->DeformPercent().Set(weight * 100);
    }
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
    for (const FbxColladaSkinnedGeometry& skinned : shown) {
        const auto isBound = [&](const _xmlNode* skin) { return import.ImportSkin(skin, skinned); };
        if (!skinned.geometry || std::ranges::all_of(skinned.skins, isBound)) continue;
        for (FbxNode* node : skinned.nodes) node->RemoveNodeAttribute(skinned.geometry);
    }
}

}  // namespace fbxkit
