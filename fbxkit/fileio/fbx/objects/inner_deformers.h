#pragma once

namespace fbxkit {

class FbxGeometry;
class FbxReadEngine;

/// Reads the skin ("Link" fields) and the blend shape ("Shape" fields) that older files keep in the block of
/// a geometry. Does nothing for a block without such fields.
void ReadInnerDeformers(FbxReadEngine& engine, FbxGeometry& geometry);

}  // namespace fbxkit
