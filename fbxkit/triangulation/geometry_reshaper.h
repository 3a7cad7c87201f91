#pragma once

#include "fbxkit/triangulation/mesh_triangles.h"

namespace fbxkit {

class FbxBlendShapeChannel;
class FbxGeometry;
class FbxKitManager;
class FbxNode;
class FbxNodeAttribute;
class FbxNurbs;
class FbxNurbsSurface;
class FbxPatch;
class FbxScene;
class FbxSurfaceEvaluator;

/// Turns polygons and curved surfaces into meshes of triangles:
///
///     FbxGeometryReshaper reshaper(manager);
///     reshaper.TriangulateScene(scene, true);                    // a whole scene in place
///     FbxMesh* triangles = reshaper.TriangulateMesh(mesh);       // or a new mesh beside the old one
///
/// Layer elements, deformers and the animation of blend shapes follow. Smooth and hard edges become smoothing
/// groups.
class FbxGeometryReshaper {
public:
    /// The most vertices that curved surfaces get in all, while they ask for more than their control points.
    /// A small file could ask for any number.
    static constexpr std::int64_t kMostVertices = std::int64_t{1} << 23;

    /// A reshaper whose new objects belong to the manager. The fewer vertices are left of those allowed, the
    /// coarser do curved surfaces become.
    explicit FbxGeometryReshaper(FbxKitManager* manager, std::int64_t mostVertices = kMostVertices)
        : manager(manager), verticesLeft(mostVertices) {}

    // Whole scenes. With `replace`, triangles take the place of other geometry; else they stand beside it on
    // its nodes, which show them. The legacy way cuts polygons without a look at their shape and keeps the
    // numbers of edges.

    /// Triangulates all geometry of a scene. False when some of it can't be triangulated and stays: a mesh
    /// with bad polygons, a surface that makes no sense.
    bool TriangulateScene(FbxScene* scene, bool replace, bool legacy = false);
    /// Replaces curved surfaces by meshes of triangles and leaves the polygons of meshes, for those who read
    /// a scene once with FbxMeshTriangles. Large meshes are then read in much less time. False when a surface
    /// makes no sense and stays.
    bool TessellateScene(FbxScene* scene);

    /// Triangulates one attribute and answers the mesh that its nodes now show; null when it can't be
    /// triangulated.
    ///
    /// The answer is the attribute itself when there is nothing to do, and when a mesh is to be replaced.
    /// Other geometry that is replaced is destroyed.
    FbxNodeAttribute* TriangulateAttribute(FbxNodeAttribute* attribute, bool replace, bool legacy = false);

    /// Replaces the NURBS surface that the node shows by one of the older kind, on all nodes that share it.
    /// Null when the node shows none, or one that makes no sense.
    FbxNurbs* ConvertNodeNurbsSurface(const FbxNode& node);

    // Single geometries. The results are new and on no node; null when it can't be done.

    FbxMesh* TriangulateMesh(const FbxMesh* mesh) { return TriangulateCopy(mesh, false); }
    FbxMesh* TriangulateMeshLegacy(const FbxMesh* mesh) { return TriangulateCopy(mesh, true); }
    FbxMesh* PatchToMesh(const FbxPatch* patch);
    FbxMesh* NurbsToMesh(const FbxNurbs* nurbs);
    FbxNurbs* NurbsSurfaceToNurbs(const FbxNurbsSurface* surface);
    /// A copy of a surface. With `swap` its directions U and V are exchanged, also for target shapes and for
    /// curves on the surface; with `remapSkin` its first skin follows.
    FbxNurbsSurface* CopyNurbsSurfaceSwappingUV(const FbxNurbsSurface* surface, bool swap, bool remapSkin);

private:
    bool TriangulateInPlace(FbxMesh& mesh, bool legacy);
    FbxMesh* TriangulateCopy(const FbxMesh* mesh, bool legacy);
    FbxMesh* MakeTriangleMesh(const FbxGeometry& geometry, bool legacy);
    template <class MakeEvaluator>
    FbxMesh* Tessellate(const FbxGeometry& surface, int largestStep, const MakeEvaluator& makeEvaluator);
    FbxMesh* MakeMesh(const FbxGeometry& surface, FbxSurfaceEvaluator& evaluator);
    void TessellateBlendShapes(const FbxGeometry& surface, FbxSurfaceEvaluator& evaluator, FbxMesh& mesh);
    FbxBlendShapeChannel* TessellateTargets(const FbxBlendShapeChannel& source,
                                            FbxSurfaceEvaluator& evaluator);
    bool TakeVertices(std::int64_t count);

    FbxKitManager* manager;
    FbxMeshTriangles triangles;
    std::int64_t verticesLeft;
};

}  // namespace fbxkit
