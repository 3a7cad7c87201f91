#include "fbxkit/fileio/studio3ds/studio3ds_reader.h"

#include "fbxkit/fileio/studio3ds/scene_converter.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/material_converter.h"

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

bool Fbx3dsReader::OpenPath(std::string_view filePath) {
    path = filePath;
    if (FbxReadFileContent(path, content)) return true;
    status.SetCodeFormatted(kStatusFailure, "3DS-ERR_OPENING_FILE: Could not open requested file");
    return false;
}

bool Fbx3dsReader::ReadDocument(FbxDocument& document) {
    if (!document.Is<FbxScene>()) {
        status.SetCodeFormatted(kStatusFailure, "Document not supported");
        return false;
    }
    auto& scene = static_cast<FbxScene&>(document);
    try {
        const Fbx3dsChunk top(std::as_bytes(std::span(content)));
        if (top.GetTag() != Fbx3dsTag::M3DMAGIC && top.GetTag() != Fbx3dsTag::CMAGIC) {
            throw Fbx3dsError(
                "3DS-ERR_WRONG_DATABASE: The database passed as an argument is the wrong kind of database "
                "for this function.");
        }
        Fbx3dsObjects objects;
        Vector<Fbx3dsMotion> motions;
        ReadSections(top, objects, motions);
        Fbx3dsCompleteMotions(motions, objects);
        const Fbx3dsReadOptions options(GetSettings());
        Fbx3dsSceneConverter(scene, options, objects, motions, FbxPathGetFolder(path)).ConvertScene();
    } catch (const Fbx3dsError& error) {
        status.SetCodeFormatted(error.code, "%s", error.what());
        return false;
    }
    FbxMaterialConverter().ConnectTexturesToMaterials(scene);
    return true;
}

}  // namespace fbxkit
