#include "loader/image_nodes.h"

#include <algorithm>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/node.h"
#include "loader/image_memory.h"

namespace fbxkit {
namespace {

void convertFbxMesh(const FbxNode& node, const FbxMesh& mesh, FbxMemoryNode& record,
                    FbxImageContext& context) {
    FbxCopyText(record.name, node.GetNameAsString());
    const FbxTransformMatrix transform = node.ComputeGeometryTransformAt();
    std::copy_n(transform.AsDoubles(), std::size(record.transform), record.transform);
    FbxMakeFinite(record.transform);
    context.collector.Add(node, mesh, record);
}

}  // namespace

std::span<FbxMemoryNode> FbxMakeChildRecords(FbxMemoryImage& image, int count,
                                             const FbxMemoryNode* const*& children) {
    const std::span records = image.MakeZeroed<FbxMemoryNode>(count);
    const std::span pointers = image.MakeUnwritten<const FbxMemoryNode*>(std::max(count, 1));
    for (int i = 0; i < count; ++i) pointers[i] = &records[i];
    children = pointers.data();
    return records;
}

void convertFbxNode(const FbxNode& start, FbxMemoryNode& startRecord, FbxImageContext& context) {
    struct Step {
        const FbxNode* node;
        const FbxNode* parent;
        FbxMemoryNode* record;
        int level;
    };
    Vector<Step> steps{{&start, &context.root, &startRecord, 1}};  // the next one last
    while (!steps.empty()) {
        const auto [node, parent, record, level] = steps.back();
        steps.pop_back();
        if (node->GetParentNode() != parent || node == &context.root) continue;

        // A node can have several attributes, and files need not say which of them is shown: a mesh is.
        if (const FbxMesh* const mesh = node->GetMesh()) convertFbxMesh(*node, *mesh, *record, context);

        const int childCount = node->GetChildNodeCount();
        if (childCount == 0) continue;
        if (level == kFbxMostNodeLevels) {
            context.load.ReportMissing("nodes below a thousand others");
            continue;
        }
        record->childCount = childCount;
        const std::span children = FbxMakeChildRecords(context.image, childCount, record->children);
        for (int i = childCount - 1; i >= 0; --i)
            steps.push_back({node->GetChildNodeAt(i), node, &children[i], level + 1});
    }
}

}  // namespace fbxkit
