#pragma once

#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// Exporters number objects whose names clash ("Box_ncl1_2", "Box(2)"), and write names that differ in case
/// only with a code for it. Answers the name that the object had.
FbxUtf8String FbxStripClashCodes(std::string_view name);
bool FbxHasClashCodes(std::string_view name);

}  // namespace fbxkit
