// Where a node's meshes are in space.
#include <algorithm>
#include <limits>

#include "fbxkit/deformation/deformed_points.h"
#include "fbxkit/deformation/deformer.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/mathematics/finite.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

constexpr double kMax = std::numeric_limits<double>::max();
constexpr double kSmallestDistance = 1e-6;

/// A box that grows around points. While it holds none, its minimum is above its maximum.
struct Box {
    FbxVec4 minimum{kMax, kMax, kMax, 0};
    FbxVec4 maximum{-kMax, -kMax, -kMax, 0};

    void Add(const FbxVec4& point) {
        for (int axis = 0; axis < 3; ++axis) {
            const double place = FbxFiniteOrZero(point[axis]);
            minimum[axis] = std::min(minimum[axis], place);
            maximum[axis] = std::max(maximum[axis], place);
        }
    }
    template <class Corner>
    void AddCornersOf(const Corner& low, const Corner& high, const FbxTransformMatrix& placement) {
        for (int corner = 0; corner < 8; ++corner) {
            Add(placement.TransformPoint(
                {corner & 1 ? high.x : low.x, corner & 2 ? high.y : low.y, corner & 4 ? high.z : low.z, 1}));
        }
    }
};

std::vector<FbxMesh*> CollectMeshes(const FbxNode& node) {
    std::vector<FbxMesh*> meshes;
    for (FbxMesh* mesh : node.GetSrcObjects<FbxMesh>()) {
        // A mesh whose content is out of memory still has its box.
        if (!mesh->IsContentLoaded() || mesh->GetControlPointsCount() > 0) meshes.push_back(mesh);
    }
    return meshes;
}

bool IsDeformed(const FbxMesh& mesh, FbxTimeValue time) {
    return time != FbxTimeInfinite && (mesh.GetDeformerCount(FbxDeformerType::kSkin) > 0 ||
                                       mesh.GetDeformerCount(FbxDeformerType::kBlendShape) > 0);
}

void PlacePoints(std::span<FbxVec4> points, const FbxTransformMatrix& placement) {
    for (FbxVec4& point : points) point = placement.TransformPoint(point);
}

/// Moves the points as the mesh's blend shapes and skins say. True when that led them into scene space, which
/// only a skin does.
bool DeformPoints(std::span<FbxVec4> points, const FbxNode& node, const FbxMesh& mesh,
                  const FbxTransformMatrix& placement, FbxTimeValue time) {
    FbxDeformedPointsEvaluator evaluator;
    if (!evaluator.Init(&node, &mesh)) return false;
    evaluator.ApplyBlendShapes(points, time);
    // A node that is scaled to nothing still shows what follows other nodes.
    if (std::fabs(FbxMatrix3Determinant(placement.rows)) <= kDegenerateThreshold) {
        return evaluator.ApplySkin(points, time);
    }
    if (!evaluator.ApplySkin(points, time, &placement)) return false;
    PlacePoints(points, placement);
    return true;
}

void AddDeformedMesh(Box& box, const FbxNode& node, const FbxMesh& mesh, const FbxTransformMatrix& placement,
                     FbxTimeValue time) {
    const std::span<const FbxVec4> controlPoints = mesh.GetControlPoints();
    Vector<FbxVec4> points(controlPoints.begin(), controlPoints.end());
    const bool isInScene = DeformPoints(points, node, mesh, placement, time);
    Box ownBox;
    for (const FbxVec4& point : points) ownBox.Add(point);
    box.AddCornersOf(ownBox.minimum, ownBox.maximum, isInScene ? FbxTransformMatrix() : placement);
}

struct Ray {
    FbxVec4 origin;
    FbxVec4 direction;

    /// The distance at which the ray meets a triangle, in lengths of `direction`; kMax when it doesn't.
    double DistanceTo(const FbxVec4& a, const FbxVec4& b, const FbxVec4& c, bool cullBackFaces) const {
        const FbxVec4 ab = b.Difference(a);
        const FbxVec4 ac = c.Difference(a);
        const FbxVec4 p = direction.Cross3(ac);
        const double determinant = ab.Dot3(p);
        const double facing = cullBackFaces ? determinant : std::fabs(determinant);
        if (!(facing >= kSmallestDistance)) return kMax;
        const FbxVec4 fromA = origin.Difference(a);
        const double u = fromA.Dot3(p) / determinant;
        const FbxVec4 q = fromA.Cross3(ab);
        const double v = direction.Dot3(q) / determinant;
        if (u < 0 || u > 1 || v < 0 || u + v > 1) return kMax;
        const double distance = ac.Dot3(q) / determinant;
        return distance > kSmallestDistance ? distance : kMax;
    }
};

}  // namespace

FbxTransformMatrix FbxNode::ComputeGeometryTransformAt(FbxTimeValue time) const {
    return ComputeGlobalTransformAt(time).Product(GetGeometricTransform());
}

bool FbxNode::ComputeBoundingBox(FbxVec4& minimum, FbxVec4& maximum, FbxVec4& centre, FbxTimeValue time,
                                 bool measure) const {
    const std::vector<FbxMesh*> meshes = CollectMeshes(*this);
    Box box;
    if (!meshes.empty()) {
        const FbxTransformMatrix placement = ComputeGeometryTransformAt(time);
        for (FbxMesh* mesh : meshes) {
            if (measure) mesh->UpdateBoundingBoxProperties();
            if (mesh->GetControlPointsCount() > 0 && IsDeformed(*mesh, time)) {
                AddDeformedMesh(box, *this, *mesh, placement, time);
            } else {
                box.AddCornersOf(mesh->BBoxMin().Get(), mesh->BBoxMax().Get(), placement);
            }
        }
    }
    minimum = box.minimum;
    maximum = box.maximum;
    centre = meshes.empty() ? FbxVec4() : minimum.Sum(maximum).Scaled(0.5);
    return !meshes.empty();
}

bool FbxNode::ComputeRayIntersection(FbxVec4& point, const FbxVec4& origin, const FbxVec4& direction,
                                     bool cullBackFaces, FbxTimeValue time) const {
    const Ray ray{origin, direction};
    double nearest = kMax;
    for (const FbxMesh* mesh : CollectMeshes(*this)) {
        if (!mesh->IsTriangleMesh()) continue;
        const FbxTransformMatrix placement = ComputeGeometryTransformAt(time);
        const std::span<const FbxVec4> controlPoints = mesh->GetControlPoints();
        Vector<FbxVec4> points(controlPoints.begin(), controlPoints.end());
        if (!IsDeformed(*mesh, time) || !DeformPoints(points, *this, *mesh, placement, time)) {
            PlacePoints(points, placement);
        }
        const std::span<const std::int32_t> corners = mesh->GetPolygonVertices();
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
            const auto names = corners.subspan(i, 3);
            const bool isUsable = std::all_of(names.begin(), names.end(), [&](std::int32_t corner) {
                return corner >= 0 && static_cast<std::size_t>(corner) < points.size();
            });
            if (!isUsable) continue;
            nearest = std::min(
                nearest, ray.DistanceTo(points[names[0]], points[names[1]], points[names[2]], cullBackFaces));
        }
    }
    if (nearest == kMax) return false;
    point = origin.Sum(direction.Scaled(nearest));
    point.w = 1;
    return true;
}

}  // namespace fbxkit
