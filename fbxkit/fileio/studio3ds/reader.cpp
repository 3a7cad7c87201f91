#include "fbxkit/fileio/studio3ds/reader.h"

#include "fbxkit/fileio/studio3ds/scene_builder.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/path.h"

namespace fbxkit {
namespace {

void ReadSections(Fbx3dsChunk parent, Fbx3dsObjects& objects, Vector<Fbx3dsMotion>& motions) {
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        switch (chunk.GetTag()) {
            case Fbx3dsTag::MDATA:
                Fbx3dsReadObjects(chunk, objects);
                break;
            case Fbx3dsTag::KFDATA:
                if (motions.empty()) motions = Fbx3dsReadMotions(chunk);
                break;
            case Fbx3dsTag::M3DMAGIC:
                if (parent.GetTag() == Fbx3dsTag::CMAGIC) ReadSections(chunk, objects, motions);
                break;
            default:
                break;
        }
    }
}

}  // namespace

void Fbx3dsReader::OpenPath(std::string_view newPath) {
    path = newPath;
    if (!FbxReadFileContent(path, content))
        throw FbxReadError("3DS-ERR_OPENING_FILE: Could not open requested file");
}

void Fbx3dsReader::ReadScene(FbxScene& scene) {
    const Fbx3dsChunk top(std::as_bytes(std::span(content)));
    if (top.GetTag() != Fbx3dsTag::M3DMAGIC && top.GetTag() != Fbx3dsTag::CMAGIC) {
        throw FbxReadError(
            "3DS-ERR_WRONG_DATABASE: The database passed as an argument is the wrong kind of database "
            "for this function.");
    }
    Fbx3dsObjects objects;
    Vector<Fbx3dsMotion> motions;
    ReadSections(top, objects, motions);
    Fbx3dsCompleteMotions(motions, objects);
    const Fbx3dsReadOptions options(GetSettings());
    Fbx3dsSceneBuilder(scene, options, objects, motions, FbxPathGetFolder(path)).BuildScene();
}

}  // namespace fbxkit
