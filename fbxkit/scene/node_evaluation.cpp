// Where a node is at a time: what it asks its evaluator for.
#include "fbxkit/animation/anim_evaluator.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

FbxAnimEvaluator* FbxNode::GetEvaluator() const {
    const FbxScene* scene = GetScene();
    if (scene && scene->GetEvaluator()) return scene->GetEvaluator();
    return GetManager()->GetDefaultEvaluator();
}

const FbxTransformMatrix& FbxNode::ComputeGlobalTransformAt(FbxTimeValue time, FbxNodePivotSetId set,
                                                            bool applyTarget, bool force) const {
    return GetEvaluator()->EvaluateNode(*this, {time, set, applyTarget, force}).global;
}

FbxTransformMatrix FbxNode::ComputeLocalTransformAt(FbxTimeValue time, FbxNodePivotSetId set,
                                                    bool applyTarget, bool force) const {
    return GetEvaluator()->GetNodeLocalTransform(*this, {time, set, applyTarget, force});
}

const FbxVec4& FbxNode::GetLocalTranslationAt(FbxTimeValue time, FbxNodePivotSetId set, bool applyTarget,
                                              bool force) const {
    return GetEvaluator()->EvaluateNode(*this, {time, set, applyTarget, force}).translation;
}

const FbxVec4& FbxNode::GetLocalRotationAt(FbxTimeValue time, FbxNodePivotSetId set, bool applyTarget,
                                           bool force) const {
    return GetEvaluator()->EvaluateNode(*this, {time, set, applyTarget, force}).rotation;
}

const FbxVec4& FbxNode::GetLocalScalingAt(FbxTimeValue time, FbxNodePivotSetId set, bool applyTarget,
                                          bool force) const {
    return GetEvaluator()->EvaluateNode(*this, {time, set, applyTarget, force}).scaling;
}

}  // namespace fbxkit
