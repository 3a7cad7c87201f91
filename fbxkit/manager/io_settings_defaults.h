#pragma once

#include <span>

#include "fbxkit/manager/io_option.h"

namespace fbxkit {

/// The options below the group "Import" that every settings object has. File formats add theirs.
std::span<const FbxIOOption> FbxImportOptions();
std::span<const FbxIOOption> FbxExportOptions();

/// Explains to the user what a choice of "Import|IncludeGrp|MergeMode" does; "" for other numbers.
const char* FbxMergeModeDescription(int index);

}  // namespace fbxkit
