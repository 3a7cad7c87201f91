#include "fbxkit/attributes/null.h"

namespace fbxkit {
namespace {

constexpr const char* kShapes[] = {"None", "Cross"};

// clang-format off
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxNull::kSize, .name = "Size", .type = kNumberType, .value = FbxNull::GetDefaultSize()},
    {.id = FbxNull::kLook, .name = "Look", .type = kEnumType, .value = FbxNull::Shape::kCross, .enumNames = kShapes},
};
// clang-format on

}  // namespace

void FbxNull::ConstructProperties(FbxPropertyTable& table) {
    FbxNodeAttribute::ConstructProperties(table);
    table.DefineProperties<FbxNull>(kProperties);
}

void FbxNull::Reset() {
    Size().Set(GetDefaultSize());
    Look().Set(Shape::kCross);
}

}  // namespace fbxkit
