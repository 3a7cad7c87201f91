#pragma once

#include "fbxkit/fileio/format_reader.h"

namespace fbxkit {

/// Makes the reader for the version of the importer's file. Null, with a reason in the status, when there is
/// none.
Owned<FbxFormatReader> FbxCreateFbxReader(FbxImporter& importer);

}  // namespace fbxkit
