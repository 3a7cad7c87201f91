#pragma once

#include <cstdint>
#include <limits>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/manager/io_motion_info.h"
#include "fbxkit/mathematics/rotation_order.h"
#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {

class FbxNode;
class FbxScene;

/// What nodes take over from their bones. The two parts of the rest pose stand apart from the animated values
/// of a node, or else in them.
struct FbxAsfPoseOptions {
    bool translationInOffset = true;
    bool rotationInPrerotation = true;
    bool hasLimits = false;
};

struct FbxAsfBone {
    /// The ways in which a bone can move: along an axis, about one, or by becoming longer, which nodes can't.
    /// Motion files list their values in the order in which the skeleton file names them.
    enum Freedom : std::uint8_t { kTX, kTY, kTZ, kRZ, kRY, kRX, kStretch, kFreedomCount };
    static constexpr bool IsTranslation(std::uint8_t freedom) { return freedom <= kTZ; }
    static constexpr bool IsRotation(std::uint8_t freedom) { return freedom >= kRZ && freedom <= kRX; }
    /// Of a translation or rotation.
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
    /// Turns from the bone's own axes, about which it moves, to those of the whole skeleton.
    FbxTransformMatrix axes;
    double length = 0;

    // Within the skeleton.

    FbxVec4 vector{0, 0, 0, 0};   // to the bone's end, along the axes of the skeleton
    FbxVec4 start{0, 0, 0, 0};    // from the parent's start to this one's, along the same axes
    FbxTransformMatrix toParent;  // from the axes of the skeleton to the parent's own

    // The rest pose, relative to the parent.
    FbxVec4 GetRestTranslation() const { return toParent.TransformPoint(start); }
    FbxTransformMatrix GetRestRotation() const { return toParent.Product(axes); }
    /// The order in which the bone's angles act.
    FbxRotationOrderValue GetRotationOrder() const;
    bool CanTurn() const;
    bool CanMove() const;
    bool IsRigid() const { return !CanTurn() && !CanMove(); }
};

/// The skeleton of an ASF file: a tree of bones.
///
/// The skeleton outlives its import, because the motions for it are in files of their own.
struct FbxAsfSkeleton : FbxIOMotionSkeleton {
    FbxUtf8String name;
    double lengthUnit = 1;   // inches times this are the file's lengths
    double angleFactor = 1;  // degrees in the file's unit of angles
    /// The first one is the root.
    Vector<FbxAsfBone> bones;
    /// Indices of the bones that the scene gets, parents before their children.
    Vector<int> order;

    /// Centimetres in the file's unit of lengths.
    double GetLengthFactor() const { return 2.54 / lengthUnit; }
    /// What makes a value of this freedom centimetres or degrees.
    double GetFactor(std::uint8_t freedom) const {
        return FbxAsfBone::IsRotation(freedom) ? angleFactor : GetLengthFactor();
    }

    /// Puts bones that were just read into an order in which parents come first. With `withoutDummies`, bones
    /// that can't move are left out and their children go to the bones above. False when the bones don't make
    /// one tree.
    bool Arrange(bool withoutDummies);

    /// The name of the node that the skeleton stands below.
    FbxUtf8String GetReferenceName() const;
    /// The node of each bone, or null for one that was left out, in the order of the bones.
    using Nodes = Vector<FbxNode*>;
    /// Makes a node for each bone, below the parent.
    Nodes BuildNodes(FbxScene& scene, FbxNode& parent, const FbxAsfPoseOptions& options) const;
    /// Finds the nodes of the bones below the parent and makes those that are missing there.
    Nodes MergeNodes(FbxScene& scene, FbxNode& parent, const FbxAsfPoseOptions& options) const;

private:
    using NodesByName = HashMap<std::string_view, FbxNode*>;
    Nodes ConnectNodes(const NodesByName& existing, FbxScene& scene, FbxNode& parent,
                       const FbxAsfPoseOptions& options) const;
    void Place(FbxAsfBone& bone, bool withoutDummies);
    FbxNode& BuildNode(FbxScene& scene, const FbxAsfBone& bone, const FbxAsfPoseOptions& options) const;
};

}  // namespace fbxkit
