/// What the readers of all kinds of layer elements share. An element is a block such as
///
///     LayerElementNormal: 0 {
///         Version: 101
///         Name: ""
///         MappingInformationType: "ByPolygonVertex"
///         ReferenceInformationType: "IndexToDirect"
///         Normals: *12 { ... }
///         NormalsIndex: *24 { ... }
///     }
#pragma once

#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/geometry/geometry.h"

namespace fbxkit {

/// The arrays that files have for a kind of elements.
struct FbxElementFormat {
    struct Array {
        const char* name = nullptr;  // null when the kind has no such array
        const char* label = name;    // what messages call it
    };
    Array values = {};
    Array weights = {};  // the w of vectors, since version 102
    Array indices = {};

    enum Indexed { kWhenIndexToDirect, kWhenIndexed, kAlways };
    Indexed indexed = kWhenIndexToDirect;  // when the indices are there
    bool isPlain = false;                  // always direct, and always with values
    bool isUnchecked = false;              // indices are taken as they are
};

/// The elements of one kind, in file order. Null stands for one that couldn't be read.
using FbxElementList = Vector<FbxLayerElement*>;

/// Reads the parts of an element from its block, which must be the current one. An element that doesn't fit
/// the geometry is reported and emptied, unless the import isn't strict.
class FbxElementReader {
public:
    FbxElementReader(FbxReadEngine& engine, FbxLayerContainer& geometry);

    /// What a mesh has before its edges without a face; 0 when it has no such edges.
    struct Faces {
        int count = 0;
        int cornerCount = 0;
    };

    FbxFieldFile& file;
    FbxLayerContainer& geometry;

    /// Reads the name and the modes of the element, and answers its version.
    int ReadHead(FbxLayerElement& element, const FbxElementFormat& format);
    /// Whether the element has as many values as its mapping asks for. If not, it is reported and emptied.
    bool CheckValueCount(FbxLayerElement& element, const FbxElementFormat& format);
    /// Reads the w of each vector, when the file has them.
    void ReadWeights(FbxLayerArray<FbxVec4>& values, const FbxElementFormat& format);
    /// Reads the indices, if an element with these modes has any. They must be below `valueCount`.
    void ReadIndices(FbxLayerElement& element, const FbxElementFormat& format, int valueCount);

    /// Whether the mapping asks for so many values. Any number does for the target of a blend shape, which
    /// knows nothing of the polygons of its base.
    bool IsRightCount(int count, FbxMappingMode mapping) const {
        return !engine.options.isStrict || !topology || count == FbxGeometryComponentCount(topology, mapping);
    }
    /// Tells the user that an array has the wrong number of elements.
    void ReportCount(const FbxElementFormat::Array& array);

private:
    bool Complete(FbxLayerDataArray& array, FbxMappingMode mapping);
    void Drop(FbxLayerElement& element, const FbxElementFormat::Array& array);

    FbxReadEngine& engine;
    const FbxGeometry* const topology;
    const Faces faces;
    int unreadableArrayCount = 0;  // before the current element
};

}  // namespace fbxkit
