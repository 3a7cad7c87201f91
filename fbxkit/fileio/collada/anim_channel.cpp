#include "fbxkit/fileio/collada/anim_channel.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/mathematics/rotation_order.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

constexpr std::int32_t kMatrixStride = 16;

/// Collects keys for a curve. Neighbours with the same tangents share them.
class KeyList {
public:
    explicit KeyList(std::size_t count) {
        times.reserve(count);
        values.reserve(count);
    }

    void Add(double seconds, double value, const FbxAnimCurveKeyRecord& like) {
        times.push_back(FbxTimeValue::FromSeconds(seconds).GetTicks());
        values.push_back(static_cast<float>(value));
        const auto flags = std::bit_cast<std::int32_t>(like.GetFlags());
        if (!runs.empty() && flags == attributeFlags.back() && like.GetDataWords() == lastData) {
            ++runs.back();
            return;
        }
        runs.push_back(1);
        attributeFlags.push_back(flags);
        lastData = like.GetDataWords();
        for (const std::uint32_t word : lastData) attributeData.push_back(std::bit_cast<float>(word));
    }

    void Set(KFCurve& curve) const {
        curve.SetKeys({.times = times,
                       .values = values,
                       .attributeFlags = attributeFlags,
                       .attributeData = attributeData,
                       .attributeRuns = runs,
                       .timesAreFileTicks = false});
        curve.SortKeys();
    }

private:
    Vector<std::int64_t> times;
    Vector<float> values;
    Vector<std::int32_t> attributeFlags;
    Vector<float> attributeData;
    Vector<std::int32_t> runs;
    std::array<std::uint32_t, 4> lastData = {};
};

FbxAnimCurveKeyRecord MakeLinearKey() {
    FbxAnimCurveKeyRecord key;
    key.SetInterpolation(kKeyLinear);
    key.SetTangentMode(kKeyTangentAuto);
    return key;
}

/// 0 for what has no measurable length.
double Divide(double a, double b) {
    return std::abs(b) < std::numeric_limits<double>::epsilon() ? 0 : a / b;
}

}  // namespace

// --- Reading ----------------------------------------------------------------

const FbxColladaKeySources::Numbers* FbxColladaKeySources::GetNumbers(const _xmlNode* element) {
    const auto [place, isNew] = numbers.try_emplace(element);
    Numbers& result = place->second;
    if (isNew) {
        FbxColladaSource source(element, FbxColladaSource::kNumbers);
        if (source.count < 0 || source.stride < 1) return nullptr;
        const auto count = static_cast<std::size_t>(source.count);
        const std::size_t valueCount = count * static_cast<std::size_t>(source.stride);
        Vector<double> values = source.text.ReadDoubles(valueCount + 1);
        if (values.size() != valueCount) return nullptr;
        result.values = std::move(values);
        result.count = count;
        result.stride = source.stride;
    }
    return result.stride > 0 ? &result : nullptr;
}

/// When a group has several names, the first counts.
const Vector<FbxColladaKeySources::Interpolation>& FbxColladaKeySources::GetInterpolations(
    const _xmlNode* element) {
    constexpr std::string_view kNames[] = {"LINEAR", "STEP", "BEZIER", "HERMITE"};  // as in Interpolation
    const auto [place, isNew] = interpolations.try_emplace(element);
    Vector<Interpolation>& result = place->second;
    if (!isNew) return result;
    FbxColladaSource source(element, FbxColladaSource::kNames);
    const auto stride = static_cast<std::size_t>(std::max(source.stride, 1));
    const Vector<std::string_view> names = source.text.ReadTokens();
    result.reserve(names.size() / stride);
    for (std::size_t i = 0; i + stride <= names.size(); i += stride) {
        const auto found = std::ranges::find(kNames, names[i]);
        const bool isKnown = found != std::end(kNames);
        result.push_back(isKnown ? static_cast<Interpolation>(found - kNames) : Interpolation::kBezier);
        if (!isKnown) {
            context.ReportWarning("This interpolation type is not supported: ", names[i],
                                  " It will be interpreted as BEZIER.");
        }
    }
    return result;
}

bool FbxColladaKeySources::MayWriteKeys(const _xmlNode* source, std::size_t count) {
    constexpr std::int64_t kKey = 40, kVisit = 200;
    return writtenSources.insert(source).second ||
           context.budget.Spend(kKey * static_cast<std::int64_t>(count) + kVisit, "animations");
}

bool FbxColladaAnimChannelReader::ReadSampler(const FbxColladaSampler& sampler,
                                              FbxColladaKeySources& sources) {
    if (!sampler.input || !sampler.output) return sources.MayWriteKeys(nullptr, 0);
    input = sources.GetNumbers(sampler.input);
    if (!input) return false;
    const auto readNumbers = [&](const _xmlNode* source, const Numbers*& numbers) {
        if (source) numbers = sources.GetNumbers(source);
        return !source || (numbers && numbers->count >= input->count);
    };
    if (!readNumbers(sampler.output, output) || !readNumbers(sampler.inTangent, inTangents) ||
        !readNumbers(sampler.outTangent, outTangents))
        return false;
    if (sampler.interpolation) {
        interpolations = &sources.GetInterpolations(sampler.interpolation);
        if (interpolations->size() != input->count) return false;
    }
    keyCount = input->count;
    return sources.MayWriteKeys(sampler.output, keyCount * static_cast<std::size_t>(output->stride));
}

// --- Writing ----------------------------------------------------------------

void FbxColladaAnimChannelReader::WriteKeys(KFCurve& curve, std::int32_t component, double factor) const {
    KeyList keys(keyCount);
    for (std::size_t key = 0; key < keyCount; ++key)
        keys.Add(TimeOf(key), factor * ValueOf(key, component), MakeKey(key, component, factor));
    keys.Set(curve);
}

FbxAnimCurveKeyRecord FbxColladaAnimChannelReader::MakeKey(std::size_t key, std::int32_t component,
                                                           double factor) const {
    const Interpolation interpolation = InterpolationOf(key);
    if (interpolation == Interpolation::kLinear) return MakeLinearKey();
    FbxAnimCurveKeyRecord record;
    if (interpolation == Interpolation::kStep) {
        record.SetInterpolation(kKeyConstant);
        record.SetTangentMode(0);
    } else if (inTangents || outTangents) {
        record.SetTangentMode(kKeyTangentUser);
        if (key + 1 == keyCount) return record;
        SetTangent(record, Side::kRight, key, component, factor);
        SetTangent(record, Side::kNextLeft, key, component, factor);
    }
    return record;
}

/// The curve leaves a key towards a handle, a third of the way to the next key unless the file says where,
/// and arrives from another one. Tangents of HERMITE are three times as long as these handles.
void FbxColladaAnimChannelReader::SetTangent(FbxAnimCurveKeyRecord& record, Side side, std::size_t key,
                                             std::int32_t component, double factor) const {
    const bool isRight = side == Side::kRight;
    const bool isHermite = InterpolationOf(key) == Interpolation::kHermite;
    const double duration = TimeOf(key + 1) - TimeOf(key);
    const auto setSlope = [&](double slope) {
        record.SetDataFloat(isRight ? kKeyRightSlope : kKeyNextLeftSlope, static_cast<float>(slope * factor));
    };
    if (!isRight && !isHermite && InterpolationOf(key + 1) == Interpolation::kLinear)
        return setSlope(Divide(ValueOf(key + 1, component) - ValueOf(key, component), duration));
    const Numbers* const tangents = isRight ? outTangents : inTangents;
    if (!tangents) return;

    const std::size_t end = isRight ? key : key + 1;
    const std::int32_t column = tangents->stride == 1 ? 0 : component * (tangents->stride / output->stride);
    const double* const tangent = GroupOf(*tangents, end) + column;
    double reach = duration / 3;
    double rise = isHermite ? tangent[0] / 3 : tangent[0];
    if (tangents->stride != 1 && tangents->stride != output->stride) {  // time and value
        if (column + 1 >= tangents->stride) return;
        reach = isHermite ? tangent[0] / 3 : tangent[0] - TimeOf(end);
        rise = isHermite ? tangent[1] / 3 : tangent[1] - ValueOf(end, component);
    }
    const std::uint32_t weighted = isRight ? kKeyWeightedRight : kKeyWeightedNextLeft;
    record.SetTangentWeightMode(weighted, weighted);
    setSlope(Divide(rise, reach));
    record.SetTangentWeight(isRight ? kKeyRightWeight : kKeyNextLeftWeight,
                            std::abs(Divide(reach, duration)));
}

bool FbxColladaAnimChannelReader::WriteMatrixKeys(FbxNode& node, FbxAnimLayer& layer, double factor,
                                                  const FbxTransformMatrix& outer,
                                                  const FbxTransformMatrix& inner) const {
    if (keyCount == 0) return true;
    if (output->stride != kMatrixStride) return false;
    const FbxAnimCurveKeyRecord linearKey = MakeLinearKey();
    Vector<KeyList> keys;
    for (int i = 0; i < 9; ++i) keys.emplace_back(keyCount);
    FbxVec4 previousRotation;
    for (std::size_t key = 0; key < keyCount; ++key) {
        FbxTransformMatrix matrix;
        std::copy_n(GroupOf(*output, key), kMatrixStride, matrix.AsDoubles());
        matrix = matrix.Transposed();  // which has the translation in its last row
        matrix.SetTranslationOnly(matrix.GetTranslation().Scaled(factor));
        matrix = outer.Product(matrix).Product(inner);
        FbxVec4 rotation = matrix.GetRotationEuler();
        if (key > 0) FbxUnrollEulerXYZ(rotation, previousRotation);
        previousRotation = rotation;
        const FbxVec4 parts[] = {matrix.GetTranslation(), rotation, matrix.GetScaling()};
        for (int i = 0; i < 9; ++i)
            keys[static_cast<std::size_t>(i)].Add(TimeOf(key), parts[i / 3][i % 3], linearKey);
    }

    const FbxPropertyRef properties[] = {node.LclTranslation(), node.LclRotation(), node.LclScaling()};
    constexpr const char* kAxes[] = {"X", "Y", "Z"};
    for (int i = 0; i < 9; ++i) {
        const FbxPropertyRef& property = properties[i / 3];
        FbxAnimCurve* const curve = FbxGetCurve(property, &layer, property.GetName(), kAxes[i % 3], true);
        if (curve) keys[static_cast<std::size_t>(i)].Set(*curve);
    }
    return true;
}

}  // namespace fbxkit
