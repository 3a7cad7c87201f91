#pragma once

namespace fbxkit {

class FbxIOSettings;

/// Adds the groups "Import" and "Export" to new settings, with all options that don't belong to a file
/// format.
void FbxFillSharedIOSettings(FbxIOSettings& settings);

/// Explains to the user what a choice of "Import|IncludeGrp|MergeMode" does; "" for other numbers.
const char* FbxMergeModeDescription(int index);

}  // namespace fbxkit
