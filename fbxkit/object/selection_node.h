#pragma once

#include <cstdint>

#include "fbxkit/foundation/dyn_array.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

/// A selected object in a selection set, or some of its vertices, edges and polygons. The selection node
/// leaves the set when the selected object is gone.
class FbxSelectionNode : public FbxObject {
    FBX_OBJECT_CLASS(FbxSelectionNode, FbxObject)

public:
    FbxObject* GetSelectionObject() const { return GetSrcObject(); }
    bool ConnectNotify(const FbxConnectEvent& event) override;

    bool isTheNodeInSet = false;  // the object as a whole
    FbxDynArray<std::int32_t> vertexIndices;
    FbxDynArray<std::int32_t> edgeIndices;
    FbxDynArray<std::int32_t> polygonIndices;
};

}  // namespace fbxkit
