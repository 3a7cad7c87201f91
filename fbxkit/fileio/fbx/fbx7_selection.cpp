#include "fbxkit/fileio/fbx/fbx7_engine.h"
#include "fbxkit/fileio/fbx/fbx7_object_readers.h"
#include "fbxkit/object/selection_node.h"

namespace fbxkit {

bool ReadSelectionNode(FbxV7ReadEngine& engine, FbxSelectionNode& node) {
    engine.ReadObjectProperties(node);
    FbxFieldFile& file = engine.file;
    node.isTheNodeInSet = file.ReadBoolField("IsTheNodeInSet");
    const auto readIndices = [&](const char* name, FbxDynArray<std::int32_t>& indices) {
        if (!file.OpenField(name)) return;
        Vector<std::int32_t> added;
        file.RemainingValuesInto(added);
        indices.Append(added);
        file.CloseField();
    };
    readIndices("VertexIndexArray", node.vertexIndices);
    readIndices("EdgeIndexArray", node.edgeIndices);
    readIndices("PolygonIndexArray", node.polygonIndices);
    return true;
}

}  // namespace fbxkit
