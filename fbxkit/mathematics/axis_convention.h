#pragma once

#include <array>
#include <string_view>

#include "fbxkit/mathematics/matrix4.h"

namespace fbxkit {

/// Which world axis points up, which to the front, and which completes the frame.
///
/// Axes are 0 X, 1 Y, 2 Z; signs are 1 or -1. The directions (coordinate, up, front) form a right-handed
/// frame, or a left-handed one where the convention says so.
struct FbxAxisConvention {
    int upAxis = 1, upSign = 1;
    int frontAxis = 2, frontSign = 1;
    int coordAxis = 0, coordSign = 1;

    /// The default convention: Y up, Z to the front, right-handed.
    constexpr FbxAxisConvention() = default;
    /// The convention at an index of FbxAxisConventionPresets; the default one for any other index.
    explicit FbxAxisConvention(int presetIndex);
    /// A convention from the codes that files store. Up: 1 X, 2 Y, 3 Z. Front: 1 for the first, 2 for the
    /// second of the two other axes. Negative codes point the other way. Handedness: 0 right, otherwise left.
    /// Other codes give the default convention.
    constexpr FbxAxisConvention(int upCode, int frontCode, int handedness);

    /// Reads three letters, such as "xzY": the axes to the right, up and away from the viewer, an upper-case
    /// letter for a negative direction. Answers false, and leaves the target alone, unless each axis is named
    /// once.
    static bool ParseAxisLetters(std::string_view text, FbxAxisConvention& target);

    /// The three codes that describe this convention in a file, without their signs: those go to `sign`, 1 or
    /// -1.
    int GetUpVector(int& sign) const;
    int GetFrontParity(int& sign) const;
    int GetHandedness() const;

    /// Whether up, front and the remaining direction are three different axes. Fields from a file can name
    /// one twice.
    constexpr bool HasDistinctAxes() const {
        return upAxis != frontAxis && upAxis != coordAxis && frontAxis != coordAxis;
    }
    /// This convention, or the default one when its axes aren't distinct.
    constexpr FbxAxisConvention GetUsable() const { return HasDistinctAxes() ? *this : FbxAxisConvention(); }

    /// The matrix that carries the frame X = coordinate, Y = up, Z = front onto the axes of this convention.
    FbxTransformMatrix GetAxisMatrix() const;
    /// The matrix that carries coordinates of the source convention into this one. A convention whose axes
    /// aren't distinct counts as the default one.
    FbxMatrix4 GetConversionMatrix(const FbxAxisConvention& source) const;

    friend constexpr bool operator==(const FbxAxisConvention&, const FbxAxisConvention&) = default;

private:
    /// 1 when the axes (remaining, up, front) are an even permutation of X, Y, Z, otherwise -1.
    static constexpr int PermutationSign(int up, int front) { return (front - up + 3) % 3 == 1 ? 1 : -1; }
};

constexpr FbxAxisConvention::FbxAxisConvention(int upCode, int frontCode, int handedness) {
    if (upCode == 0 || upCode < -3 || upCode > 3 || frontCode == 0 || frontCode < -2 || frontCode > 2) return;
    const int up = (upCode < 0 ? -upCode : upCode) - 1;
    const int parity = frontCode < 0 ? -frontCode : frontCode;
    const int others[2] = {up == 0 ? 1 : 0, up == 2 ? 1 : 2};
    upAxis = up;
    upSign = upCode < 0 ? -1 : 1;
    frontAxis = others[parity - 1];
    frontSign = frontCode < 0 ? -1 : 1;
    coordAxis = others[2 - parity];
    coordSign = upSign * frontSign * PermutationSign(upAxis, frontAxis) * (handedness == 0 ? 1 : -1);
}

/// Right-handed conventions that files name by their up axis. Y up is the default convention.
inline constexpr FbxAxisConvention kXUpAxes(1, 2, 0);
inline constexpr FbxAxisConvention kZUpAxes(3, -2, 0);

/// The conventions that a host chooses from by their index.
inline constexpr std::array<FbxAxisConvention, 7> FbxAxisConventionPresets = {{
    kZUpAxes,
    {2, 2, 0},  // Y up, right-handed
    kZUpAxes,
    {2, 2, 0},
    {2, 2, 0},
    {2, 2, 1},  // Y up, left-handed
    {2, 2, 1},
}};

}  // namespace fbxkit
