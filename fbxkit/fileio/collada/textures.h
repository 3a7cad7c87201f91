#pragma once

#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

struct _xmlNode;

namespace fbxkit {

class FbxColladaContext;
class FbxFileTexture;

/// The image that a "texture" element refers to, directly or through the parameters in force. One object
/// serves all that use the image. Null when there is none.
FbxFileTexture* FbxColladaImportTexture(FbxColladaContext& context, const _xmlNode* texture);

/// The id of the image that a "surface" element shows; "" for none.
FbxUtf8String FbxColladaGetSurfaceImage(const _xmlNode* surface);

/// Decodes "%20" and the like. "" when a "%" has no two hexadecimal digits behind it.
FbxUtf8String FbxColladaUnescapeUrl(std::string_view url);

}  // namespace fbxkit
