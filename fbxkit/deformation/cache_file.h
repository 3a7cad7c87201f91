#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// What a cache object has open: one class for each format.
class FbxCacheFile {
public:
    virtual ~FbxCacheFile() = default;
    /// -1 when there is none of that name.
    virtual std::int32_t GetChannelIndex(std::string_view name) = 0;
};

/// Null for a file that can't be read.
using FbxCacheFileOpener = Owned<FbxCacheFile> (*)(std::string_view path);

/// The formats of higher floors, a service of the manager.
struct FbxCacheFormats {
    FbxCacheFileOpener openAlembic = nullptr;
};

}  // namespace fbxkit
