#pragma once

#include "fbxkit/geometry/geometry.h"

namespace fbxkit {

/// A geometry that the application makes from its properties.
class FbxProceduralGeometry : public FbxGeometry {
    FBX_OBJECT_CLASS(FbxProceduralGeometry, FbxGeometry)
};

}  // namespace fbxkit
