#pragma once

#include <cstdint>

#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// Three kinds of transform values that a node has limits for.
enum FbxTransformKind { kTranslationKind = 0, kRotationKind = 1, kScalingKind = 2 };

/// The range in which one kind of transform values of a node may lie. Each axis has a minimum and a maximum
/// that can be switched on by itself.
class FbxTransformLimits {
public:
    constexpr FbxTransformLimits() = default;
    explicit constexpr FbxTransformLimits(bool isActive) : flags(isActive) {}

    /// Whether the limits are applied at all.
    bool IsActive() const { return HasFlag(0); }
    void SetActive(bool on) { SetFlag(0, on); }

    /// Axes are 0, 1, 2 for X, Y, Z.
    bool GetMinEnabled(int axis) const { return HasFlag(kFirstMinFlag + axis); }
    bool GetMaxEnabled(int axis) const { return HasFlag(kFirstMaxFlag + axis); }
    void SetMinEnabled(int axis, bool on) { SetFlag(kFirstMinFlag + axis, on); }
    void SetMaxEnabled(int axis, bool on) { SetFlag(kFirstMaxFlag + axis, on); }
    void SetMinEnabled(bool x, bool y, bool z);
    void SetMaxEnabled(bool x, bool y, bool z);
    bool HasEnabledAxis() const { return (flags & ~1) != 0; }
    /// Whether nothing but the active flag was ever set.
    bool HasNoValues() const;

    const FbxVec3& GetMin() const { return minimum; }
    const FbxVec3& GetMax() const { return maximum; }
    void SetMin(const FbxVec3& values) { minimum = values; }
    void SetMax(const FbxVec3& values) { maximum = values; }

    /// Moves values to the nearer end of their range, for the axes that have an enabled limit, even while the
    /// limits aren't active. Where a minimum lies above the maximum, the maximum wins.
    void Apply(FbxVec4& values) const;

private:
    static constexpr int kFirstMinFlag = 1;
    static constexpr int kFirstMaxFlag = 4;
    bool HasFlag(int flag) const { return flags >> flag & 1; }
    void SetFlag(int flag, bool on) {
        flags = static_cast<std::uint8_t>((flags & ~(1 << flag)) | (int{on} << flag));
    }

    std::uint8_t flags = 0;
    FbxVec3 minimum;
    FbxVec3 maximum;
};

/// The limits of nodes that were given none, by whether these are active.
inline constexpr FbxTransformLimits kLimitsWithoutValues[] = {FbxTransformLimits(false),
                                                              FbxTransformLimits(true)};

}  // namespace fbxkit
