#pragma once

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxReadEngine;

/// Completes the paths of image files once all objects are read: of textures, and of cameras and lights,
/// which only name a media clip. `filesByMedia` has the paths by the names of clips, for files up to version
/// 5.7, which list them apart from the textures.
void ResolveTextureFileNames(FbxReadEngine& engine, HashMap<FbxUtf8String, FbxUtf8String> filesByMedia = {});

}  // namespace fbxkit
