#include "fbxkit/conversion/scene_validator.h"

#include <algorithm>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/conversion/node_cycles.h"
#include "fbxkit/conversion/scene_objects.h"
#include "fbxkit/conversion/scene_validator_geometry.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/object/selection_node.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"

// All checks answer true when they find nothing.
namespace fbxkit {
namespace {

/// Remarks on empty layers among several: they may be what is left of an animation. They do no harm.
void RemarkOnEmptyLayers(const FbxScene& scene, FbxSceneFindings& findings) {
    int stackNumber = 0;
    for (const FbxAnimStack* stack : FbxGetObjectsOf<FbxAnimStack>(scene)) {
        const std::vector<FbxAnimLayer*> layers = stack->GetSrcObjects<FbxAnimLayer>();
        for (std::size_t i = 0; i < layers.size() && layers.size() > 1; ++i) {
            if (layers[i]->GetSrcObjectCount() != 0) continue;
            findings.AddRemark(FbxUtf8StringConcat("Empty AnimLayer ", i, " on AnimStack(", stackNumber,
                                                   ") [", stack->GetName(), "]"));
        }
        ++stackNumber;
    }
}

/// The problem of a curve; null when there is none.
const char* FindCurveProblem(const FbxAnimCurve& curve) {
    const std::span<const std::int64_t> times = curve.GetKeyTimes();
    if (!std::ranges::is_sorted(times)) return "Time value of key is not incremental";
    for (int i = 0; i < curve.KeyGetCount(); ++i) {
        const std::uint32_t interpolation = curve.KeyGetInterpolation(i);
        if (interpolation == 0) return "Unknown Interpolation flag";
        if ((interpolation & kKeyCubic) && curve.KeyGetTangentMode(i) == 0) return "Unknown TangentMode flag";
    }
    return times.size() > 1 && times.front() == times.back() ? "Duration is zero" : nullptr;
}

bool CheckAnimCurves(const FbxScene& scene, FbxSceneFindings& findings) {
    bool areSound = true;
    int number = 0;
    for (const FbxAnimCurve* curve : FbxGetObjectsOf<FbxAnimCurve>(scene)) {
        if (const char* problem = FindCurveProblem(*curve)) {
            areSound = false;
            findings.Add(FbxUtf8StringConcat("[Animation Curve (", number, ")]: ", problem));
        }
        ++number;
    }
    return areSound;
}

bool CheckGlobalSettings(const FbxGlobalSettings& settings, FbxSceneFindings& findings) {
    struct Setting {
        std::int32_t value;
        std::uint32_t last;
        const char* name;
    };
    const Setting all[] = {{static_cast<std::int32_t>(settings.GetTimeMode()), 18, "TimeMode"},
                           {static_cast<std::int32_t>(settings.GetTimeProtocol()), 2, "TimeProtocol"},
                           {static_cast<std::int32_t>(settings.GetSnapOnFrameMode()), 3, "SnapOnFrameMode"}};
    bool areSound = true;
    for (const auto& [value, last, name] : all) {
        if (static_cast<std::uint32_t>(value) <= last) continue;
        areSound = false;
        findings.Add(FbxUtf8StringConcat("[GlobalSettings]: Invalid ", name, " value(", value, ")"));
    }
    return areSound;
}

/// The mesh of which parts are selected; null when there is none.
const FbxMesh* GetSelectedMesh(const FbxSelectionNode& selection) {
    const FbxObject* object = selection.GetSelectionObject();
    if (const FbxNode* node = object ? object->As<FbxNode>() : nullptr) object = node->GetNodeAttribute();
    return object ? object->As<FbxMesh>() : nullptr;
}

bool CheckSelectionNodes(const FbxScene& scene, FbxSceneFindings& findings) {
    bool areSound = true;
    for (const FbxSelectionNode* selection : FbxGetObjectsOf<FbxSelectionNode>(scene)) {
        const FbxMesh* mesh = GetSelectedMesh(*selection);
        if (!mesh) continue;
        const auto check = [&](std::span<const std::int32_t> indices, int count, const char* name) {
            if (FbxAreIndicesWithin(indices, 0, count - 1)) return;
            areSound = false;
            findings.Add(FbxUtf8StringConcat("SelectionNode(", selection->GetName(), ") [", name,
                                             "]: Bad value in index array"));
        };
        check(selection->vertexIndices, mesh->GetControlPointsCount(), "VertexIndex");
        check(selection->edgeIndices, mesh->GetMeshEdgeCount(), "EdgesIndex");
        check(selection->polygonIndices, mesh->CountPolygons(), "PolygoIndex");
    }
    return areSound;
}

bool CheckGeometries(const FbxScene& scene, std::uint32_t checks, bool repairs, FbxSceneFindings& findings) {
    FbxGeometryValidator validator(findings, checks, repairs);
    bool areSound = true;
    for (FbxGeometry* geometry : scene.GetSrcObjects<FbxGeometry>()) {
        areSound &= validator.CheckGeometry(*geometry);
    }
    if (checks & kCheckShapes) {
        for (FbxShape* shape : FbxGetObjectsOf<FbxShape>(scene)) areSound &= validator.CheckShape(*shape);
    }
    if (checks & kCheckSelectionNodes) areSound &= CheckSelectionNodes(scene, findings);
    return areSound;
}

}  // namespace

bool FbxSceneValidator::Validate(std::uint32_t checks, bool repairs) {
    if (!scene) return true;
    FbxSceneFindings findings(status, report);
    bool isSound = true;
    if ((checks & kCheckNodeCycles) && FbxHasNodeCycle(*scene)) {
        isSound = false;
        if (status) {
            status->SetCodeFormatted(kStatusSceneCheckFailed, "Cycle(s) detected in the scene graph");
        }
    }
    if (checks & kCheckAnimStacks) RemarkOnEmptyLayers(*scene, findings);
    if (checks & kCheckAnimCurves) isSound &= CheckAnimCurves(*scene, findings);
    if (checks & kCheckGeometry) isSound &= CheckGeometries(*scene, checks, repairs, findings);
    if (checks & (kCheckAnimStacks | kCheckAnimCurves)) {
        isSound &= CheckGlobalSettings(*scene->GetGlobalSettings(), findings);
    }
    return isSound;
}

bool FbxSceneValidator::CheckGeometryIndices(FbxGeometry* geometry, std::uint32_t checks) {
    if (!geometry) return false;
    if (!(checks & kCheckGeometry)) return true;
    FbxSceneFindings findings(status, report);
    return FbxGeometryValidator(findings, checks, false).CheckGeometry(*geometry);
}

}  // namespace fbxkit
