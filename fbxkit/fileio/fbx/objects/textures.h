#pragma once

namespace fbxkit {

class FbxFieldFile;
class FbxTexture;

/// Reads the offset, the scaling, the alpha source and the cropping of a texture from the current block.
/// Fields that aren't there change nothing.
void ReadTexturePlacement(FbxFieldFile& file, FbxTexture& texture);

}  // namespace fbxkit
