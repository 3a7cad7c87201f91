#pragma once

#include "fbxkit/foundation/value_kind.h"
#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {

/// Shows one of the node's children, depending on how far the viewer is away.
///
/// A threshold is where one child gives way to the next, so there is one less than there are children. All
/// are distances, or all are percentages, as the property "ThresholdsUsedAsPercentage" says; the operations
/// for the other kind answer false. So do those for a level that doesn't exist, except that setting the one
/// behind the last appends it.
class FbxLODGroup : public FbxNodeAttribute {
    FBX_OBJECT_CLASS(FbxLODGroup, FbxNodeAttribute)
public:
    int GetThresholdCount() const;
    bool AddThreshold(const FbxDistanceValue& distance) {
        return SetThreshold(GetThresholdCount(), distance);
    }
    bool SetThreshold(int level, const FbxDistanceValue& distance);
    bool GetThreshold(int level, FbxDistanceValue& distance) const;
    bool AddThresholdPercentage(double percentage) {
        return SetThresholdPercentage(GetThresholdCount(), percentage);
    }
    bool SetThresholdPercentage(int level, double percentage);
    bool GetThresholdPercentage(int level, double& percentage) const;

    // Display levels: how each child is shown. The mode is a number that only applications understand.

    int GetDisplayLevelCount() const;
    bool AddDisplayLevel(std::int32_t mode) { return SetDisplayLevel(GetDisplayLevelCount(), mode); }
    bool SetDisplayLevel(int level, std::int32_t mode);
    bool GetDisplayLevel(int level, std::int32_t& mode) const;

    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kLodGroup; }
    FbxStringListT GetTypeFlags() const override { return {"LodGroup"}; }
    FbxObject& Copy(const FbxObject& other) override;

    // clang-format off
    enum PropertyId {
        kThresholdsUsedAsPercentage = FbxNodeAttribute::kPropertyEnd, kMinMaxDistance, kMinDistance,
        kMaxDistance, kWorldSpace, kThresholds, kDisplayLevels, kPropertyEnd
    };
    // clang-format on
    FbxPropertyT<bool> ThresholdsUsedAsPercentage() const {
        return Property<bool>(kThresholdsUsedAsPercentage);
    }
    /// Whether the group is only shown from the minimum to the maximum distance.
    FbxPropertyT<bool> MinMaxDistance() const { return Property<bool>(kMinMaxDistance); }
    FbxPropertyT<double> MinDistance() const { return Property<double>(kMinDistance); }
    FbxPropertyT<double> MaxDistance() const { return Property<double>(kMaxDistance); }
    /// Whether distances are measured in scene space and not in that of the group.
    FbxPropertyT<bool> WorldSpace() const { return Property<bool>(kWorldSpace); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
