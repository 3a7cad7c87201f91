#include "fbxkit/deformation/cache.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {FbxCache::kCacheFileName, "CacheFileName", kKStringType},
    {FbxCache::kCacheAbsoluteFileName, "CacheAbsoluteFileName", kKStringType},
    {FbxCache::kCacheFileType, "CacheFileType", kEnumType, FbxCache::Format::kUnknown},
};

}  // namespace

void FbxCache::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties(kProperties);
}

}  // namespace fbxkit
