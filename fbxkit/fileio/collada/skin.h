#pragma once

#include <optional>
#include <span>

#include "fbxkit/fileio/collada/node_index.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/mathematics/transform_matrix.h"

struct _xmlNode;

namespace fbxkit {

class FbxCluster;
class FbxColladaContext;
class FbxGeometry;
class FbxNode;
struct FbxColladaSkinnedGeometry;

/// A joint as a skin names it.
struct FbxColladaJoint {
    FbxUtf8String name;
    FbxColladaNodeIndex::Namesakes namesakes;
    FbxNode* node;                      // the one that the skin follows; null when there is none
    FbxTransformMatrix bindPlace = {};  // where it was when the geometry was bound to it
};

/// Makes skins of "skin" elements, once all nodes are there.
class FbxColladaSkinImport {
public:
    FbxColladaSkinImport(FbxColladaContext& context, const FbxColladaNodeIndex& nodes)
        : context(context), nodes(nodes) {}

    /// Binds a geometry to its joints, and places it where they are. False when the load can't afford that.
    bool ImportSkin(const _xmlNode* element, const FbxColladaSkinnedGeometry& skinned);

private:
    using Skeletons = std::span<const FbxColladaNodeIndex::Namesakes>;

    /// Finds the joints of a node in the order in which weights and matrices refer to them.
    bool FindJoints(const _xmlNode* source, Skeletons skeletons, const FbxNode& shownBy,
                    Vector<FbxColladaJoint>& joints) const;
    /// Places the geometry that all these nodes show, each where its own top joint has it; null stands for no
    /// joints. Answers the transform of the clusters, which belongs to the first node, or nothing when the
    /// load can't afford that.
    std::optional<FbxTransformMatrix> PlaceGeometry(std::span<FbxNode* const> shownBy, Skeletons skeletons,
                                                    const FbxColladaJoint* top,
                                                    const FbxTransformMatrix& bindShape) const;
    static void ReadBindPlaces(const _xmlNode* inverseMatrices, std::span<FbxColladaJoint> joints);
    /// Gives the geometry a skin with a cluster for each joint.
    bool CreateSkin(const _xmlNode* element, std::span<const FbxColladaJoint> joints, FbxGeometry& geometry,
                    Vector<FbxCluster*>& clusters) const;
    void ImportWeights(const _xmlNode* vertexWeights, const _xmlNode* weightSource,
                       std::span<FbxCluster* const> clusters) const;
    /// Adds one for each node that shows the geometry.
    void AddBindPoses(std::span<FbxNode* const> shownBy, std::span<const FbxColladaJoint> joints) const;

    FbxColladaContext& context;
    const FbxColladaNodeIndex& nodes;
};

}  // namespace fbxkit
