#pragma once

#include "fbxkit/geometry/geometry_base.h"

namespace fbxkit {

class FbxBlendShapeChannel;
class FbxGeometry;

/// The target of a blend shape: where some control points of the deformed geometry go when the shape shows
/// fully.
///
/// Control point i of the shape belongs to control point GetControlPointIndices()[i] of the base geometry. It
/// is an offset from there, or a position when IsAbsoluteMode is true.
class FbxShape : public FbxGeometryBase {
    FBX_OBJECT_CLASS(FbxShape, FbxGeometryBase)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kShape; }

    /// The channel that shows the shape; null when there is none.
    FbxBlendShapeChannel* GetBlendShapeChannel() const;
    /// The geometry that the shape deforms; null when the shape, its channel or their blend shape isn't
    /// connected.
    FbxGeometry* GetBaseGeometry() const;

    // The control points of the base geometry that the shape moves. Files decide what they hold: test them
    // before using them as indices.

    int GetControlPointIndicesCount() const { return static_cast<int>(indices.size()); }
    std::span<std::int32_t> GetControlPointIndices() { return indices; }
    std::span<const std::int32_t> GetControlPointIndices() const { return indices; }
    /// Changes the number of indices; new ones are 0.
    void SetControlPointIndicesCount(int count) { indices.resize(count); }
    /// Replaces all indices; the vector is taken over.
    void SetControlPointIndices(Vector<std::int32_t>&& newIndices) { indices = std::move(newIndices); }
    /// Adds an index behind the last one. Negative ones are ignored.
    void AddControlPointIndex(int index) {
        if (index >= 0) indices.push_back(index);
    }

    /// Whether the file is so old that its shapes always hold offsets; true for a new shape.
    bool GetLegacyStyle() const { return LegacyStyle().Get(); }
    /// Whether the control points of the shape are positions and not offsets.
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
