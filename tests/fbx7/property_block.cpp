#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/support/loaded_scene.h"

namespace fbxkit {
namespace {

using test::FbxBlob;
using test::FbxField;
using test::FbxValue;
using test::LoadedScene;
using test::Properties;
using test::SceneFields;
using test::SceneObject;

/// A scene with one node that has these properties.
struct NodeWith : LoadedScene {
    explicit NodeWith(std::vector<FbxField> properties, const test::FbxWriteOptions& options = {})
        : LoadedScene(SceneFields({SceneObject("Model", 1, "Node", "", {Properties(std::move(properties))})}),
                      options) {
        EXPECT_TRUE(isRead) << Message();
    }
    FbxPropertyRef operator[](std::string_view path) const {
        return Find<FbxNode>("Node")->FindPropertyHierarchical(path);
    }
};

TEST(Fbx7Properties, KeepTheirValuesInEveryType) {
    struct Case {
        const char* type;
        std::vector<FbxValue> values;
        FbxTypeCode code;
        const char* text;
    };
    using enum FbxTypeCode;
    const Case cases[] = {
        {"Byte", {-5}, kByte, "-5"},
        {"UByte", {200}, kUByte, "200"},
        {"Short", {-300}, kShort, "-300"},
        {"UShort", {60000}, kUShort, "60000"},
        {"UInteger", {7}, kUInteger, "7"},
        {"LongLong", {std::int64_t{1} << 40}, kLongLong, "1099511627776"},
        {"ULongLong", {std::int64_t{9}}, kULongLong, "9"},
        {"bool", {1}, kBool, "true"},
        {"int", {-42}, kInteger, "-42"},
        {"enum", {3}, kEnum, "3"},
        {"KString", {"a text"}, kText, "a text"},
        {"DateTime", {"07/03/2019 14:05:09.042"}, kDateTime, "07/03/2019 14:05:09.042"},
    };
    for (const test::FbxWriteOptions& options :
         {test::FbxWriteOptions{.name = "binary"}, test::FbxWriteOptions{.name = "ASCII", .isAscii = true}}) {
        std::vector<FbxField> properties;
        for (const Case& c : cases) {
            FbxField property{"P", {c.type, c.type, "", ""}};
            property.values.insert(property.values.end(), c.values.begin(), c.values.end());
            properties.push_back(std::move(property));
        }
        const NodeWith node(properties, options);
        for (const Case& c : cases) {
            SCOPED_TRACE(std::string(options.name) + " " + c.type);
            EXPECT_EQ(node[c.type].GetTypeCode(), c.code);
            EXPECT_EQ(node[c.type].Get<FbxUtf8String>(), c.text);
            EXPECT_TRUE(node[c.type].HasFlag(FbxPropertyFlag::kAddedByReader));
        }
    }
}

TEST(Fbx7Properties, HaveTheFlagsOfTheirLetters) {
    struct Case {
        const char* letters;
        std::uint32_t flags;
    };
    constexpr std::uint32_t kAnimatable = FbxPropertyFlag::kAnimatable;
    constexpr std::uint32_t kAnimated = FbxPropertyFlag::kAnimated;
    const Case cases[] = {
        {"", 0},
        {"A", kAnimatable},
        {"A+", kAnimatable | kAnimated},
        {"H?x", 0x20},
        {"L", 0x780},
        {"L7", 7 << 7},
        {"L0", 0x780},
        {"Le", 14 << 7},
        {"LE", 0x780},
        {"M1", 1 << 11},
        {"AM2L3L4", kAnimatable | 2 << 11 | 4 << 7},
    };
    for (const Case& c : cases) {
        const NodeWith node({{"P", {"Lcl Rotation", "Lcl Rotation", "", c.letters, 0.0, 0.0, 0.0}}});
        constexpr std::uint32_t kInFile = 0x7ff6 & ~0x40U;
        EXPECT_EQ(node["Lcl Rotation"].GetFlags() & kInFile, c.flags) << c.letters;
    }
}

TEST(Fbx7Properties, DescribeWhatTheUserAdded) {
    const NodeWith node({
        {"P", {"Mode", "enum", "", "U", 2, "a~b~~c"}},
        {"P", {"Level", "double", "Number", "AU", 5.0, 1.0, 10.0}},
        {"P", {"Group", "Compound", "", "U"}},
        {"P", {"Group|Count", "int", "", "U", 4, -1, 9}},
        {"P", {"Nowhere|Count", "int", "", "U", 4, 0, 9}},
        {"P", {"Strange", "NoSuchType", "", "", 4}},
        {"P", {"", "int", "", "", 4}},
    });
    ASSERT_EQ(node["Mode"].GetEnumCount(), 3);
    EXPECT_STREQ(node["Mode"].GetEnumValue(2), "c");
    EXPECT_EQ(node["Mode"].Get<int>(), 2);
    EXPECT_TRUE(node["Mode"].HasFlag(FbxPropertyFlag::kUserDefined));
    EXPECT_EQ(node["Level"].GetMinLimit(), 1);
    EXPECT_EQ(node["Level"].GetMaxLimit(), 10);
    EXPECT_EQ(node["Group|Count"].Get<int>(), 4);
    EXPECT_EQ(node["Group|Count"].GetMinLimit(), -1);
    EXPECT_FALSE(node["Nowhere"].IsValid());
    EXPECT_FALSE(node["Strange"].IsValid());
    EXPECT_TRUE(node["Lcl Translation"].IsValid()) << "the others are still there";
}

TEST(Fbx7Properties, JoinTheChunksOfABlob) {
    const FbxBlob chunk = {std::byte{1}, std::byte{2}, std::byte{3}, std::byte{4}};
    const auto blob = [&](const char* name, int size, std::vector<FbxField> chunks) {
        return FbxField{"P", {name, "Blob", "", "", size}, std::move(chunks)};
    };
    for (const bool isAscii : {false, true}) {
        const NodeWith node({blob("Whole", 6, {{"BinaryData", {chunk}}, {"BinaryData", {chunk}}}),
                             blob("Huge", 2'000'000'000, {{"BinaryData", {chunk}}})},
                            {.isAscii = isAscii});
        const FbxBlobValue whole = node["Whole"].Get<FbxBlobValue>();
        ASSERT_EQ(whole.GetSize(), 6);
        EXPECT_EQ(static_cast<const char*>(whole.GetBytes())[5], 2);
        EXPECT_EQ(node["Huge"].Get<FbxBlobValue>().GetSize(), 4)
            << "as much as there is, not as was promised";
    }
    const NodeWith damaged({blob("Bad", -1, {{"BinaryData", {chunk}}}), {"P", {"Next", "int", "", "", 1}}});
    EXPECT_EQ(damaged.Message(), "Error decoding binary data chunk. Cannot write data.");
    EXPECT_EQ(damaged["Next"].Get<int>(), 1);
}

}  // namespace
}  // namespace fbxkit
