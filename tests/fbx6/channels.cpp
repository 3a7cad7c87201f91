// Animated channels as FBX 5 and 6 write them, before they belong to a scene.
#include "fbxkit/fileio/fbx/legacy/channels.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/legacy_curve_node_type.h"
#include "tests/fbx_fields/opened_file.h"

namespace fbxkit {
namespace {

using test::BytesOf;
using test::FbxField;
using test::FbxValue;
using test::OpenedFile;
using testing::ElementsAre;

constexpr std::int64_t kFileSecond = 46'186'158'000;

std::vector<std::byte> Ascii(std::string_view channels) {
    return BytesOf(
        "; FBX 6.1.0 project file\nFBXHeaderExtension:  {\n\tFBXHeaderVersion: 1003\n\tFBXVersion: "
        "6100\n}\n" +
        std::string(channels));
}

/// The first channel of a file.
struct ReadChannel {
    explicit ReadChannel(std::string_view channels, const FbxLegacyTimeWarps* timeWarps = nullptr,
                         bool withKeys = true)
        : opened(Ascii(channels)),
          node(FbxLegacyChannelReader(opened.file, opened.status, timeWarps, withKeys).ReadNext()) {}
    OpenedFile opened;
    Owned<FbxLegacyCurveNode> node;
};

FbxField Channel(std::string name, std::vector<FbxField> block) {
    return {.name = "Channel", .values = {std::move(name)}, .block = std::move(block)};
}

TEST(LegacyChannels, HaveTheirKeysInEveryEncoding) {
    const std::vector<FbxValue> keys = {
        std::int64_t{0}, 1.5, 'U', 's', 0.5, 0.25, 'n',             // user tangents
        kFileSecond,     2.0, 'U', 'b', 1.0, 2.0,  'a', 0.5, 0.25,  // broken and weighted
        2 * kFileSecond, 3.0, 'L',                                  //
        3 * kFileSecond, 4.0, 'C', 'n',                             //
        4 * kFileSecond, 5.0, 'T', 0.1, 0.2, 0.3,                   //
        5 * kFileSecond, 6.0, 'C', 's',                             //
        6 * kFileSecond, 7.0, 'U', 'a', 'n',                        // automatic tangents
        7 * kFileSecond, 8.0, 'U', 'p', 'n',                        // the same without overshooting
    };
    for (const bool isAscii : {false, true}) {
        SCOPED_TRACE(isAscii);
        OpenedFile opened(
            {Channel("X", {{"Default", {1.0}}, {"KeyVer", {4005}}, {"KeyCount", {8}}, {"Key", keys}})},
            {.version = 6100, .isAscii = isAscii});
        ASSERT_TRUE(opened.isOpen) << opened.Message();
        const Owned<FbxLegacyCurveNode> node = FbxLegacyChannelReader(opened.file, opened.status).ReadNext();
        ASSERT_TRUE(node && node->GetCurve());
        const KFCurve& curve = *node->GetCurve();
        EXPECT_EQ(curve.GetDefaultValue(), 1);
        EXPECT_THAT(curve.GetKeyValues(), ElementsAre(1.5F, 2, 3, 4, 5, 6, 7, 8));
        EXPECT_EQ(curve.KeyGetTime(5).GetSeconds(), 5);

        EXPECT_EQ(curve.KeyGet(0).GetFlags(), kKeyCubic | kKeyTangentUser);
        EXPECT_EQ(curve.KeyGet(0).GetDataFloat(kKeyNextLeftSlope), 0.25F);
        EXPECT_EQ(curve.KeyGet(1).GetFlags(),
                  kKeyCubic | kKeyTangentUser | kKeyTangentBreak | kKeyWeightedMask);
        EXPECT_NEAR(curve.KeyGet(1).GetDataFloat(kKeyRightWeight), 0.5, 1e-4);
        EXPECT_NEAR(curve.KeyGet(1).GetDataFloat(kKeyNextLeftWeight), 0.25, 1e-4);
        EXPECT_EQ(curve.KeyGet(2).GetFlags(), kKeyLinear);
        EXPECT_EQ(curve.KeyGet(3).GetFlags(), kKeyConstant | kKeyConstantNext);
        EXPECT_EQ(curve.KeyGet(4).GetFlags(), kKeyCubic | kKeyTangentTCB);
        EXPECT_EQ(curve.KeyGet(4).GetDataFloat(kKeyBias), 0.3F);
        EXPECT_EQ(curve.KeyGet(5).GetFlags(), kKeyConstant);
        EXPECT_EQ(curve.KeyGet(6).GetFlags(), kKeyCubic | kKeyTangentDefaultAuto);
        EXPECT_EQ(curve.KeyGet(7).GetFlags(),
                  kKeyCubic | kKeyTangentDefaultAuto | kKeyTangentClampProgressive);
    }
}

TEST(LegacyChannels, OddKeyListsCostNoMoreThanTheirOddKeys) {
    struct Case {
        const char* keys;
        std::vector<float> values;
    };
    const Case cases[] = {
        {"", {}},
        {"1,2,3", {}},
        {"L,0,1,L", {1}},
        {"0,1,L,5,L", {1}},                                                   // no time
        {"0,1,U,s,1,2,3,4,5,6,7,8,9,10,11,12,13,14,15,16,17,9,2,L", {1, 2}},  // too many details
        {"0,1,Q,1,1,1,9,2,Z", {1, 2}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.keys);
        const ReadChannel read(std::string("Channel: \"X\" {\n Default: 7\n Key: ") + c.keys + "\n}\n");
        ASSERT_TRUE(read.node && read.node->GetCurve());
        EXPECT_THAT(read.node->GetCurve()->GetKeyValues(), testing::ElementsAreArray(c.values));
    }
}

constexpr std::string_view kLayeredTranslation = R"(
Channel: "T" {
    UserName: "Way"
    Channel: "X" { 
        Default: 1
        KeyVer: 4005
        KeyCount: 1
        Key: 0,5,L
        TimeWarpID: 3
    }
    Channel: "Y" { 
        Default: 2
    }
    LayerID: 0
    LayerChannel:  {
        LayerID: 1
        Channel: "Y" { 
            Default: 20
        }
        LayerChannel:  {
            LayerID: 2
            Channel: "X" { 
                Default: 30
            }
        }
    }
}
)";

TEST(LegacyChannels, KeepLayersAndTimeWarps) {
    const FbxLegacyTimeWarps timeWarps = {{3, std::make_shared<const FbxLegacyCurveNode>("Slow")}};
    const ReadChannel read(kLayeredTranslation, &timeWarps);
    ASSERT_TRUE(read.node);
    EXPECT_EQ(read.node->GetName(), "T");
    EXPECT_EQ(read.node->GetUserName(), "Way");
    EXPECT_EQ(read.node->GetLayerType(), FbxLegacyLayerType::kTranslation);
    EXPECT_FALSE(read.node->GetCurve());
    EXPECT_EQ(read.node->GetTimeWarp(), timeWarps.at(3)) << "given for an axis, meant for all";
    const std::pair<int, std::vector<float>> layers[] = {{0, {1, 2}}, {1, {0, 20}}, {2, {30, 0}}};
    for (const auto& [id, defaults] : layers) {
        const FbxLegacyCurveNode* layer = read.node->GetLayer(id);
        ASSERT_TRUE(layer) << id;
        ASSERT_EQ(layer->GetChildCount(), 2);
        EXPECT_EQ(layer->GetChild(0)->GetCurve()->GetDefaultValue(), defaults[0]) << id;
        EXPECT_EQ(layer->GetChild(1)->GetCurve()->GetDefaultValue(), defaults[1]) << id;
    }
    EXPECT_FALSE(read.node->GetLayer(3));
}

TEST(LegacyChannels, FillTheChannelsThatANodeHas) {
    FbxLegacyCurveNode node("Own");
    for (const char* name : {"Visibility", "X"})
        node.AddChild(MakeOwned<FbxLegacyCurveNode>(name)).ReplaceCurve(MakeOwned<KFCurve>());
    const auto* const rotationType = FbxLegacyCurveNodeType::Find("Lcl Rotation");
    node.AddChild(MakeOwned<FbxLegacyCurveNode>("turn", rotationType)).ReplaceCurve(MakeOwned<KFCurve>());
    OpenedFile opened(Ascii(R"fbx(
Channel: "Own" {
    Channel: "Visibility  (Hidden)" {
        Default: 1
    }
    Channel: "Unknown" {
        Default: 2
    }
    Channel: "x" {
        Default: 3
        Key: 0,1,L
    }
    Channel: "R" {
        Default: 4
    }
}
)fbx"));
    ASSERT_TRUE(opened->OpenField("Channel"));
    FbxLegacyChannelReader(opened.file, opened.status, nullptr, false).Read(node);
    ASSERT_EQ(node.GetChildCount(), 3);
    EXPECT_EQ(node.GetChild(0)->GetCurve()->GetDefaultValue(), 1);
    EXPECT_EQ(node.GetChild(1)->GetCurve()->GetDefaultValue(), 3);
    EXPECT_EQ(node.GetChild(2)->GetCurve()->GetDefaultValue(), 4);
    EXPECT_EQ(node.GetKeyCount(), 0) << "only values were asked for";
}

TEST(LegacyChannels, NestOnlySoDeep) {
    for (const std::string_view open : {"Channel: \"A\" {\n", "LayerChannel:  {\n"}) {
        constexpr int kDepth = 20'000;
        std::string text = "Channel: \"A\" {\n";
        for (int i = 0; i < kDepth; ++i) text += open;
        for (int i = 0; i <= kDepth; ++i) text += "}\n";
        const ReadChannel read(text);
        EXPECT_TRUE(read.node);
    }
}

TEST(LegacyChannels, WithoutANameAreReported) {
    ReadChannel read("Channel: \"\" {\n Default: 1\n}\n");
    ASSERT_TRUE(read.node);
    EXPECT_EQ(read.opened.Message(), "Incomplete Animation data.");
}

}  // namespace
}  // namespace fbxkit
