#pragma once

#include <span>

#include "fbxkit/deformation/sub_deformer.h"

namespace fbxkit {

class FbxBlendShape;
class FbxShape;

/// One slider of a blend shape. It leads through its target shapes, its sources: target i is reached in full
/// at full weight i, in percent.
class FbxBlendShapeChannel : public FbxSubDeformer {
    FBX_OBJECT_CLASS(FbxBlendShapeChannel, FbxSubDeformer)
public:
    FbxSubDeformerType GetSubDeformerType() const override { return FbxSubDeformerType::kBlendShapeChannel; }

    /// In place of the former blend shape. Null only leaves that one.
    bool SetBlendShape(FbxBlendShape* blendShape);
    FbxBlendShape* GetBlendShape() const;

    bool AddTargetShape(FbxShape* shape, double fullWeight = 100);
    /// Answers the shape, or null when it isn't a target.
    FbxShape* RemoveTargetShape(FbxShape* shape);
    int GetTargetShapeCount() const;
    FbxShape* GetTargetShape(int index) const;
    /// -1 when it isn't a target.
    int FindTargetShapeIndex(const FbxShape* shape) const;

    std::span<double> GetFullWeights() { return fullWeights; }
    std::span<const double> GetFullWeights() const { return fullWeights; }
    /// New ones are zero.
    void ResizeFullWeights(int count) { fullWeights.resize(static_cast<std::size_t>(count)); }

    /// As new: without targets.
    void Reset();
    /// The target shapes are copied, too.
    FbxObject& Copy(const FbxObject& other) override;
    FbxObject* Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap = nullptr) const override;

    enum PropertyId { kDeformPercent = FbxSubDeformer::kPropertyEnd, kPropertyEnd };
    FbxPropertyT<double> DeformPercent() const { return Property<double>(kDeformPercent); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;

private:
    Vector<double> fullWeights;
};

}  // namespace fbxkit
