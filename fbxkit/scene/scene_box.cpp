#include "fbxkit/scene/scene_box.h"

#include <algorithm>
#include <limits>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

bool FbxComputeSceneBox(const FbxScene& scene, FbxVec4& minimum, FbxVec4& maximum, FbxVec4& centre,
                        bool selectedOnly, FbxTimeValue time) {
    constexpr double kMax = std::numeric_limits<double>::max();
    FbxVec4 low(kMax, kMax, kMax, 0), high = low.Negated();
    bool hasNodes = false, hasBox = false;
    HashSet<const FbxMesh*> measured;
    for (const FbxNode* node : scene.GetSrcObjects<FbxNode>()) {
        if ((selectedOnly && !node->GetTagFlag()) || !node->Show().Get()) continue;
        hasNodes = true;
        for (int i = 0; FbxMesh* mesh = node->GetSrcObject<FbxMesh>(i); ++i) {
            const bool isNew = mesh->GetNodeCount() == 1 || measured.insert(mesh).second;
            if (isNew) mesh->UpdateBoundingBoxProperties();
        }
        FbxVec4 nodeLow, nodeHigh, nodeCentre;
        const bool hasMeshes = node->ComputeBoundingBox(nodeLow, nodeHigh, nodeCentre, time, false);
        if (!hasMeshes || nodeLow.x > nodeHigh.x) continue;
        hasBox = true;
        for (int axis = 0; axis < 3; ++axis) {
            low[axis] = std::min(low[axis], nodeLow[axis]);
            high[axis] = std::max(high[axis], nodeHigh[axis]);
        }
    }
    if (!hasNodes) return false;
    minimum = low;
    maximum = high;
    centre = hasBox ? low.Sum(high).Scaled(0.5) : FbxVec4();
    return hasBox;
}

FbxVec4 FbxGeometryFarthestControlPoint(const FbxNode& node) {
    const FbxGeometry* geometry = node.GetGeometry();
    if (!geometry || geometry->GetControlPoints().empty()) return {0, 0, 0, 1};
    return *std::ranges::max_element(geometry->GetControlPoints(), {}, &FbxVec4::SquaredLength3);
}

}  // namespace fbxkit
