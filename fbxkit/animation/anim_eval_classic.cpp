#include "fbxkit/animation/anim_eval_classic.h"

#include "fbxkit/mathematics/matrix4.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// A property of three numbers, read from its table: reading it for an evaluation notifies nobody.
FbxVec4 ReadVector(const FbxNode& node, int id) {
    FbxVec3 value;
    const FbxPropertyValue& stored = *node.RootProperty().GetTable()->FindValue(id);
    FbxValueConvertTo(value, stored.GetData(), stored.GetTypeCode());
    return {value.x, value.y, value.z, 0};
}

std::int32_t ReadInheritType(const FbxNode& node) {
    std::int32_t type = kInheritRrSs;
    const FbxPropertyValue& stored = *node.RootProperty().GetTable()->FindValue(FbxNode::kInheritType);
    FbxValueConvertTo(type, stored.GetData(), stored.GetTypeCode());
    return type;
}

FbxTransformMatrix ScaleRows(FbxTransformMatrix matrix, const FbxVec4& scaling) {
    for (int i = 0; i < 3; ++i) matrix.rows[i].ScaleInPlace(scaling[i]);
    return matrix;
}

/// Whether the transform is a rotation with one scaling for all axes, so that it makes no difference on which
/// side of another rotation the scaling stands.
bool ScalesUniformly(const FbxTransformMatrix& transform) {
    const auto& [x, y, z, translation] = transform.rows;
    const double square = x.SquaredLength3();
    const double tolerance = square * 1e-12;
    return std::fabs(y.SquaredLength3() - square) <= tolerance &&
           std::fabs(z.SquaredLength3() - square) <= tolerance && std::fabs(x.Dot3(y)) <= tolerance &&
           std::fabs(y.Dot3(z)) <= tolerance && std::fabs(z.Dot3(x)) <= tolerance;
}

/// The transform of a point below the parent as a chain: scaling, the parent's scaling and shear, rotation,
/// the parent's rotation.
FbxTransformMatrix ComposeAlongOwnAxes(const FbxTransformMatrix& rotation, const FbxVec4& scaling,
                                       const FbxTransformMatrix& parent,
                                       const FbxTransformMatrix& parentRotation) {
    FbxTransformMatrix parentScaling = parentRotation.Transposed().Product(parent);
    parentScaling.SetTranslationOnly({});
    return parentRotation.Product(rotation).Product(ScaleRows(parentScaling, scaling));
}

/// Brings the values within the node's limits. Rotation limits can be meant for the angles within the node's
/// rotation space.
void ApplyLimits(const FbxNode& node, FbxNodeTransformState& state) {
    const FbxNodeTransformData& data = node.GetTransformData();
    const auto areUsed = [&](FbxTransformKind kind, const FbxPropertyT<bool>& active) {
        return data.GetLimits(kind).HasEnabledAxis() && active.Get();
    };
    if (areUsed(kTranslationKind, node.TranslationActive())) {
        data.GetLimits(kTranslationKind).Apply(state.translation);
    }
    if (areUsed(kRotationKind, node.RotationActive())) {
        const FbxTransformLimits& limits = data.GetLimits(kRotationKind);
        if (data.GetPivotSet().rotationSpaceForLimitOnly) {
            FbxVec4 angles = data.ComputeRotationAngles(data.ComputeRotationMatrix(state.rotation), true);
            limits.Apply(angles);
            state.rotation = data.ComputeRotationAngles(data.ComputeRotationMatrix(angles, true));
        } else {
            limits.Apply(state.rotation);
        }
    }
    if (areUsed(kScalingKind, node.ScalingActive())) data.GetLimits(kScalingKind).Apply(state.scaling);
}

}  // namespace

// Nodes

const FbxNodeTransformState& FbxAnimEvalClassic::EvaluateNode(const FbxNode& node,
                                                              const FbxEvaluationOptions& options) {
    if (options.time != currentTime) {
        currentTime = options.time;
        ++run;
    }
    if (options.force) node.InvalidateTransform();
    if (IsCurrent(node.transformState.get())) return *node.transformState;

    // From the node up to one whose state holds, then down again: chains can be too deep for recursion.
    const std::int64_t mark = --lastMark;
    outdated.clear();
    const FbxNode* above = &node;
    for (; above && !IsCurrent(above->transformState.get()); above = above->GetParentNode()) {
        if (!above->transformState) above->transformState = MakeOwned<FbxNodeTransformState>();
        // In a ring of nodes, the one that is met again has no parent.
        FbxNodeTransformState& state = *above->transformState;
        if (state.evaluatorId == GetUniqueId() && state.evaluatorRun == mark) {
            above = nullptr;
            break;
        }
        state.evaluatorId = GetUniqueId();
        state.evaluatorRun = mark;
        outdated.push_back(above);
    }
    FindLayers(options.time);
    FbxNodeTransformState* parent = above ? above->transformState.get() : nullptr;
    for (; !outdated.empty(); outdated.pop_back()) {
        FbxNodeTransformState& state = *outdated.back()->transformState;
        Evaluate(*outdated.back(), parent, options, state);
        if (parent) parent->hasStatesBelow = true;
        parent = &state;
    }
    return *parent;
}

bool FbxAnimEvalClassic::IsCurrent(const FbxNodeTransformState* state) const {
    return state && state->isValid && state->evaluatorId == GetUniqueId() && state->evaluatorRun == run;
}

void FbxAnimEvalClassic::Evaluate(const FbxNode& node, const FbxNodeTransformState* parent,
                                  const FbxEvaluationOptions& options, FbxNodeTransformState& state) {
    state.translation = GetChannel(node, FbxNode::kLclTranslation);
    state.rotation = GetChannel(node, FbxNode::kLclRotation);
    state.scaling = GetChannel(node, FbxNode::kLclScaling);
    ApplyLimits(node, state);

    const FbxNodeTransformData& data = node.GetTransformData();
    const FbxTransformMatrix rotation = data.ComputeRotationMatrix(state.rotation, false, options.pivotSet);
    const FbxVec4 translation =
        data.ComputeLocalTranslation(state.translation, rotation, state.scaling, options.pivotSet);
    state.global = ComposeGlobal(ReadInheritType(node), rotation, state.scaling, translation, parent);
    if (options.applyTarget) {
        const FbxTransformMatrix globalRotation =
            parent ? RotationOf(parent->global).Product(rotation) : rotation;
        AimAtTarget(node, globalRotation, options.pivotSet, state.global);
    }
    state.evaluatorId = GetUniqueId();
    state.evaluatorRun = run;
    state.isValid = true;
}

/// The node's global transform, given its local one as a plain product of its parts.
FbxTransformMatrix FbxAnimEvalClassic::ComposeGlobal(std::int32_t inheritType,
                                                     const FbxTransformMatrix& rotation,
                                                     const FbxVec4& scaling, const FbxVec4& translation,
                                                     const FbxNodeTransformState* parent) const {
    FbxTransformMatrix local = ScaleRows(rotation, scaling);
    if (parent && inheritType == kInheritRrs) local = FbxInverseScaling(parent->scaling).Product(local);
    local.SetTranslationOnly(translation);
    if (!parent) return local;
    FbxTransformMatrix global = parent->global.Product(local);
    const bool isPlainProduct = inheritType == kInheritRSrs || inheritType == kInheritRrs;
    if (isPlainProduct || ScalesUniformly(parent->global)) return global;
    const FbxVec4 position = global.rows[3];
    global = ComposeAlongOwnAxes(rotation, scaling, parent->global, RotationOf(parent->global));
    global.rows[3] = position;
    return global;
}

/// The transform without translation, scaling and shear. How much of a sheared transform is rotation depends
/// on the axes: those in which the scene was made count, so that the scene keeps its shape when it is
/// converted to others.
FbxTransformMatrix FbxAnimEvalClassic::RotationOf(const FbxTransformMatrix& transform) const {
    const FbxScene* scene = GetScene();
    const FbxTransformMatrix turn = scene ? scene->GetTurn() : FbxTransformMatrix();
    const FbxVec4 angles = turn.Transposed().Product(transform).GetRotationEuler();
    return turn.Product(FbxRotationOrderValue().AnglesToMatrix(angles));
}

/// A transform property of the node at the time of the query.
FbxVec4 FbxAnimEvalClassic::GetChannel(const FbxNode& node, int id) {
    FbxVec4 value = ReadVector(node, id);
    if (!layers.empty()) BlendLayers({node.RootProperty().GetTable(), id}, {value.AsDoubles(), 3});
    return value;
}

FbxTransformMatrix FbxAnimEvalClassic::GetNodeLocalTransform(const FbxNode& node,
                                                             const FbxEvaluationOptions& options) {
    const FbxTransformMatrix& global = EvaluateNode(node, options).global;
    const FbxNode* parent = node.GetParentNode();
    if (!parent) return global;
    // Another evaluator may have been there since.
    FbxEvaluationOptions parentOptions = options;
    parentOptions.force = false;
    const FbxMatrix4 inverse = FbxMatrix4(EvaluateNode(*parent, parentOptions).global).Inverse();
    return inverse.ToTransform().Product(global);
}

void FbxAnimEvalClassic::Reset() {
    ++run;
}

}  // namespace fbxkit
