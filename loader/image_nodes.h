#pragma once

#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/node.h"
#include "loader/image_meshes.h"

namespace fbxkit {

/// What convertFbxNode needs for every node of one image.
struct FbxImageContext {
    FbxImageContext(FbxMemoryImage& image, const FbxNode& root, int materialCapacity)
        : image(image),
          root(root),
          materials(image, materialCapacity),
          collector(image, materials, root.GetManager()->GetService<FbxLoadBudget>()) {}

    FbxMemoryImage& image;
    const FbxNode& root;  // of the scene
    FbxMaterialTable materials;
    FbxMeshTriangleCollector collector;
};

/// Makes empty records for the children of a node, and the list of pointers to them that the node's own
/// record has in `children`.
std::span<FbxMemoryNode> FbxMakeChildRecords(FbxMemoryImage& image, int count,
                                             const FbxMemoryNode* const*& children);

/// Writes a child of the root and everything below it into the image; `record` is that of the child. The
/// meshes are there after WriteBatch of the collector.
///
/// Files can connect nodes into rings and below several parents. A node is only written below its first
/// parent; below the others it has an empty record.
void convertFbxNode(const FbxNode& node, FbxMemoryNode& record, FbxImageContext& context);

}  // namespace fbxkit
