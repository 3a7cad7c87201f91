#include "fbxkit/documents/display_layer.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {FbxDisplayLayer::kColor, "Color", kColorType, {0.8, 0.8, 0.8}},
    {FbxDisplayLayer::kShow, "Show", kBoolType, true},
    {FbxDisplayLayer::kFreeze, "Freeze", kBoolType},
    {FbxDisplayLayer::kLODBox, "LODBox", kBoolType},
};

}  // namespace

void FbxDisplayLayer::ConstructProperties(FbxPropertyTable& table) {
    FbxCollectionExclusive::ConstructProperties(table);
    table.DefineProperties(kProperties);
}

}  // namespace fbxkit
