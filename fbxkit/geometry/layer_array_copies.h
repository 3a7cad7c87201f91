// Copies of the values of a layer element, to be changed without the element.
#pragma once

#include "fbxkit/foundation/dyn_array.h"
#include "fbxkit/geometry/layer_data_array.h"

namespace fbxkit {

/// Replaces the values of `copy` by those of a layer element. An element of another type gives none, and its
/// status tells.
template <class T>
void FbxLayerArrayCopy(const FbxLayerDataArray& source, FbxDynArray<T>& copy) {
    copy = FbxDynArray<T>(source.View<T>());
}

/// Copies vectors.
inline void FbxLayerArrayCopyVec4(const FbxLayerDataArray& source, FbxDynArray<FbxVec4>& copy) {
    FbxLayerArrayCopy(source, copy);
}
/// Copies colours.
inline void FbxLayerArrayCopyDoubles(const FbxLayerDataArray& source, FbxDynArray<FbxColorValue>& copy) {
    FbxLayerArrayCopy(source, copy);
}
/// Copies texture coordinates.
inline void FbxLayerArrayCopyIndices(const FbxLayerDataArray& source, FbxDynArray<FbxVec2>& copy) {
    FbxLayerArrayCopy(source, copy);
}

}  // namespace fbxkit
