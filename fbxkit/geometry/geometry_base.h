#pragma once

#include "fbxkit/geometry/layer_container.h"

namespace fbxkit {

/// What has points: surfaces, curves and the targets of blend shapes.
class FbxGeometryBase : public FbxLayerContainer {
    FBX_OBJECT_CLASS(FbxGeometryBase, FbxLayerContainer)
public:
    // Control points: x, y, z, and in w the weight that NURBS have.

    virtual int GetControlPointsCount() const { return controlPoints.GetCount(); }
    std::span<FbxVec4> GetControlPoints() { return controlPoints; }
    std::span<const FbxVec4> GetControlPoints() const { return controlPoints; }
    /// For readers, which fill it as a whole.
    FbxLayerArray<FbxVec4>& GetControlPointArray() { return controlPoints; }

    /// That many zero points, in place of the present ones.
    void InitControlPoints(int count);
    /// Keeps the points that remain; new ones are zero.
    void SetControlPointCount(int count) { controlPoints.Resize(count); }
    /// Zero outside the array.
    FbxVec4 GetControlPointAt(int index) const { return controlPoints.Get(index); }
    /// An index behind the end makes the array longer, a negative one does nothing.
    void SetControlPointAt(const FbxVec4& point, int index);
    /// Writes the box around the control points into the properties.
    void UpdateBoundingBoxProperties();

    // Elements, over all layers in order. Null behind the last one.

    FbxLayerElementNormal* GetNormalElement(int n = 0) const {
        return Find<FbxLayerElementNormal>(n, kNormal);
    }
    FbxLayerElementBinormal* GetBinormalElement(int n = 0) const {
        return Find<FbxLayerElementBinormal>(n, kBinormal);
    }
    FbxLayerElementTangent* GetTangentElement(int n = 0) const {
        return Find<FbxLayerElementTangent>(n, kTangent);
    }
    FbxLayerElementMaterial* GetMaterialElement(int n = 0) const {
        return Find<FbxLayerElementMaterial>(n, kMaterial);
    }
    FbxLayerElementPolygonGroup* GetPolygonGroupElement(int n = 0) const {
        return Find<FbxLayerElementPolygonGroup>(n, kPolygonGroup);
    }
    FbxLayerElementVertexColor* GetVertexColorElement(int n = 0) const {
        return Find<FbxLayerElementVertexColor>(n, kVertexColor);
    }
    FbxLayerElementVisibility* GetVisibilityElement(int n = 0) const {
        return Find<FbxLayerElementVisibility>(n, kVisibility);
    }
    FbxLayerElementSmoothing* GetSmoothingElement(int n = 0) const {
        return Find<FbxLayerElementSmoothing>(n, kSmoothing);
    }
    FbxLayerElementCrease* GetVertexCreaseElement(int n = 0) const {
        return Find<FbxLayerElementCrease>(n, kVertexCrease);
    }
    FbxLayerElementCrease* GetEdgeCreaseElement(int n = 0) const {
        return Find<FbxLayerElementCrease>(n, kEdgeCrease);
    }
    FbxLayerElementHole* GetHoleElement(int n = 0) const { return Find<FbxLayerElementHole>(n, kHole); }

    int GetNormalElementCount() const { return GetLayerCountOfKind(kNormal); }
    int GetBinormalElementCount() const { return GetLayerCountOfKind(kBinormal); }
    int GetTangentElementCount() const { return GetLayerCountOfKind(kTangent); }
    int GetMaterialElementCount() const { return GetLayerCountOfKind(kMaterial); }
    int GetPolygonGroupElementCount() const { return GetLayerCountOfKind(kPolygonGroup); }
    int GetVertexColorElementCount() const { return GetLayerCountOfKind(kVertexColor); }
    int GetVisibilityElementCount() const { return GetLayerCountOfKind(kVisibility); }
    int GetSmoothingElementCount() const { return GetLayerCountOfKind(kSmoothing); }
    int GetVertexCreaseElementCount() const { return GetLayerCountOfKind(kVertexCrease); }
    int GetEdgeCreaseElementCount() const { return GetLayerCountOfKind(kEdgeCrease); }
    int GetHoleElementCount() const { return GetLayerCountOfKind(kHole); }

    /// Channel 0 stands for all; within a layer they come in order.
    FbxLayerElementUV* GetUVSetElement(int n = 0, int channel = 0) const;
    int GetUVSetElementCount(int channel = 0) const;

    // New elements, in the first layer that has none of the kind.

    /// By polygon vertex, direct.
    FbxLayerElementNormal* CreateNormalElement();
    /// All same, by index.
    FbxLayerElementMaterial* CreateMaterialElement();
    /// Null when there is a UV element of that name, in whatever channel, and for a number that is no
    /// channel.
    FbxLayerElementUV* CreateUVSet(std::string_view setName, int channel);

    /// Makes layer 0's normals that many zero vectors: by control point when there is one for each, else by
    /// polygon vertex.
    void InitNormals(int count);
    void InitNormals() { InitNormals(GetControlPointsCount()); }
    /// Layer 0's normals; null when it has none.
    FbxLayerArray<FbxVec4>* GetNormalsDirectArray() const;

    enum PropertyId { kBBoxMin = FbxLayerContainer::kPropertyEnd, kBBoxMax, kPropertyEnd };
    FbxPropertyT<FbxVec3> BBoxMin() const { return Property<FbxVec3>(kBBoxMin); }
    FbxPropertyT<FbxVec3> BBoxMax() const { return Property<FbxVec3>(kBBoxMax); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
    void CopyContent(const FbxLayerContainer& other) override;

private:
    using enum FbxLayerElement::Kind;
    template <class Element>
    Element* Find(int n, int kind) const {
        const FbxElementLayer* layer = GetLayerOfKind(n, kind);
        return layer ? static_cast<Element*>(layer->GetElementOfKind(kind)) : nullptr;
    }
    FbxElementLayer& FirstLayerWithout(int kind, bool uv = false);

    FbxLayerArray<FbxVec4> controlPoints;
};

/// How many values an element of that mapping needs on the geometry. Polygons, corners and edges count for
/// meshes only; others need one value for each of these. 0 for a number that is no mode.
int FbxGeometryComponentCount(const FbxGeometryBase* geometry, FbxMappingMode mode);

}  // namespace fbxkit
