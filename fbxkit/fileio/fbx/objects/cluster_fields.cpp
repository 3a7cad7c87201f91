#include "fbxkit/fileio/fbx/objects/cluster_fields.h"

#include <algorithm>

#include "fbxkit/deformation/cluster.h"
#include "fbxkit/fileio/fbx/fields/keywords.h"

namespace fbxkit {
namespace {

constexpr std::string_view kClusterModes[] = {"Normalize", "Additive", "Total1"};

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

}  // namespace fbxkit
