#include "fbxkit/fileio/studio3ds/reader.h"

#include "fbxkit/fileio/studio3ds/chunk_tree.h"
#include "fbxkit/fileio/studio3ds/dumps.h"
#include "fbxkit/fileio/studio3ds/scene_builder.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/manager/notification_log.h"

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

/// Shows the user which chunk of a file is damaged, if one is.
void ReportDamage(const Fbx3dsChunk& top, FbxKitManager& manager) {
    const std::vector<Fbx3dsChunk> way = Fbx3dsFindDamage(top);
    if (way.empty()) return;
    FbxUtf8String text = "The 3DS file is damaged in the last of these chunks:";
    for (int level = 0; const Fbx3dsChunk& chunk : way) Fbx3dsDumpChunkHeader(text, chunk, level++);
    FbxNotifyUser(manager, text);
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
            "The file holds no 3DS scene. 3DS-ERR_WRONG_DATABASE: The database passed as an argument is the "
            "wrong kind of database for this function.");
    }
    Fbx3dsObjects objects;
    Vector<Fbx3dsMotion> motions;
    try {
        ReadSections(top, objects, motions);
    } catch (const FbxReadError&) {
        if (manager.GetNotificationLog()) ReportDamage(top, manager);
        throw;
    }
    Fbx3dsCompleteMotions(motions, objects);
    const Fbx3dsReadOptions options(GetSettings());
    Fbx3dsSceneBuilder(scene, options, objects, motions, FbxPathGetFolder(path)).BuildScene();
}

}  // namespace fbxkit
