#pragma once

#include <span>

#include "fbxkit/foundation/allocator.h"

struct _xmlNode;

namespace fbxkit {

class FbxCluster;
class FbxColladaContext;
class FbxColladaNodeIndex;
class FbxGeometry;
class FbxNode;
class FbxSkin;
struct FbxTransformMatrix;

/// Makes skins of "skin" elements, once all nodes are there.
class FbxColladaSkinImport {
public:
    FbxColladaSkinImport(FbxColladaContext& context, const FbxColladaNodeIndex& nodes)
        : context(context), nodes(nodes) {}

    /// Imports a skin for a geometry that no other skin binds. The instance of the controller names the
    /// skeletons.
    void ImportSkin(const _xmlNode* element, const _xmlNode* instance, FbxGeometry& geometry);

private:
    /// Creates a cluster for each joint, in the order in which weights and matrices refer to them.
    Vector<FbxCluster*> ImportJoints(const _xmlNode* joints, const _xmlNode* instance, FbxSkin& skin) const;
    void ImportWeights(const _xmlNode* vertexWeights, std::span<FbxCluster* const> clusters) const;
    static void BindClusters(std::span<FbxCluster* const> clusters, const _xmlNode* inverseMatrices);
    static void PlaceBoundGeometry(const FbxGeometry& geometry, const FbxTransformMatrix& bindShape,
                                   std::span<FbxCluster* const> clusters);
    void AddBindPoses(const FbxGeometry& geometry, std::span<FbxCluster* const> clusters);

    FbxColladaContext& context;
    const FbxColladaNodeIndex& nodes;
    std::size_t poseEntriesLeft = 200'000;
};

}  // namespace fbxkit
