#include "fbxkit/geometry/trim_nurbs_surface.h"

namespace fbxkit {

bool FbxBoundary::StartsRegion() const {
    const FbxPropertyRef root = RootProperty();
    for (FbxPropertyRef property = root.GetFirstDescendent(); property.IsValid();
         property = root.GetNextDescendent(property)) {
        if (property.GetTypeCode() == FbxTypeCode::kBool && !property.HasFlag(FbxPropertyFlag::kFromClass))
            return property.Get<bool>();
    }
    return false;
}

void FbxTrimNurbsSurface::RebuildTrimRegions() {
    regionStarts.clear();
    std::int32_t index = 0;
    for (const FbxBoundary* boundary : GetSrcObjects<FbxBoundary>()) {
        if (index == 0 || boundary->StartsRegion()) regionStarts.push_back(index);
        ++index;
    }
}

void FbxTrimNurbsSurface::CopyContent(const FbxLayerContainer& other) {
    FbxGeometry::CopyContent(other);
    const auto& surface = static_cast<const FbxTrimNurbsSurface&>(other);
    regionStarts = surface.regionStarts;
    flipNormals = surface.flipNormals;
}

}  // namespace fbxkit
