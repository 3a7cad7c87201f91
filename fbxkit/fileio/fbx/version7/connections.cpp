#include "fbxkit/fileio/fbx/version7/connections.h"

#include "fbxkit/documents/document.h"
#include "fbxkit/fileio/fbx/connector.h"
#include "fbxkit/fileio/fbx/version7/engine.h"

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

void ReadConnection(FbxV7ReadEngine& engine, FbxConnector& connector) {
    const std::string_view kind = engine.file.NextString();
    if (!FbxIsConnectionKind(kind)) return;
    const FbxPropertyRef source = kind[0] == 'E' ? engine.document.RootProperty() : ReadEnd(engine, kind[0]);
    connector.Connect(source, ReadEnd(engine, kind[1]));
}

}  // namespace

void ReadConnections(FbxV7ReadEngine& engine) {
    if (const FbxFieldBlock section(engine.file, "Connections"); section) {
        FbxConnector connector;
        engine.file.ForEachField("C", [&] { ReadConnection(engine, connector); });
    }
}

}  // namespace fbxkit
