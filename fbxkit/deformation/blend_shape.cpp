#include "fbxkit/deformation/blend_shape.h"

#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/parts.h"
#include "fbxkit/geometry/geometry.h"

namespace fbxkit {

bool FbxBlendShape::SetGeometry(FbxGeometry* geometry) {
    FbxGeometry* former = GetGeometry();
    if (geometry && former == geometry) return true;
    if (former) DisconnectDstObject(former);
    return geometry && ConnectDstObject(geometry);
}

FbxGeometry* FbxBlendShape::GetGeometry() const {
    return GetDstObject<FbxGeometry>();
}

bool FbxBlendShape::AddChannel(FbxBlendShapeChannel* channel) {
    return channel && ConnectSrcObject(channel);
}

FbxBlendShapeChannel* FbxBlendShape::RemoveChannel(FbxBlendShapeChannel* channel) {
    return channel && DisconnectSrcObject(channel) ? channel : nullptr;
}

void FbxBlendShape::RemoveAllChannels() {
    RootProperty().DisconnectAllSrcObjects<FbxBlendShapeChannel>();
}

int FbxBlendShape::GetChannelCount() const {
    return GetSrcObjectCount<FbxBlendShapeChannel>();
}

FbxBlendShapeChannel* FbxBlendShape::GetChannel(int index) const {
    return GetSrcObject<FbxBlendShapeChannel>(index);
}

FbxObject& FbxBlendShape::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    RemoveAllChannels();
    FbxDeformer::Copy(other);
    if (!GetObjectFlags(kCopying)) FbxCopyParts<FbxBlendShapeChannel>(other, *this);
    return *this;
}

FbxObject* FbxBlendShape::Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap) const {
    if (kind != kDeepClone) return FbxDeformer::Clone(kind, container, cloneMap);
    FbxObject* clone = FbxCloneWithoutParts(*this, container);
    if (clone) FbxCloneParts<FbxBlendShapeChannel>(*this, *clone, container, cloneMap);
    return clone;
}

}  // namespace fbxkit
