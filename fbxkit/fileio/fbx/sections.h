/// Readers of the blocks before the objects, which FBX 6 and 7 state alike.
#pragma once

#include <functional>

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

/// Calls `readEntry` for each object in the current block, that of the objects, one type after the other.
/// `readEntry` gets the type, with the object's field as the open one, and answers the object's name, which
/// the progress shows. False, with a message, once an entry proves the file damaged; also when the user
/// cancels.
bool ReadEntries(FbxReadEngine& engine, const Vector<FbxUtf8String>& types,
                 const std::function<std::string_view(std::string_view typeName)>& readEntry);

}  // namespace fbxkit
