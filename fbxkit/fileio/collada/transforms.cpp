#include "fbxkit/fileio/collada/transforms.h"

#include <algorithm>
#include <numbers>
#include <optional>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/text_cursor.h"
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
constexpr const char* kAxisNames[] = {"X", "Y", "Z"};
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
    FbxVec4 vector;             // the translation, the scaling or the axis of a rotation
    int axis = -1;              // of a rotation: 0 X, 1 Y, 2 Z, -1 any other
    double direction = 1;       // -1 for a rotation about the negative axis, or any other that points to -X
    double angle = 0;           // degrees in that direction
    FbxTransformMatrix matrix;  // the whole of it

    void SetRotation(FbxVec4 about, double degrees) {
        for (int i = 0; i < 3; ++i) {
            if (about[i] != 0 && about[(i + 1) % 3] == 0 && about[(i + 2) % 3] == 0) axis = i;
        }
        if (about[std::max(axis, 0)] < 0) direction = -1;
        angle = direction * degrees;
        about.Normalize3();
        vector = about;
        if (about.SquaredLength3() > 0) matrix.SetRotationPartQuat(FbxQuat(about, degrees));
    }
    void InvertRotation() {
        angle = -angle;
        matrix = matrix.Inverted();
    }
    /// Adds the rotation to Euler angles, which keep those about other axes.
    void AddTo(FbxVec4& angles) const {
        if (axis < 0) {
            angles = matrix.GetRotationEuler();
        } else {
            angles[axis] = angle;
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
        FbxVec4 axis;
        double angle = 0;
        text.ReadPoint(axis) && text.Read(angle);
        step.part = FindPart(kRotates, step.sid);
        step.SetRotation(axis, angle);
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

/// Answers the order, by FbxRotationOrder, in which a node turns about these axes (0 to 2, -1 for any other),
/// the last one first. None when no order does that.
std::optional<int> FindRotationOrder(std::span<const int> axes) {
    if (axes.size() == 1 && axes[0] < 0) return 0;
    for (int order = 0; order < 6; ++order) {
        std::size_t left = axes.size();
        for (const int axis : FbxEulerOrderAxes[order]) left -= left > 0 && axes[left - 1] == axis;
        if (left == 0) return order;
    }
    return std::nullopt;
}

/// The Euler angles that turn a node like these rotations, the last of which turns first.
FbxVec4 FindEulerAngles(std::span<const Step> rotations) {
    Vector<int> axes;
    FbxVec4 angles;
    FbxTransformMatrix total;
    for (const Step& rotation : rotations) {
        axes.push_back(rotation.axis);
        rotation.AddTo(angles);
        total.MultiplyInPlace(rotation.matrix);
    }
    return FindRotationOrder(axes) == 0 ? angles : total.GetRotationEuler();
}

/// Whether a matrix loses more than rounding when it is taken apart and composed again.
bool IsSkewed(const FbxTransformMatrix& matrix, const FbxTransformMatrix& composed) {
    constexpr double kRounding = 1e-3;
    for (int row = 0; row < 3; ++row) {
        const FbxVec4 axis = matrix.GetRow(row);
        if (axis.Distance3(composed.GetRow(row)) > kRounding * axis.Length3()) return true;
    }
    return false;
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
                isExact = false;
            }
        }
    }

    bool Import() {
        constexpr std::int32_t kRSrs = 1;
        node.SetInheritType(kRSrs);
        if (IsPattern()) {
            // Curves begin with the values of the node, so these have to be complete.
            for (const Step& step : steps) ApplyStep(step);
            ApplyFixedRotations();
            for (const Step& step : steps) Animate(step);
            OffsetTranslationCurves();
        } else {
            Bake();
        }
        context.animations.AnimateProperty(node.Visibility(), id + "/visibility");
        node.UpdatePivotProperties();
        return isExact;
    }

private:
    bool IsPattern();
    void ApplyStep(const Step& step);
    void ApplyFixedRotations();
    void Animate(const Step& step);
    void TurnAboutX(const Step& step);
    void AnimateVector(const FbxPropertyT<FbxVec3>& property, const Step& step, FbxVec4& offsets);
    void OffsetTranslationCurves();
    void Bake();
    void AnimateMatrix(const Step& step, const FbxTransformMatrix& outer, const FbxTransformMatrix& inner);

    FbxColladaContext& context;
    FbxNode& node;
    const FbxUtf8String id;
    Vector<Step> steps;
    FbxVec4 curveOffsets;  // what the other element adds to the curves of the translation
    bool isExact = true;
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
        if (step.part == Part::kRotation) axes.push_back(step.axis);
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
            break;
        }
        case Part::kScaling:
            node.LclScaling().Set({step.vector.x, step.vector.y, step.vector.z});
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
        case Part::kRotation: {
            FbxVec4 angles = node.LclRotation().Get();
            step.AddTo(angles);
            node.LclRotation().Set({angles.x, angles.y, angles.z});
            node.SetRotationActiveFlag(true);
            break;
        }
        default:  // see ApplyFixedRotations; the inverse of a pivot goes without saying
            break;
    }
}

/// Sets the rotations that no animation changes. A node applies the inverse of its post-rotation, so a rotate
/// axis is stored as its inverse.
void TransformImport::ApplyFixedRotations() {
    Vector<Step> preRotations;
    Vector<Step> rotateAxes;  // inverted
    FbxVec4 postRotation;
    bool hasPostRotation = false;
    for (const Step& step : steps) {
        if (step.part == Part::kPreRotation) preRotations.push_back(step);
        if (step.part != Part::kPostRotation) continue;
        hasPostRotation = true;
        if (step.sid.View().starts_with("rotateAxis")) {
            rotateAxes.insert(rotateAxes.begin(), step)->InvertRotation();
        } else {
            step.AddTo(postRotation);
        }
    }
    if (!rotateAxes.empty()) postRotation = FindEulerAngles(rotateAxes);
    if (!preRotations.empty()) node.SetPreRotationVector(kSourcePivotSet, FindEulerAngles(preRotations));
    if (hasPostRotation) node.SetPostRotationVector(kSourcePivotSet, postRotation);
    if (!preRotations.empty() || hasPostRotation) node.SetRotationActiveFlag(true);
}

void TransformImport::Animate(const Step& step) {
    if (step.part == Part::kTranslation) {
        AnimateVector(node.LclTranslation(), step, curveOffsets);
    } else if (step.part == Part::kScaling) {
        FbxVec4 none;
        AnimateVector(node.LclScaling(), step, none);
    } else if (step.part == Part::kRotation && step.vector.SquaredLength3() > 0) {
        const FbxUtf8String path = FbxUtf8StringConcat(id, '/', step.sid, ".ANGLE");
        if (step.axis < 0 && context.animations.IsAnimated(path)) TurnAboutX(step);
        context.animations.AnimateProperty(node.LclRotation(), path, kAxisNames[std::max(step.axis, 0)],
                                           step.direction);
    }
}

/// Curves can only turn a node about its own axes. So the X axis takes the place of any other, between two
/// fixed rotations: half a turn about the line between the two axes, and back.
void TransformImport::TurnAboutX(const Step& step) {
    FbxVec4 between = step.vector.Scaled(step.direction).Sum({1, 0, 0, 0});
    between.Normalize3();
    FbxTransformMatrix exchange;
    exchange.SetRotationPartQuat(FbxQuat(between, 180));
    const auto turn = [&](const FbxVec4& fixed) {
        FbxTransformMatrix matrix;
        matrix.SetRotationPartEuler(fixed);
        return matrix.Product(exchange).GetRotationEuler();
    };
    node.SetPreRotationVector(kSourcePivotSet, turn(node.GetPreRotationVector(kSourcePivotSet)));
    node.SetPostRotationVector(kSourcePivotSet, turn(node.GetPostRotationVector(kSourcePivotSet)));
    node.LclRotation().Set({step.angle, 0, 0});
}

/// A document animates the vector or its components. Where it does, the offsets become what the property has
/// beyond the element.
void TransformImport::AnimateVector(const FbxPropertyT<FbxVec3>& property, const Step& step,
                                    FbxVec4& offsets) {
    const FbxVec4 others = FbxVec4(property.Get()).Difference(step.vector);
    const FbxUtf8String path = FbxUtf8StringConcat(id, '/', step.sid);
    if (context.animations.AnimateProperty(property, path)) offsets = others;
    for (int axis = 0; axis < 3; ++axis) {
        const char* const name = kAxisNames[axis];
        if (context.animations.AnimateProperty(property, FbxUtf8StringConcat(path, '.', name), name))
            offsets[axis] = others[axis];
    }
}

/// The curves hold what one element says, the node has the sum of two.
void TransformImport::OffsetTranslationCurves() {
    for (const FbxAnimCurveNode* curves : node.LclTranslation().GetSrcObjects<FbxAnimCurveNode>()) {
        for (int axis = 0; axis < 3; ++axis) {
            const auto offset = static_cast<float>(curveOffsets[axis]);
            FbxAnimCurve* const curve = curves->GetCurve(axis);
            if (!curve || offset == 0) continue;
            for (int key = 0; key < curve->KeyGetCount(); ++key) curve->KeyIncValue(key, offset);
        }
    }
}

void TransformImport::Bake() {
    context.ReportWarning("The transform of node \"", id,
                          "\" is not compatible with FBX, so it is baked into TRS.");
    Vector<FbxTransformMatrix> rest(steps.size() + 1);  // from each step on
    for (std::size_t i = steps.size(); i-- > 0;) rest[i] = steps[i].matrix.Product(rest[i + 1]);
    const FbxTransformMatrix& total = rest[0];
    const FbxVec4 translation = total.GetTranslation();
    const FbxVec4 rotation = total.GetRotationEuler();
    const FbxVec4 scaling = total.GetScaling();
    node.LclTranslation().Set({translation.x, translation.y, translation.z});
    node.LclRotation().Set({rotation.x, rotation.y, rotation.z});
    node.LclScaling().Set({scaling.x, scaling.y, scaling.z});
    node.SetRotationActiveFlag(true);
    if (IsSkewed(total, {translation, rotation, scaling})) isExact = false;

    FbxTransformMatrix outer;
    for (std::size_t i = 0; i < steps.size(); ++i) {
        if (FbxXmlNameIs(steps[i].element, "matrix")) AnimateMatrix(steps[i], outer, rest[i + 1]);
        outer.MultiplyInPlace(steps[i].matrix);
    }
}

/// A matrix without a sid answers to the names that exporters use.
void TransformImport::AnimateMatrix(const Step& step, const FbxTransformMatrix& outer,
                                    const FbxTransformMatrix& inner) {
    const auto animate = [&](std::string_view sid) {
        if (!context.animations.AnimateNodeMatrix(node, FbxUtf8StringConcat(id, '/', sid), outer, inner))
            context.ReportError("The animation of node \"", id, "\" can't be read.");
    };
    if (!step.sid.IsEmpty()) return animate(step.sid);
    animate("matrix");
    animate("transform");
}

}  // namespace

bool FbxColladaImportTransform(FbxColladaContext& context, const _xmlNode* element, FbxNode& node) {
    return TransformImport(context, element, node).Import();
}

}  // namespace fbxkit
