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
    /// Stores a copy of the table of links. Null leaves the map without one.
    void SetValues(const FbxWeightLinkTable* table);
    /// The links between the control points; null when the map has none.
    FbxWeightLinkTable* GetValues() const { return values.get(); }

    FbxGeometry* GetSourceGeometry() const;
    FbxGeometry* GetDestinationGeometry() const;
    /// A new map that leads from the source of this one to another geometry, by the same links.
    FbxGeometryWeightedMap& CopyTo(FbxGeometry& destination) const;

    FbxObject& Copy(const FbxObject& other) override;

private:
    Owned<FbxWeightLinkTable> values;
};

}  // namespace fbxkit
