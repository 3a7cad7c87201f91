#include "fbxkit/deformation/vertex_cache_deformer.h"

#include "fbxkit/deformation/cache.h"

namespace fbxkit {
namespace {

constexpr const char* kChannels[] = {"Positions", "Normals", "UVs", "UserDefined"};

using Deformer = FbxVertexCacheDeformer;
constexpr FbxPropertyDefinition kProperties[] = {
    {Deformer::kChannelName, "ChannelName", kKStringType},
    {Deformer::kActive, "Active", kBoolType, true},
    {Deformer::kCacheSet, "CacheSet", kKStringType, "FbxCacheExport"},
    {Deformer::kChannelType, "ChannelType", kEnumType, Deformer::Channel::kPositions, 0, kChannels},
};

}  // namespace

void FbxVertexCacheDeformer::ConstructProperties(FbxPropertyTable& table) {
    FbxDeformer::ConstructProperties(table);
    table.DefineProperties<FbxVertexCacheDeformer>(kProperties);
}

void FbxVertexCacheDeformer::SetCache(FbxCache* cache) {
    if (!cache) return;
    RootProperty().DisconnectAllSrcObjects<FbxCache>();
    ConnectSrcObject(cache);
}

FbxCache* FbxVertexCacheDeformer::GetCache() const {
    return GetSrcObject<FbxCache>();
}

FbxObject& FbxVertexCacheDeformer::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxDeformer::Copy(other);
    SetCache(static_cast<const FbxVertexCacheDeformer&>(other).GetCache());
    return *this;
}

}  // namespace fbxkit
