#pragma once

#include "fbxkit/foundation/dyn_array.h"
#include "fbxkit/object/collection.h"

namespace fbxkit {

class FbxSelectionNode;

/// A named selection. Its members are objects, selected as a whole, and selection nodes, each of which stands
/// for parts of one object.
class FbxSelectionSet : public FbxCollection {
    FBX_OBJECT_CLASS(FbxSelectionSet, FbxCollection)
public:
    // The selected parts of an object, which may also be given as its selection node. The array stays as it
    // is when the object has no selected parts.

    void GetFaceSelection(FbxObject* object, FbxDynArray<std::int32_t>& polygonIndices) const;
    void GetEdgeSelection(FbxObject* object, FbxDynArray<std::int32_t>& edgeIndices) const;
    void GetVertexSelection(FbxObject* object, FbxDynArray<std::int32_t>& vertexIndices) const;

    /// Appends the members that are selection nodes to one array and all others to the other.
    void GetSelectionNodesAndDirectObjects(FbxDynArray<FbxSelectionNode*>& nodes,
                                           FbxDynArray<FbxObject*>& objects) const;

    enum PropertyId { kSelectionSetAnnotation = FbxCollection::kPropertyEnd, kPropertyEnd };
    /// A note on the selection for its users.
    FbxPropertyT<FbxUtf8String> SelectionSetAnnotation() const {
        return Property<FbxUtf8String>(kSelectionSetAnnotation);
    }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;

private:
    FbxSelectionNode* FindSelectionNode(FbxObject* object) const;
};

}  // namespace fbxkit
