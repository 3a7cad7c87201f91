#include "fbxkit/fileio/fbx/objects/model_fields.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/fileio/fbx/version7/object_readers.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {

bool ReadModel(FbxV7ReadEngine& engine, FbxNode& node) {
    ReadModelFields(engine.file, node);
    engine.ReadObjectProperties(node);
    node.UpdateTransformDataFromProperties();
    return true;
}

}  // namespace fbxkit
