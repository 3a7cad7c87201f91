/// The readers of objects that FBX 6 and 7 state alike; see read_engine.h. Those that answer false have found
/// nothing that the object could be used for; it is destroyed.
#pragma once

namespace fbxkit {

class FbxBindingTableBase;
class FbxConstraintParent;
class FbxContainer;
class FbxFieldFile;
class FbxFileTexture;
class FbxLayeredTexture;
class FbxMediaClip;
class FbxObject;
class FbxReadEngine;
class FbxTexture;
class FbxVideo;
struct FbxObjectEntry;

/// Chooses the class itself. Null for a material that can't be made.
FbxObject* ReadMaterial(FbxReadEngine& engine, const FbxObjectEntry& entry);
bool ReadTexture(FbxReadEngine& engine, FbxFileTexture& texture);
/// The part of it that is as old as the format.
void ReadTexturePlacement(FbxFieldFile& file, FbxTexture& texture);
bool ReadLayeredTexture(FbxReadEngine& engine, FbxLayeredTexture& texture);
bool ReadMediaClip(FbxReadEngine& engine, FbxMediaClip& clip);
bool ReadVideo(FbxReadEngine& engine, FbxVideo& video);
bool ReadBindingTable(FbxReadEngine& engine, FbxBindingTableBase& table);
bool ReadParentConstraint(FbxReadEngine& engine, FbxConstraintParent& constraint);
bool ReadContainer(FbxReadEngine& engine, FbxContainer& container);

}  // namespace fbxkit
