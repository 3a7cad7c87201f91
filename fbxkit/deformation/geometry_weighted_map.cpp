#include "fbxkit/deformation/geometry_weighted_map.h"

#include "fbxkit/geometry/geometry.h"

namespace fbxkit {

void FbxGeometryWeightedMap::SetValues(const FbxWeightLinkTable* table) {
    values = table ? MakeOwned<FbxWeightLinkTable>(*table) : nullptr;
}

FbxGeometry* FbxGeometryWeightedMap::GetSourceGeometry() const {
    return GetSrcObject<FbxGeometry>();
}

FbxGeometry* FbxGeometryWeightedMap::GetDestinationGeometry() const {
    return GetDstObject<FbxGeometry>();
}

FbxGeometryWeightedMap& FbxGeometryWeightedMap::CopyTo(FbxGeometry& destination) const {
    FbxGeometryWeightedMap& map = *Create(&destination.GetContext(), {});
    map.Copy(*this);
    map.ConnectSrcObject(GetSourceGeometry());
    destination.ConnectSrcObject(&map);
    return map;
}

FbxObject& FbxGeometryWeightedMap::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxObject::Copy(other);
    SetValues(static_cast<const FbxGeometryWeightedMap&>(other).GetValues());
    return *this;
}

}  // namespace fbxkit
