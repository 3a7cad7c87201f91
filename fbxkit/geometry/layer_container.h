#pragma once

#include <algorithm>

#include "fbxkit/geometry/layer_element.h"
#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {

class FbxSurfaceMaterial;

/// A layer of a geometry: one element, or none, for each kind of data. The container of the layer owns the
/// elements, and several kinds and layers may share one.
class FbxElementLayer {
public:
    explicit FbxElementLayer(FbxLayerContainer& container) : container(container) {}

    // The element for a kind of data; null when the layer has none. Setting null leaves the layer without
    // one.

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

    // Elements by their kind (FbxLayerElement::Kind). A texture channel has two: with `uv` its texture
    // coordinates are meant, else its textures.

    FbxLayerElement* GetElementOfKind(int kind, bool uv = false) const { return Find(SlotOf(kind, uv)); }
    /// Gives the layer a new element without name, in place of the one it has. Null for a number that is no
    /// kind.
    FbxLayerElement* CreateElementOfKind(int kind, bool uv = false);
    /// The element for a kind, which is made when the layer has none. The kind must exist and have this
    /// class.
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

/// A node attribute that has layers of elements. Nearly all geometry has one layer, or one for each set of
/// texture coordinates.
class FbxLayerContainer : public FbxNodeAttribute {
    FBX_OBJECT_CLASS(FbxLayerContainer, FbxNodeAttribute)
public:
    int GetLayerCount() const { return static_cast<int>(layers.size()); }
    /// Null when there is no layer of that index.
    FbxElementLayer* GetLayer(int index) const {
        return index >= 0 && index < GetLayerCount() ? layers[index].get() : nullptr;
    }
    /// Adds an empty layer and answers its index.
    int CreateLayer();
    /// The layer at an index, which must not be negative. Missing layers up to there are made.
    FbxElementLayer& RequireLayer(int index);

    // Only the layers that have an element of a kind. `uv` is as in FbxElementLayer::GetElementOfKind.

    int GetLayerCountOfKind(int kind, bool uv = false) const;
    FbxElementLayer* GetLayerOfKind(int n, int kind, bool uv = false) const;

    /// Destroys all layers and elements.
    void ClearLayers();
    /// Replaces the layers and elements by copies of another container's.
    void CopyLayersFrom(const FbxLayerContainer& other);
    /// The number of different indices in an element whose reference mode is kIndex. 0 for other modes, and
    /// when there is no such element.
    int CountDistinctElementIndices(int layerIndex, int kind) const;

    // Materials belong to nodes, textures to materials. Older formats give them to geometry; this brings them
    // where they belong.

    /// Adds a material to the node and answers its index there; -1 when the node has it already. Without a
    /// node, the first one that uses the geometry counts. With `legacy`, the material element of the layer
    /// gets the material instead of a node.
    int AddMaterialToLayer(FbxSurfaceMaterial* material, int layerIndex = 0, FbxNode* node = nullptr,
                           bool legacy = false);
    /// As FbxNode::GetMaterialIndexByName; -1 without a node.
    static int GetMaterialIndexByName(std::string_view name, const FbxNode* node);
    /// Adds a texture to a channel's texture element, unless it is there, and answers its position. -1 for a
    /// negative layer and for a number that is no channel.
    int AddTextureToLayer(FbxObject* texture, int layerIndex, int channel);
    /// The position of a texture in a channel's texture element; -1 when there is none of that name.
    int GetTextureIndexByName(std::string_view name, int layerIndex, int channel) const;

    FbxObject& Copy(const FbxObject& other) override;

protected:
    /// Copies the content that is no property from another object of the same class. Overrides call the
    /// function of their parent class first.
    virtual void CopyContent(const FbxLayerContainer& other);

private:
    friend class FbxLayerElement;
    Owned<FbxLayerElement> TakeElement(const FbxLayerElement& element);

    Vector<Owned<FbxElementLayer>> layers;
    Vector<Owned<FbxLayerElement>> elements;
};

}  // namespace fbxkit
