#include "fbxkit/attributes/cached_effect.h"

#include "fbxkit/deformation/cache.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxCachedEffect::kCategory, .name = "Category", .type = kEnumType, .value = 3},
};

}  // namespace

void FbxCachedEffect::ConstructProperties(FbxPropertyTable& table) {
    FbxNodeAttribute::ConstructProperties(table);
    table.DefineProperties<FbxCachedEffect>(kProperties);
}

bool FbxCachedEffect::SetCache(FbxCache* cache, std::int32_t category) {
    const bool isCategorySet = Category().Set(category);
    if (!cache) return isCategorySet;
    RemoveCaches();
    return ConnectSrcObject(cache);
}

FbxCache* FbxCachedEffect::GetCache() const {
    return GetSrcObject<FbxCache>();
}

void FbxCachedEffect::RemoveCaches() {
    RootProperty().DisconnectAllSrcObjects<FbxCache>();
}

FbxObject& FbxCachedEffect::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxNodeAttribute::Copy(other);
    const auto& effect = static_cast<const FbxCachedEffect&>(other);
    SetCache(effect.GetCache(), effect.GetCategory());
    return *this;
}

}  // namespace fbxkit
