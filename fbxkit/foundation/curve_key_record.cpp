#include "fbxkit/foundation/curve_key_record.h"

#include <algorithm>
#include <bit>

#include "fbxkit/foundation/numbers.h"

namespace fbxkit {
namespace {

constexpr int kDataCount = 6;

std::uint32_t ToWord(float number) {
    return std::bit_cast<std::uint32_t>(number);
}

}  // namespace

void FbxAnimCurveKeyRecord::BecomeCubic() {
    if (GetInterpolation() == kKeyCubic) return;
    data[2] = kDefaultWeights;
    data[3] = 0;
    SetBits(kKeyWeightedMask | kKeyVelocityMask, 0);
    SetBits(kKeyInterpolationMask, kKeyCubic);
}

void FbxAnimCurveKeyRecord::Set(FbxTimeValue newTime, float newValue) {
    time = newTime;
    value = newValue;
    BecomeCubic();
    data = {0, 0, kDefaultWeights, 0};
    SetBits(kKeyTangentFullModeMask, kKeyTangentDefaultAuto);
    SetBits(kKeyTangentShowMask | kKeyWeightedMask, 0);
}

void FbxAnimCurveKeyRecord::SetTCB(FbxTimeValue newTime, float newValue, float tension, float continuity,
                                   float bias) {
    time = newTime;
    value = newValue;
    BecomeCubic();
    SetBits(kKeyTangentFullModeMask, kKeyTangentTCB);
    SetBits(kKeyTangentShowMask, 0);
    data = {ToWord(tension), ToWord(continuity), ToWord(bias), data[3]};
}

void FbxAnimCurveKeyRecord::SetInterpolation(std::uint32_t interpolation) {
    if ((interpolation & kKeyInterpolationMask) == kKeyCubic) BecomeCubic();
    SetBits(kKeyInterpolationMask, interpolation);
}

float FbxAnimCurveKeyRecord::GetDataFloat(int index) const {
    if (index < 0 || index >= kDataCount) return 0.0f;
    if (index <= kKeyNextLeftSlope) return std::bit_cast<float>(data[index]);
    if (!IsTCB()) return static_cast<float>(GetHalf(index)) / kWeightScale;
    return index == kKeyBias ? std::bit_cast<float>(data[2]) : 0.0f;
}

void FbxAnimCurveKeyRecord::SetDataFloat(int index, float number) {
    if (index < 0 || index >= kDataCount) return;
    if (index <= kKeyNextLeftSlope || (IsTCB() && index == kKeyBias)) {
        data[index] = ToWord(number);
    } else if (!IsTCB()) {
        if (index <= kKeyNextLeftWeight) number = std::clamp(number, kSmallestWeight, kLargestWeight);
        SetHalf(index, FbxCastNumber<std::int16_t>(number * kWeightScale));
    }
}

void FbxAnimCurveKeyRecord::SetTangentWeight(int index, double weight) {
    if (IsTCB() || (index != kKeyRightWeight && index != kKeyNextLeftWeight)) return;
    const float cut = std::min(static_cast<float>(weight), kLargestWeight);
    const std::int16_t stored = std::max<std::int16_t>(FbxCastNumber<std::int16_t>(cut * kWeightScale), 1);
    constexpr float kCoarseBelow = 0.010001f;
    if (cut < kCoarseBelow) {
        std::uint32_t& slope = data[index - kKeyRightWeight];
        slope = ToWord(static_cast<float>(double{std::bit_cast<float>(slope)} * cut * kWeightScale / stored));
    }
    SetHalf(index, stored);
}

// Two halves share a word, the lower index in the low bits.
std::int16_t FbxAnimCurveKeyRecord::GetHalf(int index) const {
    const std::uint32_t word = data[index / 2 + 1];
    return static_cast<std::int16_t>(index % 2 ? word >> 16 : word);
}

void FbxAnimCurveKeyRecord::SetHalf(int index, std::int16_t number) {
    std::uint32_t& word = data[index / 2 + 1];
    const std::uint32_t bits = static_cast<std::uint16_t>(number);
    word = index % 2 ? (word & 0xffff) | bits << 16 : (word & 0xffff'0000) | bits;
}

}  // namespace fbxkit
