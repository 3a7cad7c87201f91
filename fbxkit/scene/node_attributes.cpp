// What a node is: its attributes.
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"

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

// Attributes of a certain type, for the getters in the header

FbxObject* FbxNode::FindDefaultAttribute(FbxNodeAttributeType type) const {
    FbxNodeAttribute* attribute = GetNodeAttribute();
    return attribute && attribute->GetAttributeType() == type ? attribute : nullptr;
}

FbxObject* FbxNode::FindAttribute(FbxNodeAttributeType type) const {
    if (FbxObject* attribute = FindDefaultAttribute(type)) return attribute;
    for (int i = 0; FbxNodeAttribute* attribute = GetNodeAttributeAt(i); ++i) {
        if (attribute->GetAttributeType() == type) return attribute;
    }
    return nullptr;
}

FbxObject* FbxNode::FindDefaultGeometry() const {
    FbxNodeAttribute* attribute = GetNodeAttribute();
    return attribute && IsGeometryType(attribute->GetAttributeType()) ? attribute : nullptr;
}

}  // namespace fbxkit
