#pragma once

namespace fbxkit {

class FbxColladaContext;

/// Imports the visual scene that the document chooses. Tells the user when there is none.
void FbxColladaImportVisualScene(FbxColladaContext& context);

}  // namespace fbxkit
