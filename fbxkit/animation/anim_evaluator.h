#pragma once

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxAnimCurveNode;
class FbxAnimLayer;
class FbxNode;
enum FbxNodePivotSetId : std::int32_t;

/// How to evaluate a node.
struct FbxEvaluationOptions {
    FbxTimeValue time = FbxTimeInfinite;  // infinite: the static values, without animation
    FbxNodePivotSetId pivotSet{};         // the source set
    bool applyTarget = false;             // a node with a look-at target is aimed at it
    bool force = false;                   // also when the node's last result still holds
};

/// The result of evaluating a node, kept with the node. A state is only valid while its parent's is: whatever
/// invalidates a node does so with all below it, and a query has to look at one state alone.
struct FbxNodeTransformState {
    FbxVec4 translation;  // within the parent, as the properties state it
    FbxVec4 rotation;     // degrees
    FbxVec4 scaling;
    FbxTransformMatrix global;

    // Who made it, and when: two evaluators may be asked about one node.
    std::int64_t evaluatorId = -1;
    std::int64_t evaluatorRun = 0;
    bool isValid = false;
    bool hasStatesBelow = false;  // nodes were evaluated with this state as their parent's
};

/// Answers where nodes are and what values properties have at a time. For most uses, nodes offer the same
/// queries (scene/node.h), and FbxEvaluateNumber (property_animation.h) gives the value of a number.
class FbxAnimEvaluator : public FbxObject {
    FBX_OBJECT_CLASS(FbxAnimEvaluator, FbxObject)
public:
    /// The transform of a node in its parent and in the scene. The answer lasts until the node is evaluated
    /// again.
    virtual const FbxNodeTransformState& EvaluateNode(const FbxNode& node,
                                                      const FbxEvaluationOptions& options) = 0;
    /// The transform from the node's own space into that of the scene.
    const FbxTransformMatrix& GetNodeGlobalTransform(const FbxNode& node,
                                                     const FbxEvaluationOptions& options = {}) {
        return EvaluateNode(node, options).global;
    }
    /// The transform from the node's own space into that of its parent.
    virtual FbxTransformMatrix GetNodeLocalTransform(const FbxNode& node,
                                                     const FbxEvaluationOptions& options = {}) = 0;

    /// The value of any property at a time. The answer lasts until the next call.
    virtual const FbxPropertyValue& GetPropertyEntry(const FbxPropertyRef& property, FbxTimeValue time) = 0;
    /// The curve node that drives the property in a layer; null when there is none.
    virtual FbxAnimCurveNode* FindPropertyEntry(const FbxPropertyRef& property,
                                                const FbxAnimLayer& layer) = 0;

    /// Makes the next query evaluate the node, and all below it, again. Nodes call this themselves when
    /// anything but the keys of their curves changes.
    void InvalidatePropertyEntry(const FbxNode& node);
    /// Forgets all results. Call it after keys have changed.
    virtual void Reset() = 0;
};

}  // namespace fbxkit
