#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

class FbxKitManager;

/// A file that a cache object has open: one derived class for each format.
class FbxCacheFile {
public:
    virtual ~FbxCacheFile() = default;
    /// The index of the channel with this name; -1 when there is none.
    virtual std::int32_t GetChannelIndex(std::string_view name) = 0;
};

/// Opens a file of one format. Null for a file that can't be read.
using FbxCacheFileOpener = Owned<FbxCacheFile> (*)(FbxKitManager& manager, std::string_view path);

/// The formats whose readers lie on higher floors: a service of the manager.
struct FbxCacheFormats {
    FbxCacheFileOpener openAlembic = nullptr;
};

}  // namespace fbxkit
