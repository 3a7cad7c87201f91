#include "fbxkit/deformation/cluster.h"

#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {FbxCluster::kSrcModelReference, "SrcModelReference", kObjectType},
};

FbxTransformMatrix WithoutShear(const FbxTransformMatrix& matrix) {
    return {matrix.GetTranslation(), matrix.GetRotationEuler(), matrix.GetScaling()};
}

}  // namespace

void FbxCluster::ConstructProperties(FbxPropertyTable& table) {
    FbxSubDeformer::ConstructProperties(table);
    table.DefineProperties<FbxCluster>(kProperties);
}

// Nodes

void FbxCluster::ConnectLinkNode(FbxNode* node) {
    if (node && ConnectSrcObject(node)) SetLinkName(node->GetNameAsString());
}

FbxNode* FbxCluster::GetLinkNode() const {
    return GetSrcObject<FbxNode>();
}

void FbxCluster::ConnectAssociateModel(FbxNode* node) {
    FbxPropertyRef reference = SrcModelReference();
    if (!reference.NotifySetRequest()) return;
    reference.DisconnectAllSrc();
    reference.ConnectSrcObject(node);
    reference.NotifySet();
    SetAssociateModelName(node ? node->GetName() : nullptr);
}

FbxNode* FbxCluster::GetAssociateModel() const {
    FbxObject* source = SrcModelReference().GetSrcObject();
    return source ? source->As<FbxNode>() : nullptr;
}

// Transforms

void FbxCluster::SetTransform(const FbxTransformMatrix& matrix) {
    content.transform = WithoutShear(matrix);
}

void FbxCluster::SetTransformLink(const FbxTransformMatrix& matrix) {
    content.transformLink = WithoutShear(matrix);
}

void FbxCluster::SetAssociateModelTransform(const FbxTransformMatrix& matrix) {
    content.associateModelTransform = WithoutShear(matrix);
}

void FbxCluster::SetTransformParent(const FbxTransformMatrix& matrix) {
    content.transformParent = WithoutShear(matrix);
    content.hasTransformParent = true;
}

void FbxCluster::SetUserDataPair(FbxTextView id, FbxTextView text) {
    content.userDataId = id;
    content.userDataText = text;
}

// Copying

void FbxCluster::Reset() {
    if (FbxNode* node = GetLinkNode()) DisconnectSrcObject(node);
    ConnectAssociateModel(nullptr);
    content = {};
}

FbxObject& FbxCluster::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    const auto& cluster = static_cast<const FbxCluster&>(other);
    Reset();
    FbxSubDeformer::Copy(other);
    ConnectLinkNode(cluster.GetLinkNode());
    ConnectAssociateModel(cluster.GetAssociateModel());
    content = cluster.content;
    return *this;
}

}  // namespace fbxkit
