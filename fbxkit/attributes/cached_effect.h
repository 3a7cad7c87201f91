#pragma once

#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {

class FbxCache;

/// Plays an effect, such as particles or a fluid, from the files of a cache.
class FbxCachedEffect : public FbxNodeAttribute {
    FBX_OBJECT_CLASS(FbxCachedEffect, FbxNodeAttribute)
public:
    /// Sets the category and the cache; former caches are disconnected. With null, only the category is set.
    /// False when nothing changed.
    bool SetCache(FbxCache* cache, std::int32_t category);
    /// Null when the effect has no cache.
    FbxCache* GetCache() const;
    void RemoveCaches();
    /// The kind of effect: a number that only applications understand, taken over from the file.
    std::int32_t GetCategory() const { return Category().Get(); }

    /// Takes over the properties of another effect, and its cache, which both then share.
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
