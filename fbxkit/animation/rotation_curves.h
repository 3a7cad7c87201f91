// Rotations that are given as three angles. The rotation order is a number of FbxRotationOrder.
#pragma once

#include <array>
#include <cstdint>

#include "fbxkit/animation/kf_curve.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// The angles of two animation layers together. The rotation of the upper layer comes first.
FbxVec4 FbxCombineRotationLayers(std::int32_t rotationOrder, const FbxVec4& below, const FbxVec4& above);

/// The turns that rewrite a rotation, and all that belongs to the same curves, so that its angles lie closest
/// to the target.
std::array<KFCurve::EulerTurn, 3> FbxMatchEulerTurns(std::int32_t rotationOrder, const FbxVec4& angles,
                                                     const FbxVec4& target);

/// The curves of the angles about x, y and z.
using FbxRotationKeys = std::array<KFCurve*, 3>;

/// Replaces the keys of a rotation as KFCurve::ReplaceKeyRange does. The new keys and those after them are
/// written so that the angles go on without jumps.
void FbxReplaceRotationKeys(const FbxRotationKeys& curves, const FbxRotationKeys& source,
                            std::int32_t rotationOrder, const FbxTimeRange& range, bool wholeRange = false,
                            FbxTimeValue offset = {});

/// Adds keys on the shortest way where the angles jump between two keys although the rotation doesn't, as
/// they do near gimbal lock. The three curves must have keys at the same times.
void FbxRemoveGimbalJumps(const FbxRotationKeys& curves, std::int32_t rotationOrder,
                          const FbxTimeRange& range);

}  // namespace fbxkit
