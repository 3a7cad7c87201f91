// What a program can do to scenes when it knows less than they can say. No load does any of it.
#pragma once

namespace fbxkit {

class FbxIOSettings;
class FbxNode;
class FbxScene;

/// For programs that show or hide an attribute, not the nodes that share it: hides all of them when one is
/// hidden.
void FbxUnifyInstanceShowFlags(const FbxScene& scene);

/// Surfaces of the newer kind become such of the older one. Those that make no sense stay.
void FbxConvertNurbsSurfaceNodes(const FbxScene& scene);

/// Takes the curves off their nodes, which stay.
void FbxDetachNurbsCurveAttributes(const FbxScene& scene);

/// Replaces normals by polygon vertex with new ones by control point.
void FbxRecomputeVertexNormals(const FbxScene& scene);

/// For programs where a node always inherits the scaling of its parent: nodes that don't, from this one down,
/// take it out of their own scaling and inherit it. The look stays as long as nothing is both turned and
/// scaled unevenly. Where the parent's scaling is animated, the new curves have a key for each frame that
/// needs one.
void FbxCompensateChildScaleInheritance(const FbxIOSettings& settings, FbxNode& node);

}  // namespace fbxkit
