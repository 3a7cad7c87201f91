// What a node is: its attributes.
#include "fbxkit/attributes/cached_effect.h"
#include "fbxkit/attributes/camera_stereo.h"
#include "fbxkit/attributes/camera_switcher.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/attributes/lod_group.h"
#include "fbxkit/attributes/marker.h"
#include "fbxkit/attributes/null.h"
#include "fbxkit/attributes/optical_reference.h"
#include "fbxkit/attributes/skeleton.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/geometry/line.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"
#include "fbxkit/geometry/sub_div.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

bool IsGeometryType(FbxNodeAttributeType type) {
    using enum FbxNodeAttributeType;
    switch (type) {
        case kMesh:
        case kNurbs:
        case kPatch:
        case kNurbsCurve:
        case kTrimNurbsSurface:
        case kBoundary:
        case kNurbsSurface:
        case kSubDiv:
        case kLine:
            return true;
        default:
            return false;
    }
}

/// The default attribute when it is of that type and class, else null.
template <class T>
T* GetDefault(const FbxNode& node, FbxNodeAttributeType type) {
    FbxNodeAttribute* attribute = node.GetNodeAttribute();
    return attribute && attribute->GetAttributeType() == type ? attribute->As<T>() : nullptr;
}

/// The default attribute when it is of that type, else the first one that is. Null when none is.
template <class T>
T* GetFirst(const FbxNode& node, FbxNodeAttributeType type) {
    if (T* attribute = GetDefault<T>(node, type)) return attribute;
    for (int i = 0; FbxNodeAttribute* attribute = node.GetNodeAttributeAt(i); ++i) {
        if (attribute->GetAttributeType() == type) return attribute->As<T>();
    }
    return nullptr;
}

}  // namespace

int FbxNode::GetNodeAttributeCount() const {
    return GetSrcObjectCount<FbxNodeAttribute>();
}

FbxNodeAttribute* FbxNode::GetNodeAttributeAt(int index) const {
    return GetSrcObject<FbxNodeAttribute>(index);
}

FbxNodeAttribute* FbxNode::GetNodeAttribute() const {
    return GetNodeAttributeAt(GetDefaultAttributeIndex());
}

int FbxNode::GetNodeAttributeIndex(const FbxNodeAttribute* attribute, FbxResultStatus* status) const {
    if (status) status->Clear();
    if (!attribute) {
        if (status) status->SetCode(kStatusInvalidParameter);
        return -1;
    }
    for (int i = GetNodeAttributeCount() - 1; i >= 0; --i) {
        if (GetNodeAttributeAt(i) == attribute) return i;
    }
    if (status) status->SetCodeFormatted(kStatusFailure, "Cannot find node attribute");
    return -1;
}

bool FbxNode::SetDefaultAttributeIndex(int index, FbxResultStatus* status) {
    if (status) status->Clear();
    if (index < 0 || index >= GetNodeAttributeCount()) {
        if (status) status->SetCode(kStatusIndexOutOfRange);
        return false;
    }
    DefaultAttributeIndex().Set(index);
    return true;
}

FbxNodeAttribute* FbxNode::SetNodeAttribute(FbxNodeAttribute* attribute) {
    if (const int index = GetNodeAttributeIndex(attribute); index >= 0) {
        DefaultAttributeIndex().Set(index);
        return nullptr;
    }
    FbxNodeAttribute* former = GetNodeAttribute();
    while (former && DisconnectSrcObject(former)) {  // it may be connected several times
    }
    while (FbxNodeAttribute* other = GetNodeAttributeAt(0)) {
        DisconnectSrcObject(other);
        other->Destroy();
    }
    if (attribute && ConnectSrcObject(attribute)) DefaultAttributeIndex().Set(0);
    return former;
}

bool FbxNode::AddNodeAttribute(FbxNodeAttribute* attribute, FbxResultStatus* status) {
    if (!attribute || IsConnectedSrcObject(attribute)) return false;
    const bool isConnected = ConnectSrcObject(attribute);
    if (isConnected && GetDefaultAttributeIndex() < 0) SetDefaultAttributeIndex(0, status);
    return isConnected;
}

FbxNodeAttribute* FbxNode::RemoveNodeAttribute(FbxNodeAttribute* attribute) {
    return RemoveNodeAttributeByIndex(GetNodeAttributeIndex(attribute));
}

FbxNodeAttribute* FbxNode::RemoveNodeAttributeByIndex(int index) {
    FbxNodeAttribute* attribute = GetNodeAttributeAt(index);
    if (!attribute) return nullptr;
    DisconnectSrcObject(attribute);
    const int defaultIndex = GetDefaultAttributeIndex();
    if (index <= defaultIndex) SetDefaultAttributeIndex(defaultIndex - 1);
    return attribute;
}

// Attributes of one class

FbxNull* FbxNode::GetNull() const {
    return GetDefault<FbxNull>(*this, FbxNodeAttributeType::kNull);
}
FbxMarker* FbxNode::GetMarker() const {
    return GetDefault<FbxMarker>(*this, FbxNodeAttributeType::kMarker);
}
FbxSkeleton* FbxNode::GetSkeleton() const {
    return GetDefault<FbxSkeleton>(*this, FbxNodeAttributeType::kSkeleton);
}
FbxCamera* FbxNode::GetCamera() const {
    return GetDefault<FbxCamera>(*this, FbxNodeAttributeType::kCamera);
}
FbxCameraStereo* FbxNode::GetCameraStereo() const {
    return GetDefault<FbxCameraStereo>(*this, FbxNodeAttributeType::kCameraStereo);
}
FbxCameraSwitcher* FbxNode::GetCameraSwitcher() const {
    return GetDefault<FbxCameraSwitcher>(*this, FbxNodeAttributeType::kCameraSwitcher);
}
FbxLight* FbxNode::GetLight() const {
    return GetDefault<FbxLight>(*this, FbxNodeAttributeType::kLight);
}
FbxOpticalReference* FbxNode::GetOpticalReference() const {
    return GetDefault<FbxOpticalReference>(*this, FbxNodeAttributeType::kOpticalReference);
}
FbxLODGroup* FbxNode::GetLodGroup() const {
    return GetDefault<FbxLODGroup>(*this, FbxNodeAttributeType::kLodGroup);
}
FbxCachedEffect* FbxNode::GetCachedEffect() const {
    return GetDefault<FbxCachedEffect>(*this, FbxNodeAttributeType::kCachedEffect);
}
FbxGeometry* FbxNode::GetGeometry() const {
    FbxNodeAttribute* attribute = GetNodeAttribute();
    return attribute && IsGeometryType(attribute->GetAttributeType()) ? attribute->As<FbxGeometry>()
                                                                      : nullptr;
}

FbxMesh* FbxNode::GetMesh() const {
    return GetFirst<FbxMesh>(*this, FbxNodeAttributeType::kMesh);
}
FbxNurbs* FbxNode::GetNurbs() const {
    return GetFirst<FbxNurbs>(*this, FbxNodeAttributeType::kNurbs);
}
FbxPatch* FbxNode::GetPatch() const {
    return GetFirst<FbxPatch>(*this, FbxNodeAttributeType::kPatch);
}
FbxNurbsCurve* FbxNode::GetNurbsCurve() const {
    return GetFirst<FbxNurbsCurve>(*this, FbxNodeAttributeType::kNurbsCurve);
}
FbxTrimNurbsSurface* FbxNode::GetTrimNurbsSurface() const {
    return GetFirst<FbxTrimNurbsSurface>(*this, FbxNodeAttributeType::kTrimNurbsSurface);
}
FbxNurbsSurface* FbxNode::GetNurbsSurface() const {
    return GetFirst<FbxNurbsSurface>(*this, FbxNodeAttributeType::kNurbsSurface);
}
FbxSubDiv* FbxNode::GetSubDiv() const {
    return GetFirst<FbxSubDiv>(*this, FbxNodeAttributeType::kSubDiv);
}
FbxLine* FbxNode::GetLine() const {
    return GetFirst<FbxLine>(*this, FbxNodeAttributeType::kLine);
}

}  // namespace fbxkit
