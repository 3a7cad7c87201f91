#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

/// Names the files that hold the points of a deformed geometry for each frame.
class FbxCache : public FbxObject {
    FBX_OBJECT_CLASS(FbxCache, FbxObject)
public:
    enum class Format : std::int32_t { kUnknown = 0, kPointCache2 = 1, kChannelCache = 2, kAlembic = 3 };

    enum PropertyId {
        kCacheFileName = FbxObject::kPropertyEnd,
        kCacheAbsoluteFileName,
        kCacheFileType,
        kPropertyEnd
    };
    /// As seen from the document.
    FbxPropertyT<FbxUtf8String> CacheFileName() const { return Property<FbxUtf8String>(kCacheFileName); }
    FbxPropertyT<FbxUtf8String> CacheAbsoluteFileName() const {
        return Property<FbxUtf8String>(kCacheAbsoluteFileName);
    }
    FbxPropertyT<Format> CacheFileType() const { return Property<Format>(kCacheFileType); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
