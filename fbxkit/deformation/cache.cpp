#include "fbxkit/deformation/cache.h"

#include "components/cache/cache.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/manager/manager.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {FbxCache::kCacheFileName, "CacheFileName", kKStringType},
    {FbxCache::kCacheAbsoluteFileName, "CacheAbsoluteFileName", kKStringType},
    {FbxCache::kCacheFileType, "CacheFileType", kEnumType, FbxCache::Format::kUnknown},
};

// Formats

/// A point cache, which has a single channel without a name.
class FbxCachePc2File final : public FbxCacheFile {
public:
    std::int32_t GetChannelIndex(std::string_view) override { return 0; }
};

/// Opens a point cache after a look at its header, behind which the samples of all points follow.
Owned<FbxCacheFile> OpenPointCache(const FbxCache&, std::string_view path) {
    struct {
        char signature[12];  // the last character may be any
        std::int32_t version;
        std::int32_t pointCount;
        float startFrame;
        float sampleRate;
        std::int32_t sampleCount;
    } header;
    FbxFile file;
    if (!file.OpenPath(path, kFileRead) || file.Read(&header, sizeof header) != sizeof header) return nullptr;
    const bool isKnown = std::string_view(header.signature, 11) == "POINTCACHE2" && header.version == 1;
    const bool hasSamples = header.pointCount > 0 && header.sampleRate > 0 && header.sampleCount > 0;
    return isKnown && hasSamples ? MakeOwned<FbxCachePc2File>() : nullptr;
}

struct FbxCacheMcFile final : FbxCacheFile {
    std::int32_t GetChannelIndex(std::string_view name) override { return cache.GetChannelIndex(name); }

    awCache cache;
};

Owned<FbxCacheFile> OpenChannelCache(const FbxCache&, std::string_view path) {
    Owned<FbxCacheMcFile> file = MakeOwned<FbxCacheMcFile>();
    if (!file->cache.OpenForRead(FbxPathChangeExtension(path, ".xml"))) return nullptr;
    return file;
}

Owned<FbxCacheFile> OpenAlembic(const FbxCache& cache, std::string_view path) {
    const FbxCacheFileOpener open = cache.GetManager()->GetService<FbxCacheFormats>().openAlembic;
    return open ? open(*cache.GetManager(), path) : nullptr;
}

constexpr struct {
    const char* extension;
    Owned<FbxCacheFile> (*open)(const FbxCache& cache, std::string_view path);
} kFormats[] = {{}, {".pc2", &OpenPointCache}, {".xml", &OpenChannelCache}, {".abc", &OpenAlembic}};

void Report(FbxResultStatus* status, const char* message) {
    if (status) status->SetCodeFormatted(kStatusFailure, "%s", message);
}

}  // namespace

void FbxCache::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxCache>(kProperties);
}

/// The format as an index into the table of formats; 0 for an unknown one.
std::size_t FbxCache::GetFormatIndex() const {
    const auto format = static_cast<std::size_t>(CacheFileType().Get());
    return format < std::size(kFormats) ? format : 0;
}

bool FbxCache::OpenFileForRead(FbxResultStatus* status) {
    if (status) status->Clear();
    const std::size_t format = GetFormatIndex();
    if (format == 0) {
        Report(status, "Invalid/unspecified cache format");
        return false;
    }
    if (files[format]) return true;
    const FbxUtf8String path = FindFile(kFormats[format].extension, status);
    if (!path.IsEmpty()) files[format] = kFormats[format].open(*this, path);
    return files[format] != nullptr;
}

/// The absolute name or else, from the current folder, the relative one. A name counts when there is a file
/// that has it with the extension of the format, whatever the extension in the name.
FbxUtf8String FbxCache::FindFile(std::string_view extension, FbxResultStatus* status) const {
    const FbxUtf8String names[] = {CacheAbsoluteFileName().Get(), CacheFileName().Get()};
    const FbxUtf8String wanted[] = {FbxPathChangeExtension(names[0], extension),
                                    FbxPathGetFull(FbxPathChangeExtension(names[1], extension))};
    for (std::size_t i = 0; i < std::size(names); ++i) {
        const bool namesFile = !FbxPathGetFileName(names[i]).IsEmpty();  // and not just a folder
        if (namesFile && FbxFileExists(wanted[i])) return i == 0 ? names[0] : FbxPathGetFull(names[1]);
    }
    Report(status, FbxUtf8StringConcat("Cache file not found: ", wanted[0], ", ", wanted[1]).GetText());
    return {};
}

std::int32_t FbxCache::GetChannelIndex(std::string_view name, FbxResultStatus* status) const {
    const std::size_t format = GetFormatIndex();
    if (format == 0) return -1;
    if (!files[format]) {
        Report(status, "Cache file not open!");
        return -1;
    }
    if (status) status->Clear();
    return name.empty() ? 0 : files[format]->GetChannelIndex(name);
}

bool FbxCache::GetChannelInterpretation(std::int32_t index, FbxUtf8String& text,
                                        FbxResultStatus* status) const {
    const std::size_t format = GetFormatIndex();
    if (CacheFileType().Get() != Format::kChannelCache) {
        Report(status, "Invalid/unspecified cache format");
        return false;
    }
    if (!files[format]) {
        Report(status, "Cache file not opened");
        return false;
    }
    const auto channels = static_cast<const FbxCacheMcFile&>(*files[format]).cache.GetChannels();
    if (index < 0 || index >= std::ssize(channels)) {
        if (status) status->SetCode(kStatusIndexOutOfRange);
        return false;
    }
    if (status) status->Clear();
    text = channels[index].interpretation;
    return true;
}

void FbxCache::CloseFile() {
    files[GetFormatIndex()] = nullptr;
}

}  // namespace fbxkit
