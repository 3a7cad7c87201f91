#include "fbxkit/fileio/fbx/legacy/version6_reader.h"

#include "fbxkit/fileio/fbx/legacy/engine.h"

namespace fbxkit {

Owned<FbxReadEngine> FbxV6FormatReader::CreateEngine(FbxFieldFile& file, FbxDocument& document) const {
    return MakeOwned<FbxLegacyReadEngine>(importer, file, document);
}

}  // namespace fbxkit
