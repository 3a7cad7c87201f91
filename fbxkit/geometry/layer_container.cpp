#include "fbxkit/geometry/layer_container.h"

#include <algorithm>
#include <utility>

namespace fbxkit {
namespace {

using CreateFunction = FbxLayerElement* (*)(FbxLayerContainer&);

template <class Element>
FbxLayerElement* Create(FbxLayerContainer& container) {
    return Element::Create(&container, {});
}

/// What makes the elements of each kind, from kNormal on. The last entry is for all texture channels.
constexpr CreateFunction kCreateFunctions[] = {
    &Create<FbxLayerElementNormal>,       &Create<FbxLayerElementBinormal>,
    &Create<FbxLayerElementTangent>,      &Create<FbxLayerElementMaterial>,
    &Create<FbxLayerElementPolygonGroup>, &Create<FbxLayerElementUV>,
    &Create<FbxLayerElementVertexColor>,  &Create<FbxLayerElementSmoothing>,
    &Create<FbxLayerElementCrease>,       &Create<FbxLayerElementCrease>,
    &Create<FbxLayerElementHole>,         &Create<FbxLayerElementUserData>,
    &Create<FbxLayerElementVisibility>,   &Create<FbxLayerElementTexture>,
};

}  // namespace

// Layers

FbxLayerElement* FbxElementLayer::CreateElementOfKind(int kind, bool uv) {
    const int slot = SlotOf(kind, uv);
    if (slot < 0) return nullptr;
    const int rowKind =
        slot >= kFirstUVSlot ? FbxLayerElement::kUV : std::min<int>(kind, FbxLayerElement::kDiffuse);
    FbxLayerElement* const element = kCreateFunctions[rowKind - FbxLayerElement::kNormal](container);
    Fill(slot, element);
    return element;
}

void FbxElementLayer::Fill(int slot, FbxLayerElement* element) {
    std::erase_if(filledSlots, [slot](const FilledSlot& filled) { return filled.slot == slot; });
    if (element) filledSlots.push_back({slot, element});
}

int FbxLayerContainer::CreateLayer() {
    layers.push_back(MakeOwned<FbxElementLayer>(*this));
    return GetLayerCount() - 1;
}

FbxElementLayer& FbxLayerContainer::RequireLayer(int index) {
    while (GetLayerCount() <= index) CreateLayer();
    return *layers[index];
}

int FbxLayerContainer::GetLayerCountOfKind(int kind, bool uv) const {
    return static_cast<int>(std::ranges::count_if(
        layers, [=](const auto& layer) { return layer->GetElementOfKind(kind, uv) != nullptr; }));
}

FbxElementLayer* FbxLayerContainer::GetLayerOfKind(int n, int kind, bool uv) const {
    if (n < 0) return nullptr;
    for (const auto& layer : layers) {
        if (layer->GetElementOfKind(kind, uv) && n-- == 0) return layer.get();
    }
    return nullptr;
}

void FbxLayerContainer::ClearLayers() {
    layers.clear();
    elements.clear();
}

Owned<FbxLayerElement> FbxLayerContainer::TakeElement(const FbxLayerElement& element) {
    const auto place = std::ranges::find(elements, &element, &Owned<FbxLayerElement>::get);
    Owned<FbxLayerElement> taken = std::move(*place);
    elements.erase(place);
    return taken;
}

int FbxLayerContainer::CountDistinctElementIndices(int layerIndex, int kind) const {
    const FbxElementLayer* layer = GetLayer(layerIndex);
    const FbxLayerElement* element = layer ? layer->GetElementOfKind(kind) : nullptr;
    if (!element || element->referenceMode != FbxReferenceMode::kIndex) return 0;
    Vector<std::int32_t> indices(element->indexArray.begin(), element->indexArray.end());
    std::ranges::sort(indices);
    return static_cast<int>(std::unique(indices.begin(), indices.end()) - indices.begin());
}

// Copying

FbxObject& FbxLayerContainer::Copy(const FbxObject& other) {
    if (IsCopyableFrom(other)) {
        FbxNodeAttribute::Copy(other);
        CopyContent(static_cast<const FbxLayerContainer&>(other));
    }
    return *this;
}

void FbxLayerContainer::CopyContent(const FbxLayerContainer& other) {
    CopyLayersFrom(other);
}

void FbxLayerContainer::CopyLayersFrom(const FbxLayerContainer& other) {
    if (&other == this) return;
    ClearLayers();
    HashMap<const FbxLayerElement*, FbxLayerElement*> copies;  // an element may be in several slots
    for (const auto& layer : other.layers) {
        FbxElementLayer& newLayer = RequireLayer(GetLayerCount());
        for (const auto& [slot, element] : layer->filledSlots) {
            FbxLayerElement*& copy = copies[element];
            if (!copy) {
                copy = FbxLayerElement::Register(this, element->MakeSameClass(), element->name);
                copy->CopyContent(*element);
            }
            newLayer.Fill(slot, copy);
        }
    }
}

}  // namespace fbxkit
