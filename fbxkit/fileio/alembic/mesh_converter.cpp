#include "fbxkit/fileio/alembic/mesh_converter.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "fbxkit/fileio/alembic/ogawa_archive.h"
#include "fbxkit/geometry/mesh.h"

namespace fbxkit {
namespace {

using enum FbxMappingMode;
using Starts = std::span<const std::int32_t>;

/// What the geometry has a value for. Others, such as one for each object, aren't read.
enum class Scope { kOther, kVarying, kVertex, kFaceVarying };

/// Values that a geometry has besides its shape.
struct Parameter {
    Scope scope = Scope::kOther;
    Vector<float> numbers = {};
    std::size_t valueSize = 1;
    bool isIndexed = false;
    Vector<std::int32_t> indices = {};

    std::size_t GetCount() const { return isIndexed ? indices.size() : numbers.size() / valueSize; }
};

Scope FindScope(const FbxOgawaProperty& property) {
    const std::string_view name = FbxOgawaFindMetadata(property.metadata, "geoScope");
    return name == "var"   ? Scope::kVarying
           : name == "vtx" ? Scope::kVertex
           : name == "fvr" ? Scope::kFaceVarying
                           : Scope::kOther;
}

Parameter ReadParameter(FbxOgawaArchive& archive, const FbxOgawaCompound& geometry, std::string_view name,
                        std::uint32_t valueSize, double time) {
    Parameter parameter{.valueSize = valueSize};
    const FbxOgawaProperty* const property = geometry.Find(name);
    if (!property) return parameter;
    const FbxOgawaCompound indexed = archive.ReadCompound(property);
    const bool isCompound = property->kind == FbxOgawaProperty::Kind::kCompound;
    const FbxOgawaProperty* const values = isCompound ? indexed.Find(".vals") : property;
    const FbxOgawaProperty* const indices = indexed.Find(".indices");
    if (!values || (isCompound && !indices)) return parameter;
    if (values->type != FbxOgawaType::kFloat32 || values->extent != valueSize || values->sampleCount == 0)
        return parameter;

    parameter.scope = FindScope(*property);
    if (parameter.scope == Scope::kOther) parameter.scope = FindScope(*values);
    parameter.numbers = archive.ReadSampleAt<float>(*values, time);
    parameter.isIndexed = isCompound;
    if (isCompound) {
        const Vector<std::uint32_t> numbers = archive.ReadSampleAt<std::uint32_t>(*indices, time);
        parameter.indices.assign(numbers.begin(), numbers.end());
    }
    return parameter;
}

void AssignPoints(const Vector<float>& numbers, FbxLayerArray<FbxVec4>& points) {
    points.Resize(static_cast<std::int64_t>(numbers.size() / 3));
    const float* number = numbers.data();
    for (FbxVec4& point : points) {
        point = {number[0], number[1], number[2], 1};
        number += 3;
    }
}

/// The corners of a polygon run clockwise in the file.
void TurnPolygons(std::span<std::int32_t> corners, Starts starts) {
    for (std::size_t i = 0; i + 1 < starts.size(); ++i)
        std::reverse(corners.begin() + starts[i], corners.begin() + starts[i + 1]);
}

FbxPolygonArray BuildPolygons(Vector<std::int32_t>&& corners, const Vector<std::int32_t>& sizes) {
    Vector<std::int32_t> starts{0};
    starts.reserve(sizes.size() + 1);
    std::size_t end = 0;
    for (const std::int32_t size : sizes) {
        if (size < 0 || static_cast<std::size_t>(size) > corners.size() - end)
            throw FbxReadError("A mesh has more polygons than corners");
        end += static_cast<std::size_t>(size);
        if (size > 0) starts.push_back(static_cast<std::int32_t>(end));
    }
    corners.resize(end);
    TurnPolygons(corners, starts);
    FbxPolygonArray polygons;
    polygons.Assign(std::move(corners), std::move(starts));
    return polygons;
}

/// kNone when the parameter doesn't fit the mesh.
FbxMappingMode FindMapping(const Parameter& parameter, const FbxMesh& mesh) {
    const std::size_t count = parameter.GetCount();
    const bool fitsPoints = count == static_cast<std::size_t>(mesh.GetControlPointsCount());
    const bool fitsCorners = count == static_cast<std::size_t>(mesh.GetPolygonVertexCount());
    if (fitsCorners && (parameter.scope == Scope::kFaceVarying || !fitsPoints)) return kByPolygonVertex;
    return fitsPoints ? kByControlPoint : kNone;
}

void AssignIndices(Parameter& parameter, const FbxMesh& mesh, FbxLayerElement& element) {
    element.mappingMode = FindMapping(parameter, mesh);
    const bool isByCorner = element.mappingMode == kByPolygonVertex;
    element.referenceMode =
        isByCorner || parameter.isIndexed ? FbxReferenceMode::kIndexToDirect : FbxReferenceMode::kDirect;
    if (isByCorner) {
        if (!parameter.isIndexed) {
            parameter.indices.resize(parameter.GetCount());
            std::iota(parameter.indices.begin(), parameter.indices.end(), 0);
        }
        TurnPolygons(parameter.indices, mesh.GetPolygonStarts());
    }
    element.indexArray.Assign(parameter.indices);
}

/// Gives the corners of each polygon the polygon's value.
void SpreadOverCorners(Parameter& parameter, const FbxMesh& mesh) {
    const Starts starts = mesh.GetPolygonStarts();
    Vector<std::int32_t> indices(static_cast<std::size_t>(mesh.GetPolygonVertexCount()));
    for (std::int32_t i = 0; i < mesh.CountPolygons(); ++i) {
        std::fill(indices.begin() + starts[i], indices.begin() + starts[i + 1],
                  parameter.isIndexed ? parameter.indices[i] : i);
    }
    parameter.indices = std::move(indices);
    parameter.isIndexed = true;
    parameter.scope = Scope::kFaceVarying;
}

void ConvertNormals(Parameter normals, FbxMesh& mesh) {
    const bool isByPolygon = normals.scope == Scope::kVarying && FindMapping(normals, mesh) == kNone &&
                             normals.GetCount() == static_cast<std::size_t>(mesh.CountPolygons());
    if (isByPolygon) SpreadOverCorners(normals, mesh);
    if (normals.scope == Scope::kOther || normals.numbers.empty() || FindMapping(normals, mesh) == kNone) {
        mesh.GenerateNormals(true, true);
        return;
    }
    FbxLayerElementNormal& element = *mesh.CreateNormalElement();
    AssignPoints(normals.numbers, element.RequireDirectArray());
    AssignIndices(normals, mesh, element);
}

void ConvertTextureCoordinates(Parameter coordinates, std::string_view name, FbxMesh& mesh) {
    if (coordinates.numbers.empty() || FindMapping(coordinates, mesh) == kNone) return;
    FbxLayerElementUV& element = *mesh.CreateUVSet(name, FbxLayerElement::kDiffuse);
    FbxLayerArray<FbxVec2>& values = element.RequireDirectArray();
    values.Resize(static_cast<std::int64_t>(coordinates.numbers.size() / 2));
    const float* number = coordinates.numbers.data();
    for (FbxVec2& value : values) {
        value = {number[0], number[1]};
        number += 2;
    }
    AssignIndices(coordinates, mesh, element);
}

constexpr const char* kTextureCoordinates = "uv";

}  // namespace

Vector<std::uint64_t> FbxAlembicFindMeshData(FbxOgawaArchive& archive, const FbxOgawaCompound& geometry,
                                             double time) {
    Vector<std::uint64_t> data;
    for (const std::string_view name : {"P", ".faceIndices", ".faceCounts", "N", kTextureCoordinates}) {
        const FbxOgawaProperty* const property = geometry.Find(name);
        const FbxOgawaCompound indexed = archive.ReadCompound(property);
        for (const FbxOgawaProperty* part : {property, indexed.Find(".vals"), indexed.Find(".indices")}) {
            const bool hasSamples = part && part->sampleCount > 0;
            data.push_back(hasSamples ? archive.FindPlaceAt(*part, time) : 0);
            data.push_back(part ? static_cast<std::uint64_t>(FindScope(*part)) : 0);
            data.push_back(hasSamples ? part->extent << 8 | static_cast<std::uint32_t>(part->type) : 0);
        }
    }
    return data;
}

void FbxAlembicMovePoints(std::span<float> points, const FbxTransformMatrix& matrix) {
    for (std::size_t i = 0; i + 2 < points.size(); i += 3) {
        const FbxVec4 point = matrix.TransformPoint({points[i], points[i + 1], points[i + 2], 1});
        for (int axis = 0; axis < 3; ++axis) points[i + axis] = static_cast<float>(point[axis]);
    }
}

void FbxAlembicTurnNormals(std::span<float> normals, const FbxTransformMatrix& matrix) {
    const FbxTransformMatrix inverse = matrix.Inverted();
    for (std::size_t i = 0; i + 2 < normals.size(); i += 3) {
        const FbxVec4 normal(normals[i], normals[i + 1], normals[i + 2], 0);
        FbxVec4 turned(normal.Dot3(inverse.rows[0]), normal.Dot3(inverse.rows[1]),
                       normal.Dot3(inverse.rows[2]), 0);
        turned.Normalize3();
        for (int axis = 0; axis < 3; ++axis) normals[i + axis] = static_cast<float>(turned[axis]);
    }
}

bool FbxAlembicConvertMesh(FbxOgawaArchive& archive, const FbxOgawaCompound& geometry, FbxMesh& mesh,
                           double time, const FbxTransformMatrix& place) {
    const FbxOgawaProperty* const points = geometry.Find("P");
    const FbxOgawaProperty* const corners = geometry.Find(".faceIndices");
    const FbxOgawaProperty* const sizes = geometry.Find(".faceCounts");
    if (!points || !corners || !sizes) return false;
    if (points->extent != 3) throw FbxReadError("Positions don't have three coordinates");
    const bool isMoved = !place.IsIdentity(0);
    Vector<float> positions = archive.ReadSampleAt<float>(*points, time);
    if (isMoved) FbxAlembicMovePoints(positions, place);
    AssignPoints(positions, mesh.GetControlPointArray());
    mesh.SetPolygons(BuildPolygons(archive.ReadSampleAt<std::int32_t>(*corners, time),
                                   archive.ReadSampleAt<std::int32_t>(*sizes, time)));
    Parameter normals = ReadParameter(archive, geometry, "N", 3, time);
    if (isMoved) FbxAlembicTurnNormals(normals.numbers, place);
    ConvertNormals(std::move(normals), mesh);
    ConvertTextureCoordinates(ReadParameter(archive, geometry, kTextureCoordinates, 2, time),
                              kTextureCoordinates, mesh);
    return true;
}

}  // namespace fbxkit
