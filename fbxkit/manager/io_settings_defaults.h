#pragma once

#include <span>

#include "fbxkit/manager/io_option.h"

namespace fbxkit {

/// What every settings object has below its root: the groups "Import" and "Export". File formats add theirs.
std::span<const FbxIOOption> FbxImportOptions();
std::span<const FbxIOOption> FbxExportOptions();

/// What a choice of "Import|IncludeGrp|MergeMode" does, for the user; "" for other numbers.
const char* FbxMergeModeDescription(int index);

}  // namespace fbxkit
