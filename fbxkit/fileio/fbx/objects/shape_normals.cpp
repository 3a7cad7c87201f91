#include "fbxkit/fileio/fbx/objects/shape_normals.h"

#include <algorithm>
#include <utility>

#include "fbxkit/geometry/shape.h"
#include "fbxkit/object/quiet_end.h"

namespace fbxkit {
namespace {

const FbxVec4* FindChange(const FbxLayerArray<FbxVec4>& changes, std::size_t position) {
    return position < changes.size() ? &changes[position] : nullptr;
}

FbxVec4 Change(const FbxVec4& normal, const FbxVec4& change) {
    FbxVec4 changed = normal.Sum(change);
    changed.Normalize3();
    return changed;
}

// Where a point is among those that the shape moves.
constexpr std::int32_t kNotMoved = -1;
constexpr std::int32_t kOnlyNormal = -2;  // it stays, but its normal follows its neighbours

/// For each point its first place in `indices`, or kNotMoved.
Vector<std::int32_t> FindPositions(std::span<const std::int32_t> indices, int pointCount) {
    Vector<std::int32_t> positions(static_cast<std::size_t>(pointCount), kNotMoved);
    for (std::size_t i = indices.size(); i-- != 0;) {
        const auto point = static_cast<std::uint32_t>(indices[i]);
        if (point < positions.size()) positions[point] = static_cast<std::int32_t>(i);
    }
    return positions;
}

/// Marks the points that move, and those that share a side of a polygon with one that moves.
Vector<bool> FindAffectedPoints(const FbxPolygonArray& polygons, const Vector<std::int32_t>& positions) {
    Vector<bool> areAffected(positions.size());
    for (int p = 0; p < polygons.GetCount(); ++p) {
        const std::span<const std::int32_t> corners = polygons.GetPolygon(p);
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const auto a = static_cast<std::uint32_t>(corners[i]);
            const auto b = static_cast<std::uint32_t>(corners[i + 1 == corners.size() ? 0 : i + 1]);
            if (a >= positions.size() || b >= positions.size()) continue;
            if (positions[a] != kNotMoved || positions[b] != kNotMoved)
                areAffected[a] = areAffected[b] = true;
        }
    }
    return areAffected;
}

}  // namespace

FbxShapeNormals::FbxShapeNormals(const FbxMesh& base)
    : base(base),
      isByControlPoint(!base.GetNormalElement() ||
                       base.GetNormalElement()->mappingMode == FbxMappingMode::kByControlPoint),
      reference(CreateBareMesh()),
      deformed(CreateBareMesh()),
      hasNormals(reference->GenerateNormals(true, isByControlPoint)) {
    if (hasNormals) CopyBaseNormals();
}

FbxShapeNormals::~FbxShapeNormals() {
    FbxDestroyQuietly(reference);
    FbxDestroyQuietly(deformed);
}

FbxMesh* FbxShapeNormals::CreateBareMesh() const {
    FbxMesh* const mesh = FbxMesh::Create(&base.GetContext(), "tempWork");
    mesh->GetControlPointArray().Assign(base.GetControlPoints());
    mesh->SetPolygons(FbxPolygonArray(base.GetPolygons()));
    return mesh;
}

void FbxShapeNormals::CopyBaseNormals() {
    const FbxCornerValues baseNormals(base.GetNormalElement());
    if (baseNormals.IsEmpty()) return;
    Normals& normals = reference->GetNormalElement()->RequireDirectArray();
    int corner = 0;
    for (int p = 0; p < base.CountPolygons(); ++p) {
        for (const std::int32_t point : base.GetPolygons().GetPolygon(p)) {
            const FbxVec4* const normal = baseNormals.Find(point, corner, p);
            const auto place = static_cast<std::uint32_t>(isByControlPoint ? point : corner);
            if (normal && place < normals.size()) normals[place] = *normal;
            ++corner;
        }
    }
}

/// Answers the normals of a shape, which are those of the file still, and maps them like those of the base.
FbxShapeNormals::Normals& FbxShapeNormals::ResetElement(FbxShape& shape) const {
    auto& element = shape.RequireLayer(0).RequireElement<FbxLayerElementNormal>(FbxLayerElement::kNormal);
    element.mappingMode =
        isByControlPoint ? FbxMappingMode::kByControlPoint : FbxMappingMode::kByPolygonVertex;
    element.referenceMode = FbxReferenceMode::kDirect;
    element.indexArray.Clear();
    return element.RequireDirectArray();
}

bool FbxShapeNormals::AddToBase(FbxShape& shape) const {
    if (!hasNormals || !base.GetNormalElement()) return false;
    Normals& normals = ResetElement(shape);
    const Normals changes = std::exchange(normals, reference->GetNormalElement()->RequireDirectArray());
    const Vector<std::int32_t> positions =
        FindPositions(shape.GetControlPointIndices(), shape.GetControlPointsCount());
    const std::span<const std::int32_t> points = base.GetPolygonVertices();
    for (std::size_t i = 0; i < normals.size(); ++i) {
        const std::size_t point = isByControlPoint ? i : static_cast<std::uint32_t>(points[i]);
        if (point >= positions.size() || positions[point] == kNotMoved) continue;
        const FbxVec4* const change = FindChange(changes, static_cast<std::size_t>(positions[point]));
        if (change) normals[i] = Change(normals[i], *change);
    }
    return true;
}

void FbxShapeNormals::Rebuild(FbxShape& shape) {
    if (!hasNormals) return;
    Normals& normals = ResetElement(shape);
    Normals changes = std::move(normals);
    if (std::ranges::all_of(changes, [](const FbxVec4& change) { return change.IsEqual3({}); }))
        changes.Clear();

    deformed->GetControlPointArray().Assign(shape.GetControlPoints());
    deformed->GenerateNormals(true, isByControlPoint);
    if (isByControlPoint) {
        SetByControlPoint(shape, changes, normals);
    } else {
        SetByCorner(shape, changes, normals);
    }
}

void FbxShapeNormals::SetByControlPoint(const FbxShape& shape, const Normals& changes, Normals& normals) {
    const std::span<const FbxVec4> baseNormals = reference->GetNormalElement()->RequireDirectArray();
    normals = std::move(deformed->GetNormalElement()->RequireDirectArray());
    const std::span<const std::int32_t> indices = shape.GetControlPointIndices();
    for (std::size_t i = 0; i < std::min(indices.size(), changes.size()); ++i) {
        const auto point = static_cast<std::uint32_t>(indices[i]);
        if (point < normals.size()) normals[point] = Change(baseNormals[point], changes[i]);
    }
}

/// Sets a normal for each corner. Away from points that move, the normals of the base stay: they may be
/// better than what polygons alone tell.
void FbxShapeNormals::SetByCorner(FbxShape& shape, const Normals& changes, Normals& normals) {
    deformed->AlignNormalsWithMesh(*reference);
    const std::span<const FbxVec4> newNormals = deformed->GetNormalElement()->RequireDirectArray();
    normals = reference->GetNormalElement()->RequireDirectArray();

    Vector<std::int32_t> positions =
        FindPositions(shape.GetControlPointIndices(), shape.GetControlPointsCount());
    const Vector<bool> areAffected = FindAffectedPoints(base.GetPolygons(), positions);
    const std::span<const std::int32_t> points = base.GetPolygonVertices();
    for (std::size_t corner = 0; corner < points.size(); ++corner) {
        const auto point = static_cast<std::uint32_t>(points[corner]);
        if (point >= areAffected.size() || !areAffected[point]) continue;
        FbxVec4& normal = normals[corner];
        if (newNormals[corner].IsEqual3(normal)) continue;
        std::int32_t& position = positions[point];
        if (position == kNotMoved) {
            shape.AddControlPointIndex(points[corner]);
            position = kOnlyNormal;
        }
        const FbxVec4* const change =
            position >= 0 ? FindChange(changes, static_cast<std::size_t>(position)) : nullptr;
        normal = change && !change->IsEqual3({}) ? Change(normal, *change) : newNormals[corner];
    }
}

}  // namespace fbxkit
