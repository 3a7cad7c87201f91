#pragma once

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxReadEngine;

/// Completes the paths of image files once all objects are read: of textures, and of cameras and lights,
/// which only name a media clip. `clips` has the paths of clips by their names, for files up to version
/// 5.7, which list them apart from the textures.
void ResolveTextureFileNames(FbxReadEngine& engine, const HashMap<FbxUtf8String, FbxUtf8String>& clips = {});

}  // namespace fbxkit
