#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <initializer_list>
#include <vector>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/surface_phong.h"
#include "loader/image_memory.h"
#include "loader/image_nodes.h"

namespace fbxkit::test {

/// A scene built by hand and its image.
class ImageOfScene : public ::testing::Test {
protected:
    FbxNode& AddNode(std::string_view name, FbxNode* parent = nullptr) {
        FbxNode& node = *FbxNode::CreateInContainer(&scene, name);
        (parent ? parent : scene.GetRootNode())->AddChildNode(&node);
        return node;
    }
    /// Polygons are given as files have them: the last corner of each is its complement.
    FbxMesh& AddMesh(FbxNode& node, const std::vector<FbxVec3>& points, Vector<std::int32_t> corners) {
        FbxMesh& mesh = *FbxMesh::CreateInContainer(&scene, "");
        mesh.GetControlPointArray().Assign(std::vector<FbxVec4>(points.begin(), points.end()));
        mesh.SetPolygonsInFileOrder(std::move(corners));
        node.AddNodeAttribute(&mesh);
        return mesh;
    }
    /// Two triangles with a common side.
    FbxMesh& AddSquare(FbxNode& node) {
        return AddMesh(node, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, {0, 1, ~2, 0, 2, ~3});
    }
    FbxSurfacePhong& AddMaterial(std::initializer_list<FbxNode*> nodes) {
        FbxSurfacePhong& material = *FbxSurfacePhong::CreateInContainer(&scene, "");
        for (FbxNode* node : nodes) node->AddMaterial(&material);
        return material;
    }
    template <class Element>
    static Element& AddElement(FbxMesh& mesh, int kind, FbxMappingMode mapping,
                               std::vector<typename Element::Value> values,
                               std::vector<std::int32_t> indices = {}) {
        Element& element = mesh.RequireLayer(0).RequireElement<Element>(kind);
        element.mappingMode = mapping;
        element.referenceMode =
            indices.empty() ? FbxReferenceMode::kDirect : FbxReferenceMode::kIndexToDirect;
        element.RequireDirectArray().Assign(values);
        element.indexArray.Assign(indices);
        return element;
    }
    static void SetMaterialIndices(FbxMesh& mesh, FbxMappingMode mapping, std::vector<std::int32_t> indices) {
        AddElement<FbxLayerElementMaterial>(mesh, FbxLayerElement::kMaterial, mapping, {},
                                            std::move(indices));
    }

    /// The nodes below the root.
    std::span<const FbxMemoryNode> Convert() {
        FbxNode& root = *scene.GetRootNode();
        image.Clear();
        const std::span records = FbxMakeChildRecords(image, root.GetChildNodeCount(), image.children);
        FbxImageContext context(image, root, materialCapacity.value_or(scene.GetMaterialCount()));
        for (int i = 0; i < root.GetChildNodeCount(); ++i)
            convertFbxNode(*root.GetChildNodeAt(i), records[static_cast<std::size_t>(i)], context);
        context.collector.WriteBatch();
        return records;
    }
    std::span<const FbxMemoryMaterial> Materials() const {
        return {image.materials, static_cast<std::size_t>(image.materialCount)};
    }

    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene& scene = *FbxScene::Create(manager.get(), "");
    FbxMemoryImage image;
    std::optional<int> materialCapacity;
};

inline std::span<const FbxMemoryVertex> Vertices(const FbxMemoryNode& node) {
    return {node.vertices, static_cast<std::size_t>(node.vertexCount)};
}

inline std::span<const FbxMemoryIndexGroup> Groups(const FbxMemoryNode& node) {
    return {node.indexGroups, static_cast<std::size_t>(node.indexGroupCount)};
}

inline std::vector<int> Indices(const FbxMemoryIndexGroup& group) {
    return {group.indices, group.indices + 3 * group.triangleCount};
}

}  // namespace fbxkit::test
