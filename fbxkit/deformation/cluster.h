#pragma once

#include "fbxkit/deformation/point_weights.h"
#include "fbxkit/deformation/sub_deformer.h"
#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {

class FbxNode;

/// How the clusters of a skin share a point: their weights are made to add up to 1, they are added as they
/// are, or what is missing to 1 stays where it was.
enum class FbxClusterMode : std::int32_t { kNormalize = 0, kAdditive = 1, kTotalOne = 2 };

/// The control points that follow one node of a skeleton, with the places of everything when they were bound
/// to it:
///
///     auto* cluster = FbxCluster::CreateInContainer(scene, "Arm");
///     cluster->ConnectLinkNode(bone);
///     cluster->AddIndexWeight(7, 0.5);                               // control point 7 follows by half
///     cluster->SetTransform(meshNode->ComputeGlobalTransformAt());   // where both are now
///     cluster->SetTransformLink(bone->ComputeGlobalTransformAt());
///     skin->AddCluster(cluster);
///
/// Files decide what indices and weights hold: test indices before using them.
class FbxCluster : public FbxSubDeformer {
    FBX_OBJECT_CLASS(FbxCluster, FbxSubDeformer)
public:
    FbxSubDeformerType GetSubDeformerType() const override { return FbxSubDeformerType::kCluster; }

    // Nodes.

    /// Adds the node that the points follow, as a source of the cluster.
    void ConnectLinkNode(FbxNode* node);
    FbxNode* GetLinkNode() const;
    /// For additive clusters, sets the node against which the link moves. Null leaves none.
    void ConnectAssociateModel(FbxNode* node);
    FbxNode* GetAssociateModel() const;
    // The names of these nodes. Old files have nothing else to connect them by.
    void SetLinkName(FbxTextView name) { content.linkName = name; }
    const FbxUtf8String& GetLinkName() const { return content.linkName; }
    void SetAssociateModelName(FbxTextView name) { content.associateModelName = name; }
    const FbxUtf8String& GetAssociateModelName() const { return content.associateModelName; }

    // Points. There are as many indices as weights.

    void SetMode(FbxClusterMode mode) { content.mode = mode; }
    FbxClusterMode GetMode() const { return content.mode; }
    /// Adds a control point by its index. Ignores a negative index.
    void AddIndexWeight(int index, double weight) { content.points.Add(index, weight); }
    int GetIndexCount() const { return content.points.GetCount(); }
    std::span<std::int32_t> GetIndexes() { return content.points.GetIndices(); }
    std::span<const std::int32_t> GetIndexes() const { return content.points.GetIndices(); }
    std::span<double> GetWeights() { return content.points.GetWeights(); }
    std::span<const double> GetWeights() const { return content.points.GetWeights(); }
    /// Sets the number of points. New ones have index 0 and weight 0.
    void ResizeIndexesAndWeights(int count) { content.points.Resize(count); }
    /// Replaces all points. Missing weights are 0, and weights without an index are dropped.
    void SetIndexesAndWeights(Vector<std::int32_t>&& indices, Vector<double>&& weights) {
        content.points.Set(std::move(indices), std::move(weights));
    }

    // Global transforms at the time of binding: of the geometry's node, of the two nodes above, and of a
    // parent that few files give. Shear is lost.

    void SetTransform(const FbxTransformMatrix& matrix);
    const FbxTransformMatrix& GetTransform() const { return content.transform; }
    void SetTransformLink(const FbxTransformMatrix& matrix);
    const FbxTransformMatrix& GetTransformLink() const { return content.transformLink; }
    void SetAssociateModelTransform(const FbxTransformMatrix& matrix);
    const FbxTransformMatrix& GetAssociateModelTransform() const { return content.associateModelTransform; }
    void SetTransformParent(const FbxTransformMatrix& matrix);
    const FbxTransformMatrix& GetTransformParent() const { return content.transformParent; }
    bool HasTransformParent() const { return content.hasTransformParent; }

    /// Keeps two texts with the cluster, for applications.
    void SetUserDataPair(FbxTextView id, FbxTextView text);
    const FbxUtf8String& GetUserDataId() const { return content.userDataId; }
    const FbxUtf8String& GetUserDataText() const { return content.userDataText; }

    /// Removes nodes and points and resets everything else.
    void Reset();
    FbxObject& Copy(const FbxObject& other) override;

    enum PropertyId { kSrcModelReference = FbxSubDeformer::kPropertyEnd, kPropertyEnd };
    /// A reference to the associate model.
    FbxPropertyRef SrcModelReference() const { return Property(kSrcModelReference); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;

private:
    struct Content {
        FbxUtf8String linkName;
        FbxUtf8String associateModelName;
        FbxUtf8String userDataId;
        FbxUtf8String userDataText;
        FbxClusterMode mode = FbxClusterMode::kAdditive;
        bool hasTransformParent = false;
        FbxPointWeights points;
        FbxTransformMatrix transform;
        FbxTransformMatrix transformLink;
        FbxTransformMatrix associateModelTransform;
        FbxTransformMatrix transformParent;
    };
    Content content;
};

}  // namespace fbxkit
