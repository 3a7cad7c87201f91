#include "fbxkit/conversion/legacy_scene.h"

#include "fbxkit/conversion/scene_objects.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/rigging/channel_constraints.h"
#include "fbxkit/rigging/constraint_aim.h"
#include "fbxkit/rigging/constraint_parent.h"
#include "fbxkit/rigging/constraint_single_chain_ik.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/texture.h"

namespace fbxkit {
namespace {

bool IsSkeleton(const FbxNode& node) {
    const FbxNodeAttribute* attribute = node.GetNodeAttribute();
    return attribute && attribute->GetAttributeType() == FbxNodeAttributeType::kSkeleton;
}

class TextureConversion {
public:
    explicit TextureConversion(FbxLoadBudget& budget) : budget(budget) {}
    void Convert(const FbxGeometry& geometry);

private:
    using Textures = std::vector<FbxTexture*>;
    static void NameByIndex(FbxLayerElementTexture& element, const Textures& textures);
    void NameAll(FbxLayerElementTexture& element, const Textures& textures);

    FbxLoadBudget& budget;
    HashMap<const FbxNode*, Textures> texturesOfNodes;
    HashSet<const FbxLayerElement*> converted;  // layers can share them
};

void TextureConversion::Convert(const FbxGeometry& geometry) {
    const FbxNode* node = geometry.GetNode();
    if (!node) return;
    const auto [textures, isNew] = texturesOfNodes.try_emplace(node);
    if (isNew) textures->second = node->GetSrcObjects<FbxTexture>();
    for (int i = 0; const FbxElementLayer* layer = geometry.GetLayer(i); ++i) {
        for (int channel = FbxLayerElement::kFirstChannel; channel <= FbxLayerElement::kLastChannel;
             ++channel) {
            FbxLayerElementTexture* element = layer->GetChannelTextures(channel);
            if (!element || !element->directArray || !converted.insert(element).second) continue;
            if (element->referenceMode != FbxReferenceMode::kDirect) {
                NameByIndex(*element, textures->second);
            } else if (channel == FbxLayerElement::kDiffuse) {
                NameAll(*element, textures->second);
            }
        }
    }
}

/// Gives an element a list of its textures, each one once, and indices into it.
void TextureConversion::NameByIndex(FbxLayerElementTexture& element, const Textures& textures) {
    FbxLayerArray<FbxObjectHandle>& named = element.RequireDirectArray();
    HashMap<const FbxObject*, std::int32_t> positions;
    for (int i = 0; i < named.GetCount(); ++i) positions.try_emplace(named.Get(i), i);
    for (std::int32_t& index : element.indexArray) {
        const auto old = static_cast<std::uint32_t>(index);
        index = -1;
        if (old >= textures.size()) continue;
        const auto [position, isNew] = positions.try_emplace(textures[old], named.GetCount());
        if (isNew) named.Append(textures[old]);
        index = position->second;
    }
    element.referenceMode = FbxReferenceMode::kIndexToDirect;
}

void TextureConversion::NameAll(FbxLayerElementTexture& element, const Textures& textures) {
    FbxLayerArray<FbxObjectHandle>& named = element.RequireDirectArray();
    if (named.size() >= textures.size()) return;
    const std::span missing = std::span(textures).subspan(named.size());
    // Files can ask for as many as they have geometries times textures.
    if (!budget.Spend(static_cast<std::int64_t>(missing.size_bytes()), "textures")) return;
    for (FbxTexture* texture : missing) named.Append(texture);
}

void TurnLink(FbxPropertyRef reference) {
    FbxObject* object = reference.GetDstObject();
    if (!object) return;
    reference.DisconnectDstObject(object);
    reference.SetReferredObject(object);
}

}  // namespace

void FbxFixSkeletonInheritTypes(const FbxScene& scene) {
    for (FbxNode* node : scene.GetSrcObjects<FbxNode>()) {
        if (!node->IsLegacyModel() || node->GetInheritType() != kInheritRrs) continue;
        const FbxNode* parent = node->GetParentNode();
        if (parent && IsSkeleton(*node) && !IsSkeleton(*parent)) node->SetInheritType(kInheritRSrs);
    }
}

void FbxConvertTextureElements(const FbxScene& scene) {
    TextureConversion conversion(scene.GetManager()->GetService<FbxLoadBudget>());
    for (const FbxGeometry* geometry : scene.GetSrcObjects<FbxGeometry>()) conversion.Convert(*geometry);
}

void FbxTurnConstraintLinks(const FbxScene& scene) {
    if (!FbxHasObjectsOf<FbxConstraintPosition, FbxConstraintRotation, FbxConstraintScale,
                         FbxConstraintParent, FbxConstraintAim, FbxConstraintSingleChainIK>(scene)) {
        return;
    }
    for (const FbxConstraint* constraint : scene.GetSrcObjects<FbxConstraint>()) {
        TurnLink(constraint->ConstrainedObject());
        if (const auto* chain = constraint->As<FbxConstraintSingleChainIK>()) {
            TurnLink(chain->FirstJoint());
            TurnLink(chain->EndJoint());
        }
    }
}

}  // namespace fbxkit
