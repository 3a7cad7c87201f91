#pragma once

#include "fbxkit/fileio/format_reader.h"

namespace fbxkit {

/// Makes the reader for the FBX version of the importer's file. Null, with a reason in the status, when no
/// reader knows the version.
Owned<FbxFormatReader> FbxCreateFbxReader(FbxImporter& importer);

}  // namespace fbxkit
