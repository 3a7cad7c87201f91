/// Readers of the blocks before the objects, which FBX 6 and 7 state alike.
#pragma once

#include "fbxkit/fileio/fbx/reference_list.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxFieldFile;
class FbxReadEngine;

/// Reads the names that stand for objects, and finds the objects of other documents. The status tells of
/// objects that are in none.
FbxReaderNameRecordList ReadReferences(FbxReadEngine& engine);

/// Reads the "Definitions": gives the engine the template of each class and answers the types of the file's
/// objects.
Vector<FbxUtf8String> ReadDefinitions(FbxReadEngine& engine);

/// Adds the types of all objects in the current block, for writers that leave types or all definitions out. A
/// type may be in the list twice then: the second time no object is left to read.
void AddTypesOfObjects(const FbxFieldFile& file, Vector<FbxUtf8String>& types);

}  // namespace fbxkit
