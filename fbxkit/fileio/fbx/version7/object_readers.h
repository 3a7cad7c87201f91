/// The readers of the single kinds of objects; see fbx7_engine.h.
#pragma once

#include "fbxkit/fileio/fbx/objects/object_readers.h"

namespace fbxkit {

class FbxAnimCurve;
class FbxAnimCurveNode;
class FbxBoundary;
class FbxCamera;
class FbxCameraStereo;
class FbxCameraSwitcher;
class FbxCharacter;
class FbxLight;
class FbxMarker;
class FbxNode;
class FbxNull;
class FbxObject;
class FbxPose;
class FbxReadEngine;
class FbxShape;
class FbxSkeleton;
class FbxV7ReadEngine;
struct FbxV7ObjectEntry;

// Readers that answer false have found nothing that the object could be used for; it is destroyed.

bool ReadModel(FbxV7ReadEngine& engine, FbxNode& node);

// Node attributes. The subtype of the entry tells skeletons and markers what they are.

bool ReadNull(FbxV7ReadEngine& engine, FbxNull& null);
bool ReadCamera(FbxV7ReadEngine& engine, FbxCamera& camera);
bool ReadCameraStereo(FbxV7ReadEngine& engine, FbxCameraStereo& camera);
bool ReadCameraSwitcher(FbxV7ReadEngine& engine, FbxCameraSwitcher& switcher);
bool ReadMarker(FbxV7ReadEngine& engine, FbxMarker& marker, const FbxV7ObjectEntry& entry);
bool ReadSkeleton(FbxV7ReadEngine& engine, FbxSkeleton& skeleton, const FbxV7ObjectEntry& entry);

// Deformation and animation.

bool ReadShape(FbxV7ReadEngine& engine, FbxShape& shape);
bool ReadAnimCurveNode(FbxV7ReadEngine& engine, FbxAnimCurveNode& node);
bool ReadAnimCurve(FbxV7ReadEngine& engine, FbxAnimCurve& curve);
bool ReadPose(FbxV7ReadEngine& engine, FbxPose& pose, const FbxV7ObjectEntry& entry);
/// Null for a pose without content.
FbxObject* ReadCharacterPose(FbxV7ReadEngine& engine, const FbxV7ObjectEntry& entry);
bool ReadCharacter(FbxV7ReadEngine& engine, FbxCharacter& character);

}  // namespace fbxkit
