#include <algorithm>

#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cache.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/fileio/fbx/fields/keywords.h"
#include "fbxkit/fileio/fbx/objects/cluster_fields.h"
#include "fbxkit/fileio/fbx/objects/geometry_readers.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/foundation/path.h"

namespace fbxkit {
namespace {

constexpr std::string_view kClusterModes[] = {"Normalize", "Additive", "Total1"};
constexpr std::string_view kSkinningTypes[] = {"Rigid", "Linear", "DualQuaternion", "Blend"};

FbxTransformMatrix ReadTransform(FbxFieldFile& file, std::string_view name) {
    return ReadMatrixField(file, name).ToTransform();
}

}  // namespace

FbxMatrix4 ReadMatrixField(FbxFieldFile& file, std::string_view name) {
    FbxMatrix4 matrix;
    if (file.FieldCount(name) == 0) return matrix;
    const std::span<const double> values = file.ReadArrayField<double>(name);
    const std::span<double, 16> cells(matrix.AsDoubles(), 16);
    const std::size_t count = std::min(values.size(), cells.size());
    std::fill(std::copy_n(values.begin(), count, cells.begin()), cells.end(), 0.0);
    return matrix;
}

void ReadClusterFields(FbxFieldFile& file, FbxCluster& cluster) {
    cluster.SetMode(ReadKeyword<FbxClusterMode>(file, "Mode", kClusterModes));
    if (file.OpenField("UserData")) {
        const std::string_view id = file.NextString();
        cluster.SetUserDataPair(id, file.NextString());
        file.CloseField();
    }
    // Files have the other matrices relative to that of the link.
    const FbxTransformMatrix link = ReadTransform(file, "TransformLink");
    cluster.SetTransformLink(link);
    cluster.SetTransform(link.Product(ReadTransform(file, "Transform")));
    file.ForEachField("AssociateModel", [&] {
        cluster.SetAssociateModelName(file.NextString());
        const FbxFieldBlock block(file);
        if (block && file.FieldCount("Transform") != 0) {
            cluster.SetAssociateModelTransform(link.Product(ReadTransform(file, "Transform")));
        }
    });
    if (file.FieldCount("TransformParent") != 0) {
        cluster.SetTransformParent(ReadTransform(file, "TransformParent"));
    }
}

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
    if (engine.FindFileNearby(path, cache.CacheFileName().Get())) {
        cache.CacheAbsoluteFileName().Set(FbxPathGetFull(path));
    }
    return true;
}

}  // namespace fbxkit
