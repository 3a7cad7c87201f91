/// The readers of the single kinds of objects; see fbx7_engine.h.
#pragma once

namespace fbxkit {

class FbxAnimCurve;
class FbxAnimCurveNode;
class FbxBindingTableBase;
class FbxBlendShapeChannel;
class FbxBoundary;
class FbxCache;
class FbxCamera;
class FbxCameraStereo;
class FbxCameraSwitcher;
class FbxCharacter;
class FbxCharacterPose;
class FbxCluster;
class FbxConstraint;
class FbxContainer;
class FbxFileTexture;
class FbxGlobalSettings;
class FbxLayerContainer;
class FbxLayeredTexture;
class FbxLight;
class FbxLine;
class FbxMarker;
class FbxMediaClip;
class FbxMesh;
class FbxNode;
class FbxNull;
class FbxNurbs;
class FbxNurbsCurve;
class FbxNurbsSurface;
class FbxObject;
class FbxPatch;
class FbxPose;
class FbxSelectionNode;
class FbxShape;
class FbxSkeleton;
class FbxSkin;
class FbxThumbnail;
class FbxTrimNurbsSurface;
class FbxV7ReadEngine;
class FbxVideo;
struct FbxV7ObjectEntry;

// Readers that answer false have found nothing that the object could be used for; it is destroyed.

bool ReadModel(FbxV7ReadEngine& engine, FbxNode& node);
bool ReadGlobalSettings(FbxV7ReadEngine& engine, FbxGlobalSettings& settings);

// Node attributes. The subtype of the entry tells skeletons and markers what they are.

bool ReadNull(FbxV7ReadEngine& engine, FbxNull& null);
bool ReadCamera(FbxV7ReadEngine& engine, FbxCamera& camera);
bool ReadCameraStereo(FbxV7ReadEngine& engine, FbxCameraStereo& camera);
bool ReadCameraSwitcher(FbxV7ReadEngine& engine, FbxCameraSwitcher& switcher);
bool ReadMarker(FbxV7ReadEngine& engine, FbxMarker& marker, const FbxV7ObjectEntry& entry);
bool ReadSkeleton(FbxV7ReadEngine& engine, FbxSkeleton& skeleton, const FbxV7ObjectEntry& entry);

// Geometries.

bool ReadMesh(FbxV7ReadEngine& engine, FbxMesh& mesh);
bool ReadShape(FbxV7ReadEngine& engine, FbxShape& shape);
bool ReadLine(FbxV7ReadEngine& engine, FbxLine& line);
bool ReadNurbs(FbxV7ReadEngine& engine, FbxNurbs& nurbs);
bool ReadNurbsCurve(FbxV7ReadEngine& engine, FbxNurbsCurve& curve);
bool ReadNurbsSurface(FbxV7ReadEngine& engine, FbxNurbsSurface& surface);
bool ReadTrimNurbsSurface(FbxV7ReadEngine& engine, FbxTrimNurbsSurface& surface);
bool ReadPatch(FbxV7ReadEngine& engine, FbxPatch& patch);
/// For the readers above: the layer elements in the current block.
bool ReadLayerElements(FbxV7ReadEngine& engine, FbxLayerContainer& geometry);

// Shading.

/// Chooses the class itself. Null for a material that can't be made.
FbxObject* ReadMaterial(FbxV7ReadEngine& engine, const FbxV7ObjectEntry& entry);
bool ReadTexture(FbxV7ReadEngine& engine, FbxFileTexture& texture);
bool ReadLayeredTexture(FbxV7ReadEngine& engine, FbxLayeredTexture& texture);
bool ReadVideo(FbxV7ReadEngine& engine, FbxVideo& video);
bool ReadBindingTable(FbxV7ReadEngine& engine, FbxBindingTableBase& table);

// Deformation and animation.

bool ReadSkin(FbxV7ReadEngine& engine, FbxSkin& skin);
bool ReadCluster(FbxV7ReadEngine& engine, FbxCluster& cluster);
bool ReadBlendShapeChannel(FbxV7ReadEngine& engine, FbxBlendShapeChannel& channel);
bool ReadAnimCurveNode(FbxV7ReadEngine& engine, FbxAnimCurveNode& node);
bool ReadAnimCurve(FbxV7ReadEngine& engine, FbxAnimCurve& curve);
bool ReadPose(FbxV7ReadEngine& engine, FbxPose& pose, const FbxV7ObjectEntry& entry);
bool ReadCharacterPose(FbxV7ReadEngine& engine, FbxCharacterPose& pose);
bool ReadCharacter(FbxV7ReadEngine& engine, FbxCharacter& character);
bool ReadConstraint(FbxV7ReadEngine& engine, FbxConstraint& constraint);

// Others.

bool ReadMediaClip(FbxV7ReadEngine& engine, FbxMediaClip& clip);
bool ReadThumbnail(FbxV7ReadEngine& engine, FbxThumbnail& thumbnail);
bool ReadCache(FbxV7ReadEngine& engine, FbxCache& cache);
bool ReadContainer(FbxV7ReadEngine& engine, FbxContainer& container);
bool ReadSelectionNode(FbxV7ReadEngine& engine, FbxSelectionNode& node);

}  // namespace fbxkit
