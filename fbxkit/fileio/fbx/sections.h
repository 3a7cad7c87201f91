/// The sections before the objects, which FBX 6 and 7 state alike.
#pragma once

#include "fbxkit/fileio/fbx/reference_list.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxReadEngine;

FbxReaderNameRecordList ReadReferences(FbxReadEngine& engine);

/// Keeps the templates and answers the types of objects that the file has.
Vector<FbxUtf8String> ReadDefinitions(FbxReadEngine& engine);

}  // namespace fbxkit
