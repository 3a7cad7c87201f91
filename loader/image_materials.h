#pragma once

#include <span>

#include "fbxkit/foundation/allocator.h"
#include "loader/meshloom.h"

namespace fbxkit {

class FbxMemoryImage;
class FbxSurfaceMaterial;

/// The materials of an image: each that a mesh uses, once, in the order in which they are met.
class FbxMaterialTable {
public:
    /// Materials beyond the capacity get no record.
    FbxMaterialTable(FbxMemoryImage& image, int capacity);

    /// What the image calls a material; -1 for null.
    static std::int32_t GetId(const FbxSurfaceMaterial* material);
    void Add(const FbxSurfaceMaterial& material);

private:
    FbxMemoryImage& image;
    std::span<FbxMemoryMaterial> records;
    HashSet<std::int32_t> ids;
};

/// The colour times the factor, zero unless the material has both; and the first image file of the colour.
void readFbxMaterialChannel(const FbxSurfaceMaterial& material, const char* colourName,
                            const char* factorName, FbxMemoryMaterialChannel& channel);

}  // namespace fbxkit
