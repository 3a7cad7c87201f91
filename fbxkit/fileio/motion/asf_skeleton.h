#pragma once

#include <cstdint>
#include <limits>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/manager/io_motion_info.h"
#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/scene/rotation_order.h"

namespace fbxkit {

class FbxNode;
class FbxScene;

/// Where a node keeps the rest pose of its bone: apart from its animated values, or in them.
struct FbxAsfPoseOptions {
    bool translationInOffset = true;
    bool rotationInPrerotation = true;
    bool hasLimits = false;
};

struct FbxAsfBone {
    /// In what a bone can move, as motion files list the values.
    enum Freedom : std::uint8_t { kTX, kTY, kTZ, kRZ, kRY, kRX, kFreedomCount };
    static constexpr bool IsRotation(std::uint8_t freedom) { return freedom >= kRZ; }
    static constexpr int AxisOf(std::uint8_t freedom) {
        return IsRotation(freedom) ? kRX - freedom : freedom;
    }
    struct Limit {
        double low = -std::numeric_limits<double>::infinity();
        double high = std::numeric_limits<double>::infinity();
    };

    // From the file.

    FbxUtf8String name;
    int parent = 0;  // an index; the root has itself
    Vector<int> children;
    Vector<std::uint8_t> freedoms;
    Limit limits[kFreedomCount];
    /// From the bone's own axes, in which it turns, to those of the whole skeleton.
    FbxTransformMatrix axes;
    double length = 0;

    // Within the skeleton.

    FbxVec4 vector{0, 0, 0, 0};   // to the bone's end, along the axes of the skeleton
    FbxVec4 start{0, 0, 0, 0};    // the same from the parent's start to this one's
    FbxTransformMatrix toParent;  // from the axes of the skeleton to the parent's own

    /// The rest pose below the parent.
    FbxVec4 GetRestTranslation() const { return toParent.TransformPoint(start); }
    FbxTransformMatrix GetRestRotation() const { return toParent.Product(axes); }
    /// In which the bone's angles act.
    FbxRotationOrderValue GetRotationOrder() const;
    bool CanTurn() const;
    bool CanMove() const;
};

/// The skeleton of an ASF file: a tree of bones.
///
/// It outlives its import, because the motions for it are in files of their own.
struct FbxAsfSkeleton : FbxIOMotionSkeleton {
    FbxUtf8String name;
    double lengthUnit = 1;   // inches times this are the file's lengths
    double angleFactor = 1;  // degrees in the file's unit of angles
    /// The first one is the root.
    Vector<FbxAsfBone> bones;
    /// Indices of the bones that the scene gets, parents before their children.
    Vector<int> order;

    /// From the file's units to centimetres, and for a freedom to these or degrees.
    double GetLengthFactor() const { return 2.54 / lengthUnit; }
    double GetFactor(std::uint8_t freedom) const {
        return FbxAsfBone::IsRotation(freedom) ? angleFactor : GetLengthFactor();
    }

    /// Brings bones that were read into their order. With `withoutDummies`, bones that can't move are left
    /// out and their children go to the bones above. False when the bones don't make one tree.
    bool Arrange(bool withoutDummies);

    FbxUtf8String GetReferenceName() const;
    /// The node of each bone, or null, in the order of the bones.
    using Nodes = Vector<FbxNode*>;
    Nodes BuildNodes(FbxScene& scene, FbxNode& parent, const FbxAsfPoseOptions& options) const;
    /// Takes those that are already below the parent.
    Nodes MergeNodes(FbxScene& scene, FbxNode& parent, const FbxAsfPoseOptions& options) const;

private:
    using NodesByName = HashMap<std::string_view, FbxNode*>;
    Nodes ConnectNodes(const NodesByName& existing, FbxScene& scene, FbxNode& parent,
                       const FbxAsfPoseOptions& options) const;
    void Place(FbxAsfBone& bone, bool withoutDummies);
    FbxNode& BuildNode(FbxScene& scene, const FbxAsfBone& bone, const FbxAsfPoseOptions& options) const;
};

}  // namespace fbxkit
