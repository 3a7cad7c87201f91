#include "fbxkit/attributes/lod_group.h"

#include "fbxkit/foundation/unit_scale.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxLODGroup::kThresholdsUsedAsPercentage, .name = "ThresholdsUsedAsPercentage", .type = kBoolType},
    {.id = FbxLODGroup::kMinMaxDistance, .name = "MinMaxDistance", .type = kBoolType},
    {.id = FbxLODGroup::kMinDistance, .name = "MinDistance", .type = kNumberType, .value = -100.0},
    {.id = FbxLODGroup::kMaxDistance, .name = "MaxDistance", .type = kNumberType, .value = 100.0},
    {.id = FbxLODGroup::kWorldSpace, .name = "WorldSpace", .type = kBoolType},
    {.id = FbxLODGroup::kThresholds, .name = "Thresholds", .type = kCompoundType},
    {.id = FbxLODGroup::kDisplayLevels, .name = "DisplayLevels", .type = kCompoundType},
};

// The items of a list are the children "Level0", "Level1", ... of a property.

int CountLevels(FbxPropertyRef list) {
    int count = 0;
    for (FbxPropertyRef level = list.GetFirstChild(); level.IsValid(); level = level.GetNextSibling()) {
        ++count;
    }
    return count;
}

FbxPropertyRef FindLevel(FbxPropertyRef list, int level) {
    return level >= 0 ? list.Find(FbxUtf8StringConcat("Level", level)) : FbxPropertyRef();
}

template <class T>
bool SetLevel(FbxPropertyRef list, int level, FbxValueType type, const T& value) {
    FbxPropertyRef item = FindLevel(list, level);
    if (!item.IsValid() && level == CountLevels(list)) {
        item = list.CreateChild(FbxUtf8StringConcat("Level", level), type);
    }
    if (!item.IsValid()) return false;
    item.Set(value);
    return true;
}

template <class T>
bool GetLevel(FbxPropertyRef list, int level, T& value) {
    const FbxPropertyRef item = FindLevel(list, level);
    if (item.IsValid()) value = item.Get<T>();
    return item.IsValid();
}

}  // namespace

void FbxLODGroup::ConstructProperties(FbxPropertyTable& table) {
    FbxNodeAttribute::ConstructProperties(table);
    table.DefineProperties<FbxLODGroup>(kProperties);
}

/// The copy has the levels of the other group and none of those that it had before.
FbxObject& FbxLODGroup::Copy(const FbxObject& other) {
    if (&other == this || !IsCopyableFrom(other)) return *this;
    for (const int list : {kThresholds, kDisplayLevels}) Property(list).DestroyChildren();
    return FbxNodeAttribute::Copy(other);
}

int FbxLODGroup::GetThresholdCount() const {
    return CountLevels(Property(kThresholds));
}

bool FbxLODGroup::SetThreshold(int level, const FbxDistanceValue& distance) {
    return !ThresholdsUsedAsPercentage().Get() &&
           SetLevel(Property(kThresholds), level, kDistanceType, distance);
}

bool FbxLODGroup::GetThreshold(int level, FbxDistanceValue& distance) const {
    return GetLevel(Property(kThresholds), level, distance) && !ThresholdsUsedAsPercentage().Get();
}

// Percentages are stored as centimetres.

bool FbxLODGroup::SetThresholdPercentage(int level, double percentage) {
    const FbxDistanceValue value(static_cast<float>(percentage), FbxUnitScale::Centimeter);
    return ThresholdsUsedAsPercentage().Get() && SetLevel(Property(kThresholds), level, kDistanceType, value);
}

bool FbxLODGroup::GetThresholdPercentage(int level, double& percentage) const {
    FbxDistanceValue value;
    if (!GetLevel(Property(kThresholds), level, value)) return false;
    percentage = value.GetValue();
    return ThresholdsUsedAsPercentage().Get();
}

int FbxLODGroup::GetDisplayLevelCount() const {
    return CountLevels(Property(kDisplayLevels));
}

bool FbxLODGroup::SetDisplayLevel(int level, std::int32_t mode) {
    return SetLevel(Property(kDisplayLevels), level, kEnumType, mode);
}

bool FbxLODGroup::GetDisplayLevel(int level, std::int32_t& mode) const {
    return GetLevel(Property(kDisplayLevels), level, mode);
}

}  // namespace fbxkit
