// What a program can do to scenes when it knows less than they can say. No load does any of it.
#pragma once

namespace fbxkit {

class FbxIOSettings;
class FbxNode;
class FbxScene;

/// Hides all nodes that share an attribute when one of them is hidden: for programs that show or hide the
/// attribute, not its nodes.
void FbxUnifyInstanceShowFlags(const FbxScene& scene);

/// Replaces NURBS surfaces of the newer kind by such of the older one. Those that make no sense stay.
void FbxConvertNurbsSurfaceNodes(const FbxScene& scene);

/// Takes NURBS curves off their nodes, which stay.
void FbxDetachNurbsCurveAttributes(const FbxScene& scene);

/// Replaces normals by polygon vertex with new ones by control point.
void FbxRecomputeVertexNormals(const FbxScene& scene);

/// Makes a node and all below it inherit the scaling of their parents, for programs where nodes always do.
/// Nodes that didn't take it out of their own scaling.
///
/// The look stays as long as nothing is both turned and scaled unevenly, or has a scaling pivot. Where the
/// parent's scaling is animated, the new curves have a key for each frame that needs one.
void FbxCompensateChildScaleInheritance(const FbxIOSettings& settings, FbxNode& node);

}  // namespace fbxkit
