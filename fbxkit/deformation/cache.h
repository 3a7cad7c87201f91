#pragma once

#include <array>

#include "fbxkit/deformation/cache_file.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxResultStatus;

/// Names the files that hold the points of a deformed geometry for each frame, and reads what channels they
/// have. Set CacheAbsoluteFileName and CacheFileType, then open the file.
///
/// All operations act on the format that the properties name at the time. A status, which may be null, gets
/// what went wrong.
class FbxCache : public FbxObject {
    FBX_OBJECT_CLASS(FbxCache, FbxObject)
public:
    enum class Format : std::int32_t { kUnknown = 0, kPointCache2 = 1, kChannelCache = 2, kAlembic = 3 };

    // All of these act on the format that the properties name at the time. A status gets what went wrong.

    /// Opens the file; true as well when it is open already.
    bool OpenFileForRead(FbxResultStatus* status = nullptr);
    /// The index of the channel with this name, or of the first channel for an empty name. -1 when there is
    /// none.
    std::int32_t GetChannelIndex(std::string_view name, FbxResultStatus* status = nullptr) const;
    /// Stores what the channel's values mean, such as "positions". Only channel caches say so.
    bool GetChannelInterpretation(std::int32_t index, FbxUtf8String& text,
                                  FbxResultStatus* status = nullptr) const;
    void CloseFile();

    enum PropertyId {
        kCacheFileName = FbxObject::kPropertyEnd,
        kCacheAbsoluteFileName,
        kCacheFileType,
        kPropertyEnd
    };
    /// The path of the file as seen from the document.
    FbxPropertyT<FbxUtf8String> CacheFileName() const { return Property<FbxUtf8String>(kCacheFileName); }
    FbxPropertyT<FbxUtf8String> CacheAbsoluteFileName() const {
        return Property<FbxUtf8String>(kCacheAbsoluteFileName);
    }
    FbxPropertyT<Format> CacheFileType() const { return Property<Format>(kCacheFileType); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;

private:
    std::size_t GetFormatIndex() const;
    FbxUtf8String FindFile(std::string_view extension, FbxResultStatus* status) const;

    std::array<Owned<FbxCacheFile>, 4> files;  // those that are open, by format
};

}  // namespace fbxkit
