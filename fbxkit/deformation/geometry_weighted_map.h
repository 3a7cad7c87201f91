#pragma once

#include "fbxkit/deformation/weight_link_table.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxGeometry;

/// Relates the control points of a geometry, its source, to those of another, its destination: those of a
/// coarse cage, for example, to those of the mesh that the cage drives.
class FbxGeometryWeightedMap : public FbxObject {
    FBX_OBJECT_CLASS(FbxGeometryWeightedMap, FbxObject)
public:
    /// The map keeps a copy. Null leaves it without values.
    void SetValues(const FbxWeightLinkTable* table);
    /// Null when it has none.
    FbxWeightLinkTable* GetValues() const { return values.get(); }

    FbxGeometry* GetSourceGeometry() const;
    FbxGeometry* GetDestinationGeometry() const;

    FbxObject& Copy(const FbxObject& other) override;

private:
    Owned<FbxWeightLinkTable> values;
};

}  // namespace fbxkit
