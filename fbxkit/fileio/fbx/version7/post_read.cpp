#include "fbxkit/fileio/fbx/post_read.h"
#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/conversion/legacy_scene.h"
#include "fbxkit/deformation/cache.h"
#include "fbxkit/deformation/vertex_cache_deformer.h"
#include "fbxkit/fileio/fbx/objects/legacy_shapes.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

void ResolveAnimatedTransforms(FbxScene& scene) {
    for (FbxAnimCurveNode* curveNode : scene.GetSrcObjects<FbxAnimCurveNode>()) {
        if (curveNode->RootProperty().GetDstPropertyCount() != 1) continue;
        curveNode->SetTransformKindFromProperty(curveNode->RootProperty().GetDstProperty());
    }
}

void AddMissingLayers(FbxScene& scene) {
    for (FbxAnimStack* stack : scene.GetSrcObjects<FbxAnimStack>()) {
        if (stack->GetSrcObjectCount<FbxAnimLayer>() != 0) continue;
        stack->ConnectSrcObject(FbxAnimLayer::CreateInContainer(&scene, "Base Layer"));
    }
}

/// Of several words in the text, the first counts that would change something.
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

/// Deformers name a channel of their cache. Channel caches say what it holds.
void FindChannelTypes(FbxScene& scene) {
    std::int64_t bytesLeft = 256 << 20;  // any number of caches may share one large file
    for (FbxCache* cache : scene.GetSrcObjects<FbxCache>()) {
        const auto deformers = cache->GetDstObjects<FbxVertexCacheDeformer>();
        if (deformers.empty() || cache->CacheFileType().Get() != FbxCache::Format::kChannelCache) continue;
        for (const FbxUtf8String& path : {cache->CacheAbsoluteFileName().Get(), cache->CacheFileName().Get()})
            bytesLeft -= FbxFileGetSize(FbxPathChangeExtension(path, ".xml"));
        if (bytesLeft < 0) return;
        if (!cache->OpenFileForRead()) continue;
        for (FbxVertexCacheDeformer* deformer : deformers) {
            FbxUtf8String interpretation;
            const std::int32_t channel = cache->GetChannelIndex(deformer->ChannelName().Get());
            if (deformer->GetCache() != cache || !cache->GetChannelInterpretation(channel, interpretation))
                continue;
            SetChannelType(*deformer, interpretation.ToLower());
            bytesLeft -= interpretation.GetLength();
            if (bytesLeft < 0) break;
        }
        cache->CloseFile();
    }
}

}  // namespace

void FbxV7ReadEngine::FinishScene() {
    ResolveAnimatedTransforms(*scene);
    AddMissingLayers(*scene);
    TakeOverViewers(*this);
    RenumberSwitchedCameras(*scene);
    FbxFixSkeletonInheritTypes(*scene);
    for (FbxTrimNurbsSurface* surface : scene->GetSrcObjects<FbxTrimNurbsSurface>()) {
        surface->RebuildTrimRegions();
    }
    if (options.shapes) ConvertLegacyShapes(*this);
    const int version = file.GetVersionNumber();
    if (version < 7200) MoveTextureAlphas(*scene);
    if (version <= 7200) {
        RenameLightAngles(*scene, false);
        for (FbxCharacter* character : scene->GetSrcObjects<FbxCharacter>()) character->UpgradeVersion();
    }
    if (version <= 7400) FbxTurnConstraintLinks(*scene);
    FindChannelTypes(*scene);
}

}  // namespace fbxkit
