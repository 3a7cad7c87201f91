#pragma once

#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/node.h"
#include "loader/image_meshes.h"

namespace fbxkit {

/// How deep an image goes below its root; scenes have some hundred levels at most.
constexpr int kFbxMostNodeLevels = 1000;

/// What convertFbxNode needs for every node of one image.
struct FbxImageContext {
    FbxImageContext(FbxMemoryImage& image, const FbxNode& root, int materialCapacity)
        : image(image),
          root(root),
          materials(image, materialCapacity),
          load(root.GetManager()->GetService<FbxLoadBudget>()),
          collector(image, materials, load) {}

    FbxMemoryImage& image;
    const FbxNode& root;  // of the scene
    FbxMaterialTable materials;
    FbxLoadBudget& load;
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
/// parent; below the others it has an empty record. Hosts walk the image by functions that call themselves,
/// on threads with small stacks too, so nodes below kFbxMostNodeLevels are missing.
void convertFbxNode(const FbxNode& node, FbxMemoryNode& record, FbxImageContext& context);

}  // namespace fbxkit
