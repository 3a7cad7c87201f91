#include "fbxkit/deformation/skin.h"

#include <algorithm>

#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/parts.h"

namespace fbxkit {

bool FbxSkin::AddCluster(FbxCluster* cluster) {
    return ConnectSrcObject(cluster);
}

FbxCluster* FbxSkin::RemoveCluster(FbxCluster* cluster) {
    return DisconnectSrcObject(cluster) ? cluster : nullptr;
}

int FbxSkin::GetClusterCount() const {
    return GetSrcObjectCount<FbxCluster>();
}

FbxCluster* FbxSkin::GetCluster(int index) const {
    return GetSrcObject<FbxCluster>(index);
}

void FbxSkin::AddBlendIndexWeight(int index, double weight) {
    blendPoints.Add(index, std::clamp(weight, 0.0, 1.0));
}

FbxObject& FbxSkin::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxDeformer::Copy(other);
    const auto& skin = static_cast<const FbxSkin&>(other);
    deformAccuracy = skin.deformAccuracy;
    skinningType = skin.skinningType;
    blendPoints = skin.blendPoints;
    if (!GetObjectFlags(kCopying)) FbxCopyParts<FbxCluster>(other, *this);
    return *this;
}

FbxObject* FbxSkin::Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap) const {
    if (kind != kDeepClone) return FbxDeformer::Clone(kind, container, cloneMap);
    FbxObject* clone = FbxCloneWithoutParts(*this, container);
    if (clone) FbxCloneParts<FbxCluster>(*this, *clone, container, cloneMap);
    return clone;
}

}  // namespace fbxkit
