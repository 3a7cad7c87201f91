#pragma once

#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {

/// Marks a node that only carries a transform. A viewer draws a cross there.
class FbxNull : public FbxNodeAttribute {
    FBX_OBJECT_CLASS(FbxNull, FbxNodeAttribute)
public:
    static constexpr double GetDefaultSize() { return 100.0; }
    /// Sets all properties to their defaults.
    void Reset();

    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kNull; }
    FbxStringListT GetTypeFlags() const override { return {"Null"}; }

    enum class Shape : std::int32_t { kNone, kCross };

    enum PropertyId { kSize = FbxNodeAttribute::kPropertyEnd, kLook, kPropertyEnd };
    FbxPropertyT<double> Size() const { return Property<double>(kSize); }
    FbxPropertyT<Shape> Look() const { return Property<Shape>(kLook); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
