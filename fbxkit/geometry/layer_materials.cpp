// Where the layers of a geometry meet the materials of its nodes.
#include <algorithm>

#include "fbxkit/geometry/layer_container.h"
#include "fbxkit/geometry/object_positions.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/shading/surface_material.h"

namespace fbxkit {
namespace {

/// Adds an object to the array unless it is there, and answers its index.
int AppendOnce(FbxLayerArray<FbxObjectHandle>& objects, FbxObjectHandle object) {
    const int found = objects.Find(&object);
    return found < 0 ? objects.Append(object) : found;
}

/// Turns indices into `from` into those of the same objects in `to`. False, with the indices untouched, when
/// an object is missing there.
bool ReorderIndices(std::span<std::int32_t> indices, std::span<const FbxObjectHandle> from,
                    std::span<const FbxObjectHandle> to) {
    const Vector<std::int32_t> positions = FbxFindObjectPositions(from, to);
    for (std::size_t i = 0; i < from.size(); ++i) {
        if (from[i] && positions[i] < 0) return false;
    }
    for (std::int32_t& index : indices) {
        if (static_cast<std::uint32_t>(index) < from.size() && from[index]) index = positions[index];
    }
    return true;
}

}  // namespace

void FbxLayerElementMaterial::SetOwner(FbxLayerContainer* newOwner, int instance) {
    FbxLayerElement::SetOwner(newOwner, instance);
    FbxLayerArray<FbxObjectHandle>& direct = RequireDirectArray();
    if (!newOwner) {
        if (mirrorsNode) direct.Clear();
        mirrorsNode = false;
        return;
    }
    const FbxNode* node = newOwner->GetNode(instance);
    if (!node) return;
    const std::vector<FbxSurfaceMaterial*> sources = node->GetSrcObjects<FbxSurfaceMaterial>();
    if (sources.empty()) return;
    const Vector<FbxObjectHandle> materials(sources.begin(), sources.end());
    if (!mirrorsNode && !direct.IsEmpty()) {
        const bool isReordered = referenceMode == FbxReferenceMode::kIndexToDirect &&
                                 ReorderIndices(indexArray, direct, materials);
        if (!isReordered) return;
    }
    direct.Assign(materials);
    mirrorsNode = true;
}

int FbxLayerContainer::AddMaterialToLayer(FbxSurfaceMaterial* material, int layerIndex, FbxNode* node,
                                          bool legacy) {
    if (!material || layerIndex < 0) return -1;
    FbxElementLayer& layer = RequireLayer(layerIndex);
    FbxLayerElementMaterial* element = layer.GetMaterials();
    const auto makeElement = [&] {
        element = &layer.RequireElement<FbxLayerElementMaterial>(FbxLayerElement::kMaterial);
        element->mappingMode = FbxMappingMode::kAllSame;
    };
    if (legacy) {
        if (!element) makeElement();
        return AppendOnce(element->RequireDirectArray(), material);
    }
    if (!node) node = GetNode();
    if (!node || node->IsConnectedSrcObject(material)) return -1;
    const int index = node->AddMaterial(material);
    if (!element) {
        makeElement();
        element->referenceMode = FbxReferenceMode::kIndexToDirect;
        element->indexArray.Append(index);
    }
    return index;
}

int FbxLayerContainer::GetMaterialIndexByName(std::string_view name, const FbxNode* node) {
    return node ? node->GetMaterialIndexByName(name) : -1;
}

int FbxLayerContainer::AddTextureToLayer(FbxObject* texture, int layerIndex, int channel) {
    if (!texture || layerIndex < 0 || !FbxElementLayer::IsChannel(channel)) return -1;
    FbxElementLayer& layer = RequireLayer(layerIndex);
    if (!layer.GetChannelTextures(channel))
        layer.CreateElementOfKind(channel)->mappingMode = FbxMappingMode::kAllSame;
    if (!IsConnectedSrcObject(texture)) ConnectSrcObject(texture);
    return AppendOnce(layer.GetChannelTextures(channel)->RequireDirectArray(), texture);
}

int FbxLayerContainer::GetTextureIndexByName(std::string_view name, int layerIndex, int channel) const {
    const FbxElementLayer* layer = GetLayer(layerIndex);
    const FbxLayerElementTexture* element = layer ? layer->GetChannelTextures(channel) : nullptr;
    if (!element) return -1;
    const FbxLayerArray<FbxObjectHandle>& textures = element->RequireDirectArray();
    const auto found = std::ranges::find_if(
        textures, [=](const FbxObject* texture) { return texture && texture->GetNameAsString() == name; });
    return found == textures.end() ? -1 : static_cast<int>(found - textures.begin());
}

}  // namespace fbxkit
