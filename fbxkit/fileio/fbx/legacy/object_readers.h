/// The readers of objects that FBX 5 and 6 state in their own way. objects/object_readers.h has those that
/// version 7 shares, and says how readers work.
#pragma once

namespace fbxkit {

class FbxBindingTable;
class FbxLegacyReadEngine;
class FbxNode;
class FbxNodeAttribute;
class FbxObject;
class FbxPose;
class FbxVideo;
struct FbxLegacyObjectEntry;

/// Reads a model, in models.cpp. Also reads the node's attribute, or finds the one that the model names.
bool ReadModel(FbxLegacyReadEngine& engine, FbxNode& node, const FbxLegacyObjectEntry& entry);

/// Makes a node attribute of the class that the subtype of the entry names, in attributes.cpp, and reads all
/// but its properties. Null for an unknown subtype and for a block without content. An attribute with a full
/// name can be found by it afterwards.
FbxNodeAttribute* ReadNodeAttribute(FbxLegacyReadEngine& engine, const FbxLegacyObjectEntry& entry);

// media.cpp

bool ReadVideoClip(FbxLegacyReadEngine& engine, FbxVideo& video);
bool ReadBindingTableWithFiles(FbxLegacyReadEngine& engine, FbxBindingTable& table);

// poses.cpp

bool ReadPose(FbxLegacyReadEngine& engine, FbxPose& pose, const FbxLegacyObjectEntry& entry);
/// Makes the pose of a character with its scene. Null for a pose without content, and when its scene can't be
/// read.
FbxObject* ReadCharacterPose(FbxLegacyReadEngine& engine, const FbxLegacyObjectEntry& entry);

}  // namespace fbxkit
