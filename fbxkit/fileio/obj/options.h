#pragma once

#include "fbxkit/manager/io_option.h"

namespace fbxkit {

class FbxIOSettings;

/// The options of OBJ files.
namespace obj_options {

inline constexpr FbxOptionPath kFormatGroup(kImportFormatsOption, "Obj");
inline constexpr FbxOptionPath kReferenceNode(kFormatGroup, "ReferenceNode");

}  // namespace obj_options

/// Adds the options to new settings.
void FbxFillObjReaderSettings(FbxIOSettings& settings);

}  // namespace fbxkit
