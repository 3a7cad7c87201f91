#include "fbxkit/shading/material_elements.h"

#include <algorithm>
#include <numeric>

#include "fbxkit/foundation/fixed_texts.h"
#include "fbxkit/geometry/object_positions.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/surface_material.h"

namespace fbxkit {
namespace {

using Materials = std::vector<FbxSurfaceMaterial*>;

/// Gives the first node the materials that the elements name, and further nodes without materials all those
/// of the first one, so that an index means the same on every node.
void CompleteNodes(const FbxScene& scene, const FbxGeometry& geometry) {
    FbxNode& first = *geometry.GetNode();
    Materials materials = first.GetSrcObjects<FbxSurfaceMaterial>();
    HashSet<const FbxObject*> known(materials.begin(), materials.end());
    for (const FbxLayerElementMaterial* element : FbxGetMaterialElements(geometry)) {
        for (FbxObject* object : element->RequireDirectArray()) {
            FbxSurfaceMaterial* material = object ? object->As<FbxSurfaceMaterial>() : nullptr;
            if (!material || !known.insert(material).second) continue;
            first.AddMaterial(material);
            materials.push_back(material);
        }
    }
    for (int i = 1; FbxNode* node = geometry.GetNode(i); ++i) {
        if (node->GetMaterialCount() > 0) continue;
        if (!FbxSpendSharedMaterials(scene, materials.size())) return;
        for (FbxSurfaceMaterial* material : materials) node->AddMaterial(material);
    }
}

/// Gives indices to an element that has none: each value gets its own position.
void MakeIndices(const FbxGeometry& geometry, FbxLayerElementMaterial& element) {
    const bool isImplied = FbxIsUniform(element.mappingMode) && element.indexArray.IsEmpty();
    if (element.referenceMode == FbxReferenceMode::kDirect || isImplied) {
        element.indexArray.Resize(FbxGeometryComponentCount(&geometry, element.mappingMode));
        std::iota(element.indexArray.begin(), element.indexArray.end(), 0);
    }
    element.referenceMode = FbxReferenceMode::kIndexToDirect;
}

void FollowNode(const FbxGeometry& geometry, FbxLayerElementMaterial& element) {
    const Materials sources = geometry.GetNode()->GetSrcObjects<FbxSurfaceMaterial>();
    FbxLayerArray<FbxObjectHandle>& direct = element.RequireDirectArray();
    if (element.referenceMode == FbxReferenceMode::kIndexToDirect && std::ranges::equal(direct, sources)) {
        return;
    }
    MakeIndices(geometry, element);
    const Vector<FbxObjectHandle> materials(sources.begin(), sources.end());
    // Without a list of its own, the element means that of the node.
    const std::span<const FbxObjectHandle> named =
        direct.IsEmpty() ? std::span(materials) : std::span(direct);
    const Vector<std::int32_t> positions = FbxFindObjectPositions(named, materials);
    for (std::int32_t& index : element.indexArray)
        index = static_cast<std::uint32_t>(index) < positions.size() ? positions[index] : -1;
    direct.Assign(materials);
}

void FollowNodes(const FbxScene& scene) {
    for (const FbxGeometry* geometry : scene.GetSrcObjects<FbxGeometry>()) {
        if (!geometry->GetNode()) continue;
        for (FbxLayerElementMaterial* element : FbxGetMaterialElements(*geometry)) {
            FollowNode(*geometry, *element);
        }
    }
}

void CreatePlaceholder(FbxScene& scene, const FbxSurfaceMaterial& material, const FbxUtf8String& reference) {
    FbxObject* placeholder = FbxObject::CreateInContainer(&scene, material.GetName());
    FbxPropertyRef property = placeholder->RootProperty().CreateChild(kAssetReferenceProperty, kKStringType);
    property.Set(reference);
    property.ModifyFlag(FbxPropertyFlag::kFromClass, true);
    for (FbxNode* node : material.GetDstObjects<FbxNode>()) node->ConnectSrcObject(placeholder);
}

}  // namespace

FbxPolygonPositions::FbxPolygonPositions(const FbxLayerElement& element)
    : indices(element.indexArray),
      isByPolygon(element.mappingMode == FbxMappingMode::kByPolygon),
      isIndexed(element.referenceMode != FbxReferenceMode::kDirect && (isByPolygon || !indices.empty())) {
    if (isByPolygon || FbxIsUniform(element.mappingMode)) {
        valueCount = element.RequireDirectArray().GetCount();
    }
}

std::vector<FbxLayerElementMaterial*> FbxGetMaterialElements(const FbxGeometry& geometry) {
    std::vector<FbxLayerElementMaterial*> elements;
    for (int i = 0; const FbxElementLayer* layer = geometry.GetLayer(i); ++i) {
        FbxLayerElementMaterial* element = layer->GetMaterials();
        if (element && element->directArray) elements.push_back(element);
    }
    return elements;
}

bool FbxSpendSharedMaterials(const FbxScene& scene, std::size_t count) {
    constexpr std::size_t kConnectionSize = 100;
    return scene.GetManager()->GetService<FbxLoadBudget>().Spend(
        static_cast<std::int64_t>(kConnectionSize * count), "materials");
}

void FbxAlignMaterialsWithNodes(const FbxScene& scene) {
    for (const FbxGeometry* geometry : scene.GetSrcObjects<FbxGeometry>()) {
        if (geometry->GetNode()) CompleteNodes(scene, *geometry);
    }
    FollowNodes(scene);
}

void FbxReplaceAssetReferences(FbxScene& scene) {
    Materials replaced;
    for (FbxSurfaceMaterial* material : scene.GetSrcObjects<FbxSurfaceMaterial>()) {
        const auto reference = material->FindProperty(kAssetReferenceProperty).Get<FbxUtf8String>();
        if (reference.IsEmpty()) continue;
        CreatePlaceholder(scene, *material, reference);
        for (FbxNode* node : material->GetDstObjects<FbxNode>()) node->RemoveMaterial(material);
        replaced.push_back(material);
    }
    if (replaced.empty()) return;
    FollowNodes(scene);
    // What no node shows follows none, and would keep the materials that end here.
    for (const FbxGeometry* geometry : scene.GetSrcObjects<FbxGeometry>()) {
        if (geometry->GetNode()) continue;
        for (FbxLayerElementMaterial* element : FbxGetMaterialElements(*geometry)) element->Release();
    }
    for (FbxSurfaceMaterial* material : replaced) material->Destroy();
}

}  // namespace fbxkit
