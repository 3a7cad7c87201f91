#include "fbxkit/shading/video.h"

#include "fbxkit/shading/file_texture.h"

namespace fbxkit {

void FbxVideo::Construct(FbxObject* prototype) {
    FbxMediaClip::Construct(prototype);
    if (const FbxVideo* video = prototype ? prototype->As<FbxVideo>() : nullptr) useMipMap = video->useMipMap;
}

FbxObject& FbxVideo::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxMediaClip::Copy(other);
    useMipMap = static_cast<const FbxVideo&>(other).useMipMap;
    return *this;
}

// The textures aren't asked to tell their videos in turn: files can chain up any number of these. The path
// may be the name of a texture, which isn't written then.

bool FbxVideo::SetPath(FbxTextView path) {
    if (!FbxMediaClip::SetPath(path)) return false;
    for (FbxFileTexture* texture : GetDstObjects<FbxFileTexture>()) {
        if (texture->names.file != path) texture->names.file = path;
    }
    return true;
}

bool FbxVideo::SetRelativePath(FbxTextView path) {
    if (!FbxMediaClip::SetRelativePath(path)) return false;
    for (FbxFileTexture* texture : GetDstObjects<FbxFileTexture>()) {
        if (texture->names.relativeFile != path) texture->names.relativeFile = path;
    }
    return true;
}

void FbxVideo::Reset() {
    FbxMediaClip::Reset();
    useMipMap = false;
}

}  // namespace fbxkit
