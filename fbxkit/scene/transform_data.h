#pragma once

#include <array>
#include <memory>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/scene/pivot_set.h"
#include "fbxkit/scene/transform_limits.h"

namespace fbxkit {

/// The numbers of "InheritType": in which order a node's own rotation (R) and scaling (S) meet those of its
/// parent (r, s).
enum FbxInheritType : std::int32_t {
    kInheritRrSs = 0,  // the parent's scaling acts along the child's own axes
    kInheritRSrs = 1,  // the plain product of both transforms
    kInheritRrs = 2,   // the parent's own scaling isn't inherited
};

/// What a node's transform is made of besides its animated values (pivots, limits and orders), ready for
/// evaluation. Most nodes have neither pivots nor limits: these take memory once they are given something
/// else than the defaults. Copies share their pivot sets until one is changed.
///
/// Vectors are rows: in a product A * B, A acts first.
class FbxNodeTransformData {
public:
    FbxNodeTransformData() = default;
    FbxNodeTransformData(const FbxNodeTransformData& other) { *this = other; }
    FbxNodeTransformData& operator=(const FbxNodeTransformData& other);

    const FbxTransformLimits& GetLimits(FbxTransformKind kind) const {
        return limits ? (*limits)[kind] : kLimitsWithoutValues[isActive[kind]];
    }
    void SetLimits(FbxTransformKind kind, const FbxTransformLimits& newLimits);
    /// Whether any kind was ever given more than its active flag.
    bool HasLimitValues() const { return limits != nullptr; }

    const FbxNodePivotSet& GetPivotSet(FbxNodePivotSetId set = kSourcePivotSet) const {
        return pivotSets[set] ? *pivotSets[set] : kDefaultPivotSet;
    }
    bool HasPivotSet(FbxNodePivotSetId set) const { return pivotSets[set] != nullptr; }
    /// A pivot set to write to. A copy is made first when another node shares it.
    FbxNodePivotSet& MakePivotSet(FbxNodePivotSetId set);
    void ResetPivotSet(FbxNodePivotSetId set) { pivotSets[set].reset(); }
    void TakePivotSet(FbxNodePivotSetId set, const FbxNodeTransformData& other) {
        pivotSets[set] = other.pivotSets[set];
    }

    /// The rotation that angles stand for: Post^-1 * R * Pre, with R in the node's rotation order. While the
    /// rotation limits are not active, and while the rotation space is for limits only, it is the plain Euler
    /// XYZ rotation; `force` overrides the latter.
    FbxTransformMatrix ComputeRotationMatrix(const FbxVec4& angles, bool force = false,
                                             FbxNodePivotSetId set = kSourcePivotSet) const;
    /// The angles in degrees that ComputeRotationMatrix turns into this rotation.
    FbxVec4 ComputeRotationAngles(const FbxTransformMatrix& rotation, bool force = false,
                                  FbxNodePivotSetId set = kSourcePivotSet) const;

    /// How far pivots and offsets move a node that has this rotation and scaling.
    FbxVec4 ComputePivotOffset(const FbxTransformMatrix& rotation, const FbxVec4& scaling,
                               FbxNodePivotSetId set = kSourcePivotSet) const;
    /// From "Lcl Translation" to the translation within the parent, which pivots and offsets add to.
    FbxVec4 ComputeLocalTranslation(const FbxVec4& translation, const FbxTransformMatrix& rotation,
                                    const FbxVec4& scaling, FbxNodePivotSetId set = kSourcePivotSet) const {
        return translation.Sum(ComputePivotOffset(rotation, scaling, set));
    }
    /// From the translation within the parent to "Lcl Translation".
    FbxVec4 ComputeTranslationFromLocal(const FbxVec4& translation, const FbxTransformMatrix& rotation,
                                        const FbxVec4& scaling,
                                        FbxNodePivotSetId set = kSourcePivotSet) const {
        return translation.Difference(ComputePivotOffset(rotation, scaling, set));
    }

private:
    bool UsesRotationSpace(const FbxNodePivotSet& pivots, bool force) const {
        return GetLimits(kRotationKind).IsActive() && (force || !pivots.rotationSpaceForLimitOnly);
    }

    bool isActive[3] = {false, false, false};  // while there are no limits
    Owned<std::array<FbxTransformLimits, 3>> limits;
    std::shared_ptr<FbxNodePivotSet> pivotSets[2];
};

}  // namespace fbxkit
