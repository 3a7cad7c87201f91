#pragma once

#include "fbxkit/fileio/fbx/object_rows.h"
#include "fbxkit/fileio/fbx/sections.h"

namespace fbxkit {

class FbxLegacyReadEngine;
struct FbxLegacyObjectEntry;

/// Makes an object of each entry in the "Objects" section, one type after the other: first the listed types.
/// False when the file is damaged or the user cancels.
bool ReadObjects(FbxLegacyReadEngine& engine, Vector<FbxUtf8String> types);

/// Makes an object of one entry, whose block is the current one. Kinds that the import doesn't want are left
/// out; an object of an unknown type only gets its properties.
void ReadObject(FbxLegacyReadEngine& engine, const FbxLegacyObjectEntry& entry);

/// The kinds of objects that have a reader here, for tests.
std::vector<FbxObjectKind> FbxGetLegacyKinds();

}  // namespace fbxkit
