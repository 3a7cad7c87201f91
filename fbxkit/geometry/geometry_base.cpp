#include "fbxkit/geometry/geometry_base.h"

#include <algorithm>
#include <limits>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/mathematics/finite.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxGeometryBase::kBBoxMin, .name = "BBoxMin", .type = kVectorType},
    {.id = FbxGeometryBase::kBBoxMax, .name = "BBoxMax", .type = kVectorType},
};

}  // namespace

void FbxGeometryBase::ConstructProperties(FbxPropertyTable& table) {
    FbxLayerContainer::ConstructProperties(table);
    table.DefineProperties<FbxGeometryBase>(kProperties);
}

void FbxGeometryBase::CopyContent(const FbxLayerContainer& other) {
    FbxLayerContainer::CopyContent(other);
    controlPoints = static_cast<const FbxGeometryBase&>(other).controlPoints;
}

// Control points

void FbxGeometryBase::InitControlPoints(int count) {
    controlPoints.Clear();
    controlPoints.Resize(count);
}

void FbxGeometryBase::SetControlPointAt(const FbxVec4& point, int index) {
    if (index < 0) return;
    if (index >= controlPoints.GetCount()) controlPoints.SetCount(std::int64_t{index} + 1);
    controlPoints[index] = point;
}

void FbxGeometryBase::UpdateBoundingBoxProperties() {
    if (!IsContentLoaded()) return;
    constexpr double kFar = std::numeric_limits<double>::infinity();
    FbxVec3 minimum{kFar, kFar, kFar}, maximum{-kFar, -kFar, -kFar};
    for (const FbxVec4& point : controlPoints) {
        const double x = FbxFiniteOrZero(point.x), y = FbxFiniteOrZero(point.y), z = FbxFiniteOrZero(point.z);
        minimum = {std::min(minimum.x, x), std::min(minimum.y, y), std::min(minimum.z, z)};
        maximum = {std::max(maximum.x, x), std::max(maximum.y, y), std::max(maximum.z, z)};
    }
    for (const auto axis : {&FbxVec3::x, &FbxVec3::y, &FbxVec3::z}) {
        if (minimum.*axis > maximum.*axis) minimum.*axis = maximum.*axis = 0;
    }
    BBoxMin().Set(minimum);
    BBoxMax().Set(maximum);
}

// Elements

namespace {

/// The texture coordinates of a channel, or of all channels for 0, in the order of the layers.
std::vector<FbxLayerElementUV*> CollectUVSets(const FbxGeometryBase& geometry, int channel) {
    const int first = channel == 0 ? FbxLayerElement::kFirstChannel : channel;
    const int last = channel == 0 ? FbxLayerElement::kLastChannel : channel;
    std::vector<FbxLayerElementUV*> sets;
    for (int i = 0; i < geometry.GetLayerCount(); ++i) {
        for (int c = first; c <= last; ++c) {
            if (FbxLayerElementUV* element = geometry.GetLayer(i)->GetChannelUVs(c)) sets.push_back(element);
        }
    }
    return sets;
}

}  // namespace

FbxLayerElementUV* FbxGeometryBase::GetUVSetElement(int n, int channel) const {
    const std::vector<FbxLayerElementUV*> sets = CollectUVSets(*this, channel);
    return n >= 0 && n < std::ssize(sets) ? sets[n] : nullptr;
}

int FbxGeometryBase::GetUVSetElementCount(int channel) const {
    return static_cast<int>(CollectUVSets(*this, channel).size());
}

FbxElementLayer& FbxGeometryBase::FirstLayerWithout(int kind, bool uv) {
    int i = 0;
    while (i < GetLayerCount() && GetLayer(i)->GetElementOfKind(kind, uv)) ++i;
    return RequireLayer(i);
}

FbxLayerElementNormal* FbxGeometryBase::CreateNormalElement() {
    auto& element = FirstLayerWithout(kNormal).RequireElement<FbxLayerElementNormal>(kNormal);
    element.mappingMode = FbxMappingMode::kByPolygonVertex;
    return &element;
}

FbxLayerElementMaterial* FbxGeometryBase::CreateMaterialElement() {
    auto& element = FirstLayerWithout(kMaterial).RequireElement<FbxLayerElementMaterial>(kMaterial);
    element.mappingMode = FbxMappingMode::kAllSame;
    element.referenceMode = FbxReferenceMode::kIndexToDirect;
    return &element;
}

FbxLayerElementUV* FbxGeometryBase::CreateUVSet(std::string_view setName, int channel) {
    if (!FbxElementLayer::IsChannel(channel)) return nullptr;
    const auto hasName = [&](const FbxLayerElementUV* element) { return element->name == setName; };
    if (std::ranges::any_of(CollectUVSets(*this, 0), hasName)) return nullptr;
    auto& element = FirstLayerWithout(channel, true).RequireElement<FbxLayerElementUV>(channel, true);
    element.name = setName;
    return &element;
}

void FbxGeometryBase::InitNormals(int count) {
    auto& element = RequireLayer(0).RequireElement<FbxLayerElementNormal>(kNormal);
    element.mappingMode =
        count == GetControlPointsCount() ? FbxMappingMode::kByControlPoint : FbxMappingMode::kByPolygonVertex;
    element.referenceMode = FbxReferenceMode::kDirect;
    element.Clear();
    element.RequireDirectArray().Resize(count);
}

FbxLayerArray<FbxVec4>* FbxGeometryBase::GetNormalsDirectArray() const {
    const FbxElementLayer* layer = GetLayer(0);
    const FbxLayerElementNormal* element = layer ? layer->GetNormals() : nullptr;
    return element && element->directArray ? &element->RequireDirectArray() : nullptr;
}

int FbxGeometryComponentCount(const FbxGeometryBase* geometry, FbxMappingMode mode) {
    if (!geometry) return 0;
    const FbxMesh* mesh = geometry->As<FbxMesh>();
    switch (mode) {
        case FbxMappingMode::kNone:
        case FbxMappingMode::kAllSame:
            return 1;
        case FbxMappingMode::kByControlPoint:
            return geometry->GetControlPointsCount();
        case FbxMappingMode::kByPolygonVertex:
            return mesh ? mesh->GetPolygonVertexCount() : 1;
        case FbxMappingMode::kByPolygon:
            return mesh ? mesh->CountPolygons() : 1;
        case FbxMappingMode::kByEdge:
            return mesh ? mesh->GetMeshEdgeCount() : 1;
    }
    return 0;
}

}  // namespace fbxkit
