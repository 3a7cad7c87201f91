#pragma once

#include "fbxkit/geometry/layer_container.h"

namespace fbxkit {

/// The points of a surface, a curve or the target of a blend shape, with the elements that say more about
/// them: normals, texture coordinates, colours and so on.
class FbxGeometryBase : public FbxLayerContainer {
    FBX_OBJECT_CLASS(FbxGeometryBase, FbxLayerContainer)
public:
    // Control points: x, y and z in the unit of the scene; w is the weight of a NURBS point.

    virtual int GetControlPointsCount() const { return controlPoints.GetCount(); }
    std::span<FbxVec4> GetControlPoints() { return controlPoints; }
    std::span<const FbxVec4> GetControlPoints() const { return controlPoints; }
    /// The array itself, for readers that fill it as a whole.
    FbxLayerArray<FbxVec4>& GetControlPointArray() { return controlPoints; }

    /// Replaces the points by `count` points at (0, 0, 0).
    void InitControlPoints(int count);
    /// Changes the number of points. New ones are at (0, 0, 0).
    void SetControlPointCount(int count) { controlPoints.Resize(count); }
    /// (0, 0, 0) when there is no point of that index.
    FbxVec4 GetControlPointAt(int index) const { return controlPoints.Get(index); }
    /// Writes a point. An index behind the last point adds points up to there; a negative one does nothing.
    void SetControlPointAt(const FbxVec4& point, int index);
    /// Measures the control points and writes their box into the properties "BBoxMin" and "BBoxMax".
    void UpdateBoundingBoxProperties();

    // Elements of a kind, counted over all layers in order. Null behind the last one. To read them for all
    // corners of a mesh, make an FbxCornerValues (layer_element.h).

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

    /// The texture coordinates of a channel (FbxLayerElement::kDiffuse and following), or of all channels for
    /// 0.
    FbxLayerElementUV* GetUVSetElement(int n = 0, int channel = 0) const;
    int GetUVSetElementCount(int channel = 0) const;

    // New elements, in the first layer that has none of the kind.

    /// An empty element that maps by polygon vertex, without indices.
    FbxLayerElementNormal* CreateNormalElement();
    /// An empty element that gives all polygons one material, by index.
    FbxLayerElementMaterial* CreateMaterialElement();
    /// An empty element for texture coordinates. Null when any channel has one of that name, and for a number
    /// that is no channel.
    FbxLayerElementUV* CreateUVSet(std::string_view setName, int channel);

    /// Replaces the normals of layer 0 by `count` zero vectors. They map by control point when there are as
    /// many of these, else by polygon vertex.
    void InitNormals(int count);
    void InitNormals() { InitNormals(GetControlPointsCount()); }
    /// The normals of layer 0; null when it has none.
    FbxLayerArray<FbxVec4>* GetNormalsDirectArray() const;

    enum PropertyId { kBBoxMin = FbxLayerContainer::kPropertyEnd, kBBoxMax, kPropertyEnd };
    /// The box around the control points, as UpdateBoundingBoxProperties or the file left it.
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

/// The number of values that an element of a mapping mode needs on a geometry. On anything but a mesh, the
/// modes for polygons, corners and edges need one value. 0 without a geometry, and for a number that is no
/// mode.
int FbxGeometryComponentCount(const FbxGeometryBase* geometry, FbxMappingMode mode);

}  // namespace fbxkit
