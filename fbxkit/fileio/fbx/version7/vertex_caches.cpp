#include "fbxkit/fileio/fbx/version7/vertex_caches.h"

#include <algorithm>

#include "fbxkit/deformation/cache.h"
#include "fbxkit/deformation/vertex_cache_deformer.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// Sets the type that a word in the text names. When there are several, the first one counts that would
/// change something.
void SetChannelType(FbxVertexCacheDeformer& deformer, const FbxUtf8String& interpretation) {
    using enum FbxVertexCacheDeformer::Channel;
    constexpr struct {
        const char* word;
        FbxVertexCacheDeformer::Channel type;
    } kTypes[] = {
        {"position", kPositions}, {"normal", kNormals},     {"uv", kUVs},
        {"tangent", kTangents},   {"binormal", kBinormals},
    };
    const bool isBinormal = interpretation.Find("binormal") >= 0;
    for (const auto& [word, type] : kTypes) {
        if (interpretation.Find(word) < 0 || (type == kNormals && isBinormal)) continue;
        if (deformer.ChannelType().Get() == type) continue;
        deformer.ChannelType().Set(type);
        return;
    }
}

}  // namespace

void FindCacheChannelTypes(FbxScene& scene) {
    auto& budget = scene.GetManager()->GetService<FbxLoadBudget>();
    const auto canRead = [&](std::int64_t byteCount) {  // any number of caches may share one large file
        constexpr std::int64_t kNanosecondsPerByte = 20;
        return budget.SpendTime(kNanosecondsPerByte * byteCount, "contents of vertex caches");
    };
    for (FbxCache* cache : scene.GetSrcObjects<FbxCache>()) {
        const auto deformers = cache->GetDstObjects<FbxVertexCacheDeformer>();
        if (deformers.empty() || cache->CacheFileType().Get() != FbxCache::Format::kChannelCache) continue;
        std::int64_t size = 0;
        for (const FbxUtf8String& path : {cache->CacheAbsoluteFileName().Get(), cache->CacheFileName().Get()})
            size = std::max(size, FbxFileGetSize(FbxPathChangeExtension(path, ".xml")));
        if (!canRead(size)) continue;
        if (!cache->OpenFileForRead()) continue;
        for (FbxVertexCacheDeformer* deformer : deformers) {
            FbxUtf8String interpretation;
            const std::int32_t channel = cache->GetChannelIndex(deformer->ChannelName().Get());
            if (deformer->GetCache() != cache || !cache->GetChannelInterpretation(channel, interpretation))
                continue;
            if (canRead(interpretation.GetLength())) SetChannelType(*deformer, interpretation.ToLower());
        }
        cache->CloseFile();
    }
}

}  // namespace fbxkit
