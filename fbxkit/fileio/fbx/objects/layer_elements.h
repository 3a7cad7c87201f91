#pragma once

namespace fbxkit {

class FbxLayerContainer;
class FbxReadEngine;

/// Reads the normals, texture coordinates, colours, material numbers and other layer elements of a geometry
/// from the current block, and puts them into the layers that the block lists.
void ReadLayerElements(FbxReadEngine& engine, FbxLayerContainer& geometry);

}  // namespace fbxkit
