#include "fbxkit/fileio/fbx/objects/legacy_shapes.h"

#include <algorithm>
#include <optional>
#include <set>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/documents/document.h"
#include "fbxkit/fileio/fbx/objects/shape_layers.h"
#include "fbxkit/fileio/fbx/objects/shape_normals.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

/// Replaces the few points that a shape moves by all points of its base geometry.
void CompletePoints(const FbxGeometry& base, FbxShape& shape) {
    FbxLayerArray<FbxVec4> points;
    points.Assign(base.GetControlPoints());
    const std::span<const std::int32_t> indices = shape.GetControlPointIndices();
    const std::span<const FbxVec4> targets = shape.GetControlPoints();
    const bool isAbsolute = shape.IsAbsoluteMode();
    for (std::size_t i = 0; i < std::min(indices.size(), targets.size()); ++i) {
        const auto index = static_cast<std::uint32_t>(indices[i]);
        if (index >= points.size()) continue;
        FbxVec4& point = points[index];
        const FbxVec4 start = isAbsolute ? FbxVec4() : point;
        point = {start.x + targets[i].x, start.y + targets[i].y, start.z + targets[i].z, point.w};
    }
    shape.GetControlPointArray() = std::move(points);
}

/// The property of the object that holds the weight of a shape: one with the shape's name that the file has
/// added. Invalid when there is none.
FbxPropertyRef FindWeightProperty(const FbxObject* object, const FbxShape& shape) {
    const FbxPropertyRef property = object ? object->FindProperty(shape.GetName()) : FbxPropertyRef();
    return property.HasFlag(FbxPropertyFlag::kFromClass) ? FbxPropertyRef() : property;
}

/// Moves the value of a weight and its animation to another property.
void MoveWeight(FbxPropertyRef from, FbxPropertyRef to) {
    to.Set(from.Get<double>());
    for (FbxAnimCurveNode* former : from.GetSrcObjects<FbxAnimCurveNode>()) {
        auto* const layer = former->GetDstObject<FbxAnimLayer>();
        if (!layer) continue;
        FbxAnimCurveNode* const curveNode = FbxGetCurveNode(to, layer, true);
        if (curveNode == former) continue;  // files can connect it to both
        if (curveNode) curveNode->TakeCurvesFrom(*former);
        former->Destroy();
    }
}

/// Weights whose value has moved. They are destroyed once all shapes are done, the last one first: each
/// removal between two searches would cost as much as the object has properties.
using MovedWeights = std::set<FbxPropertyRef>;

void MoveOldWeight(const FbxGeometry& base, const FbxShape& shape, MovedWeights& moved) {
    FbxPropertyRef weight = FindWeightProperty(&base, shape);
    if (!weight.IsValid()) weight = FindWeightProperty(base.GetNode(), shape);
    if (weight.IsValid() && moved.insert(weight).second)
        MoveWeight(weight, shape.GetBlendShapeChannel()->DeformPercent());
}

/// Whether there is memory for so many vectors. A shape names a few points in the file and becomes as large
/// as its base.
bool AllowVectors(FbxReadEngine& engine, int count) {
    return engine.budget.Spend(std::int64_t{count} * static_cast<std::int64_t>(sizeof(FbxVec4)),
                               "blend shapes");
}

}  // namespace

void ConvertLegacyShapes(FbxReadEngine& engine) {
    const bool hasAllChanges = engine.file.GetVersionNumber() < 7000;
    std::optional<FbxShapeNormals> normals;  // of the last mesh: its shapes follow each other
    MovedWeights movedWeights;
    for (FbxShape* shape : engine.document.GetSrcObjects<FbxShape>()) {
        const FbxGeometry* const base = shape->GetBaseGeometry();
        if (!base) continue;
        if (!AllowVectors(engine, base->GetControlPointsCount())) {
            shape->Destroy();
            continue;
        }
        CompletePoints(*base, *shape);
        MoveOldWeight(*base, *shape, movedWeights);
        const auto* const mesh = base->As<FbxMesh>();
        if (!mesh) continue;
        if (!AllowVectors(engine, mesh->GetPolygonVertexCount())) {
            shape->ClearLayers();  // who needs normals can make them
        } else if (!shape->GetLegacyStyle()) {
            ExpandShapeLayers(*mesh, *shape);
        } else if (engine.options.normals) {
            if (!normals || &normals->GetBase() != mesh) normals.emplace(*mesh);
            if (!hasAllChanges || !normals->AddToBase(*shape)) normals->Rebuild(*shape);
        }
    }
    for (auto weight = movedWeights.rbegin(); weight != movedWeights.rend(); ++weight) {
        FbxPropertyRef(*weight).Destroy();
    }
}

}  // namespace fbxkit
