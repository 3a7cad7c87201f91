#include "fbxkit/fileio/fbx/legacy/version5_reader.h"

#include "fbxkit/fileio/fbx/legacy/connections.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/scene_settings.h"
#include "fbxkit/fileio/fbx/legacy/takes.h"
#include "fbxkit/fileio/fbx/legacy/version5_characters.h"
#include "fbxkit/fileio/fbx/legacy/version5_copies.h"
#include "fbxkit/fileio/fbx/legacy/version5_models.h"
#include "fbxkit/fileio/fbx/legacy/version5_scene.h"
#include "fbxkit/fileio/fbx/scene_info.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/surface_material.h"
#include "fbxkit/shading/texture.h"

namespace fbxkit {
namespace {

/// Whether models stand at the top of the file with everything that is theirs. Some writers of version 5.8
/// still used this layout.
bool HasOldLayout(const FbxFieldFile& file) {
    constexpr int kFirstVersionWithObjects = 5800;
    const int version = file.GetVersionNumber();
    return version < kFirstVersionWithObjects ||
           (version == kFirstVersionWithObjects && file.FieldCount("Definitions") == 0);
}

/// Reads FBX 5 files. From version 5.8 on these have the sections of version 6, and a few more.
class FbxV5ReadEngine final : public FbxLegacyReadEngine {
public:
    FbxV5ReadEngine(FbxImporter& importer, FbxFieldFile& file, FbxDocument& document)
        : FbxLegacyReadEngine(importer, file, document) {
        isBefore58 = HasOldLayout(file);
    }

    bool ReadSections(const FbxFileFacts& facts) override {
        if (!scene) {
            status.SetCodeFormatted(kStatusFailure, "Document not supported");
            return false;
        }
        if (!(isBefore58 ? ReadOldSections(facts) : FbxLegacyReadEngine::ReadSections(facts))) return false;
        if (options.gobos) ReadFbx5Gobos(*this);
        ReadFbx5Poses(*this);
        return true;
    }

    void FinishScene() override {
        if (isBefore58) MergeFbx5Copies(*scene, false);
        FbxLegacyReadEngine::FinishScene();
    }

private:
    /// Registers all objects of a class by full names, which takes use. Objects that stand inside others have
    /// none in the file.
    template <class T>
    void RegisterAll(std::string_view prefix) {
        for (T* object : scene->GetSrcObjects<T>()) {
            RegisterObject(FbxUtf8StringConcat(prefix, object->GetName()), *object);
        }
    }

    bool ReadOldSections(const FbxFileFacts& facts) {
        if (!ReadFbx5ModelTree(*this)) return false;
        ConnectJoints(*this);
        RegisterObject("Model::Scene", *scene->GetRootNode());
        ConnectFbx5Backgrounds(*scene);  // first, since cameras can name a copy
        MergeFbx5Copies(*scene, true);
        RegisterAll<FbxTexture>("Texture::");
        RegisterAll<FbxSurfaceMaterial>("Material::");
        if (options.textures) ReadFbx5Media(*this);
        if (options.characters) ReadFbx5Characters(*this);
        RegisterAll<FbxCharacter>("Constraint::");
        if (options.globalSettings) ReadFbx5SceneSettings(*this);
        return ReadTakes(*this, facts.takeRecords);
    }
};

int CountConstraints(FbxFieldFile& file) {
    int count = 0;
    file.ForEachBlock("Constraints",
                      [&] { file.ForEachBlock("Group", [&] { count += file.FieldCount("Constraint"); }); });
    return count;
}

int CountClips(FbxFieldFile& file) {
    int count = 0;
    file.ForEachBlock("Media", [&] {
        file.ForEachBlock("Video", [&] {
            file.ForEachBlock("Video", [&] { count += file.ReadStringField("Type") == "Clip"; });
        });
    });
    return count;
}

}  // namespace

void FbxV5FormatReader::PrepareReadOptionsFromFile(FbxFieldFile& file) {
    FbxLegacyFormatReader::PrepareReadOptionsFromFile(file);
    FbxIOSettings& settings = GetSettings();
    settings.WriteInt(fbx_options::kCharacterCount, file.FieldCount("CHARACTER"));
    settings.WriteInt(fbx_options::kActorCount, file.FieldCount("ACTOR"));
    settings.WriteInt(fbx_options::kConstraintCount, CountConstraints(file));
    settings.WriteInt(fbx_options::kMediaCount, CountClips(file));
    if (const FbxFieldBlock section(file, "SceneGenericPersistence"); section)
        SetFileDocumentInfo(ReadSceneInfo(file, manager, status));
    file.RewindScope();
}

int FbxV5FormatReader::GetFileKind() const {
    if (!fieldFile) return 0;
    if (fieldFile->IsEncrypted() || fieldFile->IsBodyEncrypted()) return 2;
    return fieldFile->IsBinary();
}

Owned<FbxReadEngine> FbxV5FormatReader::CreateEngine(FbxFieldFile& file, FbxDocument& document) const {
    return MakeOwned<FbxV5ReadEngine>(importer, file, document);
}

}  // namespace fbxkit
