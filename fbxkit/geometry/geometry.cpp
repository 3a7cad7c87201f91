#include "fbxkit/geometry/geometry.h"

#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/deformer.h"
#include "fbxkit/deformation/parts.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

constexpr FbxTransformMatrix kIdentity;

FbxBlendShapeChannel* FindChannel(const FbxGeometry& geometry, int blendShapeIndex, int channelIndex) {
    FbxDeformer* deformer = geometry.GetDeformer(blendShapeIndex, FbxDeformerType::kBlendShape);
    const FbxBlendShape* blendShape = deformer ? deformer->As<FbxBlendShape>() : nullptr;
    return blendShape ? blendShape->GetChannel(channelIndex) : nullptr;
}

/// Calls visit(channel, shape) for every target shape of the geometry.
template <class Visit>
void VisitShapes(const FbxGeometry& geometry, Visit&& visit) {
    for (const FbxBlendShape* blendShape : geometry.GetSrcObjects<FbxBlendShape>()) {
        for (FbxBlendShapeChannel* channel : blendShape->GetSrcObjects<FbxBlendShapeChannel>()) {
            for (FbxShape* shape : channel->GetSrcObjects<FbxShape>()) visit(*channel, *shape);
        }
    }
}

}  // namespace

// Pivot

const FbxTransformMatrix& FbxGeometry::GetPivot() const {
    return pivot ? *pivot : kIdentity;
}

void FbxGeometry::CopyPivot(const FbxGeometry& other) {
    if (other.GetPivot().IsIdentity(0)) {
        pivot.reset();
    } else {
        SetPivot(other.GetPivot());
    }
}

// Deformers

int FbxGeometry::AddDeformer(FbxDeformer* deformer) {
    return deformer && ConnectSrcObject(deformer) ? GetDeformerCount() - 1 : -1;
}

int FbxGeometry::GetDeformerCount() const {
    return GetSrcObjectCount<FbxDeformer>();
}

int FbxGeometry::GetDeformerCount(FbxDeformerType type) const {
    int count = 0;
    for (const FbxDeformer* deformer : GetSrcObjects<FbxDeformer>())
        count += deformer->GetDeformerType() == type;
    return count;
}

FbxDeformer* FbxGeometry::GetDeformer(int index, FbxResultStatus* status) const {
    FbxDeformer* deformer = GetSrcObject<FbxDeformer>(index);
    if (!deformer && status) status->SetCodeFormatted(kStatusFailure, "Cannot retrieve deformer");
    return deformer;
}

FbxDeformer* FbxGeometry::GetDeformer(int index, FbxDeformerType type, FbxResultStatus* status) const {
    for (FbxDeformer* deformer : GetSrcObjects<FbxDeformer>()) {
        if (deformer->GetDeformerType() == type && index-- == 0) return deformer;
    }
    if (status) status->SetCodeFormatted(kStatusFailure, "Cannot retrieve deformer");
    return nullptr;
}

void FbxGeometry::CloneDeformersFrom(const FbxGeometry& other, FbxObject* container, FbxCloneMap* cloneMap) {
    if (&other == this) return;
    while (FbxDeformer* deformer = GetSrcObject<FbxDeformer>()) deformer->Destroy();  // it may be there twice
    FbxCloneParts<FbxDeformer>(other, *this, container, cloneMap);
}

// Blend shapes

std::vector<FbxShape*> FbxGeometry::CollectShapes() const {
    std::vector<FbxShape*> shapes;
    VisitShapes(*this, [&](FbxBlendShapeChannel&, FbxShape& shape) { shapes.push_back(&shape); });
    return shapes;
}

int FbxGeometry::GetShapeCount() const {
    int count = 0;
    VisitShapes(*this, [&](FbxBlendShapeChannel&, FbxShape&) { ++count; });
    return count;
}

bool FbxGeometry::AddShape(int blendShapeIndex, int channelIndex, FbxShape* shape, double fullWeight) {
    FbxBlendShapeChannel* channel = FindChannel(*this, blendShapeIndex, channelIndex);
    return channel && shape && channel->AddTargetShape(shape, fullWeight);
}

FbxAnimCurve* FbxGeometry::GetShapeChannel(int blendShapeIndex, int channelIndex, FbxAnimLayer* layer,
                                           bool create) const {
    const FbxBlendShapeChannel* channel = FindChannel(*this, blendShapeIndex, channelIndex);
    if (!channel || !layer) return nullptr;
    const FbxPropertyRef percent = channel->DeformPercent();
    return FbxGetCurve(percent, layer, percent.GetName(), {}, create);
}

void FbxGeometry::ConvertShapeAnimation(FbxAnimLayer* layer) {
    const FbxNode* node = GetNode();
    if (!node) return;
    VisitShapes(*this, [=](FbxBlendShapeChannel& channel, FbxShape& shape) {
        const FbxPropertyRef property = node->FindProperty(shape.GetName());
        FbxAnimCurveNode* const former = FbxGetCurveNode(property, layer);
        FbxAnimCurveNode* const target =
            former ? FbxGetCurveNode(channel.DeformPercent(), layer, true) : nullptr;
        if (!target || target == former) return;  // files can connect it to both
        target->TakeCurvesFrom(*former);
        former->Destroy();
    });
}

// Copying

void FbxGeometry::CopyContent(const FbxLayerContainer& other) {
    FbxGeometryBase::CopyContent(other);
    const auto& geometry = static_cast<const FbxGeometry&>(other);
    CopyPivot(geometry);
    if (!GetObjectFlags(kCopying)) CloneDeformersFrom(geometry);
}

/// Clones the deformers as well. Copy doesn't do so here, since their clones have to be in the clone map.
FbxObject* FbxGeometry::Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap) const {
    if (kind != kDeepClone) return FbxGeometryBase::Clone(kind, container, cloneMap);
    FbxObject* clone = FbxCloneWithoutParts(*this, container);
    if (clone) static_cast<FbxGeometry*>(clone)->CloneDeformersFrom(*this, container, cloneMap);
    return clone;
}

}  // namespace fbxkit
