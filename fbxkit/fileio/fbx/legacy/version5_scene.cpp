#include "fbxkit/fileio/fbx/legacy/version5_scene.h"

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/fileio/fbx/legacy/dispatcher.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/texture_files.h"
#include "fbxkit/fileio/fbx/scene_info.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/video.h"

namespace fbxkit {
namespace {

FbxUtf8String ReadClipFile(FbxLegacyReadEngine& engine) {
    FbxFieldFile& file = engine.file;
    if (file.ReadStringField("Type") != "Clip") return {};
    FbxUtf8String path = file.ReadStringField("Filename");
    FbxUtf8String relativePath = file.ReadStringField("RelativeFilename");
    if (engine.ExtractEmbeddedFile("Content", path, relativePath, FbxVideo::ClassId())) return path;
    if (path.IsEmpty() && relativePath.IsEmpty()) return {};
    path = file.ResolveInFolder(path.IsEmpty() ? relativePath : path);
    engine.FindMediaNearby(path, relativePath);
    return FbxPathClean(path);
}

struct Gobo {
    FbxUtf8String path;
    bool drawsGround = true;
    bool drawsVolume = true;
    bool drawsFront = false;
};

Gobo ReadGobo(FbxFieldFile& file) {
    Gobo gobo;
    gobo.path = file.ReadStringField("GoboPath");
    if (file.OpenField("DrawComponent")) {
        gobo.drawsGround = file.NextBool();
        gobo.drawsVolume = file.NextBool();
        gobo.drawsFront = file.NextBool();
        file.CloseField();
    }
    return gobo;
}

void SetGobo(const FbxLight& light, const Gobo& gobo) {
    light.FileName().Set(gobo.path);
    light.DrawGroundProjection().Set(gobo.drawsGround);
    light.DrawVolumetricLight().Set(gobo.drawsVolume);
    light.DrawFrontFacingVolumetricLight().Set(gobo.drawsFront);
}

}  // namespace

void ReadFbx5Media(FbxLegacyReadEngine& engine) {
    FbxFieldFile& file = engine.file;
    HashMap<FbxUtf8String, FbxUtf8String> files;
    file.ForEachBlock("Media", [&] {
        file.ForEachBlock("Video", [&] {
            file.ForEachField("Video", [&] {
                const FbxUtf8String name = FbxObject::StripTypePrefix(file.NextString());
                if (name.IsEmpty() || files.contains(name)) return;
                const FbxFieldBlock block(file);
                const FbxUtf8String path = block ? ReadClipFile(engine) : FbxUtf8String();
                if (!path.IsEmpty()) files.emplace(name, path);
            });
        });
    });
    ResolveTextureFileNames(engine, files);
}

void ReadFbx5Gobos(FbxLegacyReadEngine& engine) {
    FbxFieldFile& file = engine.file;
    const FbxFieldBlock section(file, "GoboManager");
    if (!section) return;
    HashMap<FbxUtf8String, Gobo> gobos;
    file.ForEachBlock("Gobo", [&] {
        const FbxUtf8String name = FbxObject::StripTypePrefix(file.ReadStringField("GoboName"));
        gobos.emplace(name, ReadGobo(file));
    });
    file.ForEachField("LightGobo", [&] {
        const std::string_view model = FbxObject::StripTypePrefix(file.NextString());
        const auto* node = engine.FindObject<FbxNode>(FbxUtf8StringConcat("Model::", model));
        const auto gobo = gobos.find(FbxObject::StripTypePrefix(file.NextString()));
        if (node && node->GetLight() && gobo != gobos.end()) SetGobo(*node->GetLight(), gobo->second);
    });
}

void ReadFbx5Poses(FbxLegacyReadEngine& engine) {
    FbxFieldFile& file = engine.file;
    const FbxFieldBlock section(file, "SceneGenericPersistence");
    if (!section) return;
    file.ForEachField("Pose", [&] {
        FbxLegacyObjectEntry entry;
        entry.typeName = "Pose";
        entry.fullName = file.NextString();
        entry.name = FbxObject::StripTypePrefix(entry.fullName);
        const FbxFieldBlock block(file);
        if (!block) return;
        entry.subType = file.ReadStringField("Type");
        if (entry.subType != "CharacterPose" || engine.options.characters) ReadObject(engine, entry);
    });
    FbxDocumentInfo* const info = ReadSceneInfo(file, engine.manager, engine.status);
    if (info) engine.document.SetDocumentInfo(info);
}

void ConnectFbx5Backgrounds(const FbxScene& scene) {
    HashMap<FbxUtf8String, FbxFileTexture*> textures;
    for (FbxFileTexture* texture : scene.GetSrcObjects<FbxFileTexture>()) {
        textures[texture->GetNameAsString()] = texture;
    }
    textures.erase(std::string_view());  // cameras without a background name none
    for (const FbxCamera* camera : scene.GetSrcObjects<FbxCamera>()) {
        const auto texture = textures.find(camera->GetBackgroundFileName());
        if (texture != textures.end()) camera->BackgroundTexture().SetReferredObject(texture->second);
    }
}

}  // namespace fbxkit
