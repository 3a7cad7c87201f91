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
/// groups. What takes more than a load may cost isn't made (FbxLoadBudget); outside of loads, each call
/// counts for itself.
class FbxGeometryReshaper {
public:
    /// A reshaper whose new objects belong to the manager.
    explicit FbxGeometryReshaper(FbxKitManager* manager);

    // Whole scenes. With `replace`, triangles take the place of other geometry; else they stand beside it on
    // its nodes, which show them. The legacy way cuts polygons without a look at their shape and keeps the
    // numbers of edges.
    //
    // Curved surfaces get the steps that they ask for. Where a load can't afford that, all of them get fewer,
    // so that neighbours still fit.

    /// Triangulates all geometry of a scene. False when some of it can't be triangulated and stays: a mesh
    /// with bad polygons, a surface that makes no sense.
    bool TriangulateScene(FbxScene* scene, bool replace, bool legacy = false);
    /// Replaces curved surfaces by meshes of triangles, without deformers, and leaves the polygons of meshes,
    /// for those who read a scene once with FbxMeshTriangles. Large meshes are then read in much less time.
    /// False when a surface makes no sense and stays.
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
    template <class Surface>
    FbxMesh* Tessellate(const Surface& surface);
    FbxMesh* MakeMesh(const FbxGeometry& surface, FbxSurfaceEvaluator& evaluator);
    void TessellateBlendShapes(const FbxGeometry& surface, FbxSurfaceEvaluator& evaluator, FbxMesh& mesh);
    FbxBlendShapeChannel* TessellateTargets(const FbxBlendShapeChannel& source,
                                            FbxSurfaceEvaluator& evaluator);
    void TransferSkin(const FbxGeometry& surface, const FbxSurfaceEvaluator& evaluator, FbxMesh& mesh);
    void TransferWeightedMaps(const FbxGeometry& surface, const FbxSurfaceEvaluator& evaluator,
                              FbxMesh& mesh);

    FbxKitManager* manager;
    FbxLoadBudget& load;
    FbxMeshTriangles triangles;
    double stepPower = 1;  // below 1 while a scene's surfaces ask for more than a load can afford
    bool isStill = false;  // while nobody needs the deformers of surfaces
};

}  // namespace fbxkit
