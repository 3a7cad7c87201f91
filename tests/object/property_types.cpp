#include <gtest/gtest.h>

#include "fbxkit/object/value_type.h"

namespace fbxkit {
namespace {

TEST(PropertyTypes, FoundByTheNamesThatFilesUse) {
    struct Case {
        const char* name;
        FbxValueType type;
    };
    for (const Case& c : std::initializer_list<Case>{
             {"Lcl Translation", kLclTranslationType},
             {"lcl translation", kLclTranslationType},
             {"INTEGER", kIntegerType},
             {"int", kIntegerType},
             {"Int", {}},  // the older names hold to the letter
             {"bool", kBoolType},
             {"ColorRGB", kColorType},
             {"ColorRGBA", kColorAndAlphaType},
             {"KTime", kTimeType},
             {"KTimeCode", kTimeCodeType},
             {"enum", kEnumType},
             {"double", kNumberType},
             {"Vector2D", kVector2Type},
             {"Vector3D", kVectorType},
             {"vector3d", {}},
             {"Vector4D", kVector4Type},
             {"float", kFloatType},
             {"matrix4x4", kMatrixType},
             {"Matrix4x4", {}},
             {"", {}},
             {"Vecto", {}},
         }) {
        EXPECT_EQ(FbxFindValueTypeByName(c.name), c.type) << c.name;
    }
}

TEST(PropertyTypes, EveryTypeIsFoundByItsOwnName) {
    EXPECT_EQ(FbxValueTypeAt(0), kByteType);
    EXPECT_FALSE(FbxValueTypeAt(FbxValueTypeCount()).IsValid());
    for (std::size_t i = 0; i < FbxValueTypeCount(); ++i) {
        EXPECT_EQ(FbxFindValueTypeByName(FbxValueTypeAt(i).GetName()), FbxValueTypeAt(i));
    }
}

TEST(PropertyTypes, PlainTypeOfCode) {
    EXPECT_EQ(FbxValueType::FromTypeCode(FbxTypeCode::kStringList), kEnumType);
    EXPECT_EQ(FbxValueType::FromTypeCode(FbxTypeCode::kNone), FbxValueType());
    EXPECT_EQ(FbxValueType::FromTypeCode(static_cast<FbxTypeCode>(24)), FbxValueType());
    for (int code = 1; code <= 23; ++code) {
        const auto typeCode = static_cast<FbxTypeCode>(code);
        EXPECT_EQ(FbxValueType::FromTypeCode(typeCode).GetTypeCode(), typeCode);
    }
}

}  // namespace
}  // namespace fbxkit
