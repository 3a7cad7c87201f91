#pragma once

namespace fbxkit {

class FbxLegacyReadEngine;
class FbxNode;

/// Reads a model of FBX 5 with its attribute, which stands in the same block. Up to version 5.7 the block
/// also has the model's transform, materials and textures.
bool ReadFbx5Model(FbxLegacyReadEngine& engine, FbxNode& node);

/// Makes the models of a file up to version 5.7, which stand in the current block and name their children.
/// False, with a message, when there are none or when they form no tree.
bool ReadFbx5ModelTree(FbxLegacyReadEngine& engine);

}  // namespace fbxkit
