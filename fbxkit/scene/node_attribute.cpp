#include "fbxkit/scene/node_attribute.h"

#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxNodeAttribute::kColor, .name = "Color", .type = kColorType, .value = {0.8, 0.8, 0.8}},
};

}  // namespace

void FbxNodeAttribute::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxNodeAttribute>(kProperties);
}

int FbxNodeAttribute::GetNodeCount() const {
    return GetDstObjectCount<FbxNode>();
}

FbxNode* FbxNodeAttribute::GetNode(int index) const {
    return GetDstObject<FbxNode>(index);
}

}  // namespace fbxkit
