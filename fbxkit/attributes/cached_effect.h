#pragma once

#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {

class FbxCache;

/// Plays an effect, such as particles, that a cache holds.
class FbxCachedEffect : public FbxNodeAttribute {
    FBX_OBJECT_CLASS(FbxCachedEffect, FbxNodeAttribute)
public:
    /// The cache takes the place of all others. Null only sets the category.
    bool SetCache(FbxCache* cache, std::int32_t category);
    FbxCache* GetCache() const;
    void RemoveCaches();
    /// A number as files state it.
    std::int32_t GetCategory() const { return Category().Get(); }

    /// The copy plays from the same cache.
    FbxObject& Copy(const FbxObject& other) override;

    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kCachedEffect; }
    const char* GetTypeName() const override { return GetObjectFlags(kSavable) ? "CachedEffect" : "Null"; }
    FbxStringListT GetTypeFlags() const override {
        return {GetObjectFlags(kSavable) ? "Cached_Effect" : "Null"};
    }

    enum PropertyId { kCategory = FbxNodeAttribute::kPropertyEnd, kPropertyEnd };
    FbxPropertyT<std::int32_t> Category() const { return Property<std::int32_t>(kCategory); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
