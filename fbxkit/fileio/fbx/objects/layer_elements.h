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

/// How files hold the elements of a kind.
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
    bool isUnchecked = false;
};

/// The elements of one kind, in file order. Null stands for one that couldn't be read.
using FbxElementList = Vector<FbxLayerElement*>;

/// Reads the parts of an element, whose block is the current one. What doesn't fit the geometry is reported
/// and empties the element, unless the import takes everything as it is.
class FbxElementReader {
public:
    FbxElementReader(FbxReadEngine& engine, FbxLayerContainer& geometry)
        : file(engine.file),
          geometry(geometry),
          options(engine.options),
          status(engine.status),
          topology(geometry.As<FbxGeometry>()) {}

    FbxFieldFile& file;
    FbxLayerContainer& geometry;

    /// Answers the version of the element.
    int ReadHead(FbxLayerElement& element, const FbxElementFormat& format);
    bool CheckValueCount(FbxLayerElement& element, const FbxElementFormat& format);
    void ReadWeights(FbxLayerArray<FbxVec4>& values, const FbxElementFormat& format);
    /// If the element has any.
    void ReadIndices(FbxLayerElement& element, const FbxElementFormat& format, int valueCount);

    /// Whether the mapping asks for so many values. Any number does for the target of a blend shape, which
    /// knows nothing of the polygons that it is for.
    bool IsRightCount(int count, FbxMappingMode mapping) const {
        return !options.isStrict || !topology || count == FbxGeometryComponentCount(topology, mapping);
    }
    void ReportCount(const FbxElementFormat::Array& array);

private:
    const FbxReadOptions& options;
    FbxResultStatus& status;
    const FbxGeometry* const topology;
};

/// Elements whose values are columns of several types.
void ReadUserDataElements(FbxElementReader& reader, std::string_view field, const FbxElementFormat& format,
                          FbxElementList& elements);

}  // namespace fbxkit
