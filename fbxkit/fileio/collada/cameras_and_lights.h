#pragma once

struct _xmlNode;

namespace fbxkit {

class FbxCamera;
class FbxColladaContext;
class FbxLight;

// For FbxColladaContext::FindLibraryObject, which keeps the result. Null when there is none.

FbxCamera* FbxColladaImportCamera(FbxColladaContext& context, const _xmlNode* camera);
/// An ambient light becomes part of the scene's ambient colour.
FbxLight* FbxColladaImportLight(FbxColladaContext& context, const _xmlNode* light);

}  // namespace fbxkit
