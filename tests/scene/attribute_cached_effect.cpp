// The cache behind an effect.
#include <gtest/gtest.h>

#include "fbxkit/attributes/cached_effect.h"
#include "fbxkit/deformation/cache.h"
#include "fbxkit/registration/kit.h"

namespace fbxkit {
namespace {

TEST(AttributeCachedEffect, HasOneCacheThatCopiesShare) {
    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxCache* first = FbxCache::Create(manager.get(), "first");
    FbxCache* second = FbxCache::Create(manager.get(), "second");
    auto* effect = FbxCachedEffect::Create(manager.get(), "effect");
    auto* copy = FbxCachedEffect::Create(manager.get(), "copy");
    EXPECT_EQ(effect->GetCache(), nullptr);

    effect->ConnectSrcObject(first);
    EXPECT_TRUE(effect->SetCache(second, 2));
    EXPECT_EQ(effect->GetSrcObjectCount<FbxCache>(), 1);
    EXPECT_TRUE(effect->SetCache(nullptr, 0));
    EXPECT_EQ(effect->GetCache(), second);
    EXPECT_EQ(effect->GetCategory(), 0);

    copy->SetCache(first, 1);
    copy->Copy(*effect);
    EXPECT_EQ(copy->GetCache(), second);
    EXPECT_EQ(copy->GetSrcObjectCount<FbxCache>(), 1);
    EXPECT_EQ(effect->GetCache(), second);
    effect->RemoveCaches();
    copy->Copy(*effect);
    EXPECT_EQ(copy->GetCache(), second);
}

TEST(AttributeCachedEffect, IsANullWhenItIsNotSaved) {
    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    auto* effect = FbxCachedEffect::Create(manager.get(), "effect");
    effect->SetObjectFlags(FbxObject::kSavable, false);
    EXPECT_STREQ(effect->GetTypeName(), "Null");
    EXPECT_EQ(effect->GetTypeFlags().GetStringAt(0), "Null");
}

}  // namespace
}  // namespace fbxkit
