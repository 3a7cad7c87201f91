// Objects that bring files along.

#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/object_readers.h"
#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/shading/binding_table.h"
#include "fbxkit/shading/video.h"

namespace fbxkit {

bool ReadVideoClip(FbxLegacyReadEngine& engine, FbxVideo& video) {
    constexpr int kFirstVersionWithOriginal = 101;
    ReadVideo(engine, video);
    if (engine.file.ReadIntField("Version") >= kFirstVersionWithOriginal) {
        video.SetOriginalFormat(engine.file.ReadBoolField("OriginalFormat"));
        video.SetOriginalFilename(engine.file.ReadStringField("OriginalFilename"));
    }
    return true;
}

bool ReadBindingTableWithFiles(FbxLegacyReadEngine& engine, FbxBindingTable& table) {
    FbxFieldFile& file = engine.file;
    ReadBindingTable(engine, table);
    FbxUtf8String paths;
    FbxUtf8String relativePaths;
    file.ForEachBlock("File", [&] {
        FbxUtf8String path = file.ReadStringField("Filename");
        FbxUtf8String relativePath = file.ReadStringField("RelativeFilename");
        if (!engine.ExtractEmbeddedFile("Content", path, relativePath, table.GetClassId())) return;
        if (!paths.IsEmpty()) {
            paths += '|';
            relativePaths += '|';
        }
        paths += path;
        relativePaths += relativePath;
    });
    if (paths.IsEmpty()) return true;
    table.DescAbsoluteURL().Set(paths);
    table.DescRelativeURL().Set(relativePaths);
    return true;
}

}  // namespace fbxkit
