/// The sections of an FBX 6 file that are its own.
#pragma once

#include "fbxkit/fileio/fbx/sections.h"

namespace fbxkit {

class FbxLegacyReadEngine;

/// Makes all objects, one type after the other: first those of these types. False when the file is damaged or
/// the user doesn't want it any more.
bool ReadObjects(FbxLegacyReadEngine& engine, Vector<FbxUtf8String> types);

void ReadConnections(FbxLegacyReadEngine& engine);

}  // namespace fbxkit
