#include "fbxkit/animation/legacy_curve_node_type.h"

#include <algorithm>
#include <array>
#include <charconv>

#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/time_value.h"

namespace fbxkit {
namespace {

using Kind = FbxLegacyCurveNodeType::Kind;

constexpr FbxLegacyCurveNodeType kTypes[] = {
    {kActionType, Kind::Number},
    {kBoolType, Kind::Number},
    {kCameraIndexType, Kind::Number},
    {kColorType, Kind::Color},
    {kColorAndAlphaType, Kind::ColorAndAlpha},
    {kConeAngleType, Kind::Number},
    {kEnumType, Kind::Number},
    {kFieldOfViewType, Kind::Number},
    {kFieldOfViewXType, Kind::Number},
    {kFieldOfViewYType, Kind::Number},
    {kFloatType, Kind::Number},
    {kFogType, Kind::Number},
    {kHSBType, Kind::HSB},
    {kIKReachRotationType, Kind::Number},
    {kIKReachTranslationType, Kind::Number},
    {kIntegerType, Kind::Number},
    {kIntensityType, Kind::Number},
    {kLclQuaternionType, Kind::Vector4},
    {kLclRotationType, Kind::Vector},
    {kLclScalingType, Kind::Vector},
    {kLclTranslationType, Kind::Vector},
    {kLookAtType, Kind::Vector},
    {kMatrixType, Kind::Matrix},
    {kMatrixRotationType, Kind::Matrix},
    {kMatrixScalingType, Kind::Matrix},
    {kMatrixTransformationType, Kind::Matrix},
    {kMatrixTranslationType, Kind::Matrix},
    {kNumberType, Kind::Number},
    {kOcclusionType, Kind::Number},
    {kOpticalCenterXType, Kind::Number},
    {kOpticalCenterYType, Kind::Number},
    {kOrientationType, Kind::Vector},
    {kQuaternionType, Kind::Vector4},
    {kRealType, Kind::Number},
    {kRollType, Kind::Number},
    {kRotationType, Kind::Vector},
    {kScalingType, Kind::Vector},
    {kScalingUVType, Kind::UV},
    {kShapeType, Kind::Number},
    {kTimeType, Kind::Time},
    {kTimeWarpType, Kind::Number},
    {kTranslationType, Kind::Vector},
    {kTranslationUVType, Kind::UV},
    {kVectorType, Kind::Vector},
    {kVector4Type, Kind::Vector4},
    {kVisibilityType, Kind::Number},
    {kWeightType, Kind::Number},
};

struct KindTraits {
    FbxValueType baseType;
    int channelCount;
    std::array<const char*, 4> channelNames;  // all null when channels have none
};

constexpr KindTraits kTraits[] = {
    {kNumberType, 1, {}},
    {kVectorType, 3, {"x", "y", "z", "?"}},
    {kVector4Type, 4, {"x", "y", "z", "w"}},
    {kTimeType, 0, {"?", "?", "?", "?"}},
    {kMatrixType, 16, {}},
    {kVectorType, 3, {"r", "g", "b", "?"}},
    {kVector4Type, 4, {"r", "g", "b", "a"}},
    {kVectorType, 3, {"U", "V", "?", "?"}},
    {kVectorType, 3, {"H", "S", "B", "?"}},
};

const KindTraits& TraitsOf(Kind kind) {
    return kTraits[static_cast<std::size_t>(kind)];
}

constexpr int kFramesFormat = 5;

/// Appends a number with two digits behind the point.
void AppendNumber(FbxUtf8String& text, double number) {
    char digits[320];  // the largest double has 309 before the point
    const auto end = std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, 2).ptr;
    text += std::string_view(digits, end - digits);
}

}  // namespace

const FbxLegacyCurveNodeType* FbxLegacyCurveNodeType::Find(std::string_view name) {
    constexpr auto nameOf = [](const FbxLegacyCurveNodeType& type) {
        return std::string_view(type.GetName());
    };
    if (name == "Trigger") name = "Action";
    const auto* const found = std::ranges::lower_bound(kTypes, name, {}, nameOf);
    return found != std::end(kTypes) && nameOf(*found) == name ? found : nullptr;
}

std::span<const FbxLegacyCurveNodeType> FbxLegacyCurveNodeType::GetRegistered() {
    return kTypes;
}

const FbxLegacyCurveNodeType& FbxLegacyCurveNodeType::GetBaseType() const {
    return *Find(TraitsOf(kind).baseType.GetName());
}

int FbxLegacyCurveNodeType::GetChannelCount() const {
    return TraitsOf(kind).channelCount;
}

const char* FbxLegacyCurveNodeType::GetChannelName(int channel) const {
    const auto& names = TraitsOf(kind).channelNames;
    const bool hasOwnName = channel >= 0 && channel < static_cast<int>(names.size());
    return hasOwnName || !names[0] ? names[hasOwnName ? channel : 0] : "?";
}

std::size_t FbxLegacyCurveNodeType::GetValueSize() const {
    return std::max(GetChannelCount(), 1) * sizeof(double);
}

bool FbxLegacyCurveNodeType::SetDefaultValue(std::span<double> value) const {
    if (value.size_bytes() < GetValueSize()) return false;
    std::ranges::fill(value.first(GetValueSize() / sizeof(double)), 0);
    return true;
}

FbxUtf8String FbxLegacyCurveNodeType::ToText(std::span<const double> value) const {
    if (value.empty()) return {};
    if (kind == Kind::Time) return FbxTimeValue::FromSeconds(value[0]).ToText(kFramesFormat);
    FbxUtf8String text;
    if (kind == Kind::Number) {
        AppendNumber(text, value[0]);
        return text;
    }
    for (const double number :
         value.first(std::min<std::size_t>(value.size(), TraitsOf(kind).channelCount))) {
        text += text.IsEmpty() ? '{' : ',';
        AppendNumber(text, number);
    }
    return text += '}';
}

bool FbxLegacyCurveNodeType::FromText(std::string_view text, std::span<double> value) const {
    if (!SetDefaultValue(value)) return false;
    if (kind == Kind::Time) {
        FbxTimeValue time;
        const bool isTime = time.FromText(text);
        if (isTime) value[0] = time.GetSeconds();
        return isTime;
    }
    if (kind == Kind::Number) {
        FbxReadNumber(text, value[0]);
        return true;
    }
    char separator = '{';
    for (int i = 0; i < GetChannelCount(); ++i, separator = ',') {
        if (!text.starts_with(separator)) return false;
        text.remove_prefix(1);
        const char* const end = FbxReadNumber(text, value[i]);
        if (end == text.data()) return false;
        text.remove_prefix(end - text.data());
    }
    return text.starts_with('}');
}

}  // namespace fbxkit
