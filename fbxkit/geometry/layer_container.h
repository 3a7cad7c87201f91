#pragma once

#include <algorithm>

#include "fbxkit/geometry/layer_element.h"
#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {

class FbxSurfaceMaterial;

/// One element, or none, for each kind of data. Elements belong to the container; several slots and layers
/// may hold the same one.
class FbxElementLayer {
public:
    explicit FbxElementLayer(FbxLayerContainer& container) : container(container) {}

    // Null where the layer has none. Setting null empties the slot.

    FbxLayerElementNormal* GetNormals() const { return Get<FbxLayerElementNormal>(FbxLayerElement::kNormal); }
    FbxLayerElementBinormal* GetBinormals() const {
        return Get<FbxLayerElementBinormal>(FbxLayerElement::kBinormal);
    }
    FbxLayerElementTangent* GetTangents() const {
        return Get<FbxLayerElementTangent>(FbxLayerElement::kTangent);
    }
    FbxLayerElementMaterial* GetMaterials() const {
        return Get<FbxLayerElementMaterial>(FbxLayerElement::kMaterial);
    }
    FbxLayerElementPolygonGroup* GetPolygonGroups() const {
        return Get<FbxLayerElementPolygonGroup>(FbxLayerElement::kPolygonGroup);
    }
    FbxLayerElementVertexColor* GetVertexColors() const {
        return Get<FbxLayerElementVertexColor>(FbxLayerElement::kVertexColor);
    }
    FbxLayerElementSmoothing* GetSmoothing() const {
        return Get<FbxLayerElementSmoothing>(FbxLayerElement::kSmoothing);
    }
    FbxLayerElementCrease* GetVertexCrease() const {
        return Get<FbxLayerElementCrease>(FbxLayerElement::kVertexCrease);
    }
    FbxLayerElementCrease* GetEdgeCrease() const {
        return Get<FbxLayerElementCrease>(FbxLayerElement::kEdgeCrease);
    }
    FbxLayerElementHole* GetHoles() const { return Get<FbxLayerElementHole>(FbxLayerElement::kHole); }
    FbxLayerElementUserData* GetUserData() const {
        return Get<FbxLayerElementUserData>(FbxLayerElement::kUserData);
    }
    FbxLayerElementVisibility* GetVisibility() const {
        return Get<FbxLayerElementVisibility>(FbxLayerElement::kVisibility);
    }
    FbxLayerElementTexture* GetChannelTextures(int channel) const {
        return IsChannel(channel) ? Get<FbxLayerElementTexture>(channel) : nullptr;
    }
    FbxLayerElementUV* GetChannelUVs(int channel) const {
        return IsChannel(channel) ? Get<FbxLayerElementUV>(channel, true) : nullptr;
    }

    void SetNormals(FbxLayerElementNormal* element) { Set(FbxLayerElement::kNormal, element); }
    void SetBinormals(FbxLayerElementBinormal* element) { Set(FbxLayerElement::kBinormal, element); }
    void SetTangents(FbxLayerElementTangent* element) { Set(FbxLayerElement::kTangent, element); }
    void SetMaterials(FbxLayerElementMaterial* element) { Set(FbxLayerElement::kMaterial, element); }
    void SetPolygonGroups(FbxLayerElementPolygonGroup* element) {
        Set(FbxLayerElement::kPolygonGroup, element);
    }
    void SetVertexColors(FbxLayerElementVertexColor* element) { Set(FbxLayerElement::kVertexColor, element); }
    void SetSmoothing(FbxLayerElementSmoothing* element) { Set(FbxLayerElement::kSmoothing, element); }
    void SetVertexCrease(FbxLayerElementCrease* element) { Set(FbxLayerElement::kVertexCrease, element); }
    void SetEdgeCrease(FbxLayerElementCrease* element) { Set(FbxLayerElement::kEdgeCrease, element); }
    void SetHoles(FbxLayerElementHole* element) { Set(FbxLayerElement::kHole, element); }
    void SetUserData(FbxLayerElementUserData* element) { Set(FbxLayerElement::kUserData, element); }
    void SetVisibility(FbxLayerElementVisibility* element) { Set(FbxLayerElement::kVisibility, element); }
    void SetChannelTextures(int channel, FbxLayerElementTexture* element) {
        if (IsChannel(channel)) Set(channel, element);
    }
    void SetChannelUVs(FbxLayerElementUV* element, int channel) {
        if (IsChannel(channel)) Set(channel, element, true);
    }

    // By kind. With `uv`, a channel means its UV element and not its textures.

    FbxLayerElement* GetElementOfKind(int kind, bool uv = false) const { return Find(SlotOf(kind, uv)); }
    /// A new element without name, stored in the slot. Null for a number that is no kind.
    FbxLayerElement* CreateElementOfKind(int kind, bool uv = false);
    /// The layer's element, made when there is none.
    template <class Element>
    Element& RequireElement(int kind, bool uv = false) {
        FbxLayerElement* element = GetElementOfKind(kind, uv);
        return static_cast<Element&>(element ? *element : *CreateElementOfKind(kind, uv));
    }

    static constexpr bool IsChannel(int kind) {
        return kind >= FbxLayerElement::kFirstChannel && kind <= FbxLayerElement::kLastChannel;
    }

private:
    friend class FbxLayerContainer;
    friend class FbxLayerElement;

    // Kinds in order, then the UV elements of the channels.
    static constexpr int kFirstUVSlot = FbxLayerElement::kLastChannel;
    static constexpr int SlotOf(int kind, bool uv) {
        if (kind == FbxLayerElement::kUV) return kFirstUVSlot;
        if (uv && IsChannel(kind)) return kFirstUVSlot + kind - FbxLayerElement::kFirstChannel;
        return kind >= FbxLayerElement::kNormal && kind <= FbxLayerElement::kLastChannel ? kind - 1 : -1;
    }

    template <class Element>
    Element* Get(int kind, bool uv = false) const {
        return static_cast<Element*>(Find(SlotOf(kind, uv)));
    }
    FbxLayerElement* Find(int slot) const {
        const auto found = std::ranges::find(filledSlots, slot, &FilledSlot::slot);
        return found == filledSlots.end() ? nullptr : found->element;
    }
    void Set(int kind, FbxLayerElement* element, bool uv = false) { Fill(SlotOf(kind, uv), element); }
    void Fill(int slot, FbxLayerElement* element);

    FbxLayerContainer& container;
    struct FilledSlot {
        int slot;
        FbxLayerElement* element;
    };
    Vector<FilledSlot> filledSlots;  // one to three of the many that there could be
};

/// A node attribute with layers.
class FbxLayerContainer : public FbxNodeAttribute {
    FBX_OBJECT_CLASS(FbxLayerContainer, FbxNodeAttribute)
public:
    int GetLayerCount() const { return static_cast<int>(layers.size()); }
    /// Null out of range.
    FbxElementLayer* GetLayer(int index) const {
        return index >= 0 && index < GetLayerCount() ? layers[static_cast<std::size_t>(index)].get()
                                                     : nullptr;
    }
    /// Answers the index of a new, empty layer.
    int CreateLayer();
    /// The layer at the index, after making the layers that are missing up to there.
    FbxElementLayer& RequireLayer(int index);

    // The layers that have an element of the kind.

    int GetLayerCountOfKind(int kind, bool uv = false) const;
    FbxElementLayer* GetLayerOfKind(int n, int kind, bool uv = false) const;

    /// Ends all layers and elements.
    void ClearLayers();
    /// In place of its own layers the container gets copies of the other's.
    void CopyLayersFrom(const FbxLayerContainer& other);
    /// How many different numbers an element of reference mode kIndex uses; 0 for other elements.
    int CountDistinctElementIndices(int layerIndex, int kind) const;

    // Materials belong to nodes, textures to materials. Older formats give them to geometry; this brings them
    // where they belong.

    /// Gives the material to the node, or to the first one that uses the geometry, and answers its index
    /// there; -1 when the node has it already. With `legacy` the layer's material element gets it instead.
    int AddMaterialToLayer(FbxSurfaceMaterial* material, int layerIndex = 0, FbxNode* node = nullptr,
                           bool legacy = false);
    static int GetMaterialIndexByName(std::string_view name, const FbxNode* node);
    /// Answers the position in the channel's texture element, which gets the texture when it lacks it.
    int AddTextureToLayer(FbxObject* texture, int layerIndex, int channel);
    int GetTextureIndexByName(std::string_view name, int layerIndex, int channel) const;

    FbxObject& Copy(const FbxObject& other) override;

protected:
    /// Copies what the class adds to its parent's. The other is of the same class. Overrides call their
    /// parent's first.
    virtual void CopyContent(const FbxLayerContainer& other);

private:
    friend class FbxLayerElement;
    Owned<FbxLayerElement> TakeElement(const FbxLayerElement& element);

    Vector<Owned<FbxElementLayer>> layers;
    Vector<Owned<FbxLayerElement>> elements;
};

}  // namespace fbxkit
