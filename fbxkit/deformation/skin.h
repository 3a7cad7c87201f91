#pragma once

#include "fbxkit/deformation/deformer.h"
#include "fbxkit/deformation/point_weights.h"

namespace fbxkit {

class FbxCluster;

enum class FbxSkinningType : std::int32_t { kRigid = 0, kLinear = 1, kDualQuaternion = 2, kBlend = 3 };

/// Makes the control points of a geometry follow the nodes of a skeleton:
///
///     auto* skin = FbxSkin::CreateInContainer(scene, "Skin");
///     mesh->AddDeformer(skin);
///     skin->AddCluster(cluster);             // one for each node of the skeleton (cluster.h)
///     skin->SetSkinningType(FbxSkinningType::kLinear);
///
/// Clusters are sources of the skin and go with it. FbxDeformedPointsEvaluator computes the deformed points.
/// To find the skins of a mesh, call mesh->GetSrcObjects<FbxSkin>().
class FbxSkin : public FbxDeformer {
    FBX_OBJECT_CLASS(FbxSkin, FbxDeformer)
public:
    FbxDeformerType GetDeformerType() const override { return FbxDeformerType::kSkin; }

    /// Adds a cluster behind the others.
    bool AddCluster(FbxCluster* cluster);
    /// Disconnects a cluster and answers it; null when it isn't one of these.
    FbxCluster* RemoveCluster(FbxCluster* cluster);
    int GetClusterCount() const;
    /// The cluster at an index; null outside of them.
    FbxCluster* GetCluster(int index) const;

    void SetSkinningType(FbxSkinningType type) { skinningType = type; }
    FbxSkinningType GetSkinningType() const { return skinningType; }
    /// Stores a number of FBX files, which has no effect.
    void SetDeformAccuracy(double accuracy) { deformAccuracy = accuracy; }
    double GetDeformAccuracy() const { return deformAccuracy; }

    // For skinning by blend: how far points follow the dual quaternions, from 0 to 1. There are as many
    // indices as weights. Files decide what they hold: test indices before using them.

    /// Adds a control point by its index, with a weight that is kept within 0 and 1. Ignores a negative
    /// index.
    void AddBlendIndexWeight(int index, double weight);
    int GetBlendIndexCount() const { return blendPoints.GetCount(); }
    std::span<std::int32_t> GetBlendIndexes() { return blendPoints.GetIndices(); }
    std::span<const std::int32_t> GetBlendIndexes() const { return blendPoints.GetIndices(); }
    std::span<double> GetBlendWeights() { return blendPoints.GetWeights(); }
    std::span<const double> GetBlendWeights() const { return blendPoints.GetWeights(); }
    void ResizeBlendArrays(int count) { blendPoints.Resize(count); }
    /// Replaces all points. Missing weights are 0, and weights without an index are dropped.
    void SetBlendArrays(Vector<std::int32_t>&& indices, Vector<double>&& weights) {
        blendPoints.Set(std::move(indices), std::move(weights));
    }

    /// Takes over the values of another skin and adds copies of its clusters.
    FbxObject& Copy(const FbxObject& other) override;
    FbxObject* Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap = nullptr) const override;
    void Compact() override { blendPoints.Compact(); }

private:
    double deformAccuracy = 50;
    FbxSkinningType skinningType = FbxSkinningType::kRigid;
    FbxPointWeights blendPoints;
};

}  // namespace fbxkit
