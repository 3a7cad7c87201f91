#include <algorithm>

#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cache.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/fileio/fbx/fields/keywords.h"
#include "fbxkit/fileio/fbx/objects/cluster_fields.h"
#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/fileio/fbx/read_engine.h"

namespace fbxkit {
namespace {

constexpr std::string_view kSkinningTypes[] = {"Rigid", "Linear", "DualQuaternion", "Blend"};

}  // namespace

bool ReadCluster(FbxReadEngine& engine, FbxCluster& cluster) {
    engine.ReadObjectProperties(cluster);
    cluster.SetMultiLayerFlag(engine.file.ReadBoolField("MultiLayer"));
    ReadClusterFields(engine.file, cluster);
    Vector<std::int32_t> indices;
    Vector<double> weights;
    engine.file.ReadArrayField("Indexes", indices);
    engine.file.ReadArrayField("Weights", weights);
    cluster.SetIndexesAndWeights(std::move(indices), std::move(weights));
    return true;
}

bool ReadSkin(FbxReadEngine& engine, FbxSkin& skin) {
    constexpr int kFirstVersionWithTypes = 101;
    FbxFieldFile& file = engine.file;
    engine.ReadObjectProperties(skin);
    skin.SetMultiLayerFlag(file.ReadBoolField("MultiLayer"));
    skin.SetDeformAccuracy(file.ReadDoubleField("Link_DeformAcuracy", skin.GetDeformAccuracy()));
    if (file.ReadIntField("Version", 100) < kFirstVersionWithTypes) return true;
    skin.SetSkinningType(ReadKeyword<FbxSkinningType>(file, "SkinningType", kSkinningTypes));
    if (skin.GetSkinningType() != FbxSkinningType::kBlend) return true;
    Vector<std::int32_t> indices;
    Vector<double> weights;
    file.ReadArrayField("Indexes", indices);
    file.ReadArrayField("BlendWeights", weights);
    skin.SetBlendArrays(std::move(indices), std::move(weights));
    return true;
}

bool ReadBlendShapeChannel(FbxReadEngine& engine, FbxBlendShapeChannel& channel) {
    engine.ReadObjectProperties(channel);
    if (engine.file.FieldCount("FullWeights") == 0) return true;
    const std::span<const double> weights = engine.file.ReadArrayField<double>("FullWeights");
    channel.ResizeFullWeights(static_cast<int>(weights.size()));
    std::ranges::copy(weights, channel.GetFullWeights().begin());
    return true;
}

bool ReadCache(FbxReadEngine& engine, FbxCache& cache) {
    engine.ReadObjectProperties(cache);
    FbxUtf8String path = cache.CacheAbsoluteFileName().Get();
    if (engine.FindFileNearby(path, cache.CacheFileName().Get())) cache.CacheAbsoluteFileName().Set(path);
    return true;
}

}  // namespace fbxkit
