#include "fbxkit/object/temporary_file_store.h"

#include <gtest/gtest.h>

#include "tests/support/test_classes.h"

namespace fbxkit {
namespace {

class Hair final : public FbxObject, public FbxStoredContent {
    FBX_OBJECT_CLASS(Hair, FbxObject)
public:
    std::vector<int> strands;
    FbxContentStore* store = nullptr;

    FbxContentStore* GetContentStore() const override { return store; }
    void ContentClear() override { strands.clear(); }
    bool ContentWriteTo(FbxStreamBase& stream) const override {
        const std::int64_t size = std::ssize(strands);
        stream.Write(&size, sizeof size);
        return stream.Write(strands.data(), size * 4) == size * 4;
    }
    bool ContentReadFrom(FbxStreamBase& stream) override {
        std::int64_t size = 0;
        stream.Read(&size, sizeof size);
        strands.resize(static_cast<std::size_t>(size));
        return stream.Read(strands.data(), size * 4) == size * 4;
    }
};

TEST(TemporaryFileStore, KeepsContentUntilItIsNeeded) {
    using enum FbxObject::ContentResult;
    test::TestContext context;
    test::RegisterClass<Hair>({"Hair", "Hair"}, FbxObject::ClassId());
    FbxTempFileObjectStore store;
    Hair* hairs[2];
    for (int i = 0; i < 2; ++i) {
        hairs[i] = Hair::Create(&context, "");
        hairs[i]->store = &store;
        hairs[i]->strands = {i, 7};
    }
    for (int round = 0; round < 2; ++round) {
        for (Hair* hair : hairs) {
            EXPECT_EQ(hair->UnloadContent(), kDone);
            EXPECT_TRUE(hair->strands.empty());
        }
        for (int i = 0; i < 2; ++i) {
            EXPECT_EQ(hairs[i]->LoadContent(), kDone);
            EXPECT_EQ(hairs[i]->strands, (std::vector{i + round, 7}));
            ++hairs[i]->strands[0];
        }
    }
    EXPECT_FALSE(store.UnloadContent(*FbxObject::Create(&context, "has none")));
    store.Reset();
    EXPECT_FALSE(store.LoadContent(*hairs[0]));
}

}  // namespace
}  // namespace fbxkit
