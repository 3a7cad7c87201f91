#include "fbxkit/fileio/collada/transforms.h"

#include <algorithm>
#include <numbers>
#include <optional>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

/// The parts of a node's transform in the order in which they stand in a document, and how many elements may
/// make up each.
enum class Part {
    kTranslation,
    kRotationOffset,
    kRotationPivot,
    kPreRotation,
    kRotation,
    kPostRotation,
    kRotationPivotInverse,
    kScalingOffset,
    kScalingPivot,
    kScaling,
    kScalingPivotInverse,
    kCount
};
constexpr int kMostElements[] = {2, 1, 1, 3, 3, 3, 1, 1, 1, 1, 1};

/// By the sids that exporters write.
constexpr struct {
    std::string_view sid;
    Part part;
} kTranslates[] =
    {
        {"", Part::kTranslation},
        {"translate", Part::kTranslation},
        {"translation", Part::kTranslation},
        {"location", Part::kTranslation},
        {"origin", Part::kTranslation},
        {"rotatePivotTranslation", Part::kRotationOffset},
        {"rotatePivot", Part::kRotationPivot},
        {"rotatePivotInverse", Part::kRotationPivotInverse},
        {"scalePivotTranslation", Part::kScalingOffset},
        {"scalePivot", Part::kScalingPivot},
        {"scalePivotInverse", Part::kScalingPivotInverse},
},
  kRotates[] = {
      {"", Part::kRotation},
      {"rotateX", Part::kRotation},
      {"rotateY", Part::kRotation},
      {"rotateZ", Part::kRotation},
      {"RotX", Part::kRotation},
      {"RotY", Part::kRotation},
      {"RotZ", Part::kRotation},
      {"rotation_x", Part::kRotation},
      {"rotation_y", Part::kRotation},
      {"rotation_z", Part::kRotation},
      {"rotationX", Part::kRotation},
      {"rotationY", Part::kRotation},
      {"rotationZ", Part::kRotation},
      {"jointOrientX", Part::kPreRotation},
      {"jointOrientY", Part::kPreRotation},
      {"jointOrientZ", Part::kPreRotation},
      {"post-rotationX", Part::kPostRotation},
      {"post-rotationY", Part::kPostRotation},
      {"post-rotationZ", Part::kPostRotation},
      {"rotateAxisX", Part::kPostRotation},
      {"rotateAxisY", Part::kPostRotation},
      {"rotateAxisZ", Part::kPostRotation},
};

std::optional<Part> FindPart(const auto& rows, std::string_view sid) {
    const auto found = std::ranges::find(rows, sid, [](const auto& row) { return row.sid; });
    return found == std::end(rows) ? std::nullopt : std::optional(found->part);
}

FbxTransformMatrix ReadLookAt(const _xmlNode* element) {
    FbxVec4 eye, interest, up;
    FbxColladaTextCursor text(element);
    text.ReadPoint(eye) && text.ReadPoint(interest) && text.ReadPoint(up);
    FbxVec4 z = eye.Difference(interest);
    FbxVec4 x = up.Cross3(z);
    z.Normalize3();
    x.Normalize3();
    FbxTransformMatrix matrix;
    if (x.SquaredLength3() > 0) matrix = {x, z.Cross3(x), z, eye};
    matrix.SetTranslationOnly(eye);
    return matrix;
}

/// An element that moves the node.
struct Step {
    const _xmlNode* element;
    FbxUtf8String sid;
    std::optional<Part> part;   // none when the node has nothing like it
    FbxVec4 vector;             // of a translation or scaling, or the axis of a rotation
    double angle = 0;           // degrees
    FbxTransformMatrix matrix;  // the whole of it

    /// 0 X, 1 Y, 2 Z, -1 for any other axis.
    int GetAxis() const {
        for (int axis = 0; axis < 3; ++axis) {
            const double* const components = &vector.x;
            if (components[axis] == 1 && components[(axis + 1) % 3] == 0 && components[(axis + 2) % 3] == 0)
                return axis;
        }
        return -1;
    }
    /// Adds the rotation to Euler angles, which keep those about other axes.
    void AddTo(FbxVec4& angles) const {
        const int axis = GetAxis();
        if (axis < 0) {
            angles = matrix.GetRotationEuler();
        } else {
            (&angles.x)[axis] = angle;
        }
    }
};

bool ReadStep(const _xmlNode* element, Step& step) {
    constexpr std::string_view kNames[] = {"translate", "rotate", "scale", "matrix", "lookat"};
    const std::string_view name = FbxColladaGetName(element);
    if (std::ranges::find(kNames, name) == std::end(kNames)) return false;
    FbxColladaTextCursor text(element);
    step.element = element;
    step.sid = FbxXmlGetAttributeText(element, "sid");
    if (name == "translate") {
        text.ReadPoint(step.vector);
        step.part = FindPart(kTranslates, step.sid);
        step.matrix.SetTranslationOnly(step.vector);
    } else if (name == "rotate") {
        text.ReadPoint(step.vector) && text.Read(step.angle);
        step.part = FindPart(kRotates, step.sid);
        FbxVec4 axis = step.vector;
        axis.Normalize3();
        if (axis.SquaredLength3() > 0) step.matrix.SetRotationPartQuat(FbxQuat(axis, step.angle));
    } else if (name == "scale") {
        step.vector = {1, 1, 1, 1};
        text.ReadPoint(step.vector);
        step.part = Part::kScaling;
        step.matrix.Compose({}, {}, step.vector);
    } else if (name == "matrix") {
        text.ReadMatrix(step.matrix);
    } else {
        step.matrix = ReadLookAt(element);
    }
    return true;
}

/// Of the order in which the axes turn a node whose document has these rotations, the last of which turns
/// first. None when no order gives the same.
std::optional<int> FindRotationOrder(std::span<const int> axes) {
    if (axes.size() == 1 && axes[0] < 0) return 0;
    for (int order = 0; order < 6; ++order) {
        std::size_t left = axes.size();
        for (const int axis : FbxEulerOrderAxes[order]) left -= left > 0 && axes[left - 1] == axis;
        if (left == 0) return order;
    }
    return std::nullopt;
}

class TransformImport {
public:
    TransformImport(FbxColladaContext& context, const _xmlNode* element, FbxNode& node)
        : context(context), node(node), id(FbxXmlGetAttributeText(element, "id")) {
        for (const _xmlNode* child : FbxColladaChildren(element)) {
            Step step;
            if (ReadStep(child, step)) {
                steps.push_back(std::move(step));
            } else if (FbxXmlNameIs(child, "skew") || FbxXmlNameIs(child, "perspective")) {
                context.ReportWarning('<', FbxColladaGetName(child), "> is not supported.");
            }
        }
    }

    void Import() {
        constexpr std::int32_t kRSrs = 1;
        node.SetInheritType(kRSrs);
        if (IsPattern()) {
            for (const Step& step : steps) ApplyStep(step);
            if (isTranslationAnimated) OffsetTranslationCurves();
        } else {
            Bake();
        }
        context.animations.AnimateProperty(node.Visibility(), id + "/visibility");
        node.UpdatePivotProperties();
    }

private:
    bool IsPattern();
    void ApplyStep(const Step& step);
    void ApplyRotation(const Step& step);
    bool AnimateVector(const FbxPropertyRef& property, const Step& step);
    void OffsetTranslationCurves();
    void Bake();

    FbxColladaContext& context;
    FbxNode& node;
    const FbxUtf8String id;
    Vector<Step> steps;
    FbxVec4 fixedTranslation{0, 0, 0, 0};  // of the elements without animation
    bool isTranslationAnimated = false;
};

/// Whether the steps make up the parts of a node's transform, each in its place. Those that do nothing can
/// stand anywhere. The node undoes its pivots by itself, so the document has to do so, too.
bool TransformImport::IsPattern() {
    int counts[static_cast<int>(Part::kCount)] = {};
    Vector<int> axes;
    Part last{};
    FbxVec4 pivotSums[2];  // a pivot and its inverse
    for (const Step& step : steps) {
        if (!step.part) return false;
        const int part = static_cast<int>(*step.part);
        if (++counts[part] > kMostElements[part]) return false;
        if (step.part == Part::kRotation) axes.push_back(step.GetAxis());
        if (step.part == Part::kRotationPivot || step.part == Part::kRotationPivotInverse)
            pivotSums[0].AddInPlace(step.vector);
        if (step.part == Part::kScalingPivot || step.part == Part::kScalingPivotInverse)
            pivotSums[1].AddInPlace(step.vector);
        if (step.matrix.IsIdentity(kComponentTolerance)) continue;
        if (*step.part < last) return false;
        last = *step.part;
    }
    for (const FbxVec4& sum : pivotSums) {
        if (sum.IsNotEqual3({})) return false;
    }
    const std::optional<int> order = FindRotationOrder(axes);
    if (order) node.SetRotationOrderValue(kSourcePivotSet, *order);
    return order.has_value();
}

void TransformImport::ApplyStep(const Step& step) {
    switch (*step.part) {
        case Part::kTranslation: {
            const FbxVec4 sum = FbxVec4(node.LclTranslation().Get()).Sum(step.vector);
            node.LclTranslation().Set({sum.x, sum.y, sum.z});
            if (AnimateVector(node.LclTranslation(), step)) {
                isTranslationAnimated = true;
            } else {
                fixedTranslation.AddInPlace(step.vector);
            }
            break;
        }
        case Part::kScaling:
            node.LclScaling().Set({step.vector.x, step.vector.y, step.vector.z});
            AnimateVector(node.LclScaling(), step);
            break;
        case Part::kRotationOffset:
            node.SetRotationOffsetVector(kSourcePivotSet, step.vector);
            break;
        case Part::kRotationPivot:
            node.SetRotationPivotVector(kSourcePivotSet, step.vector);
            break;
        case Part::kScalingOffset:
            node.SetScalingOffsetVector(kSourcePivotSet, step.vector);
            break;
        case Part::kScalingPivot:
            node.SetScalingPivotVector(kSourcePivotSet, step.vector);
            break;
        case Part::kPreRotation:
        case Part::kRotation:
        case Part::kPostRotation:
            ApplyRotation(step);
            break;
        default:  // the inverse of a pivot goes without saying
            break;
    }
}

void TransformImport::ApplyRotation(const Step& step) {
    node.SetRotationActiveFlag(true);
    if (step.part == Part::kRotation) {
        FbxVec4 angles = node.LclRotation().Get();
        step.AddTo(angles);
        node.LclRotation().Set({angles.x, angles.y, angles.z});
        constexpr const char* kChannels[] = {"X", "Y", "Z"};
        context.animations.AnimateProperty(node.LclRotation(),
                                           FbxUtf8StringConcat(id, '/', step.sid, ".ANGLE"),
                                           kChannels[std::max(step.GetAxis(), 0)]);
    } else if (step.part == Part::kPreRotation) {
        FbxVec4 angles = node.GetPreRotationVector(kSourcePivotSet);
        step.AddTo(angles);
        node.SetPreRotationVector(kSourcePivotSet, angles);
    } else {
        FbxVec4 angles = node.GetPostRotationVector(kSourcePivotSet);
        step.AddTo(angles);
        // The node's post-rotation turns backwards.
        double& angle = (&angles.x)[std::max(step.GetAxis(), 0)];
        if (step.sid.View().starts_with("rotateAxis")) angle = -angle;
        node.SetPostRotationVector(kSourcePivotSet, angles);
    }
}

/// A document animates the vector or its components.
bool TransformImport::AnimateVector(const FbxPropertyRef& property, const Step& step) {
    const FbxUtf8String path = FbxUtf8StringConcat(id, '/', step.sid);
    bool isAnimated = context.animations.AnimateProperty(property, path);
    isAnimated |= context.animations.AnimateProperty(property, path + ".X", "X");
    isAnimated |= context.animations.AnimateProperty(property, path + ".Y", "Y");
    isAnimated |= context.animations.AnimateProperty(property, path + ".Z", "Z");
    return isAnimated;
}

/// The curves hold what one element says, the node has the sum of two.
void TransformImport::OffsetTranslationCurves() {
    for (const FbxAnimCurveNode* curves : node.LclTranslation().GetSrcObjects<FbxAnimCurveNode>()) {
        for (int axis = 0; axis < 3; ++axis) {
            const auto offset = static_cast<float>((&fixedTranslation.x)[axis]);
            FbxAnimCurve* const curve = curves->GetCurve(axis);
            if (!curve || offset == 0) continue;
            for (int key = 0; key < curve->KeyGetCount(); ++key) curve->KeyIncValue(key, offset);
        }
    }
}

void TransformImport::Bake() {
    context.ReportWarning("The transform of node \"", id,
                          "\" is not compatible with FBX, so it is baked into TRS.");
    FbxTransformMatrix total;
    for (const Step& step : steps) total.MultiplyInPlace(step.matrix);
    const FbxVec4 translation = total.GetTranslation();
    const FbxVec4 rotation = total.GetRotationEuler();
    const FbxVec4 scaling = total.GetScaling();
    node.LclTranslation().Set({translation.x, translation.y, translation.z});
    node.LclRotation().Set({rotation.x, rotation.y, rotation.z});
    node.LclScaling().Set({scaling.x, scaling.y, scaling.z});
    node.SetRotationActiveFlag(true);

    const auto isMatrix = [](const Step& step) { return FbxXmlNameIs(step.element, "matrix"); };
    if (std::ranges::none_of(steps, isMatrix)) return;
    for (const char* sid : {"/matrix", "/transform"}) {
        if (!context.animations.AnimateNodeMatrix(node, id + sid))
            context.status.SetCodeFormatted(kStatusFailure, "Corrupted data structure");
    }
}

}  // namespace

void FbxColladaImportTransform(FbxColladaContext& context, const _xmlNode* element, FbxNode& node) {
    TransformImport(context, element, node).Import();
}

}  // namespace fbxkit
