#include "fbxkit/geometry/shape.h"

#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/geometry/geometry.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxShape::kLegacyStyle, .name = "LegacyStyle", .type = kBoolType, .value = true},
    {.id = FbxShape::kAbsoluteMode, .name = "AbsoluteMode", .type = kBoolType},
};

}  // namespace

void FbxShape::ConstructProperties(FbxPropertyTable& table) {
    FbxGeometryBase::ConstructProperties(table);
    table.DefineProperties<FbxShape>(kProperties);
}

FbxBlendShapeChannel* FbxShape::GetBlendShapeChannel() const {
    return GetDstObject<FbxBlendShapeChannel>();
}

FbxGeometry* FbxShape::GetBaseGeometry() const {
    const FbxBlendShapeChannel* channel = GetBlendShapeChannel();
    const FbxBlendShape* blendShape = channel ? channel->GetBlendShape() : nullptr;
    return blendShape ? blendShape->GetGeometry() : nullptr;
}

void FbxShape::CopyContent(const FbxLayerContainer& other) {
    FbxGeometryBase::CopyContent(other);
    indices = static_cast<const FbxShape&>(other).indices;
}

}  // namespace fbxkit
