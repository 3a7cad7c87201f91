#pragma once

#include <cstdint>
#include <optional>
#include <variant>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// The numbers of one sample. Vectors have three numbers each, one after the other.
using awCacheValues = std::variant<Vector<double>, Vector<std::int32_t>, Vector<float>>;

/// One channel of a cache: values that change over time. Times are in ticks, of which a second has 6000.
///
/// A regular channel has a sample at the start and then one each `rate` ticks, up to the end. Any other lists
/// the times of its samples.
struct awCacheChannel {
    enum class DataType : std::uint8_t {
        kUnknown,
        kDouble,
        kDoubleArray,
        kDoubleVectorArray,
        kInt32Array,
        kFloatArray,
        kFloatVectorArray,
    };
    /// How a value between two samples is found.
    enum class Interpolation : std::uint8_t {
        kBefore = 1,  // the sample before it
        kAfter = 2,
        kLinear = 3,
        kCubic = 4,  // on a curve through the two samples before and the two after it
    };

    /// How the channel is interpolated unless a caller wants it otherwise: numbers with fractions are linear.
    Interpolation GetInterpolation() const {
        const bool isLinear = dataType != DataType::kUnknown && dataType != DataType::kInt32Array;
        return isLinear ? Interpolation::kLinear : Interpolation::kBefore;
    }

    bool HasSamples() const { return isRegular ? start <= end : !sampleTimes.empty(); }
    std::int64_t GetSampleCount() const;
    /// The time of a sample by its number, which counts from 0 and must be below their count.
    std::int32_t GetSampleTime(std::int64_t sample) const;
    /// The time of the last sample at or before a time, if there is one.
    std::optional<std::int32_t> FindSampleBefore(std::int64_t time) const;
    /// The time of the first sample at or after a time, if there is one.
    std::optional<std::int32_t> FindSampleAfter(std::int64_t time) const;
    /// Adds the time of a sample. A regular channel that no longer has equal steps becomes irregular.
    void AddSampleTime(std::int32_t time);

    FbxUtf8String name;
    FbxUtf8String interpretation;  // what the values mean, such as "positions"
    DataType dataType = DataType::kUnknown;
    bool isRegular = true;
    std::int32_t rate = 0;
    std::int32_t start = 0;
    std::int32_t end = -1;
    Vector<std::int32_t> sampleTimes;  // in order; none for a regular channel

private:
    bool TakeRegularTime(std::int32_t time);
    void BecomeIrregular();
};

}  // namespace fbxkit
