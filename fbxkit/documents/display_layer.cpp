#include "fbxkit/documents/display_layer.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxDisplayLayer::kColor, .name = "Color", .type = kColorType, .value = {0.8, 0.8, 0.8}},
    {.id = FbxDisplayLayer::kShow, .name = "Show", .type = kBoolType, .value = true},
    {.id = FbxDisplayLayer::kFreeze, .name = "Freeze", .type = kBoolType},
    {.id = FbxDisplayLayer::kLODBox, .name = "LODBox", .type = kBoolType},
};

}  // namespace

void FbxDisplayLayer::ConstructProperties(FbxPropertyTable& table) {
    FbxCollectionExclusive::ConstructProperties(table);
    table.DefineProperties<FbxDisplayLayer>(kProperties);
}

}  // namespace fbxkit
