/// The readers of objects that FBX 7 states in its own way. objects/object_readers.h has those that older
/// versions share, and says how readers work.
#pragma once

namespace fbxkit {

class FbxAnimCurve;
class FbxAnimCurveNode;
class FbxCamera;
class FbxCameraStereo;
class FbxCameraSwitcher;
class FbxMarker;
class FbxNode;
class FbxNull;
class FbxObject;
class FbxPose;
class FbxShape;
class FbxSkeleton;
class FbxV7ReadEngine;
struct FbxV7ObjectEntry;

// models.cpp

bool ReadModel(FbxV7ReadEngine& engine, FbxNode& node);

// attributes.cpp. The subtype of the entry tells what a skeleton or a marker is.

bool ReadNull(FbxV7ReadEngine& engine, FbxNull& null);
bool ReadCamera(FbxV7ReadEngine& engine, FbxCamera& camera);
bool ReadCameraStereo(FbxV7ReadEngine& engine, FbxCameraStereo& camera);
bool ReadCameraSwitcher(FbxV7ReadEngine& engine, FbxCameraSwitcher& switcher);
bool ReadMarker(FbxV7ReadEngine& engine, FbxMarker& marker, const FbxV7ObjectEntry& entry);
bool ReadSkeleton(FbxV7ReadEngine& engine, FbxSkeleton& skeleton, const FbxV7ObjectEntry& entry);

// curves.cpp

bool ReadAnimCurveNode(FbxV7ReadEngine& engine, FbxAnimCurveNode& node);
bool ReadAnimCurve(FbxV7ReadEngine& engine, FbxAnimCurve& curve);

// shapes.cpp, poses.cpp and character_poses.cpp

bool ReadShape(FbxV7ReadEngine& engine, FbxShape& shape);
bool ReadPose(FbxV7ReadEngine& engine, FbxPose& pose, const FbxV7ObjectEntry& entry);
/// Makes the pose of a character with its scene. Null for a pose without content, and when its scene can't be
/// read.
FbxObject* ReadCharacterPose(FbxV7ReadEngine& engine, const FbxV7ObjectEntry& entry);

}  // namespace fbxkit
