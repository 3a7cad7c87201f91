#pragma once

#include "fbxkit/deformation/deformer.h"
#include "fbxkit/deformation/point_weights.h"

namespace fbxkit {

class FbxCluster;

enum class FbxSkinningType : std::int32_t { kRigid = 0, kLinear = 1, kDualQuaternion = 2, kBlend = 3 };

/// Makes the control points of a geometry follow the nodes of a skeleton. It has a cluster for each node;
/// they are its sources and go with it.
class FbxSkin : public FbxDeformer {
    FBX_OBJECT_CLASS(FbxSkin, FbxDeformer)
public:
    FbxDeformerType GetDeformerType() const override { return FbxDeformerType::kSkin; }

    bool AddCluster(FbxCluster* cluster);
    /// Answers the cluster, or null when it isn't one of these.
    FbxCluster* RemoveCluster(FbxCluster* cluster);
    int GetClusterCount() const;
    FbxCluster* GetCluster(int index) const;

    void SetSkinningType(FbxSkinningType type) { skinningType = type; }
    FbxSkinningType GetSkinningType() const { return skinningType; }
    /// Of files; only stored.
    void SetDeformAccuracy(double accuracy) { deformAccuracy = accuracy; }
    double GetDeformAccuracy() const { return deformAccuracy; }

    // For skinning by blend: how far points follow the dual quaternions, from 0 to 1. There are as many
    // indices as weights. Files decide what they hold: test indices before using them.

    /// Clamps the weight. A negative index isn't added.
    void AddBlendIndexWeight(int index, double weight);
    int GetBlendIndexCount() const { return blendPoints.GetCount(); }
    std::span<std::int32_t> GetBlendIndexes() { return blendPoints.GetIndices(); }
    std::span<const std::int32_t> GetBlendIndexes() const { return blendPoints.GetIndices(); }
    std::span<double> GetBlendWeights() { return blendPoints.GetWeights(); }
    std::span<const double> GetBlendWeights() const { return blendPoints.GetWeights(); }
    void ResizeBlendArrays(int count) { blendPoints.Resize(count); }
    /// Takes the vectors over.
    void SetBlendArrays(Vector<std::int32_t>&& indices, Vector<double>&& weights) {
        blendPoints.Set(std::move(indices), std::move(weights));
    }

    /// The clusters are copied, too.
    FbxObject& Copy(const FbxObject& other) override;
    FbxObject* Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap = nullptr) const override;
    void Compact() override { blendPoints.Compact(); }

private:
    double deformAccuracy = 50;
    FbxSkinningType skinningType = FbxSkinningType::kRigid;
    FbxPointWeights blendPoints;
};

}  // namespace fbxkit
