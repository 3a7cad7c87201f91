// Videos and sounds.

#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/scene/media_clip.h"
#include "fbxkit/shading/video.h"

namespace fbxkit {

bool ReadMediaClip(FbxReadEngine& engine, FbxMediaClip& clip) {
    FbxFieldFile& file = engine.file;
    engine.ReadObjectProperties(clip);
    // The clip that this one stands for has found its file already.
    const FbxObject* const prototype = clip.GetPrototype();
    if (prototype && prototype->Is(clip.GetClassId())) return true;

    FbxUtf8String path = clip.GetPath();
    if (path.IsEmpty()) path = file.ReadStringField("Filename");
    FbxUtf8String relativePath = file.ReadStringField("RelativeFilename");
    if (relativePath.IsEmpty()) relativePath = clip.GetRelativePath();
    clip.SetOriginalFormat(true);
    clip.SetOriginalFilename(path);
    engine.ExtractEmbeddedFile("Content", path, relativePath, clip.GetClassId());
    engine.FindMediaNearby(path, relativePath);
    clip.SetPath(path);
    clip.SetRelativePath(relativePath);
    return true;
}

bool ReadVideo(FbxReadEngine& engine, FbxVideo& video) {
    video.SetUseMipMap(engine.file.ReadBoolField("UseMipMap", video.GetUseMipMap()));
    return ReadMediaClip(engine, video);
}

}  // namespace fbxkit
