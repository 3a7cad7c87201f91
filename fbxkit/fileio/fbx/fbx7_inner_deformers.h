#pragma once

namespace fbxkit {

class FbxGeometry;
class FbxV7ReadEngine;

/// Older files keep the skin and the blend shape of a geometry in its own block. For the readers of
/// geometries: reads both, if they are there.
void ReadInnerDeformers(FbxV7ReadEngine& engine, FbxGeometry& geometry);

}  // namespace fbxkit
