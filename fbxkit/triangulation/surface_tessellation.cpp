// Curved surfaces become grids of triangles. Their target shapes become grids of the same size, and skins
// hold on to the vertices as they did to the control points.
#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <utility>

#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/geometry_weighted_map.h"
#include "fbxkit/deformation/parts.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/deformation/weight_link_table.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/triangulation/geometry_reshaper.h"
#include "fbxkit/triangulation/nurbs_evaluator.h"
#include "fbxkit/triangulation/patch_evaluator.h"
#include "fbxkit/triangulation/surface_steps.h"

namespace fbxkit {
namespace {

/// Gives a mesh or a target shape the points and normals that the control points make.
void Evaluate(FbxSurfaceEvaluator& evaluator, std::span<const FbxVec4> controlPoints,
              FbxGeometryBase& result) {
    result.InitControlPoints(evaluator.GetVertexCount());
    result.InitNormals();
    const std::span<FbxVec4> points = result.GetControlPoints(), normals = *result.GetNormalsDirectArray();
    for (const std::span<FbxVec4> vectors : {points, normals})
        std::ranges::fill(vectors, FbxVec4(0, 0, 0, 1));
    evaluator.Evaluate(controlPoints, points, normals);
    for (FbxVec4& normal : normals) normal.Normalize3();
}

/// Gives a mesh two triangles for each cell of the grid. A closed direction has one cell more, back to its
/// start. There the texture coordinate goes on to 1, so cells don't share coordinates.
void BuildGrid(FbxMesh& mesh, const FbxSurfaceEvaluator& evaluator) {
    const int columns = evaluator.GetUVertexCount(), rows = evaluator.GetVVertexCount();
    const int uCells = evaluator.IsUClosed() ? columns : columns - 1;
    const int vCells = evaluator.IsVClosed() ? rows : rows - 1;

    constexpr int kDiffuse = FbxLayerElement::kDiffuse;
    FbxLayerElementUV* const found = mesh.GetUVSetElement(0, kDiffuse);
    auto& element = found ? *found : mesh.RequireLayer(0).RequireElement<FbxLayerElementUV>(kDiffuse, true);
    element.mappingMode = FbxMappingMode::kByPolygonVertex;
    element.referenceMode = FbxReferenceMode::kIndexToDirect;
    int cellUV = element.RequireDirectArray().AddZeros(4 * uCells * vCells);
    FbxVec2* uv = element.RequireDirectArray().data() + cellUV;

    Vector<std::int32_t> corners, uvIndices;
    for (Vector<std::int32_t>* indices : {&corners, &uvIndices})
        indices->reserve(std::size_t{6} * uCells * vCells);
    for (int v = 0; v < vCells; ++v) {
        for (int u = 0; u < uCells; ++u, cellUV += 4) {
            std::array<std::int32_t, 4> vertices;
            for (int corner = 0; corner < 4; ++corner) {
                const int column = u + corner % 2, row = v + corner / 2;
                vertices[corner] = column % columns + row % rows * columns;
                *uv++ = {double(column) / uCells, double(row) / vCells};
            }
            for (const int corner : {0, 2, 1, 1, 2, 3}) {
                corners.push_back(vertices[corner]);
                uvIndices.push_back(cellUV + corner);
            }
        }
    }
    mesh.SetUniformPolygons(std::move(corners), 3);
    element.indexArray.Assign(uvIndices);
}

/// Links clusters with the control points that they move.
FbxWeightLinkTable LinkClusters(std::span<FbxCluster* const> clusters, int controlPointCount) {
    FbxWeightLinkTable table(static_cast<int>(clusters.size()), controlPointCount);
    for (int i = 0; i < table.GetCount(FbxWeightLinkTable::kSource); ++i) {
        for (int entry = 0; entry < clusters[i]->GetIndexCount(); ++entry)
            table.AddLink(i, clusters[i]->GetIndexes()[entry], clusters[i]->GetWeights()[entry]);
    }
    if (clusters[0]->GetMode() == FbxClusterMode::kNormalize)
        table.Normalize(FbxWeightLinkTable::kDestination, true);
    return table;
}

/// Passes the weights of control points on to the vertices that they move.
class WeightTransfer {
public:
    explicit WeightTransfer(const FbxSurfaceEvaluator& evaluator)
        : vertexCount(evaluator.GetVertexCount()), table(evaluator.GetControlPointCount(), vertexCount) {
        evaluator.FillLinkTable(table);
        table.Normalize(kDestination, true);
    }

    /// The nanoseconds that it takes to pass on the weights of all sources. Clusters can list the same points
    /// again and again.
    std::int64_t GetTime(const FbxWeightLinkTable& clusters) const {
        std::int64_t steps = std::int64_t{clusters.GetCount(kSource)} * vertexCount;
        for (int point = 0; point < clusters.GetCount(kDestination); ++point)
            steps +=
                std::int64_t{clusters.GetLinkCount(kDestination, point)} * table.GetLinkCount(kSource, point);
        return 2 * steps;
    }

    /// Calls a function with each vertex that a source of the links moves, and its weight. With `absolute`,
    /// negative weights count like positive ones.
    template <class Function>
    void Run(const FbxWeightLinkTable& links, int source, bool absolute, Function function) const {
        Vector<double> weights(vertexCount);
        for (int i = 0; i < links.GetLinkCount(kSource, source); ++i) {
            const auto [point, pointWeight] = links.GetLink(kSource, source, i);
            for (int k = 0; k < table.GetLinkCount(kSource, point); ++k) {
                const auto [vertex, vertexWeight] = table.GetLink(kSource, point, k);
                const double weight = pointWeight * vertexWeight;
                weights[vertex] += absolute ? std::abs(weight) : weight;
            }
        }
        for (int vertex = 0; vertex < vertexCount; ++vertex)
            if (weights[vertex] != 0) function(vertex, weights[vertex]);
    }

private:
    static constexpr auto kSource = FbxWeightLinkTable::kSource;
    static constexpr auto kDestination = FbxWeightLinkTable::kDestination;
    int vertexCount;
    FbxWeightLinkTable table;
};

/// The links of a table with new numbers for the destinations, of which there are `count`. Links to others
/// are left out.
template <class Function>
FbxWeightLinkTable Renumber(const FbxWeightLinkTable& links, int count, Function getNumber) {
    constexpr auto kSource = FbxWeightLinkTable::kSource;
    FbxWeightLinkTable renumbered(links.GetCount(kSource), count);
    for (int source = 0; source < links.GetCount(kSource); ++source) {
        for (int i = 0; i < links.GetLinkCount(kSource, source); ++i) {
            const auto [destination, weight] = links.GetLink(kSource, source, i);
            renumbered.AddLink(source, getNumber(destination), weight);
        }
    }
    return renumbered;
}

// What loads are charged for

constexpr char kSurfaces[] = "curved surfaces", kSkins[] = "skins of curved surfaces";
constexpr std::int64_t kBytesPerPoint = 100;  // of a target shape that is copied
constexpr std::int64_t kBytesPerLink = 48;    // between a control point and a vertex

/// The number of control points in all target shapes of a surface.
std::int64_t CountShapePoints(const FbxGeometry& surface) {
    std::int64_t count = 0;
    for (const FbxShape* shape : surface.CollectShapes()) count += shape->GetControlPointsCount();
    return count;
}

/// Exchanges U and V of a surface, also for its target shapes.
void SwapDirections(FbxNurbsGeometry& nurbs) {
    const int columns = nurbs.u.count, rows = nurbs.v.count;
    const auto transpose = [=](std::span<FbxVec4> points) {
        const Vector<FbxVec4> former(points.begin(), points.end());
        for (int v = 0; v < rows; ++v)
            for (int u = 0; u < columns; ++u) points[v + u * rows] = former[u + v * columns];
    };
    std::swap(nurbs.u, nurbs.v);
    transpose(nurbs.GetControlPoints());
    for (FbxShape* shape : nurbs.CollectShapes())
        if (shape->GetControlPointsCount() == columns * rows) transpose(shape->GetControlPoints());
}

/// Makes a skin hold on to the same control points when a grid of this size gets its directions exchanged.
void SwapSkinDirections(const FbxGeometry& surface, int columns, int rows) {
    const FbxSkin* const skin = surface.GetSrcObject<FbxSkin>();
    if (!skin) return;
    for (FbxCluster* cluster : skin->GetSrcObjects<FbxCluster>())
        for (std::int32_t& index : cluster->GetIndexes())
            if (index >= 0 && index < columns * rows) index = index / columns + index % columns * rows;
}

/// Makes weighted maps lead to the same control points when a grid of this size gets its directions
/// exchanged.
void SwapMapDirections(const FbxGeometry& surface, int columns, int rows) {
    const auto getNumber = [=](int point) {
        return point < columns * rows ? point / columns + point % columns * rows : -1;
    };
    for (FbxGeometryWeightedMap* map : surface.GetSrcObjects<FbxGeometryWeightedMap>()) {
        if (!map->GetValues()) continue;
        const FbxWeightLinkTable links = Renumber(*map->GetValues(), columns * rows, getNumber);
        map->SetValues(&links);
    }
}

/// Gives a surface copies of the curves on another one, whose directions it has exchanged.
void CopyCurvesSwappingUV(const FbxNurbsSurface& source, FbxNurbsSurface& surface) {
    for (const FbxNode* node : source.GetSrcObjects<FbxNode>()) {
        const FbxNodeAttribute* const attribute = node->GetNodeAttribute();
        const auto* const curve = attribute ? attribute->As<FbxNurbsCurve>() : nullptr;
        if (!curve) continue;
        auto* const newNode = static_cast<FbxNode*>(node->Clone(FbxObject::kDeepClone, nullptr));
        auto* const newCurve = static_cast<FbxNurbsCurve*>(curve->Clone(FbxObject::kDeepClone, nullptr));
        newNode->SetNodeAttribute(newCurve);
        surface.ConnectSrcObject(newNode);
        if (curve->dimension != 2) continue;
        for (FbxVec4& point : newCurve->GetControlPoints()) std::swap(point.x, point.y);
    }
}

// Evaluators

FbxSurfaceEvaluator MakeEvaluator(const FbxPatch& patch, double stepPower) {
    const auto sample = [=](const FbxPatchDirection& d) {
        return FbxSamplePatchDirection(d.type, d.count, FbxReduceSteps(d.step, stepPower), d.isClosed);
    };
    return FbxSurfaceEvaluator(sample(patch.u), sample(patch.v));
}

FbxSurfaceEvaluator MakeEvaluator(const FbxNurbs& nurbs, double stepPower) {
    const auto sample = [=](const FbxNurbsDirection& d) {
        return FbxSampleNurbsDirection(d.order, d.count, d.knots, FbxReduceSteps(d.step, stepPower),
                                       d.type != FbxNurbsDirection::kOpen);
    };
    Vector<double> weights;
    for (const FbxVec4& point : nurbs.GetControlPoints()) weights.push_back(point.w);
    return FbxSurfaceEvaluator(sample(nurbs.u), sample(nurbs.v), std::move(weights));
}

}  // namespace

FbxMesh* FbxGeometryReshaper::PatchToMesh(const FbxPatch* patch) {
    return patch ? Tessellate(*patch) : nullptr;
}

FbxMesh* FbxGeometryReshaper::NurbsToMesh(const FbxNurbs* nurbs) {
    return nurbs && nurbs->IsValid() ? Tessellate(*nurbs) : nullptr;
}

template <class Surface>
FbxMesh* FbxGeometryReshaper::Tessellate(const Surface& surface) {
    const FbxLoadBudget::Scope scope(*manager);
    if (!load.Spend(FbxGetSurfaceCost(surface, stepPower), kSurfaces)) return nullptr;
    FbxSurfaceEvaluator evaluator = MakeEvaluator(surface, stepPower);
    const bool isSound =
        evaluator.IsValid() && evaluator.GetControlPointCount() == surface.GetControlPointsCount();
    return isSound ? MakeMesh(surface, evaluator) : nullptr;
}

FbxMesh* FbxGeometryReshaper::MakeMesh(const FbxGeometry& surface, FbxSurfaceEvaluator& evaluator) {
    FbxMesh* const mesh = FbxMesh::Create(manager, {});
    mesh->CopyLayersFrom(surface);
    mesh->CopyPivot(surface);
    Evaluate(evaluator, surface.GetControlPoints(), *mesh);
    BuildGrid(*mesh, evaluator);
    if (isStill) return mesh;
    TessellateBlendShapes(surface, evaluator, *mesh);
    TransferSkin(surface, evaluator, *mesh);
    TransferWeightedMaps(surface, evaluator, *mesh);
    return mesh;
}

void FbxGeometryReshaper::TransferSkin(const FbxGeometry& surface, const FbxSurfaceEvaluator& evaluator,
                                       FbxMesh& mesh) {
    const FbxSkin* const skin = surface.GetSrcObject<FbxSkin>();
    if (!skin) return;
    auto* const newSkin = static_cast<FbxSkin*>(FbxCloneWithoutParts(*skin, nullptr));
    mesh.AddDeformer(newSkin);

    const std::vector<FbxCluster*> clusters = skin->GetSrcObjects<FbxCluster>();
    if (clusters.empty() || !load.Spend(kBytesPerLink * evaluator.GetLinkCount(), kSkins)) return;
    const FbxWeightLinkTable pointsOfClusters = LinkClusters(clusters, evaluator.GetControlPointCount());
    const WeightTransfer transfer(evaluator);
    if (!load.SpendTime(transfer.GetTime(pointsOfClusters), kSkins)) return;
    // Normalised weights add up to 1 for every vertex already.
    FbxClusterMode mode = clusters[0]->GetMode();
    if (mode == FbxClusterMode::kNormalize) mode = FbxClusterMode::kTotalOne;
    for (int i = 0; i < static_cast<int>(clusters.size()); ++i) {
        FbxCluster* const cluster = FbxCluster::Create(&mesh.GetContext(), {});
        cluster->Copy(*clusters[i]);
        cluster->SetMode(mode);
        cluster->ResizeIndexesAndWeights(0);
        transfer.Run(pointsOfClusters, i, true,
                     [&](int vertex, double weight) { cluster->AddIndexWeight(vertex, weight); });
        newSkin->AddCluster(cluster);
    }
}

/// Gives a mesh the weighted maps of the surface that it is made from, with links to its own points.
void FbxGeometryReshaper::TransferWeightedMaps(const FbxGeometry& surface,
                                               const FbxSurfaceEvaluator& evaluator, FbxMesh& mesh) {
    const std::vector<FbxGeometryWeightedMap*> maps = surface.GetSrcObjects<FbxGeometryWeightedMap>();
    if (maps.empty() || !load.Spend(kBytesPerLink * evaluator.GetLinkCount(), kSkins)) return;
    const WeightTransfer transfer(evaluator);
    for (const FbxGeometryWeightedMap* map : maps) {
        FbxGeometryWeightedMap& newMap = map->CopyTo(mesh);
        if (!map->GetValues()) continue;
        const FbxWeightLinkTable links =
            Renumber(*map->GetValues(), evaluator.GetControlPointCount(), std::identity());
        const int sourceCount = links.GetCount(FbxWeightLinkTable::kSource);
        FbxWeightLinkTable newLinks(sourceCount, evaluator.GetVertexCount());
        const bool isAffordable = load.SpendTime(transfer.GetTime(links), kSkins);
        for (int i = 0; i < sourceCount && isAffordable; ++i) {
            transfer.Run(links, i, false,
                         [&](int vertex, double weight) { newLinks.AddLink(i, vertex, weight); });
        }
        newMap.SetValues(&newLinks);
    }
}

void FbxGeometryReshaper::TessellateBlendShapes(const FbxGeometry& surface, FbxSurfaceEvaluator& evaluator,
                                                FbxMesh& mesh) {
    for (const FbxBlendShape* source : surface.GetSrcObjects<FbxBlendShape>()) {
        FbxBlendShape* const blendShape = FbxBlendShape::Create(manager, source->GetNameAsString());
        mesh.AddDeformer(blendShape);
        for (const FbxBlendShapeChannel* channel : source->GetSrcObjects<FbxBlendShapeChannel>())
            blendShape->AddChannel(TessellateTargets(*channel, evaluator));
    }
}

FbxBlendShapeChannel* FbxGeometryReshaper::TessellateTargets(const FbxBlendShapeChannel& source,
                                                             FbxSurfaceEvaluator& evaluator) {
    FbxBlendShapeChannel* const channel = FbxBlendShapeChannel::Create(manager, source.GetNameAsString());
    const std::vector<FbxShape*> shapes = source.GetSrcObjects<FbxShape>();
    const std::span<const double> fullWeights = source.GetFullWeights();
    for (std::size_t i = 0; i < shapes.size(); ++i) {
        const int pointCount = shapes[i]->GetControlPointsCount();
        const bool isWhole = pointCount >= evaluator.GetControlPointCount();
        // Channels can share a shape, which is cloned for each.
        const std::int64_t cost = kBytesPerSurfaceVertex * std::max(pointCount, evaluator.GetVertexCount());
        if (!isWhole || !load.Spend(cost, "target shapes of curved surfaces")) continue;
        auto* const shape = static_cast<FbxShape*>(shapes[i]->Clone(FbxObject::kDeepClone, nullptr));
        Evaluate(evaluator, shapes[i]->GetControlPoints(), *shape);
        channel->AddTargetShape(shape, i < fullWeights.size() ? fullWeights[i] : 100);
    }
    return channel;
}

FbxNurbs* FbxGeometryReshaper::NurbsSurfaceToNurbs(const FbxNurbsSurface* surface) {
    const FbxLoadBudget::Scope scope(*manager);
    if (!surface || !surface->IsValid()) return nullptr;
    if (!isStill && !load.Spend(kBytesPerPoint * CountShapePoints(*surface), kSurfaces)) return nullptr;
    const auto typeOf = [](const FbxNurbsDirection& d) {
        const bool isKnown = d.type == FbxNurbsDirection::kPeriodic || d.type == FbxNurbsDirection::kClosed;
        return isKnown ? d.type : FbxNurbsDirection::kOpen;
    };
    FbxNurbs* const nurbs = FbxNurbs::Create(manager, surface->GetNameAsString());
    nurbs->SetOrder(surface->u.order, surface->v.order);
    nurbs->InitControlPoints(surface->u.count, typeOf(surface->u), surface->v.count, typeOf(surface->v));
    std::ranges::transform(surface->GetControlPoints().first(nurbs->GetControlPointsCount()),
                           nurbs->GetControlPoints().begin(),
                           [](const FbxVec4& point) { return FbxVec4(point.x, point.y, point.z, 1); });
    nurbs->u.knots = surface->u.knots;
    nurbs->v.knots = surface->v.knots;
    nurbs->SetStep(surface->u.step, surface->v.step);
    nurbs->flipU = surface->flipU;
    nurbs->flipV = surface->flipV;
    if (!isStill) {
        nurbs->CloneDeformersFrom(*surface);
        for (const FbxGeometryWeightedMap* map : surface->GetSrcObjects<FbxGeometryWeightedMap>())
            map->CopyTo(*nurbs);
    }
    nurbs->CopyLayersFrom(*surface);
    nurbs->CopyPivot(*surface);
    if (!surface->GetFlipNormals()) {
        SwapDirections(*nurbs);
        SwapSkinDirections(*nurbs, surface->u.count, surface->v.count);
        SwapMapDirections(*nurbs, surface->u.count, surface->v.count);
    }
    return nurbs;
}

FbxNurbsSurface* FbxGeometryReshaper::CopyNurbsSurfaceSwappingUV(const FbxNurbsSurface* surface, bool swap,
                                                                 bool remapSkin) {
    if (!surface || !surface->IsValid()) return nullptr;
    auto* const copy = static_cast<FbxNurbsSurface*>(surface->Clone(FbxObject::kDeepClone, nullptr));
    if (swap) {
        SwapDirections(*copy);
        CopyCurvesSwappingUV(*surface, *copy);
    }
    if (remapSkin) SwapSkinDirections(*copy, surface->u.count, surface->v.count);
    return copy;
}

}  // namespace fbxkit
