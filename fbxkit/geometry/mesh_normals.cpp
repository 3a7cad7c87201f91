#include <algorithm>
#include <cmath>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/polygon_normal.h"

namespace fbxkit {

// Making normals

bool FbxMesh::GenerateNormals(bool overwrite, bool byControlPoint, bool clockwise) {
    const std::span<const FbxVec4> points = GetControlPoints();
    if (CountPolygons() == 0 || points.empty()) return false;
    auto& element = GetFirstLayer().RequireElement<FbxLayerElementNormal>(FbxLayerElement::kNormal);
    FbxLayerArray<FbxVec4>& normals = element.RequireDirectArray();
    if (!normals.IsEmpty() && !overwrite) return false;

    element.mappingMode = byControlPoint ? FbxMappingMode::kByControlPoint : FbxMappingMode::kByPolygonVertex;
    element.referenceMode = FbxReferenceMode::kDirect;
    element.indexArray.Clear();
    if (byControlPoint) normals.Clear();  // adds up
    normals.Resize(FbxGeometryComponentCount(this, element.mappingMode));

    const bool isValid = HasValidCorners();
    const auto isPoint = [&](std::int32_t corner) {
        return static_cast<std::uint32_t>(corner) < points.size();
    };
    FbxVec4* cornerNormal = normals.data();
    for (int p = 0; p < CountPolygons(); ++p) {
        const auto corners = polygons.GetPolygon(p);
        FbxVec4 normal;
        if (isValid || std::ranges::all_of(corners, isPoint))
            normal = FbxComputePolygonNormal(points, corners);
        if (clockwise) normal = normal.Negated();
        if (byControlPoint) {
            for (const std::int32_t corner : corners) {
                if (isPoint(corner)) normals[corner].AddInPlace(normal);
            }
        } else {
            normal.Normalize3();
            cornerNormal = std::fill_n(cornerNormal, corners.size(), normal);
        }
    }
    if (byControlPoint) {
        for (FbxVec4& normal : normals) normal.Normalize3();
    }
    return true;
}

// Aligning normals with another mesh

namespace {

/// A group of corners at one control point that have the same normal in the other mesh.
struct SmoothGroup {
    FbxVec4 otherNormal;
    FbxVec4 sum;
    int count = 0;
};

/// The number of groups that a corner is compared with. A file can let any number of corners with different
/// normals meet in one point; where a surface is smooth, there are never more groups than this.
constexpr std::size_t kComparedGroups = 256;

bool IsAlike(const FbxVec4& a, const FbxVec4& b) {
    return a.IsEqual3(b) && !(std::fabs(a.w - b.w) > kComponentTolerance);
}

bool HaveSameModes(const FbxLayerElementNormal& a, const FbxLayerElementNormal& b) {
    return a.mappingMode == b.mappingMode && a.referenceMode == b.referenceMode &&
           a.RequireDirectArray().GetCount() == b.RequireDirectArray().GetCount() &&
           a.indexArray.GetCount() == b.indexArray.GetCount();
}

void SmoothCorners(std::span<const std::int32_t> corners, std::span<FbxVec4> normals,
                   std::span<const FbxVec4> otherNormals) {
    Vector<SmoothGroup> groups;
    Vector<std::size_t> groupOfCorner;
    for (const std::int32_t corner : corners) {
        const FbxVec4& otherNormal = otherNormals[corner];
        std::size_t group = groups.size() > kComparedGroups ? groups.size() - kComparedGroups : 0;
        while (group < groups.size() && !IsAlike(groups[group].otherNormal, otherNormal)) ++group;
        if (group == groups.size()) groups.push_back({otherNormal, {}, 0});
        groups[group].sum.AddInPlace(normals[corner]);
        ++groups[group].count;
        groupOfCorner.push_back(group);
    }
    for (SmoothGroup& group : groups) {
        group.sum.DivideInPlace(group.count);
        group.sum.Normalize3();
    }
    for (std::size_t i = 0; i < corners.size(); ++i) normals[corners[i]] = groups[groupOfCorner[i]].sum;
}

}  // namespace

bool FbxMesh::AlignNormalsWithMesh(const FbxMesh& other) {
    const bool hasSamePolygons = GetControlPointsCount() == other.GetControlPointsCount() &&
                                 std::ranges::equal(GetPolygonStarts(), other.GetPolygonStarts()) &&
                                 std::ranges::equal(GetPolygons().GetVertices(), other.GetPolygonVertices());
    const int elementCount = GetNormalElementCount();
    if (!hasSamePolygons || elementCount != other.GetNormalElementCount()) return false;
    for (int n = 0; n < elementCount; ++n) {
        if (!HaveSameModes(*GetNormalElement(n), *other.GetNormalElement(n))) return false;
    }
    const FbxControlPointPolygonVertexLists corners(*this);
    for (int n = 0; n < elementCount; ++n) {
        const FbxLayerElementNormal& element = *GetNormalElement(n);
        const std::span<FbxVec4> normals = element.RequireDirectArray();
        const bool isByCorner = element.mappingMode == FbxMappingMode::kByPolygonVertex &&
                                element.referenceMode == FbxReferenceMode::kDirect &&
                                normals.size() == GetPolygonVertices().size();
        for (int point = 0; isByCorner && point < corners.Count(); ++point) {
            if (corners.ListAt(point).size() > 2)
                SmoothCorners(corners.ListAt(point), normals,
                              other.GetNormalElement(n)->RequireDirectArray());
        }
    }
    return true;
}

}  // namespace fbxkit
