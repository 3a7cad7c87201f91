/// The sections before the objects, which FBX 6 and 7 state alike.
#pragma once

#include "fbxkit/fileio/fbx/reference_list.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxFieldFile;
class FbxReadEngine;

FbxReaderNameRecordList ReadReferences(FbxReadEngine& engine);

/// Keeps the templates and answers the types of objects that are listed.
Vector<FbxUtf8String> ReadDefinitions(FbxReadEngine& engine);

/// Adds what the current block, that of the objects, has besides. Some writers leave types or all definitions
/// out. A type may be there twice then: the second time no object is left to read.
void AddTypesOfObjects(const FbxFieldFile& file, Vector<FbxUtf8String>& types);

}  // namespace fbxkit
