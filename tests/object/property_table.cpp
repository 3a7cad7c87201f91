// Property tables on their own: what a table holds, what it inherits, how properties are found.
#include "fbxkit/object/property_table.h"

#include <gtest/gtest.h>

#include <string>

#include "fbxkit/mathematics/matrix4.h"
#include "fbxkit/object/link_point.h"
#include "fbxkit/object/property_info.h"
#include "fbxkit/object/property_ref.h"

namespace fbxkit {
namespace {

enum Id { kTranslation = 1, kIntensity, kStyle, kLook, kLookAngle, kEnd };
constexpr const char* kStyles[] = {"Flat", "Round"};
constexpr FbxPropertyDefinition kSchema[] = {
    {.id = kTranslation, .name = "Translation", .type = kLclTranslationType, .value = {1.0, 2.0, 3.0}},
    {.id = kIntensity,
     .name = "Intensity",
     .type = kNumberType,
     .value = 0.5,
     .flags = FbxPropertyFlag::kAnimatable,
     .minimum = 0.0,
     .maximum = 10.0},
    {.id = kStyle, .name = "Style", .type = kEnumType, .value = 1, .enumNames = kStyles},
    {.id = kLook, .name = "Look", .type = kCompoundType},
    {.id = kLookAngle, .name = "Angle", .type = kNumberType, .parent = kLook},
};

/// Class defaults, the table of a prototype, and that of an object made from it.
class PropertyTable : public testing::Test {
protected:
    PropertyTable() {
        defaults.CreateRoot(pool, "Light");
        defaults.DefineProperties(kSchema);
        prototype.InheritFrom(defaults);
        object.InheritFrom(prototype);
    }

    static double GetNumber(const FbxPropertyTable& table, int id) {
        double number = -1;
        EXPECT_TRUE(table.GetValue(id, &number, FbxTypeCode::kNumber));
        return number;
    }
    static bool SetNumber(FbxPropertyTable& table, int id, double number) {
        return table.SetValue(id, &number, FbxTypeCode::kNumber, true);
    }
    static bool IsUntouched(const FbxPropertyTable& table) { return table.NextOwnId(-1) == -1; }

    FbxStringPool pool;
    FbxPropertyTable defaults, prototype, object;
};

TEST_F(PropertyTable, ValueIsInheritedOverriddenAndReverted) {
    EXPECT_EQ(GetNumber(object, kIntensity), 0.5);
    EXPECT_FALSE(SetNumber(object, kIntensity, 0.5)) << "it reads that already";
    EXPECT_TRUE(IsUntouched(object));

    EXPECT_TRUE(SetNumber(prototype, kIntensity, 4));
    EXPECT_EQ(GetNumber(object, kIntensity), 4);
    EXPECT_EQ(GetNumber(defaults, kIntensity), 0.5);
    EXPECT_EQ(object.GetValueInheritance(kIntensity, false), FbxInheritance::kInherit);
    EXPECT_EQ(object.GetValueInheritance(kIntensity, true), FbxInheritance::kOverride);

    EXPECT_TRUE(SetNumber(object, kIntensity, 7));
    EXPECT_EQ(GetNumber(object, kIntensity), 7);
    EXPECT_EQ(GetNumber(prototype, kIntensity), 4);
    EXPECT_EQ(object.GetValueInheritance(kIntensity, false), FbxInheritance::kOverride);

    EXPECT_TRUE(SetNumber(object, kIntensity, 4)) << "writing the inherited value takes the own one away";
    EXPECT_TRUE(IsUntouched(object));
    prototype.RevertValue(kIntensity);
    EXPECT_EQ(GetNumber(object, kIntensity), 0.5);
    EXPECT_EQ(object.GetValueInheritance(kIntensity, true), FbxInheritance::kInherit);
}

TEST_F(PropertyTable, WriteIsComparedAfterConversion) {
    const int zero = 0;
    EXPECT_TRUE(object.SetValue(kIntensity, &zero, FbxTypeCode::kInteger, true));
    EXPECT_EQ(GetNumber(object, kIntensity), 0);

    const double half = 1.5;  // the enumeration holds 1
    EXPECT_FALSE(object.SetValue(kStyle, &half, FbxTypeCode::kNumber, true));
    const FbxBlobValue blob("abc", 3);
    EXPECT_FALSE(object.SetValue(kIntensity, &blob, FbxTypeCode::kBlob, true));
    EXPECT_EQ(GetNumber(object, kIntensity), 0);
}

TEST_F(PropertyTable, FlagsAreInheritedBitByBit) {
    using Flag = FbxPropertyFlag;
    constexpr std::uint32_t kDefaultFlags = Flag::kFromClass | Flag::kAnimatable;
    EXPECT_EQ(object.GetFlags(kIntensity), kDefaultFlags);
    EXPECT_TRUE(object.ModifyFlag(kIntensity, Flag::kAnimatable, true));
    EXPECT_TRUE(IsUntouched(object));

    EXPECT_TRUE(object.ModifyFlag(kIntensity, Flag::kHidden, true));
    EXPECT_EQ(object.GetOverriddenFlags(kIntensity), Flag::kHidden);
    EXPECT_TRUE(prototype.ModifyFlag(kIntensity, Flag::kAnimatable, false));
    EXPECT_EQ(object.GetFlags(kIntensity), Flag::kFromClass | Flag::kHidden);
    EXPECT_EQ(object.GetOverriddenFlags(kIntensity), Flag::kHidden | Flag::kAnimatable);

    EXPECT_TRUE(object.ModifyFlag(kIntensity, Flag::kHidden, false));
    EXPECT_TRUE(IsUntouched(object));
}

TEST_F(PropertyTable, FlagIsClearedBelowPrototypeThatOnlySetsTheValue) {
    SetNumber(prototype, kIntensity, 4);
    EXPECT_TRUE(object.ModifyFlag(kIntensity, FbxPropertyFlag::kAnimatable, false));
    EXPECT_EQ(object.GetFlags(kIntensity), FbxPropertyFlag::kFromClass);
}

TEST_F(PropertyTable, HeirsKeepAllTheySawWhenPrototypeGoes) {
    SetNumber(prototype, kIntensity, 4);
    const int added = prototype.CreateChild(0, "Extra", kKStringType);
    const FbxUtf8String text("kept");
    prototype.SetValue(added, &text, FbxTypeCode::kText, true);
    SetNumber(object, kLookAngle, 30);
    object.ModifyFlag(kStyle, FbxPropertyFlag::kHidden, true);
    FbxPropertyTable heir;
    heir.InheritFrom(object);
    const std::uint32_t styleFlags = object.GetFlags(kStyle);

    prototype.Destroy();
    defaults.Destroy();

    EXPECT_EQ(object.GetBase(), nullptr);
    EXPECT_EQ(GetNumber(object, kIntensity), 4);
    EXPECT_EQ(GetNumber(heir, kLookAngle), 30);
    EXPECT_EQ(object.GetFlags(kStyle), styleFlags);
    const FbxPropertyRef style(&object, kStyle);
    ASSERT_EQ(style.GetEnumCount(), 2);
    EXPECT_STREQ(style.GetEnumValue(1), "Round");
    EXPECT_EQ(FbxPropertyRef(&object, kIntensity).GetMaxLimit(), 10);
    EXPECT_EQ(FbxPropertyRef(&object, added).Get<FbxUtf8String>(), "kept");
    EXPECT_EQ(object.FindChild(kLook, "Angle"), kLookAngle);
    EXPECT_GT(object.CreateChild(0, "New", kBoolType), added) << "an id in use was given out";
}

TEST_F(PropertyTable, DerivedTablesStayInOrder) {
    FbxPropertyTable second, third;
    second.InheritFrom(prototype);
    third.InheritFrom(prototype);
    second.Destroy();
    ASSERT_EQ(prototype.GetDerivedCount(), 2);
    EXPECT_EQ(prototype.GetFirstDerived(), &object);
    EXPECT_EQ(object.GetNextDerived(), &third);
}

TEST_F(PropertyTable, ChildIsFoundByNameCaseAndType) {
    const int number = object.CreateChild(0, "Intensity", kIntegerType);
    EXPECT_EQ(object.FindChild(0, "Intensity"), kIntensity) << "the smallest id comes first";
    EXPECT_EQ(object.FindChild(0, "Intensity", kIntegerType), number);
    EXPECT_EQ(object.FindChild(0, "intensity"), -1);
    EXPECT_EQ(object.FindChildIgnoringCase(0, "iNTENSITY"), kIntensity);
    EXPECT_EQ(object.FindChild(0, "Angle"), -1) << "a child of Look";
    EXPECT_EQ(object.FindChild(kLook, "Angle"), kLookAngle);
    EXPECT_EQ(prototype.FindChild(0, "Intensity", kIntegerType), -1) << "the object's own";
}

// Large tables find names through an index, which has to follow what is added and removed.
TEST_F(PropertyTable, ManyPropertiesAreFoundAndRemoved) {
    std::vector<int> ids;
    for (int i = 0; i < 300; ++i) ids.push_back(object.CreateChild(0, std::to_string(i % 100), kBoolType));
    EXPECT_EQ(object.FindChild(0, "42"), ids[42]);
    EXPECT_TRUE(object.Remove(ids[42]));
    EXPECT_EQ(object.FindChild(0, "42"), ids[142]);
    const int late = object.CreateChild(0, "late", kBoolType);
    EXPECT_EQ(object.FindChild(0, "late"), late);
    EXPECT_EQ(object.FindChild(kLook, "42"), -1);
}

TEST_F(PropertyTable, TreeIsWalkedInOrderOfIds) {
    const int deep = object.CreateChild(kLook, "Deep", kCompoundType);
    const int last = object.CreateChild(0, "Last", kBoolType);
    const int deeper = object.CreateChild(deep, "Deeper", kBoolType);

    std::vector<int> children;
    for (int id = object.FirstChild(0); id != -1; id = object.NextSibling(id)) children.push_back(id);
    EXPECT_EQ(children, (std::vector<int>{kTranslation, kIntensity, kStyle, kLook, last}));

    std::vector<int> belowLook;
    for (int id = object.FirstDescendent(kLook); id != -1; id = object.NextDescendent(kLook, id)) {
        belowLook.push_back(id);
    }
    EXPECT_EQ(belowLook, (std::vector<int>{kLookAngle, deep, deeper}));

    int all = 0;
    for (int id = object.FirstDescendent(0); id != -1; id = object.NextDescendent(0, id)) ++all;
    EXPECT_EQ(all, kEnd - 1 + 3);
    EXPECT_EQ(object.GetParent(0), -1);
    EXPECT_EQ(object.CreateChild(12345, "Lost", kBoolType), -1);
}

TEST_F(PropertyTable, RemovingInheritedPropertyRemovesItForAll) {
    EXPECT_TRUE(object.Remove(kStyle));
    EXPECT_FALSE(defaults.Contains(kStyle));
    EXPECT_FALSE(object.Remove(kStyle));
    EXPECT_EQ(object.NextSibling(kIntensity), kLook);
    EXPECT_EQ(GetNumber(object, kLookAngle), 0) << "ids and places no longer agree";
}

TEST_F(PropertyTable, LinkPointsBelongToOneTable) {
    FbxLinkPoint* point = prototype.MakeLinkPoint(kIntensity);
    ASSERT_NE(point, nullptr);
    EXPECT_EQ(prototype.MakeLinkPoint(kIntensity), point);
    EXPECT_EQ(object.FindLinkPoint(kIntensity), nullptr);
    EXPECT_EQ(object.MakeLinkPoint(12345), nullptr);
    EXPECT_EQ(GetNumber(object, kIntensity), 0.5);
}

// Each kind goes into a table and moves with its entry.
TEST_F(PropertyTable, ValuesOfAllKindsSurviveGrowth) {
    FbxMatrix4 matrix;
    matrix.rows[2].y = 5;
    const int matrixId = object.CreateChild(0, "m", kMatrixType);
    const int blobId = object.CreateChild(0, "b", kBlobType);
    const int referenceId = object.CreateChild(0, "r", kReferenceType);
    const FbxBlobValue blob("abc", 3);
    EXPECT_TRUE(object.SetValue(matrixId, &matrix, FbxTypeCode::kMatrix, true));
    EXPECT_TRUE(object.SetValue(blobId, &blob, FbxTypeCode::kBlob, true));
    for (int i = 0; i < 20; ++i) object.CreateChild(0, "filler", kKStringType);
    SetNumber(object, kIntensity, 2);  // in front of them

    EXPECT_EQ(FbxPropertyRef(&object, matrixId).Get<FbxMatrix4>().rows[2].y, 5);
    EXPECT_TRUE(FbxPropertyRef(&object, blobId).Get<FbxBlobValue>().IsEqual(blob));
    double number = 0;
    EXPECT_FALSE(object.GetValue(referenceId, &number, FbxTypeCode::kNumber));
}

}  // namespace
}  // namespace fbxkit
