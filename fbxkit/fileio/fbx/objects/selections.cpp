#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/object/selection_node.h"

namespace fbxkit {

bool ReadSelectionNode(FbxReadEngine& engine, FbxSelectionNode& node) {
    engine.ReadObjectProperties(node);
    FbxFieldFile& file = engine.file;
    node.isTheNodeInSet = file.ReadBoolField("IsTheNodeInSet");
    node.vertexIndices.Append(file.ReadListField<std::int32_t>("VertexIndexArray"));
    node.edgeIndices.Append(file.ReadListField<std::int32_t>("EdgeIndexArray"));
    node.polygonIndices.Append(file.ReadListField<std::int32_t>("PolygonIndexArray"));
    return true;
}

}  // namespace fbxkit
