#include "fbxkit/deformation/blend_shape_channel.h"

#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/parts.h"
#include "fbxkit/geometry/shape.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {FbxBlendShapeChannel::kDeformPercent, "DeformPercent", kNumberType, 0.0, FbxPropertyFlag::kAnimatable},
};

}  // namespace

void FbxBlendShapeChannel::ConstructProperties(FbxPropertyTable& table) {
    FbxSubDeformer::ConstructProperties(table);
    table.DefineProperties<FbxBlendShapeChannel>(kProperties);
}

bool FbxBlendShapeChannel::SetBlendShape(FbxBlendShape* blendShape) {
    FbxBlendShape* former = GetBlendShape();
    if (blendShape && former == blendShape) return true;
    if (former) DisconnectDstObject(former);
    return blendShape && ConnectDstObject(blendShape);
}

FbxBlendShape* FbxBlendShapeChannel::GetBlendShape() const {
    return GetDstObject<FbxBlendShape>();
}

// Target shapes

bool FbxBlendShapeChannel::AddTargetShape(FbxShape* shape, double fullWeight) {
    if (!shape) return false;
    fullWeights.resize(GetTargetShapeCount(), 100);  // targets without a weight
    fullWeights.push_back(fullWeight);
    const bool isConnected = ConnectSrcObject(shape);
    if (!isConnected) fullWeights.pop_back();
    return isConnected;
}

FbxShape* FbxBlendShapeChannel::RemoveTargetShape(FbxShape* shape) {
    return DisconnectSrcObject(shape) ? shape : nullptr;
}

/// Removes the full weight of a target that leaves the channel, on whatever way it does.
bool FbxBlendShapeChannel::ConnectNotify(const FbxConnectEvent& event) {
    if (event.type == FbxConnectEvent::kBeforeDisconnect && event.destination == RootProperty() &&
        !fullWeights.empty()) {
        const int index = FindTargetShapeIndex(event.source.GetOwner()->As<FbxShape>());
        if (index >= 0 && index < std::ssize(fullWeights)) fullWeights.erase(fullWeights.begin() + index);
    }
    return FbxSubDeformer::ConnectNotify(event);
}

int FbxBlendShapeChannel::GetTargetShapeCount() const {
    return GetSrcObjectCount<FbxShape>();
}

FbxShape* FbxBlendShapeChannel::GetTargetShape(int index) const {
    return GetSrcObject<FbxShape>(index);
}

int FbxBlendShapeChannel::FindTargetShapeIndex(const FbxShape* shape) const {
    for (int i = 0; const FbxShape* target = GetTargetShape(i); ++i) {
        if (target == shape) return i;
    }
    return -1;
}

// Copying

void FbxBlendShapeChannel::Reset() {
    DeformPercent().Set(0);
    fullWeights.clear();
    RootProperty().DisconnectAllSrcObjects<FbxShape>();
}

FbxObject& FbxBlendShapeChannel::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    Reset();
    FbxSubDeformer::Copy(other);
    fullWeights = static_cast<const FbxBlendShapeChannel&>(other).fullWeights;
    if (!GetObjectFlags(kCopying)) FbxCopyParts<FbxShape>(other, *this);
    return *this;
}

FbxObject* FbxBlendShapeChannel::Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap) const {
    if (kind != kDeepClone) return FbxSubDeformer::Clone(kind, container, cloneMap);
    FbxObject* clone = FbxCloneWithoutParts(*this, container);
    if (clone) FbxCloneParts<FbxShape>(*this, *clone, container, cloneMap);
    return clone;
}

}  // namespace fbxkit
