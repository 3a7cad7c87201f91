// Files that were cut, or made to do harm: they end quickly, with a status or with the
// damaged data missing, and never take memory that the file doesn't account for.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <random>

#include "fbxkit/foundation/allocator.h"
#include "tests/fbx_fields/opened_file.h"
#include "tests/support/read_everything.h"

namespace fbxkit::test {
namespace {

std::size_t largestBlock = 0;

/// Notes the largest block that is asked for.
class WatchedMemory {
public:
    WatchedMemory() {
        largestBlock = 0;
        FbxSetMallocHook([](std::size_t size) {
            largestBlock = std::max(largestBlock, size);
            return std::malloc(size);
        });
    }
    ~WatchedMemory() { FbxSetMallocHook(FbxGetDefaultMalloc()); }
};

std::vector<FbxField> SomeFields() {
    return {{"Objects",
             {},
             {{"Geometry",
               {std::int64_t{1}, "Geometry::A", "Mesh"},
               {{"Vertices", {std::vector<double>(100, 1.5)}}}},
              {"Video", {FbxBlob(300, std::byte{3})}, {{"Edges", {std::vector<std::int32_t>(50, 7)}}}}}},
            {"Takes", {"None", 1.5f, 3}}};
}

std::size_t Find(const std::vector<std::byte>& bytes, std::string_view text) {
    const std::string_view all(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    const std::size_t at = all.find(text);
    EXPECT_NE(at, std::string_view::npos) << text;
    return at;
}

void Patch(std::vector<std::byte>& bytes, std::size_t at, std::uint32_t number) {
    std::memcpy(&bytes.at(at), &number, sizeof number);
}

class DamagedFiles : public testing::Test {
protected:
    // The head of a narrow record: end offset, value count, size of the values, name length.
    static constexpr std::size_t kEnd = 13, kCount = 9, kSize = 5;
    static constexpr std::size_t kTrailerSize = 160;

    WatchedMemory watched;
    std::vector<std::byte> whole = WriteFbxFile(SomeFields());
};

TEST_F(DamagedFiles, CutAnywhere) {
    for (const FbxWriteOptions& options : kEveryFbxEncoding) {
        whole = WriteFbxFile(SomeFields(), options);
        for (std::size_t size = 0; size < whole.size(); size += size < 200 ? 1 : 7) {
            OpenedFile file({whole.begin(), whole.begin() + static_cast<std::ptrdiff_t>(size)});
            if (file.isOpen) ReadEverything(file.file);
            EXPECT_NE(file.isOpen, !file.status.IsSuccess()) << options.name << " cut at " << size;
            // Only the trailer may be missing. ASCII and encrypted files can't tell.
            const bool isShort = size + kTrailerSize < whole.size();
            if (!options.isAscii && !options.isEncrypted && isShort) {
                EXPECT_FALSE(file.isOpen) << options.name << " cut at " << size;
            }
        }
    }
}

TEST_F(DamagedFiles, ChangedAnywhere) {
    std::mt19937 random(1);
    for (const FbxWriteOptions& options : kEveryFbxEncoding) {
        whole = WriteFbxFile(SomeFields(), options);
        for (int round = 0; round < 2000; ++round) {
            std::vector<std::byte> bytes = whole;
            for (int i = 0; i < 3; ++i) bytes[random() % bytes.size()] = static_cast<std::byte>(random());
            OpenedFile file(std::move(bytes));
            if (file.isOpen) ReadEverything(file.file);
        }
    }
    EXPECT_LT(largestBlock, 2'000'000U);
}

TEST_F(DamagedFiles, OffsetsThatDoNotGrow) {
    const std::size_t objects = Find(whole, "Objects");
    const std::size_t takes = Find(whole, "Takes");
    struct Case {
        std::size_t record;
        std::size_t end;
    };
    for (const Case& c : {Case{takes, takes - kEnd}, Case{takes, takes + 4}, Case{takes, objects - kEnd},
                          Case{takes, 1}, Case{objects, whole.size()}, Case{objects, 0xFFFFFFFF}}) {
        std::vector<std::byte> bytes = whole;
        Patch(bytes, c.record - kEnd, static_cast<std::uint32_t>(c.end));
        OpenedFile file(std::move(bytes));
        EXPECT_FALSE(file.isOpen);
        EXPECT_EQ(file.status.GetCode(), kStatusInvalidFile);
    }
}

TEST_F(DamagedFiles, ABlockDoesNotReachIntoTheNext) {
    std::vector<std::byte> bytes = whole;
    const std::size_t vertices = Find(bytes, "Vertices");
    Patch(bytes, vertices - kEnd, static_cast<std::uint32_t>(Find(bytes, "Takes") - kEnd));
    OpenedFile file(std::move(bytes));
    ASSERT_TRUE(file.isOpen);
    const FbxFieldBlock objects(file.file, "Objects");
    ASSERT_TRUE(file->OpenField("Geometry"));
    EXPECT_FALSE(file->EnterBlock());
    EXPECT_EQ(file.status.GetCode(), kStatusInvalidFile);
    EXPECT_EQ(file->FieldCount("Video"), 1) << "still in the block around it";
}

TEST_F(DamagedFiles, CountsBeyondWhatIsThere) {
    const std::size_t takes = Find(whole, "Takes");
    for (const std::size_t number : {kCount, kSize}) {
        for (const std::uint32_t value : {1000U, 0x7FFFFFFFU, 0xFFFFFFFFU}) {
            std::vector<std::byte> bytes = whole;
            Patch(bytes, takes - number, value);
            EXPECT_FALSE(OpenedFile(std::move(bytes)).isOpen);
        }
    }
    EXPECT_LT(largestBlock, 200'000U);
}

TEST_F(DamagedFiles, ArraysThatClaimMoreThanTheyHold) {
    const std::size_t array = Find(whole, "Vertices") + 9;  // behind the type code
    enum { kElements = 0, kEncoding = 4, kStored = 8 };
    struct Case {
        std::size_t number;
        std::uint32_t value;
    };
    for (const Case& c : {Case{kElements, 0x0FFFFFFF}, Case{kElements, 0xFFFFFFFF}, Case{kElements, 99},
                          Case{kElements, 101}, Case{kElements, 0}, Case{kEncoding, 0}, Case{kEncoding, 2},
                          Case{kStored, 5}, Case{kStored, 0x7FFFFFFF}}) {
        std::vector<std::byte> bytes = whole;
        Patch(bytes, array + c.number, c.value);
        OpenedFile file(std::move(bytes));
        ASSERT_TRUE(file.isOpen);
        const FbxFieldBlock objects(file.file, "Objects");
        const FbxFieldBlock geometry(file.file, "Geometry");
        std::vector<double> elements(5);
        const bool isRead = geometry && file->OpenField("Vertices") && file->NextArrayInto(elements);
        EXPECT_FALSE(isRead) << c.number << ' ' << c.value;
    }
    EXPECT_LT(largestBlock, 200'000U);
}

TEST_F(DamagedFiles, ClosingFieldWithANameBehindTheEnd) {
    std::vector<std::byte> bytes = whole;
    bytes.resize(Find(bytes, "FileId"));
    std::fill_n(bytes.end() - kEnd, kEnd, std::byte{0});
    bytes.back() = std::byte{255};  // the name's length
    EXPECT_FALSE(OpenedFile(std::move(bytes)).isOpen);
    EXPECT_LT(largestBlock, 200'000U);
}

TEST_F(DamagedFiles, DeepNestingAndManyTrailers) {
    std::string text = "; FBX 7.4.0 project file\n";
    for (int i = 0; i < 200'000; ++i) text += "A:{";
    OpenedFile ascii(BytesOf(text));
    ASSERT_TRUE(ascii.isOpen);
    int depth = 0;
    while (ascii->OpenField("A") && ascii->EnterBlock() && depth < 1000) ++depth;
    EXPECT_EQ(depth, 1000);

    std::vector<std::vector<FbxField>> sections(20'000);
    OpenedFile binary(WriteFbxSections(sections));
    EXPECT_TRUE(binary.isOpen);
    EXPECT_EQ(binary->ExtraSectionCount(), 19'999);
}

TEST_F(DamagedFiles, LongLinesOfBlanksAndManyNames) {
    std::string text = "; FBX 7.4.0 project file\nA: ";
    for (int i = 0; i < 300'000; ++i) text += "1 ";
    text += '\n';
    for (int i = 0; i < 100'000; ++i) text += "N" + std::to_string(i) + ":\n";
    OpenedFile file(BytesOf(text));
    ASSERT_TRUE(file->OpenField("A"));
    EXPECT_EQ(file->ValueCount(), 300'000);
    EXPECT_EQ(file->FieldCount("n99999"), 1);
}

}  // namespace
}  // namespace fbxkit::test
