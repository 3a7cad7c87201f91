#include "fbxkit/conversion/scene_box.h"

#include <algorithm>
#include <limits>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

bool FbxComputeSceneBox(const FbxScene& scene, FbxVec4& minimum, FbxVec4& maximum, FbxVec4& centre,
                        bool selectedOnly, FbxTimeValue time) {
    std::vector<FbxNode*> nodes = scene.GetSrcObjects<FbxNode>();
    std::erase_if(nodes, [=](const FbxNode* node) {
        return (selectedOnly && !node->GetTagFlag()) || !node->Show().Get();
    });
    if (nodes.empty()) return false;

    constexpr double kMax = std::numeric_limits<double>::max();
    minimum = {kMax, kMax, kMax, 0};
    maximum = minimum.Negated();
    centre = {};
    HashSet<const FbxMesh*> measured;  // nodes can share them
    bool hasBox = false;
    for (const FbxNode* node : nodes) {
        for (FbxMesh* mesh : node->GetSrcObjects<FbxMesh>()) {
            if (measured.insert(mesh).second) mesh->UpdateBoundingBoxProperties();
        }
        FbxVec4 low, high, middle;
        if (!node->ComputeBoundingBox(low, high, middle, time, false) || low.x > high.x) continue;
        hasBox = true;
        for (int axis = 0; axis < 3; ++axis) {
            minimum[axis] = std::min(minimum[axis], low[axis]);
            maximum[axis] = std::max(maximum[axis], high[axis]);
        }
    }
    if (hasBox) centre = minimum.Sum(maximum).Scaled(0.5);
    return hasBox;
}

FbxVec4 FbxGeometryFarthestControlPoint(const FbxNode& node) {
    const FbxGeometry* geometry = node.GetGeometry();
    if (!geometry || geometry->GetControlPoints().empty()) return {0, 0, 0, 1};
    return *std::ranges::max_element(geometry->GetControlPoints(), {}, &FbxVec4::SquaredLength3);
}

}  // namespace fbxkit
