#include "fbxkit/fileio/fbx/version7/connections.h"

#include "fbxkit/documents/document.h"
#include "fbxkit/fileio/fbx/connector.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/shading/layered_texture.h"
#include "fbxkit/shading/surface_material.h"

namespace fbxkit {
namespace {

/// Reads the next end of a connection. Kind 'P' is a property of an object; other kinds are whole objects,
/// for which their root property stands. Invalid when there is no such object or property.
FbxPropertyRef ReadEnd(FbxV7ReadEngine& engine, char kind) {
    FbxObject* object = engine.FindObject(engine.file.NextInt64());
    if (kind != 'P') return object ? object->RootProperty() : FbxPropertyRef();
    const std::string_view path = engine.file.NextString();
    return object ? object->FindPropertyHierarchical(path) : FbxPropertyRef();
}

/// Whether the same two objects may be connected several times. Nodes can use a material more than once, and
/// layered textures a texture: their order is what counts.
bool CanRepeat(const FbxPropertyRef& source, const FbxPropertyRef& destination) {
    if (!source.IsRoot() || !destination.IsRoot()) return false;
    const FbxObject& user = *destination.GetOwner();
    const FbxObject& used = *source.GetOwner();
    return (user.Is<FbxNode>() && used.Is<FbxSurfaceMaterial>()) ||
           (user.Is<FbxLayeredTexture>() && used.Is<FbxTexture>());
}

void ReadConnection(FbxV7ReadEngine& engine, FbxConnector& connector) {
    const std::string_view kind = engine.file.NextString();
    if (!FbxIsConnectionKind(kind)) return;
    const FbxPropertyRef source = kind[0] == 'E' ? engine.document.RootProperty() : ReadEnd(engine, kind[0]);
    const FbxPropertyRef destination = ReadEnd(engine, kind[1]);
    if (!source.IsValid() || !destination.IsValid()) return;
    if (connector.IsConnected(source, destination) && !CanRepeat(source, destination)) return;
    connector.Connect(source, destination);
}

}  // namespace

void ReadConnections(FbxV7ReadEngine& engine) {
    if (const FbxFieldBlock section(engine.file, "Connections"); section) {
        FbxConnector connector;
        engine.file.ForEachField("C", [&] { ReadConnection(engine, connector); });
    }
}

}  // namespace fbxkit
