#include "fbxkit/fileio/fbx/legacy/texture_files.h"

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/file_texture.h"

namespace fbxkit {

void ResolveTextureFileNames(FbxReadEngine& engine, const HashMap<FbxUtf8String, FbxUtf8String>& clips) {
    HashMap<FbxUtf8String, FbxUtf8String> filesByMedia = clips;
    for (FbxFileTexture* texture : engine.document.GetSrcObjects<FbxFileTexture>()) {
        const auto clip = clips.find(texture->GetMediaName());
        texture->SetFileName(clip == clips.end() ? FbxPathClean(texture->GetFileName()) : clip->second);
        const FbxUtf8String& path = texture->GetFileName();
        if (texture->GetRelativeFileName().IsEmpty() && !path.IsEmpty()) {
            texture->SetRelativeFileName(engine.file.RelativeToFolder(engine.file.ResolveInFolder(path)));
        }
        filesByMedia.emplace(texture->GetMediaName(), path);
    }
    filesByMedia.erase(std::string_view());

    // Cameras and lights name media.
    if (!engine.scene) return;
    const auto find = [&](const FbxUtf8String& media) {
        const auto found = filesByMedia.find(media);
        return found == filesByMedia.end() ? nullptr : &found->second;
    };
    for (FbxCamera* camera : engine.scene->GetSrcObjects<FbxCamera>()) {
        if (const auto* file = find(camera->GetBackgroundMediaName())) camera->SetBackgroundFileName(*file);
        if (const auto* file = find(camera->GetForegroundMediaName())) camera->SetForegroundFileName(*file);
    }
    for (const FbxLight* light : engine.scene->GetSrcObjects<FbxLight>()) {
        if (const auto* file = find(light->FileName().Get())) light->FileName().Set(*file);
    }
}

}  // namespace fbxkit
