#pragma once

#include "fbxkit/deformation/pose.h"
#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/objects/cluster_fields.h"

namespace fbxkit {

/// Reads the nodes of a pose, whose kind is known, from the current block. `findNode` answers the node that
/// the "Node" field of an entry names, or null.
template <class FindNode>
void ReadPoseNodes(FbxFieldFile& file, FbxPose& pose, FindNode findNode) {
    file.ForEachBlock("PoseNode", [&] {
        FbxNode* const node = findNode();
        if (!node) return;
        const bool isLocal = !pose.IsBindPose() && file.ReadIntField("Local") != 0;
        pose.AddNodeMatrix(node, ReadMatrixField(file, "Matrix"), isLocal);
    });
}

}  // namespace fbxkit
