// Node attributes in other axes: above all, geometry.

#include <numeric>

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/marker.h"
#include "fbxkit/conversion/axis_rewriter.h"
#include "fbxkit/conversion/deep_axis_conversion.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/geometry/sub_div.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"

namespace fbxkit {
namespace {

/// The layer elements of a geometry, each one once, also when several layers have it.
HashSet<FbxLayerElement*> CollectElements(const FbxLayerContainer& geometry) {
    HashSet<FbxLayerElement*> elements;
    for (int i = 0; const FbxElementLayer* layer = geometry.GetLayer(i); ++i) {
        for (int kind = FbxLayerElement::kNormal; kind <= FbxLayerElement::kLastChannel; ++kind) {
            elements.insert(layer->GetElementOfKind(kind));
            elements.insert(layer->GetElementOfKind(kind, true));
        }
    }
    elements.erase(nullptr);
    return elements;
}

// Points and directions

void RewriteDirections(const FbxLayerElement& element, const FbxVectorMap& map) {
    for (FbxVec4& direction : element.RequireDirectArray().Edit<FbxVec4>()) {
        direction = map.Apply(FbxToVec3(direction));
    }
}

void RewriteDirections(const FbxLayerContainer& geometry, const FbxVectorMap& map) {
    HashSet<const FbxLayerElement*> rewritten;
    for (int i = 0; const FbxElementLayer* layer = geometry.GetLayer(i); ++i) {
        for (const int kind :
             {FbxLayerElement::kNormal, FbxLayerElement::kTangent, FbxLayerElement::kBinormal}) {
            const FbxLayerElement* element = layer->GetElementOfKind(kind);
            if (element && rewritten.insert(element).second) RewriteDirections(*element, map);
        }
    }
}

void RewriteBox(const FbxGeometryBase& geometry, const FbxVectorMap& map) {
    const FbxVec3 ends[] = {map.Apply(geometry.BBoxMin().Get()), map.Apply(geometry.BBoxMax().Get())};
    const auto choose = [&](const auto& better) {
        return FbxVec3{better(ends[0].x, ends[1].x), better(ends[0].y, ends[1].y),
                       better(ends[0].z, ends[1].z)};
    };
    geometry.BBoxMin().Set(choose([](double a, double b) { return std::min(a, b); }));
    geometry.BBoxMax().Set(choose([](double a, double b) { return std::max(a, b); }));
}

void RewritePoints(FbxGeometryBase& geometry, const FbxVectorMap& map) {
    for (FbxVec4& point : geometry.GetControlPoints()) {
        const FbxVec3 moved = map.Apply(FbxToVec3(point));
        point = {moved.x, moved.y, moved.z, point.w};
    }
}

// Faces. A mirrored polygon shows its back, so its corners come in reverse order, the first one staying.

/// For each polygon vertex, the one that takes its place when all polygons are turned round.
Vector<std::int32_t> ReverseCorners(const FbxMesh& mesh) {
    Vector<std::int32_t> former(mesh.GetPolygonVertexCount());
    std::iota(former.begin(), former.end(), 0);
    const std::span<const std::int32_t> starts = mesh.GetPolygonStarts();
    for (std::size_t p = 0; p + 1 < starts.size(); ++p) {
        if (starts[p + 1] - starts[p] > 2) {
            std::reverse(former.begin() + starts[p] + 1, former.begin() + starts[p + 1]);
        }
    }
    return former;
}

void ReorderCorners(const FbxLayerContainer& geometry, std::span<const std::int32_t> former) {
    for (FbxLayerElement* element : CollectElements(geometry)) {
        if (element->mappingMode != FbxMappingMode::kByPolygonVertex) continue;
        if (const auto* table = dynamic_cast<const FbxLayerElementUserData*>(element)) {
            for (int i = 0; i < table->GetColumnCount(); ++i) table->GetColumn(i)->Gather(former);
        } else {
            element->RemapForTriangles(former, {});
        }
    }
}

void ReverseFaces(FbxMesh& mesh) {
    const Vector<std::int32_t> former = ReverseCorners(mesh);
    ReorderCorners(mesh, former);
    const std::span<std::int32_t> corners = mesh.GetPolygonVertices();
    const Vector<std::int32_t> old(corners.begin(), corners.end());
    for (std::size_t i = 0; i < old.size(); ++i) corners[i] = old[former[i]];
    // An edge starts at the corner where it used to end.
    const std::span<const std::int32_t> starts = mesh.GetPolygonStarts();
    for (std::int32_t& edge : mesh.GetMeshEdges()) {
        const auto end = std::ranges::upper_bound(starts, edge);
        if (end != starts.begin() && end != starts.end() && *end - end[-1] > 2)
            edge = end[-1] + *end - 1 - edge;
    }
}

// Geometries

void RewriteGeometry(FbxGeometryBase& geometry, FbxAxisRewriter& rewriter) {
    RewritePoints(geometry, rewriter.GetMap());
    RewriteBox(geometry, rewriter.GetMap());
    RewriteDirections(geometry, rewriter.GetMap());
    if (auto* shown = geometry.As<FbxGeometry>()) shown->SetPivot(rewriter.Apply(shown->GetPivot()));
}

void RewriteShape(FbxShape& shape, FbxAxisRewriter& rewriter) {
    RewriteGeometry(shape, rewriter);
    const FbxGeometry* base = rewriter.ChangesHandedness() ? shape.GetBaseGeometry() : nullptr;
    const FbxMesh* mesh = base ? base->As<FbxMesh>() : nullptr;
    if (mesh) ReorderCorners(shape, ReverseCorners(*mesh));
}

}  // namespace

void FbxRewriteAttributeAxes(FbxNodeAttribute& attribute, FbxAxisRewriter& rewriter) {
    if (auto* shape = attribute.As<FbxShape>()) {
        RewriteShape(*shape, rewriter);
    } else if (auto* curve = attribute.As<FbxNurbsCurve>()) {
        constexpr int kInSpace = 3;  // others lie on surfaces
        if (curve->dimension == kInSpace) RewriteGeometry(*curve, rewriter);
    } else if (auto* mesh = attribute.As<FbxMesh>()) {
        RewriteGeometry(*mesh, rewriter);
        if (rewriter.ChangesHandedness()) ReverseFaces(*mesh);
    } else if (attribute.Is<FbxBoundary>() || attribute.Is<FbxSubDiv>()) {
        // What they are made of is in other attributes, or lies on surfaces.
    } else if (auto* geometry = attribute.As<FbxGeometry>()) {
        RewriteGeometry(*geometry, rewriter);
    } else if (const auto* marker = attribute.As<FbxMarker>()) {
        rewriter.Rewrite(marker->IKPivot(), rewriter.GetMap());
    } else if (const auto* camera = attribute.As<FbxCamera>()) {
        for (const auto& place : {camera->Position(), camera->InterestPosition(), camera->UpVector()}) {
            rewriter.Rewrite(place, rewriter.GetMap());
        }
    }
}

}  // namespace fbxkit
