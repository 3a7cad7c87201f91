#pragma once

#include "fbxkit/geometry/geometry_base.h"

namespace fbxkit {

class FbxBlendShapeChannel;
class FbxGeometry;

/// The target of a blend shape: where it moves control points of the geometry that it deforms.
class FbxShape : public FbxGeometryBase {
    FBX_OBJECT_CLASS(FbxShape, FbxGeometryBase)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kShape; }

    /// Null when a link on the way is missing.
    FbxBlendShapeChannel* GetBlendShapeChannel() const;
    FbxGeometry* GetBaseGeometry() const;

    // The control points of the base geometry that the shape moves. Files decide what they hold: test them
    // before using them as indices.

    int GetControlPointIndicesCount() const { return static_cast<int>(indices.size()); }
    std::span<std::int32_t> GetControlPointIndices() { return indices; }
    std::span<const std::int32_t> GetControlPointIndices() const { return indices; }
    /// New ones are 0.
    void SetControlPointIndicesCount(int count) { indices.resize(static_cast<std::size_t>(count)); }
    /// Takes the vector over.
    void SetControlPointIndices(Vector<std::int32_t>&& newIndices) { indices = std::move(newIndices); }
    /// A negative index isn't added.
    void AddControlPointIndex(int index) {
        if (index >= 0) indices.push_back(index);
    }

    bool GetLegacyStyle() const { return LegacyStyle().Get(); }
    /// Whether the shape holds positions and not offsets.
    bool IsAbsoluteMode() const { return !GetLegacyStyle() && AbsoluteMode().Get(); }

    enum PropertyId { kLegacyStyle = FbxGeometryBase::kPropertyEnd, kAbsoluteMode, kPropertyEnd };
    FbxPropertyT<bool> LegacyStyle() const { return Property<bool>(kLegacyStyle); }
    FbxPropertyT<bool> AbsoluteMode() const { return Property<bool>(kAbsoluteMode); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
    void CopyContent(const FbxLayerContainer& other) override;

private:
    Vector<std::int32_t> indices;
};

}  // namespace fbxkit
