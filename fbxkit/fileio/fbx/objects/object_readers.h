/// The readers of objects that several versions of FBX state alike. Each has a row in the table of a
/// dispatcher, which makes the object, calls the reader with the object's block as the current block of the
/// file, and destroys the object when the reader answers false: then nothing in the block was of use.
#pragma once

namespace fbxkit {

class FbxBindingTableBase;
class FbxBlendShapeChannel;
class FbxCache;
class FbxCharacter;
class FbxCluster;
class FbxConstraintParent;
class FbxContainer;
class FbxFileTexture;
class FbxLayeredTexture;
class FbxLine;
class FbxMediaClip;
class FbxMesh;
class FbxNurbs;
class FbxNurbsCurve;
class FbxNurbsSurface;
class FbxObject;
class FbxPatch;
class FbxReadEngine;
class FbxSelectionNode;
class FbxSkin;
class FbxSubDiv;
class FbxTrimNurbsSurface;
class FbxVideo;
struct FbxObjectEntry;

// meshes.cpp

bool ReadMesh(FbxReadEngine& engine, FbxMesh& mesh);
/// Reads all of a mesh but its properties. Before version 7 the mesh stands in the block of its model, and
/// the properties there are those of the model.
bool ReadMeshFields(FbxReadEngine& engine, FbxMesh& mesh);
/// Plans to read the large arrays of the mesh in the current block; see FbxFieldFile::PlanArrayField.
void PlanMeshArrays(FbxReadEngine& engine);
bool ReadSubDiv(FbxReadEngine& engine, FbxSubDiv& subDiv);

// surfaces.cpp

bool ReadNurbs(FbxReadEngine& engine, FbxNurbs& nurbs);
/// Reads all of a NURBS surface but its properties, from the block of its model; see ReadMeshFields.
bool ReadNurbsFields(FbxReadEngine& engine, FbxNurbs& nurbs);
bool ReadNurbsCurve(FbxReadEngine& engine, FbxNurbsCurve& curve);
bool ReadNurbsSurface(FbxReadEngine& engine, FbxNurbsSurface& surface);
bool ReadTrimNurbsSurface(FbxReadEngine& engine, FbxTrimNurbsSurface& surface);
bool ReadPatch(FbxReadEngine& engine, FbxPatch& patch);
/// Reads all of a patch but its properties, from the block of its model; see ReadMeshFields.
bool ReadPatchFields(FbxReadEngine& engine, FbxPatch& patch);
bool ReadLine(FbxReadEngine& engine, FbxLine& line);

// deformers.cpp

bool ReadSkin(FbxReadEngine& engine, FbxSkin& skin);
bool ReadCluster(FbxReadEngine& engine, FbxCluster& cluster);
bool ReadBlendShapeChannel(FbxReadEngine& engine, FbxBlendShapeChannel& channel);
bool ReadCache(FbxReadEngine& engine, FbxCache& cache);

// materials.cpp

/// Makes a material of the class that its shading model asks for, and reads it. Null when the manager can't
/// make the material.
FbxObject* ReadMaterial(FbxReadEngine& engine, const FbxObjectEntry& entry);

// textures.cpp

bool ReadTexture(FbxReadEngine& engine, FbxFileTexture& texture);
bool ReadLayeredTexture(FbxReadEngine& engine, FbxLayeredTexture& texture);

// media.cpp

bool ReadMediaClip(FbxReadEngine& engine, FbxMediaClip& clip);
bool ReadVideo(FbxReadEngine& engine, FbxVideo& video);

// characters.cpp, constraints.cpp, bindings.cpp, containers.cpp and selections.cpp

bool ReadCharacter(FbxReadEngine& engine, FbxCharacter& character);
bool ReadParentConstraint(FbxReadEngine& engine, FbxConstraintParent& constraint);
bool ReadBindingTable(FbxReadEngine& engine, FbxBindingTableBase& table);
bool ReadContainer(FbxReadEngine& engine, FbxContainer& container);
bool ReadSelectionNode(FbxReadEngine& engine, FbxSelectionNode& node);

}  // namespace fbxkit
