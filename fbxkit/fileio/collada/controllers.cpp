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
    return ImportController(FbxColladaGetUrl(instance).id, materialSymbols, 0);
}

FbxGeometry* FbxColladaControllers::ImportController(std::string_view id,
                                                     const FbxColladaMaterialSymbols& materialSymbols,
                                                     int depth) {
    constexpr int kDeepestController = 16;  // controllers can deform what others have deformed
    FbxColladaItem* const item = context.FindItem(id);
    if (!item || !FbxXmlNameIs(item->element, "controller") || depth > kDeepestController) return nullptr;
    if (!item->wasStarted) {
        item->wasStarted = true;
        if (const _xmlNode* const morph = FbxXmlFindChild(item->element, "morph")) {
            item->object = ImportMorph(morph, materialSymbols, depth);
        } else if (const _xmlNode* const skin = FbxXmlFindChild(item->element, "skin")) {
            item->object = ImportSource(skin, materialSymbols, depth);
            if (item->object) skins.InsertUnique(id, {skin, currentInstance});
        }
    }
    return item->object ? item->object->As<FbxGeometry>() : nullptr;
}

FbxGeometry* FbxColladaControllers::ImportSource(const _xmlNode* element,
                                                 const FbxColladaMaterialSymbols& materialSymbols,
                                                 int depth) {
    const FbxUtf8String id = FbxColladaGetSourceId(element);
    FbxGeometry* const geometry = ImportController(id, materialSymbols, depth + 1);
    return geometry ? geometry : FbxColladaImportGeometry(context, id, materialSymbols);
}

FbxGeometry* FbxColladaControllers::ImportMorph(const _xmlNode* morph,
                                                const FbxColladaMaterialSymbols& materialSymbols, int depth) {
    constexpr int kMostUses = 16;  // of a target, each of which costs a copy of its points
    FbxGeometry* const base = ImportSource(morph, materialSymbols, depth);
    if (!base) return nullptr;
    auto* const blendShape = FbxBlendShape::CreateInContainer(&context.scene, "");
    base->AddDeformer(blendShape);

    const _xmlNode* const inputs = FbxXmlFindChild(morph, "targets");
    FbxColladaSource targets(context.TakeInputSource(inputs, "MORPH_TARGET"), FbxColladaSource::kNames);
    FbxColladaSource weights(context.TakeInputSource(inputs, "MORPH_WEIGHT"), FbxColladaSource::kNumbers);
    std::string_view target;
    double weight;
    while (targets.text.ReadToken(target) && weights.text.Read(weight)) {
        const FbxGeometry* const geometry = FbxColladaImportGeometry(context, target, materialSymbols);
        if (!geometry || ++targetUses[geometry] > kMostUses) continue;
        auto* const shape = FbxShape::CreateInContainer(&context.scene, geometry->GetName());
        shape->GetControlPointArray().Assign(geometry->GetControlPoints());
        auto* const channel = FbxBlendShapeChannel::CreateInContainer(&context.scene, "");
        blendShape->AddChannel(channel);
        channel->AddTargetShape(shape);
        channel->DeformPercent().Set(weight * 100);
    }
    return base;
}

void FbxColladaControllers::ImportSkins(const FbxColladaNodeIndex& nodes) {
    FbxColladaSkinImport import(context, nodes);
    for (const auto& [id, skin] : skins) import.ImportSkin(skin.element, skin.instance);
}

}  // namespace fbxkit
