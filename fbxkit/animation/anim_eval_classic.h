#pragma once

#include <span>

#include "fbxkit/animation/anim_evaluator.h"

namespace fbxkit {

/// The evaluator of every scene, and of a manager for nodes outside of scenes.
class FbxAnimEvalClassic : public FbxAnimEvaluator {
    FBX_OBJECT_CLASS(FbxAnimEvalClassic, FbxAnimEvaluator)
public:
    const FbxNodeTransformState& EvaluateNode(const FbxNode& node,
                                              const FbxEvaluationOptions& options) override;
    FbxTransformMatrix GetNodeLocalTransform(const FbxNode& node,
                                             const FbxEvaluationOptions& options) override;
    const FbxPropertyValue& GetPropertyEntry(const FbxPropertyRef& property, FbxTimeValue time) override;
    FbxAnimCurveNode* FindPropertyEntry(const FbxPropertyRef& property, const FbxAnimLayer& layer) override;
    void Reset() override;

private:
    bool IsCurrent(const FbxNodeTransformState* state) const;
    void Evaluate(const FbxNode& node, const FbxNodeTransformState* parent,
                  const FbxEvaluationOptions& options, FbxNodeTransformState& state);
    FbxTransformMatrix ComposeGlobal(std::int32_t inheritType, const FbxTransformMatrix& rotation,
                                     const FbxVec4& scaling, const FbxVec4& translation,
                                     const FbxNodeTransformState* parent) const;
    FbxTransformMatrix RotationOf(const FbxTransformMatrix& transform) const;
    FbxVec4 GetChannel(const FbxNode& node, int id);

    void AimAtTarget(const FbxNode& node, const FbxTransformMatrix& rotation, FbxNodePivotSetId pivotSet,
                     FbxTransformMatrix& global);
    bool FindTargetPosition(const FbxNode& target, const FbxNode& looking, FbxNodePivotSetId pivotSet,
                            FbxVec4& position);

    void FindLayers(FbxTimeValue time);
    void BlendLayers(const FbxPropertyRef& property, std::span<double> values);

    FbxTimeValue currentTime = FbxTimeInfinite;
    /// The number of the present run. Results of former runs don't hold any more, so raising it forgets all
    /// at once.
    std::int64_t run = 0;
    std::int64_t lastMark = 0;  // counts down; takes the place of a run while a node is being evaluated
    Vector<const FbxAnimLayer*> layers;  // of the present query; none at infinite time
    FbxTimeValue layerTime;
    Vector<const FbxNode*> outdated;  // kept for its memory
    FbxPropertyValue propertyEntry;
};

}  // namespace fbxkit
