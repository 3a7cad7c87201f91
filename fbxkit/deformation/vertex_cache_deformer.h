#pragma once

#include "fbxkit/deformation/deformer.h"

namespace fbxkit {

class FbxCache;

/// Replays the points of a geometry from a cache, its source.
class FbxVertexCacheDeformer : public FbxDeformer {
    FBX_OBJECT_CLASS(FbxVertexCacheDeformer, FbxDeformer)
public:
    FbxDeformerType GetDeformerType() const override { return FbxDeformerType::kVertexCache; }

    /// Replays another cache instead of the former one. Null changes nothing.
    void SetCache(FbxCache* cache);
    FbxCache* GetCache() const;

    /// Takes over the values of another deformer and replays the same cache object.
    FbxObject& Copy(const FbxObject& other) override;

    /// The meaning of a cache's channel. The last two have no names in the property's list.
    enum class Channel : std::int32_t {
        kPositions = 0,
        kNormals = 1,
        kUVs = 2,
        kUserDefined = 3,
        kTangents = 3,
        kBinormals = 4
    };
    enum PropertyId {
        kChannelName = FbxDeformer::kPropertyEnd,
        kActive,
        kCacheSet,
        kChannelType,
        kPropertyEnd
    };
    FbxPropertyT<FbxUtf8String> ChannelName() const { return Property<FbxUtf8String>(kChannelName); }
    FbxPropertyT<bool> Active() const { return Property<bool>(kActive); }
    /// The group of channels that the channel belongs to.
    FbxPropertyT<FbxUtf8String> CacheSet() const { return Property<FbxUtf8String>(kCacheSet); }
    FbxPropertyT<Channel> ChannelType() const { return Property<Channel>(kChannelType); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
