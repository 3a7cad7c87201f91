#include "fbxkit/fileio/fbx/version7/reader.h"

#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/fileio/fbx/version7/sections.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

Owned<FbxReadEngine> FbxV7FormatReader::CreateEngine(FbxFieldFile& file, FbxDocument& document) const {
    return MakeOwned<FbxV7ReadEngine>(importer, file, document);
}

bool FbxV7ReadEngine::ReadSections(const FbxFileFacts& facts) {
    if (scene)
        file.ForEachBlock("GlobalSettings", [&] { ReadObjectProperties(*scene->GetGlobalSettings()); });
    if (!ReadDocuments(*this)) return false;
    const FbxReaderNameRecordList references = ReadReferences(*this);
    if (!ReadObjects(*this, ReadDefinitions(*this), references)) return false;
    ReadConnections(*this);
    if (scene && options.animation && !facts.takeRecords.empty()) ReadTakes(*this, facts.takeRecords);
    return ReadEmbeddedFiles(*this);
}

}  // namespace fbxkit
