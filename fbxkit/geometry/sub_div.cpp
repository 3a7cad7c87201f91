#include "fbxkit/geometry/sub_div.h"

namespace fbxkit {

void FbxSubDiv::SetLevelCount(int count, int firstMode, int secondMode) {
    if (count < 1) levels.baseMesh = nullptr;
    if (count != levels.count) levels.finestMesh = count == 1 ? levels.baseMesh : nullptr;
    levels.count = count;
    levels.firstMode = firstMode;
    levels.secondMode = secondMode;
}

void FbxSubDiv::CopyContent(const FbxLayerContainer& other) {
    FbxGeometry::CopyContent(other);
    levels = static_cast<const FbxSubDiv&>(other).levels;
}

}  // namespace fbxkit
