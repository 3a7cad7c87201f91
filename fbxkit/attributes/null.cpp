#include "fbxkit/attributes/null.h"

namespace fbxkit {
namespace {

constexpr const char* kShapes[] = {"None", "Cross"};

constexpr FbxPropertyDefinition kProperties[] = {
    {FbxNull::kSize, "Size", kNumberType, FbxNull::GetDefaultSize()},
    {FbxNull::kLook, "Look", kEnumType, FbxNull::Shape::kCross, 0, kShapes},
};

}  // namespace

void FbxNull::ConstructProperties(FbxPropertyTable& table) {
    FbxNodeAttribute::ConstructProperties(table);
    table.DefineProperties(kProperties);
}

void FbxNull::Reset() {
    Size().Set(GetDefaultSize());
    Look().Set(Shape::kCross);
}

}  // namespace fbxkit
