/// The readers of geometries and of what deforms or selects them, which all versions state nearly alike; see
/// read_engine.h. Those that answer false have found nothing that the object could be used for; it is
/// destroyed.
#pragma once

namespace fbxkit {

class FbxBlendShapeChannel;
class FbxCache;
class FbxCluster;
class FbxGeometry;
class FbxLayerContainer;
class FbxLine;
class FbxMesh;
class FbxNurbs;
class FbxNurbsCurve;
class FbxNurbsSurface;
class FbxPatch;
class FbxReadEngine;
class FbxSelectionNode;
class FbxSkin;
class FbxSubDiv;
class FbxTrimNurbsSurface;

// Objects of their own.

bool ReadMesh(FbxReadEngine& engine, FbxMesh& mesh);
bool ReadSubDiv(FbxReadEngine& engine, FbxSubDiv& subDiv);
bool ReadNurbs(FbxReadEngine& engine, FbxNurbs& nurbs);
bool ReadNurbsCurve(FbxReadEngine& engine, FbxNurbsCurve& curve);
bool ReadNurbsSurface(FbxReadEngine& engine, FbxNurbsSurface& surface);
bool ReadTrimNurbsSurface(FbxReadEngine& engine, FbxTrimNurbsSurface& surface);
bool ReadPatch(FbxReadEngine& engine, FbxPatch& patch);
bool ReadLine(FbxReadEngine& engine, FbxLine& line);
bool ReadSkin(FbxReadEngine& engine, FbxSkin& skin);
bool ReadCluster(FbxReadEngine& engine, FbxCluster& cluster);
bool ReadBlendShapeChannel(FbxReadEngine& engine, FbxBlendShapeChannel& channel);
bool ReadCache(FbxReadEngine& engine, FbxCache& cache);
bool ReadSelectionNode(FbxReadEngine& engine, FbxSelectionNode& node);

// Everything but the properties. Before version 7 a model has its geometry in its own block, where the list
// of properties is that of the model.

bool ReadMeshFields(FbxReadEngine& engine, FbxMesh& mesh);
bool ReadNurbsFields(FbxReadEngine& engine, FbxNurbs& nurbs);
bool ReadPatchFields(FbxReadEngine& engine, FbxPatch& patch);

// What several of them have.

bool ReadLayerElements(FbxReadEngine& engine, FbxLayerContainer& geometry);
/// Older files keep the skin and the blend shape of a geometry in its own block. Reads both, if they are
/// there.
void ReadInnerDeformers(FbxReadEngine& engine, FbxGeometry& geometry);

}  // namespace fbxkit
