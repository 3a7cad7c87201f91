#pragma once

struct _xmlNode;

namespace fbxkit {

class FbxColladaContext;
class FbxSurfaceMaterial;

/// The material of an effect that names a CgFX shader. What the material in hand sets becomes properties,
/// which are bound to the parameters of the shader. Null when the "technique" names none.
FbxSurfaceMaterial* FbxColladaImportShader(FbxColladaContext& context, const _xmlNode* technique);

}  // namespace fbxkit
