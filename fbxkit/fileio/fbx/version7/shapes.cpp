#include <cmath>

#include "fbxkit/fileio/fbx/objects/layer_elements.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/fileio/fbx/version7/object_readers.h"
#include "fbxkit/geometry/shape.h"

namespace fbxkit {
namespace {

/// Sets coordinates to zero that are almost zero or no number. Files are full of offsets that only rounding
/// keeps from zero.
void RemoveNoise(std::span<FbxVec4> vectors) {
    constexpr double kNoise = 1e-6;
    for (FbxVec4& vector : vectors) {
        for (double* value : {&vector.x, &vector.y, &vector.z}) {
            if (!(std::abs(*value) > kNoise)) *value = 0;
        }
    }
}

/// Reads which points a shape moves, and by how much. False, with a message, when there are more offsets than
/// points.
bool ReadPoints(FbxV7ReadEngine& engine, FbxShape& shape) {
    Vector<std::int32_t> indices;
    engine.file.ReadArrayField("Indexes", indices);
    const int count = static_cast<int>(indices.size());
    shape.SetControlPointIndices(std::move(indices));

    FbxLayerArray<FbxVec4>& points = shape.GetControlPointArray();
    engine.file.ReadPointsField("Vertices", points);
    const bool fits = points.GetCount() <= count;
    if (!fits) {
        engine.status.SetCodeFormatted(kStatusInvalidParameter,
                                       "Invalid parameter while reading shape vertices");
        points.Clear();
    }
    points.Resize(count);
    RemoveNoise(points);
    return fits;
}

bool ReadNormals(FbxV7ReadEngine& engine, FbxShape& shape) {
    if (!engine.options.normals) return true;
    if (engine.file.FieldCount("Normals") == 0) return false;
    shape.InitNormals();
    FbxLayerArray<FbxVec4>& normals = *shape.GetNormalsDirectArray();
    engine.file.ReadPointsField("Normals", normals);
    RemoveNoise(normals);
    return true;
}

}  // namespace

bool ReadShape(FbxV7ReadEngine& engine, FbxShape& shape) {
    constexpr int kFirstVersionWithLayers = 101;
    engine.ReadObjectProperties(shape);
    const bool hasPoints = ReadPoints(engine, shape);
    if (engine.file.ReadIntField("Version", 100) >= kFirstVersionWithLayers) {
        ReadLayerElements(engine, shape);
        return true;
    }
    const bool hasNormals = ReadNormals(engine, shape);
    return hasPoints || hasNormals;
}

}  // namespace fbxkit
