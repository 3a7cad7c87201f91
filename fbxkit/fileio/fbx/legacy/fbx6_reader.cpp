#include "fbxkit/fileio/fbx/legacy/fbx6_reader.h"

#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/object_readers.h"
#include "fbxkit/fileio/fbx/legacy/scene_settings.h"
#include "fbxkit/fileio/fbx/legacy/sections.h"
#include "fbxkit/fileio/fbx/legacy/takes.h"
#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

Owned<FbxReadEngine> FbxV6FormatReader::CreateEngine(FbxFieldFile& file, FbxDocument& document) const {
    return MakeOwned<FbxLegacyReadEngine>(importer, file, document);
}

bool FbxLegacyReadEngine::ReadSections(const FbxFileFacts& facts) {
    if (scene) RegisterObject("Model::Scene", *scene->GetRootNode());
    document.SetInitialName("");
    file.ForEachBlock("Document", [&] { document.SetInitialName(file.ReadStringField("Name")); });
    references = ReadReferences(*this);
    if (!ReadObjects(*this, ReadDefinitions(*this))) return false;
    if (options.textures) ResolveTextureFileNames(*this);
    if (scene && options.globalSettings) file.ForEachBlock("Version5", [&] { ReadSceneSettings(*this); });
    ReadConnections(*this);
    ConnectJoints(*this);
    return !scene || !options.animation || ReadTakes(*this, facts.takeRecords);
}

}  // namespace fbxkit
