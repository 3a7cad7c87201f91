#pragma once

#include <span>

#include "fbxkit/foundation/allocator.h"
#include "loader/meshloom.h"

namespace fbxkit {

class FbxFileTexture;
class FbxMemoryImage;
class FbxPropertyRef;
class FbxSurfaceMaterial;

/// Writes the material records of an image: one for each material that a mesh uses, in the order of first
/// use.
class FbxMaterialTable {
public:
    /// Makes room for so many records. Materials beyond them get none.
    FbxMaterialTable(FbxMemoryImage& image, int capacity);

    /// The id by which the image's triangles name a material; -1 for null.
    static std::int32_t GetId(const FbxSurfaceMaterial* material);
    /// Does nothing for a material that has its record.
    void Add(const FbxSurfaceMaterial& material);

private:
    FbxMemoryImage& image;
    std::span<FbxMemoryMaterial> records;
    HashSet<std::int32_t> ids;  // of the materials that have a record
};

/// The texture that an image has for a colour of a material: the first one there, be it in layers. Null when
/// there is none.
const FbxFileTexture* FbxFindShownTexture(const FbxPropertyRef& colour);

/// Fills a channel from two properties of the material: with the colour times the factor, for which
/// `otherwise` stands when the material has none, and with the absolute path of the colour's first texture
/// file. A channel without a colour stays as it is.
void readFbxMaterialChannel(const FbxSurfaceMaterial& material, const char* colourName,
                            const char* factorName, double otherwise, FbxMemoryMaterialChannel& channel);

}  // namespace fbxkit
