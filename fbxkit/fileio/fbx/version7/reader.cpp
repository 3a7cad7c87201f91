#include "fbxkit/fileio/fbx/version7/reader.h"

#include "fbxkit/fileio/fbx/version7/engine.h"

namespace fbxkit {

Owned<FbxReadEngine> FbxV7FormatReader::CreateEngine(FbxFieldFile& file, FbxDocument& document) const {
    return MakeOwned<FbxV7ReadEngine>(importer, file, document);
}

}  // namespace fbxkit
