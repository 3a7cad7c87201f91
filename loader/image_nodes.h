#pragma once

#include "loader/image_meshes.h"

namespace fbxkit {

/// What the nodes of an image have in common while it is made.
struct FbxImageContext {
    FbxImageContext(FbxMemoryImage& image, const FbxNode& root, int materialCapacity)
        : image(image), root(root), materials(image, materialCapacity), collector(image) {}

    FbxMemoryImage& image;
    const FbxNode& root;
    FbxMaterialTable materials;
    FbxMeshTriangleCollector collector;
};

/// New records for the children of a node.
std::span<FbxMemoryNode> FbxMakeChildRecords(FbxMemoryImage& image, int count,
                                             const FbxMemoryNode* const*& children);

/// Writes a child of the root and everything below it into the image.
///
/// Files can connect nodes into rings and below several parents. A node is only written below its first
/// parent; elsewhere its record stays empty.
void convertFbxNode(const FbxNode& node, FbxMemoryNode& record, FbxImageContext& context);

}  // namespace fbxkit
