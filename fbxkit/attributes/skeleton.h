#pragma once

#include "fbxkit/foundation/value_kind.h"
#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {

/// What a file calls a joint.
enum class FbxSkeletonType : std::int32_t { kRoot, kLimb, kLimbNode, kEffector };

/// Makes a node a joint. The skeleton is the tree of such nodes.
class FbxSkeleton : public FbxNodeAttribute {
    FBX_OBJECT_CLASS(FbxSkeleton, FbxNodeAttribute)
public:
    void SetSkeletonType(FbxSkeletonType type);
    FbxSkeletonType GetSkeletonType() const { return type; }
    /// Whether the type was set; a new joint has kRoot.
    bool IsSkeletonTypeSet() const { return isTypeSet; }
    /// Whether the parent of the joint's node is no joint. This tells the root of a skeleton; the type
    /// doesn't.
    bool IsSkeletonRoot() const;

    /// Sets the colour in a viewer. False, and no change, for types other than kLimb and kLimbNode.
    bool SetLimbNodeColor(const FbxColorValue& color);
    FbxColorValue GetLimbNodeColor() const { return FbxColorValue(Color().Get()); }
    bool IsLimbNodeColorSet() const { return isColorSet; }

    static constexpr FbxSkeletonType GetSkeletonTypeDefault() { return FbxSkeletonType::kRoot; }
    static constexpr double GetSizeDefault() { return 100.0; }
    static constexpr double GetLimbLengthDefault() { return 1.0; }
    static constexpr FbxColorValue GetLimbNodeColorDefault() { return {0.8, 0.8, 0.8}; }
    /// Sets type and properties to their defaults.
    void Reset();
    FbxObject& Copy(const FbxObject& other) override;

    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kSkeleton; }
    const char* GetTypeName() const override;
    FbxStringListT GetTypeFlags() const override;

    enum PropertyId { kSize = FbxNodeAttribute::kPropertyEnd, kLimbLength, kPropertyEnd };
    FbxPropertyT<double> Size() const { return Property<double>(kSize); }
    FbxPropertyT<double> LimbLength() const { return Property<double>(kLimbLength); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;

private:
    FbxSkeletonType type = GetSkeletonTypeDefault();
    bool isTypeSet = false;
    bool isColorSet = false;
};

}  // namespace fbxkit
