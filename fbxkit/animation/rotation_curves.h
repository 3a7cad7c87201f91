// Rotations that are given as three angles. The rotation order is a number of FbxRotationOrder.
#pragma once

#include <array>
#include <cstdint>

#include "fbxkit/animation/kf_curve.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// What two animation layers make of a rotation: the upper layer's comes first.
FbxVec4 FbxCombineRotationLayers(std::int32_t rotationOrder, const FbxVec4& below, const FbxVec4& above);

/// How to write a rotation, and all that belongs to the same curves, so that it lies closest to the target.
std::array<KFCurve::EulerTurn, 3> FbxMatchEulerTurns(std::int32_t rotationOrder, const FbxVec4& angles,
                                                     const FbxVec4& target);

/// The keys of a rotation. x, y and z.
using FbxRotationKeys = std::array<KFCurve*, 3>;

/// KFCurve::ReplaceKeyRange, with the new keys and those after them written so that the angles go on without
/// jumps.
void FbxReplaceRotationKeys(const FbxRotationKeys& curves, const FbxRotationKeys& source,
                            std::int32_t rotationOrder, const FbxTimeRange& range, bool wholeRange = false,
                            FbxTimeValue offset = {});

/// Where the angles jump between two keys although the rotation doesn't, as they do near gimbal lock, adds
/// keys on the shortest way. Expects keys at the same times.
void FbxRemoveGimbalJumps(const FbxRotationKeys& curves, std::int32_t rotationOrder,
                          const FbxTimeRange& range);

}  // namespace fbxkit
