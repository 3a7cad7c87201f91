#include "fbxkit/conversion/scene_simplification.h"

#include <algorithm>
#include <cmath>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_filters.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/conversion/curve_remapping.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_walk.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/triangulation/geometry_reshaper.h"

namespace fbxkit {
namespace {

std::vector<FbxNode*> FindNodesWith(const FbxScene& scene, FbxNodeAttributeType type) {
    std::vector<FbxNode*> nodes = scene.GetSrcObjects<FbxNode>();
    std::erase_if(nodes, [&](const FbxNode* node) {
        const FbxNodeAttribute* attribute = node->GetNodeAttribute();
        return !attribute || attribute->GetAttributeType() != type;
    });
    return nodes;
}

/// Takes the scaling of parents out of that of their children.
class ScalingCompensation {
public:
    explicit ScalingCompensation(const FbxIOSettings& settings);
    void Compensate(FbxNode& node);

private:
    double GetUnitScale(const FbxNode& parent) const;
    void CompensateLayer(FbxNode& node, const FbxNode& parent, const FbxVec3& divisor, FbxAnimLayer& layer);
    void DivideCurve(FbxAnimCurveNode& own, const FbxAnimCurveNode& above, int axis, double unitScale);

    double unitScale;
    FbxConstantKeyReducerFilter reducer;
    FbxCurveRemapper remapper;
};

bool IsZero(double number) {
    return std::abs(number) < 1e-6;
}

/// The quotient; the number itself for a divisor that has no size and can't be taken out.
double Divide(double number, double divisor) {
    return IsZero(divisor) ? number : number / divisor;
}

bool InheritsNoScaling(const FbxNode& node) {
    return node.GetInheritType() == kInheritRrs;
}

ScalingCompensation::ScalingCompensation(const FbxIOSettings& settings)
    : unitScale(settings.ReadDouble("Import|AdvOptGrp|UnitsGrp|UnitsScale", 1)) {
    if (IsZero(unitScale)) unitScale = 1;
    reducer.SetSettings({.keys = {.tolerance = settings.ReadDouble(
                                      "Import|IncludeGrp|Animation|CurveFilter|CurveFilterApplyCstKeyRed|"
                                      "CurveFilterCstKeyRedRPrec",
                                      0.009)}});
}

/// The unit of the scene as a factor that the scaling of a node lacks. 1 for a topmost node, which has the
/// unit in its scaling, and for one that inherits no scaling.
double ScalingCompensation::GetUnitScale(const FbxNode& parent) const {
    const FbxNode* above = parent.GetParentNode();
    const bool isTopmost = !above || !above->GetParentNode();
    return InheritsNoScaling(parent) || isTopmost ? 1 : unitScale;
}

void ScalingCompensation::Compensate(FbxNode& node) {
    const FbxNode* parent = node.GetParentNode();
    if (!InheritsNoScaling(node) || !parent || !parent->GetParentNode()) return;
    const double unit = GetUnitScale(*parent);
    const FbxVec3 above = parent->LclScaling().Get(), own = node.LclScaling().Get();
    const FbxVec3 divisor = {above.x / unit, above.y / unit, above.z / unit};
    if (const FbxScene* scene = node.GetScene()) {
        for (const FbxAnimStack* stack : scene->GetSrcObjects<FbxAnimStack>()) {
            if (auto* layer = stack->GetSrcObject<FbxAnimLayer>()) {
                CompensateLayer(node, *parent, divisor, *layer);
            }
        }
    }
    node.LclScaling().Set({Divide(own.x, divisor.x), Divide(own.y, divisor.y), Divide(own.z, divisor.z)});
    node.SetInheritType(kInheritRSrs);
}

void ScalingCompensation::CompensateLayer(FbxNode& node, const FbxNode& parent, const FbxVec3& divisor,
                                          FbxAnimLayer& layer) {
    const FbxAnimCurveNode* above = FbxFindCurveNode(parent.LclScaling(), layer);
    if (above && above->IsAnimated()) {
        FbxAnimCurveNode* own = FbxGetCurveNode(node.LclScaling(), &layer, true);
        for (int axis = 0; own && axis < 3; ++axis) DivideCurve(*own, *above, axis, GetUnitScale(parent));
    } else if (FbxAnimCurveNode* own = FbxFindCurveNode(node.LclScaling(), layer)) {
        remapper.Remap(*own, {{0, 1, 2}, {Divide(1, divisor.x), Divide(1, divisor.y), Divide(1, divisor.z)}});
    }
}

/// Divides one curve by another. No cubic between keys could describe the quotient, so it is sampled. Without
/// a curve is what the load can't afford.
void ScalingCompensation::DivideCurve(FbxAnimCurveNode& own, const FbxAnimCurveNode& above, int axis,
                                      double unit) {
    constexpr std::int64_t kFrame = kTicksPerSecond / 30;
    const FbxAnimCurveNode* const curveNodes[] = {&own, &above};
    FbxAnimCurve* curves[2];
    std::vector<std::int64_t> times;
    for (int i = 0; i < 2; ++i) {
        curves[i] = curveNodes[i]->GetCurve(axis);
        if (!curves[i]) continue;
        const std::span<const std::int64_t> keys = curves[i]->GetKeyTimes();
        times.insert(times.end(), keys.begin(), keys.end());
    }
    const auto valueAt = [&](int i, std::int64_t time) -> double {
        const bool hasKeys = curves[i] && curves[i]->KeyGetCount() > 0;
        return hasKeys ? curves[i]->Evaluate(FbxTimeValue(time))
                       : curveNodes[i]->GetChannelProperty(axis).Get<double>();
    };
    const auto quotientAt = [&](std::int64_t time) {
        return static_cast<float>(Divide(valueAt(0, time), valueAt(1, time) / unit));
    };
    if (times.empty()) {
        own.GetChannelProperty(axis).Set(quotientAt(0));
        return;
    }
    const auto [first, last] = std::ranges::minmax(times);
    const std::int64_t frameCount = last / kFrame - first / kFrame - 1;
    constexpr std::int64_t kBytesPerFrame = 100;
    FbxLoadBudget& load = own.GetManager()->GetService<FbxLoadBudget>();
    if (!load.Spend(kBytesPerFrame * std::max<std::int64_t>(frameCount, 0), "curves of scalings")) {
        if (curves[0]) own.DisconnectFromChannel(curves[0], axis);
        return;
    }
    for (std::int64_t i = 1; i <= frameCount; ++i) times.push_back(first + i * kFrame);
    std::ranges::sort(times);
    times.erase(std::unique(times.begin(), times.end()), times.end());

    KFCurve quotient;
    for (const std::int64_t time : times) {
        quotient.KeySetInterpolation(quotient.AppendKey(FbxTimeValue(time), quotientAt(time)), kKeyLinear);
    }
    reducer.ApplyToCurve(quotient);
    if (curves[0]) own.DisconnectFromChannel(curves[0], axis);  // others may use it
    if (FbxAnimCurve* curve = own.CreateCurve(own.GetChannelProperty(axis).GetName(), axis)) {
        curve->SetKFCurve(std::move(quotient));
    }
}

}  // namespace

void FbxUnifyInstanceShowFlags(const FbxScene& scene) {
    for (const FbxNodeAttribute* attribute : scene.GetSrcObjects<FbxNodeAttribute>()) {
        const std::vector<FbxNode*> nodes = attribute->GetDstObjects<FbxNode>();
        if (std::ranges::all_of(nodes, [](const FbxNode* node) { return node->Show().Get(); })) continue;
        for (const FbxNode* node : nodes) node->Show().Set(false);
    }
}

void FbxConvertNurbsSurfaceNodes(const FbxScene& scene) {
    const FbxLoadBudget::Scope scope(*scene.GetManager());
    FbxGeometryReshaper reshaper(scene.GetManager());
    for (const FbxNode* node : FindNodesWith(scene, FbxNodeAttributeType::kNurbsSurface)) {
        reshaper.ConvertNodeNurbsSurface(*node);
    }
}

void FbxDetachNurbsCurveAttributes(const FbxScene& scene) {
    for (FbxNode* node : FindNodesWith(scene, FbxNodeAttributeType::kNurbsCurve)) {
        node->RemoveNodeAttribute(node->GetNodeAttribute());
    }
}

void FbxRecomputeVertexNormals(const FbxScene& scene) {
    for (const FbxNode* node : FindNodesWith(scene, FbxNodeAttributeType::kMesh)) {
        FbxMesh& mesh = static_cast<FbxMesh&>(*node->GetNodeAttribute());
        const FbxElementLayer* layer = mesh.GetLayer(0);
        const FbxLayerElementNormal* normals = layer ? layer->GetNormals() : nullptr;
        if (normals && normals->mappingMode == FbxMappingMode::kByPolygonVertex) {
            mesh.GenerateNormals(true, true);
        }
    }
}

void FbxCompensateChildScaleInheritance(const FbxIOSettings& settings, FbxNode& node) {
    const FbxLoadBudget::Scope scope(*node.GetManager());
    std::vector<FbxNode*> nodes = {&node};
    for (FbxNodeWalk walk(node); FbxNode* below = walk.Next();) {
        if (walk.IsBelowFirstParent() && below != &node) nodes.push_back(below);
    }
    // Children first: they need the scaling that their parents have now.
    ScalingCompensation compensation(settings);
    for (auto i = nodes.rbegin(); i != nodes.rend(); ++i) compensation.Compensate(**i);
}

}  // namespace fbxkit
