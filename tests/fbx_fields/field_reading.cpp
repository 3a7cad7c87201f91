// What readers see of a file, the same in every encoding.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <vector>

#include "fbxkit/foundation/dyn_array.h"
#include "tests/fbx_fields/opened_file.h"

namespace fbxkit::test {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class FieldReading : public testing::TestWithParam<FbxWriteOptions> {
protected:
    OpenedFile Open(const std::vector<FbxField>& fields) {
        return OpenedFile(WriteFbxFile(fields, GetParam()));
    }
};

INSTANTIATE_TEST_SUITE_P(Encodings, FieldReading, testing::ValuesIn(kEveryFbxEncoding), [](const auto& info) {
    std::string name = info.param.name;
    std::erase_if(name, [](char c) { return !std::isalnum(static_cast<unsigned char>(c)); });
    return name;
});

TEST_P(FieldReading, ValuesKeepTypeAndOrder) {
    OpenedFile file = Open({{"Values",
                             {std::int64_t{-5'000'000'000}, "Model::Cube \"A\"\n", 'T', 7, 2.5, 1.5f,
                              std::int16_t{-3}, FbxBlob{std::byte{0}, std::byte{255}, std::byte{7}}, ""}}});
    ASSERT_TRUE(file.isOpen) << file.Message();
    ASSERT_TRUE(file->OpenField("values"));
    EXPECT_EQ(file->ValueCount(), 9);
    EXPECT_EQ(file->NextInt64(), -5'000'000'000);
    const std::string_view name = file->NextString();
    EXPECT_EQ(name, "Model::Cube \"A\"\n");
    EXPECT_EQ(name.data()[name.size()], '\0');
    EXPECT_EQ(file->NextChar(), 'T');
    EXPECT_EQ(file->RemainingValueCount(), 6);
    EXPECT_EQ(file->NextInt(), 7);
    EXPECT_EQ(file->NextDouble(), 2.5);
    EXPECT_EQ(file->NextFloat(), 1.5f);
    EXPECT_EQ(file->NextShort(), -3);
    EXPECT_THAT(file->NextBlob(), ElementsAre(std::byte{0}, std::byte{255}, std::byte{7}));
    EXPECT_EQ(file->NextString(), "");
    EXPECT_EQ(file->RemainingValueCount(), 0);

    // Behind the last value.
    EXPECT_EQ(file->NextInt(), 0);
    EXPECT_EQ(file->NextDouble(), 0);
    EXPECT_EQ(file->NextString(), "");
    EXPECT_THAT(file->NextBlob(), IsEmpty());

    // A number that a writer gave another type is still that number.
    ASSERT_TRUE(file->OpenField("Values"));
    EXPECT_EQ(file->NextInt(), static_cast<std::int32_t>(-5'000'000'000));
    for (int i = 0; i < 2; ++i) file->NextString();
    EXPECT_EQ(file->NextDouble(), 7);
    EXPECT_EQ(file->NextInt(), 2);
}

TEST_P(FieldReading, FieldsOfOneNameComeInFileOrder) {
    OpenedFile file = Open({{"Key", {1}}, {"Other", {9}}, {"KEY", {2}}, {"Key", {3, 4}}});
    ASSERT_TRUE(file.isOpen) << file.Message();
    EXPECT_EQ(file->FieldCount("key"), 3);
    for (int round = 0; round < 2; ++round) {
        for (const int expected : {1, 2, 3, -1, -1}) EXPECT_EQ(file->ReadIntField("Key", -1), expected);
        file->RewindScope();
    }
    EXPECT_EQ(file->ReadIntField("Missing", 5), 5);

    ASSERT_TRUE(file->OpenFieldByIndex("Key", 2));
    EXPECT_EQ(file->NextInt(), 3);
    ASSERT_TRUE(file->OpenField("Key"));  // not closed: the same one from the start
    EXPECT_EQ(file->NextInt(), 3);
    EXPECT_FALSE(file->OpenFieldByIndex("Key", 3));
    EXPECT_FALSE(file->OpenFieldByIndex("Key", -1));

    file->RewindScope();
    int sum = 0;
    const bool isWhole = file->ForEachField("Key", [&] {
        sum = sum * 10 + file->NextInt();
        file->ReadIntField("Other");  // leaves the walk alone
        return sum != 12;
    });
    EXPECT_FALSE(isWhole);
    EXPECT_EQ(sum, 12);
}

TEST_P(FieldReading, BlocksOpenAndCloseAroundTheirFields) {
    OpenedFile file = Open({
        {"Node", {"a"}, {{"Id", {1}}, {"Inner", {}, {{"Id", {10}}}}}},
        {"Node", {"b"}},
        {"Node", {"c"}, {}, true},
        {"Node", {"d"}, {{"Id", {4}}}},
        {"Last", {5}},
    });
    ASSERT_TRUE(file.isOpen) << file.Message();

    std::vector<int> ids;
    file->ForEachBlock("Node", [&] {
        ids.push_back(file->ReadIntField("Id"));
        if (file->OpenField("Inner")) file->EnterBlock();  // left by the walk
    });
    EXPECT_THAT(ids, ElementsAre(1, 0, 4));
    EXPECT_EQ(file->ReadIntField("Last"), 5);

    file->RewindScope();
    {
        const FbxFieldBlock node(file.file, "Node");
        ASSERT_TRUE(node);
        const FbxFieldBlock inner(file.file, "Inner");
        ASSERT_TRUE(inner);
        EXPECT_EQ(file->ReadIntField("Id"), 10);
    }
    ASSERT_TRUE(file->OpenField("Node"));
    EXPECT_EQ(file->NextString(), "b");
    EXPECT_FALSE(file->HasBlock());
    EXPECT_FALSE(file->EnterBlock());
    EXPECT_TRUE(file.status.IsSuccess());
}

TEST_P(FieldReading, EveryFieldOnceInFileOrder) {
    OpenedFile file = Open({{"Block", {}, {{"B", {1}}, {"A", {2}}, {"B", {3}, {{"X"}}}, {"C"}}}});
    ASSERT_TRUE(file.isOpen) << file.Message();
    const FbxFieldBlock block(file.file, "Block");
    std::string seen;
    while (file->OpenNextField()) {
        seen += std::string(file->FieldName()) + std::to_string(file->NextInt()) +
                (file->HasBlock() ? "{} " : " ");
        file->ReadIntField("B");
    }
    EXPECT_EQ(seen, "B1 A2 B3{} C0 ");
}

TEST_P(FieldReading, ManyNamesAreStillFound) {
    std::vector<FbxField> fields;
    for (int i = 0; i < 300; ++i) fields.push_back({"Name" + std::to_string(i), {i}});
    OpenedFile file = Open(fields);
    ASSERT_TRUE(file.isOpen) << file.Message();
    for (int i = 299; i >= 0; --i) EXPECT_EQ(file->ReadIntField("nAME" + std::to_string(i), -1), i);
}

TEST_P(FieldReading, ArraysFillTheCallersContainer) {
    const std::vector<double> doubles = {0, 0.5, 1e300, -3, 4, 5, 6};
    OpenedFile file = Open({
        {"Doubles", {doubles, 42}},
        {"Ints", {std::vector<std::int32_t>{1, -2, 3}}},
        {"Longs", {std::vector<std::int64_t>{1LL << 60}}},
        {"Floats", {std::vector<float>{0.25f, 3e38f}}},
        {"Bytes", {std::vector<std::uint8_t>{200, 7}}},
        {"Empty", {std::vector<double>{}}},
    });
    ASSERT_TRUE(file.isOpen) << file.Message();

    const auto open = [&](const char* name) { return file->OpenField(name); };
    std::vector<double> values;
    ASSERT_TRUE(open("Doubles"));
    EXPECT_TRUE(file->NextArrayInto(values));
    EXPECT_EQ(values, doubles);

    FbxDynArray<FbxVec2> pairs;
    ASSERT_TRUE(open("Doubles"));
    EXPECT_TRUE(file->NextArrayInto(pairs));
    ASSERT_EQ(pairs.size(), 3U);  // the seventh number makes no pair
    EXPECT_EQ(pairs[2].y, 5);

    std::vector<FbxVec4> points;
    ASSERT_TRUE(open("Doubles"));
    EXPECT_TRUE(file->NextPointsInto(points));
    ASSERT_EQ(points.size(), 2U);
    EXPECT_EQ(points[0].z, 1e300);
    EXPECT_EQ(points[1].x, -3);
    EXPECT_EQ(points[1].z, 5);
    EXPECT_EQ(points[1].w, 0);

    ASSERT_TRUE(open("Ints"));
    const std::span<const std::int32_t> ints = file->NextIntArray();
    ASSERT_TRUE(open("Longs"));
    const std::span<const std::int64_t> longs = file->NextInt64Array();
    EXPECT_THAT(ints, ElementsAre(1, -2, 3));  // not overwritten by the later read
    EXPECT_THAT(longs, ElementsAre(1LL << 60));
    ASSERT_TRUE(open("Floats"));
    EXPECT_THAT(file->NextFloatArray(), ElementsAre(0.25f, 3e38f));
    ASSERT_TRUE(open("Bytes"));
    EXPECT_THAT(file->NextByteArray(), ElementsAre(200, 7));
    ASSERT_TRUE(open("Bytes"));
    ASSERT_TRUE(open("Empty"));
    EXPECT_FALSE(file->NextArrayInto(values));
    EXPECT_THAT(values, IsEmpty());
}

TEST_P(FieldReading, PointsUseTheirOwnMemoryWithoutMixing) {
    std::vector<double> coordinates(3 * 1000);
    for (std::size_t i = 0; i < coordinates.size(); ++i) coordinates[i] = static_cast<double>(i);
    OpenedFile file = Open({{"Vertices", {coordinates}}});
    ASSERT_TRUE(file->OpenField("Vertices"));
    FbxDynArray<FbxVec4> points;
    ASSERT_TRUE(file->NextPointsInto(points));
    ASSERT_EQ(points.size(), 1000U);
    for (std::size_t i = 0; i < 1000; ++i) {
        ASSERT_EQ(points[i].x, coordinates[3 * i]);
        ASSERT_EQ(points[i].z, coordinates[3 * i + 2]);
        ASSERT_EQ(points[i].w, 0);
    }

    OpenedFile rest = Open({{"Vertices", {std::vector<double>{1, 2}}}});
    ASSERT_TRUE(rest->OpenField("Vertices"));
    rest->NextPointsInto(points);
    EXPECT_TRUE(points.IsEmpty()) << "two numbers make no point";
}

TEST_P(FieldReading, ValueListsFillAContainerToo) {
    OpenedFile file = Open({{"Points", {1.5, 2, 3, 4.0}}, {"Range", {0.5, 2.5, 9.0}}});
    std::vector<FbxVec2> pairs;
    ASSERT_TRUE(file->OpenField("Points"));
    file->RemainingValuesInto(pairs);
    ASSERT_EQ(pairs.size(), 2U);
    EXPECT_EQ(pairs[0].x, 1.5);
    EXPECT_EQ(pairs[1].y, 4);

    FbxVec3 value{7, 7, 7};
    EXPECT_FALSE(file->ReadDouble3Field("Missing", value));
    EXPECT_EQ(value.x, 7);
    EXPECT_TRUE(file->ReadDouble3Field("Range", value));
    EXPECT_EQ(value.z, 9);
}

TEST_P(FieldReading, TimesAreTicksOfTheLibrary) {
    // Such files count 46,186,158,000 ticks a second.
    OpenedFile file = Open({{"Time", {std::int64_t{46'186'158'000}}},
                            {"Span", {std::int64_t{0}, std::int64_t{2 * 46'186'158'000}}}});
    EXPECT_EQ(file->ReadTimeField("Time").GetSeconds(), 1);
    EXPECT_EQ(file->ReadTimeRangeField("Span").stop.GetSeconds(), 2);
    EXPECT_EQ(file->ReadTimeField("Missing").GetTicks(), 0);
}

TEST(FieldReadingBinary, ArrayOfAnotherTypeStaysTheNextValue) {
    OpenedFile file({{"Mixed", {std::vector<std::int32_t>{1, 2}}}}, {});
    ASSERT_TRUE(file->OpenField("Mixed"));
    EXPECT_THAT(file->NextDoubleArray(), IsEmpty());
    EXPECT_EQ(file->PeekTypeCode(), 'i');
    EXPECT_THAT(file->NextIntArray(), ElementsAre(1, 2));
    EXPECT_EQ(file->PeekTypeCode(), 'S');
}

TEST(FieldReadingBinary, TinyNumbersReadAsZero) {
    OpenedFile file({{"Floats", {0x1p-126f, 0x1p-125f}}, {"Doubles", {0x1p-1022, -0x1p-1021}}}, {});
    ASSERT_TRUE(file->OpenField("Floats"));
    EXPECT_EQ(file->NextFloat(), 0);
    EXPECT_EQ(file->NextFloat(), 0x1p-125f);
    ASSERT_TRUE(file->OpenField("Doubles"));
    EXPECT_EQ(file->NextDouble(), 0);
    EXPECT_EQ(file->NextDouble(), -0x1p-1021);
}

TEST(FieldReadingBinary, TimesOfOldFilesAreSeconds) {
    OpenedFile file({{"Time", {1.5}}}, {});
    EXPECT_EQ(file->ReadTimeField("Time").GetSeconds(), 1.5);
    OpenedFile old(BytesOf("; FBX 2.0.0 project file\nTime: 1.5\n"));
    EXPECT_EQ(old->ReadTimeField("Time").GetSeconds(), 1.5);
}

TEST(FieldReadingBinary, TimesOfNewerFilesMayBeTicks) {
    FbxWriteOptions options{.version = 7700};
    options.headerFields = {{"OtherFlags", {}, {{"TCDefinition", {0}}}}};
    for (const auto& [headerVersion, ticks] : {std::pair(1004, std::int64_t{141'120'000}), {1003, 431'190}}) {
        options.headerVersion = headerVersion;
        OpenedFile file({{"Time", {std::int64_t{141'120'000}}}}, options);
        ASSERT_TRUE(file.isOpen) << file.Message();
        EXPECT_NEAR(static_cast<double>(file->ReadTimeField("Time").GetTicks()), static_cast<double>(ticks),
                    20);
    }
}

}  // namespace
}  // namespace fbxkit::test
