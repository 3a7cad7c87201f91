#include "fbxkit/geometry/mesh.h"

#include <algorithm>
#include <utility>

namespace fbxkit {
namespace {

bool IsBad(std::span<const std::int32_t> corners) {
    return FbxCountPolygonSides(corners) < 3 ||
           std::ranges::find(corners.first(corners.size() - 1), -1) != corners.end() - 1;
}

bool IsIndexed(const FbxLayerElement& element) {
    return element.referenceMode != FbxReferenceMode::kDirect;
}

/// Writes the index of the last polygon into an element, if that maps by polygon and has indices.
void SetLastPolygonIndex(FbxLayerElement* element, int polygonCount, int index) {
    if (!element || element->mappingMode != FbxMappingMode::kByPolygon || !IsIndexed(*element)) return;
    element->indexArray.SetCount(polygonCount);
    element->indexArray.SetLast(&index);
}

}  // namespace

void FbxMesh::CopyContent(const FbxLayerContainer& other) {
    FbxGeometry::CopyContent(other);
    const auto& mesh = static_cast<const FbxMesh&>(other);
    subdivision = mesh.subdivision;
    polygons = mesh.polygons;
    edges = mesh.edges;
    originalTopology = mesh.originalTopology;
}

void FbxMesh::SetSubdivisionSettings(const FbxSubdivisionSettings& settings) {
    subdivision = settings;
    subdivision.previewDivisionLevels = std::max(settings.previewDivisionLevels, 0);
    subdivision.renderDivisionLevels = std::max(settings.renderDivisionLevels, 0);
}

// Polygons

int FbxMesh::PolygonSizeAt(int polygon) const {
    return polygons.IsInside(polygon) ? static_cast<int>(polygons.GetPolygon(polygon).size()) : -1;
}

int FbxMesh::PolygonVertexAt(int polygon, int corner) const {
    if (corner < 0 || corner >= PolygonSizeAt(polygon)) return -1;
    return polygons.GetPolygon(polygon)[corner];
}

int FbxMesh::GetPolygonVertexStart(int polygon) const {
    return polygons.IsInside(polygon) ? polygons.GetStarts()[polygon] : -1;
}

int FbxMesh::GetPolygonGroup(int polygon) const {
    return polygons.IsInside(polygon) ? polygons.GetGroup(polygon) : -1;
}

void FbxMesh::SetPolygonGroup(int polygon, int group) {
    if (polygons.IsInside(polygon)) polygons.SetGroup(polygon, group);
}

bool FbxMesh::IsTriangleMesh() const {
    if (GetPolygonVertexCount() != std::int64_t{3} * CountPolygons()) return false;
    std::int32_t expected = -3;
    return std::ranges::all_of(GetPolygonStarts(),
                               [&](std::int32_t start) { return start == (expected += 3); });
}

bool FbxMesh::HasBadPolygons() const {
    for (int p = 0; p < CountPolygons(); ++p) {
        if (IsBad(polygons.GetPolygon(p))) return true;
    }
    return false;
}

bool FbxMesh::IsBadPolygon(int polygon) const {
    return !polygons.IsInside(polygon) || IsBad(polygons.GetPolygon(polygon));
}

bool FbxMesh::HasValidCorners() const {
    // As unsigned numbers, negative corners are the largest ones.
    std::uint32_t largest = 0;
    for (const std::int32_t corner : GetPolygonVertices())
        largest = std::max(largest, static_cast<std::uint32_t>(corner));
    return GetPolygonVertexCount() == 0 || largest < static_cast<std::uint32_t>(GetControlPointsCount());
}

bool FbxMesh::SetPolygonsInFileOrder(Vector<std::int32_t>&& corners) {
    FbxPolygonArray newPolygons;
    newPolygons.AssignFileOrder(std::move(corners));
    SetPolygons(std::move(newPolygons));
    return HasValidCorners();
}

void FbxMesh::SetUniformPolygons(Vector<std::int32_t>&& corners, int polygonSize) {
    FbxPolygonArray newPolygons;
    newPolygons.AssignUniform(std::move(corners), polygonSize);
    SetPolygons(std::move(newPolygons));
}

FbxPolygonArray FbxMesh::SetPolygons(FbxPolygonArray&& newPolygons) {
    std::swap(polygons, newPolygons);
    if (CountPolygons() != 0) GetFirstLayer();
    return std::move(newPolygons);
}

void FbxMesh::BeginPolygon(int material, int texture, int group, bool withTexture) {
    polygons.Begin(group);
    FbxElementLayer& layer = GetFirstLayer();
    const bool isFirst = CountPolygons() == 1;
    const auto setIndex = [&](int kind, int index) {
        if (!layer.GetElementOfKind(kind) && isFirst && index != -1) {
            FbxLayerElement* const element = layer.CreateElementOfKind(kind);
            element->mappingMode = FbxMappingMode::kByPolygon;
            element->referenceMode = FbxReferenceMode::kIndexToDirect;
        }
        SetLastPolygonIndex(layer.GetElementOfKind(kind), CountPolygons(), index);
    };
    setIndex(FbxLayerElement::kMaterial, material);
    if (withTexture) setIndex(FbxLayerElement::kDiffuse, texture);
}

void FbxMesh::AddPolygon(int controlPoint, int uv) {
    if (CountPolygons() == 0) return;
    polygons.AddVertex(controlPoint);
    if (uv == -1) return;
    FbxElementLayer& layer = GetFirstLayer();
    FbxLayerElementUV* element = layer.GetChannelUVs(FbxLayerElement::kDiffuse);
    if (!element) {
        element = &layer.RequireElement<FbxLayerElementUV>(FbxLayerElement::kUV);
        element->mappingMode = FbxMappingMode::kByPolygonVertex;
        element->referenceMode = FbxReferenceMode::kIndexToDirect;
    }
    if (element->mappingMode != FbxMappingMode::kByPolygonVertex ||
        element->referenceMode != FbxReferenceMode::kIndexToDirect)
        return;
    const int corner = GetPolygonVertexCount() - 1;
    if (element->indexArray.GetCount() <= corner) element->indexArray.SetCount(corner + 1);
    element->indexArray[corner] = uv;
}

// Layer 0

void FbxMesh::InitIndices(int kind, FbxMappingMode mapping, int indexCount) {
    FbxLayerElement& element = GetFirstLayer().RequireElement<FbxLayerElement>(kind);
    element.mappingMode = mapping;
    element.referenceMode = FbxReferenceMode::kIndexToDirect;
    element.indexArray.Clear();
    element.indexArray.Resize(indexCount);
}

void FbxMesh::InitMaterialIndices(FbxMappingMode mapping) {
    const bool hasIndices = mapping == FbxMappingMode::kByControlPoint ||
                            mapping == FbxMappingMode::kByPolygon || mapping == FbxMappingMode::kAllSame;
    InitIndices(FbxLayerElement::kMaterial, mapping,
                hasIndices ? FbxGeometryComponentCount(this, mapping) : 0);
}

void FbxMesh::InitTextureIndices(FbxMappingMode mapping, int channel) {
    if (!FbxElementLayer::IsChannel(channel)) return;
    const bool hasIndices = mapping == FbxMappingMode::kByPolygon || mapping == FbxMappingMode::kAllSame;
    InitIndices(channel, mapping, hasIndices ? FbxGeometryComponentCount(this, mapping) : 0);
}

void FbxMesh::InitTextureUV(FbxMappingMode mapping, int channel) {
    using enum FbxMappingMode;
    if (!FbxElementLayer::IsChannel(channel)) return;
    auto& element = GetFirstLayer().RequireElement<FbxLayerElementUV>(channel, true);
    element.Clear();
    const bool isKnown = mapping == kByControlPoint || mapping == kByPolygonVertex || mapping == kAllSame;
    element.mappingMode = isKnown ? mapping : kNone;
    element.referenceMode =
        mapping == kByPolygonVertex ? FbxReferenceMode::kIndexToDirect : FbxReferenceMode::kDirect;
}

void FbxMesh::InitTextureUVCount(int count, int channel) {
    if (!FbxElementLayer::IsChannel(channel)) return;
    auto& values = GetFirstLayer().RequireElement<FbxLayerElementUV>(channel, true).RequireDirectArray();
    values.Clear();
    values.Resize(count);
}

int FbxMesh::GetTextureUVCount(int channel) const {
    const FbxLayerArray<FbxVec2>* values = GetChannelUVDirectArray(channel);
    return values ? values->GetCount() : 0;
}

FbxLayerArray<FbxVec2>* FbxMesh::GetChannelUVDirectArray(int channel) const {
    const FbxElementLayer* layer = GetLayer(0);
    const FbxLayerElementUV* element = layer ? layer->GetChannelUVs(channel) : nullptr;
    return element ? &element->RequireDirectArray() : nullptr;
}

FbxLayerArray<std::int32_t>* FbxMesh::GetMaterialIndices() const {
    const FbxElementLayer* layer = GetLayer(0);
    FbxLayerElementMaterial* element = layer ? layer->GetMaterials() : nullptr;
    return element && IsIndexed(*element) ? &element->indexArray : nullptr;
}

// Corners

bool FbxMesh::CornerNormalAt(int polygon, int corner, FbxVec4& normal) const {
    if (corner < 0 || corner >= PolygonSizeAt(polygon)) return false;
    const FbxVec4* const value =
        FbxCornerValues(GetNormalElement())
            .Find(PolygonVertexAt(polygon, corner), GetPolygonVertexStart(polygon) + corner, polygon);
    if (value) normal = *value;
    return value != nullptr;
}

int FbxMesh::CornerUVIndexAt(int polygon, int corner, int channel) const {
    const FbxElementLayer* layer = GetLayer(0);
    const FbxLayerElementUV* element = layer ? layer->GetChannelUVs(channel) : nullptr;
    const bool hasIndices = element && element->mappingMode == FbxMappingMode::kByPolygonVertex &&
                            element->referenceMode == FbxReferenceMode::kIndexToDirect;
    if (!hasIndices || corner < 0 || corner >= PolygonSizeAt(polygon)) return -1;
    const int position = GetPolygonVertexStart(polygon) + corner;
    return position < element->indexArray.GetCount() ? element->indexArray.Get(position) : -1;
}

}  // namespace fbxkit
