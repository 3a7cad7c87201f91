#pragma once

#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// The name that an object had before it was exported. Exporters number objects whose names clash
/// ("Box_ncl1_2", "Box(2)"), and add a code to names that differ in case only.
FbxUtf8String FbxStripClashCodes(std::string_view name);
bool FbxHasClashCodes(std::string_view name);

}  // namespace fbxkit
