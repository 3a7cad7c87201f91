// New geometry takes the place of the old one on its nodes, and takes over the animation of its blend shapes.
#include <algorithm>
#include <iterator>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/triangulation/geometry_reshaper.h"
#include "fbxkit/triangulation/surface_steps.h"

namespace fbxkit {
namespace {

/// All nodes of the former attribute get the new one, behind their others, and show it.
void PutOnNodes(FbxNodeAttribute& attribute, FbxNodeAttribute& former, bool replace) {
    for (FbxNode* node : former.GetDstObjects<FbxNode>()) {
        if (replace) node->DisconnectSrcObject(&former);
        node->AddNodeAttribute(&attribute);
        node->SetDefaultAttributeIndex(node->GetNodeAttributeCount() - 1);
    }
}

void CopyWeight(const FbxBlendShapeChannel& from, const FbxBlendShapeChannel& to) {
    const FbxPropertyT<double> source = from.DeformPercent();
    for (const FbxAnimCurveNode* curveNode : source.GetSrcObjects<FbxAnimCurveNode>()) {
        const FbxAnimCurve* const curve = curveNode->GetCurveOfNamedNode(0, 0, source.GetName());
        if (!curve) continue;
        for (FbxAnimLayer* layer : curveNode->GetDstObjects<FbxAnimLayer>()) {
            FbxAnimCurveNode* const newNode = layer->CreateCurveNode(to.DeformPercent());
            FbxAnimCurve* const copy = newNode ? newNode->CreateCurve(source.GetName()) : nullptr;
            if (copy) copy->CopyFrom(*curve, true);
        }
    }
}

/// Moves the animation of a channel's percentage to another channel. A copy could take any memory: a file can
/// let thousands of channels have the same long curve.
void MoveWeight(const FbxBlendShapeChannel& from, const FbxBlendShapeChannel& to) {
    FbxPropertyRef source = from.DeformPercent(), target = to.DeformPercent();
    for (FbxAnimCurveNode* curveNode : source.GetSrcObjects<FbxAnimCurveNode>()) {
        source.DisconnectSrcObject(curveNode);
        target.ConnectSrcObject(curveNode);
        target.ModifyFlag(FbxPropertyFlag::kAnimated, true);
    }
}

std::vector<FbxBlendShapeChannel*> CollectChannels(const FbxGeometry& geometry) {
    std::vector<FbxBlendShapeChannel*> channels;
    for (const FbxBlendShape* blendShape : geometry.GetSrcObjects<FbxBlendShape>())
        std::ranges::copy(blendShape->GetSrcObjects<FbxBlendShapeChannel>(), std::back_inserter(channels));
    return channels;
}

/// Hands the percentages of all blend shape channels to another geometry, which has the same channels in the
/// same order.
void PassOnWeights(const FbxGeometry& from, const FbxGeometry& to, bool replace) {
    const auto sources = CollectChannels(from), copies = CollectChannels(to);
    for (std::size_t i = 0; i < std::min(sources.size(), copies.size()); ++i) {
        copies[i]->DeformPercent().Set(sources[i]->DeformPercent().Get());
        (replace ? MoveWeight : CopyWeight)(*sources[i], *copies[i]);
    }
}

/// Destroys a channel with all that nothing else uses.
void DestroyChannel(FbxBlendShapeChannel& channel) {
    while (FbxAnimCurveNode* node = channel.DeformPercent().GetSrcObject<FbxAnimCurveNode>()) {
        for (FbxAnimCurve* curve : node->CollectCurves())
            if (curve->RootProperty().GetDstPropertyCount() == 1) curve->Destroy();
        node->Destroy();
    }
    channel.ResizeFullWeights(0);  // otherwise each target looks for its own
    while (FbxShape* shape = channel.GetTargetShape(0)) {
        channel.RemoveTargetShape(shape);
        if (!shape->GetBlendShapeChannel()) shape->Destroy();
    }
    channel.Destroy();
}

void DestroyBlendShapes(FbxGeometry& geometry) {
    while (FbxBlendShape* blendShape = geometry.GetSrcObject<FbxBlendShape>()) {
        while (FbxBlendShapeChannel* channel = blendShape->GetChannel(0)) DestroyChannel(*channel);
        blendShape->Destroy();
    }
}

/// Puts a new geometry in the place of the former one, or beside it.
void StandIn(FbxGeometry& geometry, FbxGeometry& former, bool replace) {
    PassOnWeights(former, geometry, replace);
    PutOnNodes(geometry, former, replace);
    if (!replace) return;
    DestroyBlendShapes(former);
    former.Destroy();
}

bool IsConvertible(const FbxNodeAttribute& attribute) {
    using enum FbxNodeAttributeType;
    const FbxNodeAttributeType type = attribute.GetAttributeType();
    return type == kMesh || type == kNurbs || type == kPatch || type == kNurbsSurface;
}

/// The geometry of a scene, each surface only once: they are destroyed on the way.
std::vector<FbxGeometry*> CollectGeometry(const FbxScene& scene) {
    std::vector<FbxGeometry*> geometry = scene.GetSrcObjects<FbxGeometry>();
    HashSet<const FbxGeometry*> surfaces;
    std::erase_if(geometry, [&](const FbxGeometry* candidate) {
        if (candidate->GetAttributeType() == FbxNodeAttributeType::kMesh) return false;
        return !IsConvertible(*candidate) || !surfaces.insert(candidate).second;
    });
    return geometry;
}

/// Lets the nodes of a mesh show it, unless it can't be triangulated. A node with several attributes so shows
/// the one that was triangulated last.
void ShowOnNodes(FbxMesh& mesh) {
    for (int i = 0; const FbxNode* node = mesh.GetNode(i); ++i) {
        if (node->GetNodeAttributeCount() == 1) continue;
        if (FbxMeshTriangles::CanCut(mesh)) PutOnNodes(mesh, mesh, true);
        return;
    }
}

}  // namespace

FbxGeometryReshaper::FbxGeometryReshaper(FbxKitManager* manager)
    : manager(manager), load(manager->GetService<FbxLoadBudget>()), triangles(&load) {}

bool FbxGeometryReshaper::TriangulateScene(FbxScene* scene, bool replace, bool legacy) {
    if (!scene) return false;
    const FbxLoadBudget::Scope scope(*manager);
    const std::vector<FbxGeometry*> geometries = CollectGeometry(*scene);
    stepPower = FbxFindStepPower(geometries, load.GetLeft());
    bool isComplete = true;
    for (FbxGeometry* geometry : geometries)
        isComplete &= TriangulateAttribute(geometry, replace, legacy) != nullptr;
    stepPower = 1;
    return isComplete;
}

bool FbxGeometryReshaper::TessellateScene(FbxScene* scene) {
    if (!scene) return false;
    const FbxLoadBudget::Scope scope(*manager);
    const std::vector<FbxGeometry*> geometries = CollectGeometry(*scene);
    stepPower = FbxFindStepPower(geometries, load.GetLeft());
    isStill = true;
    bool isComplete = true;
    for (FbxGeometry* geometry : geometries) {
        FbxMesh* const mesh = geometry->As<FbxMesh>();
        if (!mesh) {
            isComplete &= TriangulateAttribute(geometry, true) != nullptr;
        } else if (!mesh->IsTriangleMesh()) {
            ShowOnNodes(*mesh);
        }
    }
    stepPower = 1;
    isStill = false;
    return isComplete;
}

FbxNodeAttribute* FbxGeometryReshaper::TriangulateAttribute(FbxNodeAttribute* attribute, bool replace,
                                                            bool legacy) {
    if (!attribute || !IsConvertible(*attribute)) return attribute;
    FbxMesh* const mesh = attribute->As<FbxMesh>();
    if (mesh && mesh->IsTriangleMesh()) return mesh;
    const FbxLoadBudget::Scope scope(*manager);
    if (mesh && replace) {
        if (!TriangulateInPlace(*mesh, legacy)) return nullptr;
        ShowOnNodes(*mesh);
        return mesh;
    }
    auto& former = static_cast<FbxGeometry&>(*attribute);
    FbxMesh* const triangleMesh = MakeTriangleMesh(former, legacy);
    if (triangleMesh) StandIn(*triangleMesh, former, replace);
    return triangleMesh;
}

FbxMesh* FbxGeometryReshaper::MakeTriangleMesh(const FbxGeometry& geometry, bool legacy) {
    if (const FbxMesh* mesh = geometry.As<FbxMesh>())
        return legacy ? TriangulateMeshLegacy(mesh) : TriangulateMesh(mesh);
    if (const FbxPatch* patch = geometry.As<FbxPatch>()) return PatchToMesh(patch);
    if (const FbxNurbs* nurbs = geometry.As<FbxNurbs>()) return NurbsToMesh(nurbs);
    FbxNurbs* const nurbs = NurbsSurfaceToNurbs(geometry.As<FbxNurbsSurface>());
    FbxMesh* const mesh = NurbsToMesh(nurbs);
    if (nurbs) {
        DestroyBlendShapes(*nurbs);
        nurbs->Destroy();
    }
    return mesh;
}

FbxNurbs* FbxGeometryReshaper::ConvertNodeNurbsSurface(const FbxNode& node) {
    FbxNodeAttribute* const attribute = node.GetNodeAttribute();
    FbxNurbsSurface* const surface = attribute ? attribute->As<FbxNurbsSurface>() : nullptr;
    FbxNurbs* const nurbs = NurbsSurfaceToNurbs(surface);
    if (nurbs) StandIn(*nurbs, *surface, true);
    return nurbs;
}

}  // namespace fbxkit
