/// The readers of the single kinds of objects of FBX 5 and 6; see engine.h. What FBX 7 states alike has its
/// reader in fbxkit/fileio/fbx/object_readers.h or geometry_readers.h.
#pragma once

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxBindingTable;
class FbxCharacter;
class FbxLegacyReadEngine;
class FbxNode;
class FbxNodeAttribute;
class FbxObject;
class FbxPose;
class FbxReadEngine;
class FbxVideo;
struct FbxLegacyObjectEntry;

// Readers that answer false have found nothing that the object could be used for; it is destroyed.

/// Also reads or finds the node's attribute.
bool ReadModel(FbxLegacyReadEngine& engine, FbxNode& node, const FbxLegacyObjectEntry& entry);
/// Chooses the class by the subtype and reads everything but the properties; null for an unknown one. The
/// attribute is known by its full name afterwards, if it has one.
FbxNodeAttribute* ReadNodeAttribute(FbxLegacyReadEngine& engine, const FbxLegacyObjectEntry& entry);

bool ReadVideoClip(FbxLegacyReadEngine& engine, FbxVideo& video);
bool ReadBindingTableWithFiles(FbxLegacyReadEngine& engine, FbxBindingTable& table);
bool ReadPose(FbxLegacyReadEngine& engine, FbxPose& pose, const FbxLegacyObjectEntry& entry);
/// Null for a pose without content.
FbxObject* ReadCharacterPose(FbxLegacyReadEngine& engine, const FbxLegacyObjectEntry& entry);
bool ReadCharacter(FbxLegacyReadEngine& engine, FbxCharacter& character);

/// For the time when all models are there: clusters in the block of a geometry only name their joints.
void ConnectJoints(FbxLegacyReadEngine& engine);
/// For the end of the read: what geometry of these versions states differently.
void FinishGeometry(FbxLegacyReadEngine& engine);
/// For the end of the objects: completes the names of image files, also where cameras and lights name them.
/// Up to version 5.7 the files of media are listed elsewhere.
void ResolveTextureFileNames(FbxReadEngine& engine, HashMap<FbxUtf8String, FbxUtf8String> filesByMedia = {});

}  // namespace fbxkit
