#pragma once

#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// The name that an object had before exporters made it fit for a document: they write some characters as
/// codes, and number objects whose names clash.
FbxUtf8String FbxColladaRestoreName(std::string_view name);

}  // namespace fbxkit
