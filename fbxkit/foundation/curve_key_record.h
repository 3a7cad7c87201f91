// One key of an animation curve, detached from it.
#pragma once

#include <array>
#include <cstdint>

#include "fbxkit/foundation/time_value.h"

namespace fbxkit {

/// The flag word of a key: its interpolation, the mode of its tangents, and their marks in an editor. FBX
/// files store the same bits.
enum FbxKeyFlags : std::uint32_t {
    kKeyConstant = 0x0002,
    kKeyLinear = 0x0004,
    kKeyCubic = 0x0008,
    kKeyInterpolationMask = kKeyConstant | kKeyLinear | kKeyCubic,

    /// With cubic interpolation the bit means automatic tangents; with constant interpolation that the key
    /// takes the value of the next key.
    kKeyTangentAuto = 0x0100,
    kKeyConstantNext = kKeyTangentAuto,
    kKeyTangentTCB = 0x0200,
    kKeyTangentUser = 0x0400,
    kKeyTangentBreak = 0x0800,
    kKeyTangentModeMask = 0x0f00,
    // These bits modify a tangent mode.
    kKeyTangentClamp = 0x1000,
    kKeyTangentTimeIndependent = 0x2000,
    kKeyTangentClampProgressive = 0x6000,
    kKeyTangentFullModeMask = 0x7f00,
    kKeyTangentDefaultAuto = kKeyTangentAuto | kKeyTangentTimeIndependent,

    kKeySelectLeft = 0x0002'0000,
    kKeySelectRight = 0x0004'0000,
    kKeyMarkedForManipulation = 0x0008'0000,
    kKeyTangentShowLeft = 0x0010'0000,
    kKeyTangentShowRight = 0x0020'0000,
    kKeyTangentShowMask = kKeyTangentShowLeft | kKeyTangentShowRight,

    kKeyWeightedRight = 0x0100'0000,
    kKeyWeightedNextLeft = 0x0200'0000,
    kKeyWeightedMask = kKeyWeightedRight | kKeyWeightedNextLeft,
    kKeyVelocityRight = 0x1000'0000,
    kKeyVelocityNextLeft = 0x2000'0000,
    kKeyVelocityMask = kKeyVelocityRight | kKeyVelocityNextLeft,
};

/// The numbers of a key's tangents: the right one of the key itself, and the left one of the key after it.
enum FbxKeyData : int {
    kKeyRightSlope = 0,
    kKeyNextLeftSlope = 1,
    kKeyRightWeight = 2,
    kKeyNextLeftWeight = 3,
    kKeyRightVelocity = 4,
    kKeyNextLeftVelocity = 5,
    // The numbers of TCB tangents, in the place of the others.
    kKeyTension = 0,
    kKeyContinuity = 1,
    kKeyBias = 2,
};

/// One key of an animation curve, detached from it: take it with KFCurve::KeyGet, change it, and put it back
/// with KeySet or KeyAdd.
///
/// Slopes are in value units per second. Weights and velocities are kept as 16-bit multiples of 1/9999. A new
/// key is cubic with automatic tangents. Keys are plain values: copy them.
class FbxAnimCurveKeyRecord {
public:
    static constexpr float kWeightScale = 9999.0f;
    static constexpr float kLargestWeight = 0.99f;
    static constexpr float kSmallestWeight = 1.0001e-4f;
    static constexpr std::uint32_t kDefaultWeights = 0x0D05'0D05;  // a third for both sides

    /// Makes this a cubic key with automatic tangents. A key that was cubic before keeps its velocity flags.
    void Set(FbxTimeValue newTime, float newValue);
    void SetTCB(FbxTimeValue newTime, float newValue, float tension, float continuity, float bias);

    FbxTimeValue GetTime() const { return time; }
    void SetTime(FbxTimeValue newTime) { time = newTime; }
    float GetValue() const { return value; }
    void SetValue(float newValue) { value = newValue; }

    std::uint32_t GetInterpolation() const { return flags & kKeyInterpolationMask; }
    /// Sets one of kKeyConstant, kKeyLinear and kKeyCubic. A key that becomes cubic gets default weights and
    /// velocities.
    void SetInterpolation(std::uint32_t interpolation);
    std::uint32_t GetConstantMode() const { return flags & kKeyConstantNext; }
    void SetConstantMode(std::uint32_t mode) { SetBits(kKeyConstantNext, mode); }

    std::uint32_t GetTangentMode(bool includeOverrides = false) const {
        return flags & (includeOverrides ? kKeyTangentFullModeMask : kKeyTangentModeMask);
    }
    void SetTangentMode(std::uint32_t mode) { SetBits(kKeyTangentFullModeMask, mode); }
    bool GetBreak() const { return flags & kKeyTangentBreak; }
    void SetBreak(bool isBroken) { SetBits(kKeyTangentBreak, isBroken ? ~0u : 0u); }
    std::uint32_t GetTangentVisibility() const { return flags & kKeyTangentShowMask; }
    void SetTangentVisibility(std::uint32_t mode) { SetBits(kKeyTangentShowMask, mode); }

    std::uint32_t GetTangentWeightMode() const { return flags & kKeyWeightedMask; }
    void SetTangentWeightMode(std::uint32_t mode, std::uint32_t mask = kKeyWeightedMask) {
        SetBits(mask & kKeyWeightedMask, mode);
    }
    std::uint32_t GetTangentVelocityMode() const { return flags & kKeyVelocityMask; }
    void SetTangentVelocityMode(std::uint32_t mode, std::uint32_t mask = kKeyVelocityMask) {
        SetBits(mask & kKeyVelocityMask, mode);
    }

    /// A number of the tangents, by FbxKeyData. 0 for one that the tangent mode doesn't have.
    float GetDataFloat(int index) const;
    /// Sets a number of the tangents, by FbxKeyData. Ignores one that the tangent mode doesn't have.
    void SetDataFloat(int index, float number);
    /// Sets kKeyRightWeight or kKeyNextLeftWeight. A weight too small to be stored exactly changes the slope
    /// instead, so that the curve keeps its form.
    void SetTangentWeight(int index, double weight);

    /// The flag word and the data words as FBX files store them.
    std::uint32_t GetFlags() const { return flags; }
    void SetFlags(std::uint32_t newFlags) { flags = newFlags; }
    const std::array<std::uint32_t, 4>& GetDataWords() const { return data; }
    void SetDataWords(const std::array<std::uint32_t, 4>& words) { data = words; }

private:
    void SetBits(std::uint32_t mask, std::uint32_t bits) { flags = (flags & ~mask) | (bits & mask); }
    bool IsTCB() const { return GetTangentMode() == kKeyTangentTCB; }
    void BecomeCubic();
    std::int16_t GetHalf(int index) const;
    void SetHalf(int index, std::int16_t number);

    FbxTimeValue time;
    float value = 0.0f;
    std::uint32_t flags = kKeyCubic | kKeyTangentDefaultAuto;
    std::array<std::uint32_t, 4> data = {0, 0, kDefaultWeights, 0};
};

}  // namespace fbxkit
