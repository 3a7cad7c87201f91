#pragma once

struct _xmlNode;

namespace fbxkit {

class FbxColladaContext;
class FbxNode;

/// Puts the node where the transform elements of a "node" say: as translation, rotation, scaling and pivots
/// with their animation when the elements fit that pattern, else as one matrix taken apart. False when the
/// elements also skew or distort, which nodes can't do.
bool FbxColladaImportTransform(FbxColladaContext& context, const _xmlNode* element, FbxNode& node);

}  // namespace fbxkit
