#pragma once

#include "fbxkit/fileio/fbx/object_rows.h"
#include "fbxkit/fileio/fbx/sections.h"

namespace fbxkit {

class FbxV7ReadEngine;

/// Makes an object of each entry in the "Objects" section, one type after the other: first the listed types.
/// Kinds that the import doesn't want are left out; an object of an unknown type only gets its properties.
/// False when the file is damaged or the user cancels.
bool ReadObjects(FbxV7ReadEngine& engine, Vector<FbxUtf8String> types,
                 const FbxReaderNameRecordList& references);

/// The kinds of objects that have a reader here, for tests.
std::vector<FbxObjectKind> FbxGetVersion7Kinds();

}  // namespace fbxkit
