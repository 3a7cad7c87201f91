#include "fbxkit/documents/selection_set.h"

#include "fbxkit/object/selection_node.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxSelectionSet::kSelectionSetAnnotation, .name = "SelectionSetAnnotation", .type = kKStringType},
};

}  // namespace

void FbxSelectionSet::ConstructProperties(FbxPropertyTable& table) {
    FbxCollection::ConstructProperties(table);
    table.DefineProperties<FbxSelectionSet>(kProperties);
}

/// The selection node of an object in this set. An object can have one in each of several sets; when this set
/// has none of them, the first one counts. Null when the object has none.
FbxSelectionNode* FbxSelectionSet::FindSelectionNode(FbxObject* object) const {
    if (!object) return nullptr;
    if (auto* node = object->As<FbxSelectionNode>()) return node;
    const std::vector<FbxSelectionNode*> nodes = object->GetDstObjects<FbxSelectionNode>();
    for (FbxSelectionNode* node : nodes) {
        if (IsMember(node)) return node;
    }
    return nodes.empty() ? nullptr : nodes.front();
}

void FbxSelectionSet::GetFaceSelection(FbxObject* object, FbxDynArray<std::int32_t>& polygonIndices) const {
    if (const FbxSelectionNode* node = FindSelectionNode(object)) polygonIndices = node->polygonIndices;
}

void FbxSelectionSet::GetEdgeSelection(FbxObject* object, FbxDynArray<std::int32_t>& edgeIndices) const {
    if (const FbxSelectionNode* node = FindSelectionNode(object)) edgeIndices = node->edgeIndices;
}

void FbxSelectionSet::GetVertexSelection(FbxObject* object, FbxDynArray<std::int32_t>& vertexIndices) const {
    if (const FbxSelectionNode* node = FindSelectionNode(object)) vertexIndices = node->vertexIndices;
}

void FbxSelectionSet::GetSelectionNodesAndDirectObjects(FbxDynArray<FbxSelectionNode*>& nodes,
                                                        FbxDynArray<FbxObject*>& objects) const {
    for (FbxObject* member : GetSrcObjects()) {
        if (auto* node = member->As<FbxSelectionNode>()) {
            nodes.Append(node);
        } else {
            objects.Append(member);
        }
    }
}

}  // namespace fbxkit
