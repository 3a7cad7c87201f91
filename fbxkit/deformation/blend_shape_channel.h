#pragma once

#include <span>

#include "fbxkit/deformation/sub_deformer.h"

namespace fbxkit {

class FbxBlendShape;
class FbxShape;

/// One slider of a blend shape. It leads from the undeformed geometry through one or more target shapes,
/// which are its sources. The slider is DeformPercent; target i is reached when it stands at full weight i,
/// in percent.
class FbxBlendShapeChannel : public FbxSubDeformer {
    FBX_OBJECT_CLASS(FbxBlendShapeChannel, FbxSubDeformer)
public:
    FbxSubDeformerType GetSubDeformerType() const override { return FbxSubDeformerType::kBlendShapeChannel; }

    /// Makes this a channel of another blend shape instead of the former one. Null leaves none and answers
    /// false.
    bool SetBlendShape(FbxBlendShape* blendShape);
    FbxBlendShape* GetBlendShape() const;

    /// Adds a target behind the others, so add them in the order of their full weights (percent). False for
    /// null.
    bool AddTargetShape(FbxShape* shape, double fullWeight = 100);
    /// Disconnects a target with its full weight and answers it; null when it isn't one.
    FbxShape* RemoveTargetShape(FbxShape* shape);
    int GetTargetShapeCount() const;
    FbxShape* GetTargetShape(int index) const;
    /// The index of a target; -1 when the shape isn't one.
    int FindTargetShapeIndex(const FbxShape* shape) const;

    /// The value of DeformPercent at which each target is reached, in percent. There can be fewer weights
    /// than targets, as in some files: further targets are reached at 100.
    std::span<double> GetFullWeights() { return fullWeights; }
    std::span<const double> GetFullWeights() const { return fullWeights; }
    /// Sets the number of full weights. New ones are 0.
    void ResizeFullWeights(int count) { fullWeights.resize(count); }

    /// Removes all targets and sets the slider to 0.
    void Reset();
    /// Takes over the values of another channel, and copies of its target shapes in the place of its own.
    FbxObject& Copy(const FbxObject& other) override;
    FbxObject* Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap = nullptr) const override;

    enum PropertyId { kDeformPercent = FbxSubDeformer::kPropertyEnd, kPropertyEnd };
    /// Where the slider stands, in percent. Animated in most scenes.
    FbxPropertyT<double> DeformPercent() const { return Property<double>(kDeformPercent); }

    static constexpr unsigned kNotices = FbxPropertyTable::kBeforeDisconnect;
    bool ConnectNotify(const FbxConnectEvent& event) override;

protected:
    void ConstructProperties(FbxPropertyTable& table) override;

private:
    Vector<double> fullWeights;
};

}  // namespace fbxkit
