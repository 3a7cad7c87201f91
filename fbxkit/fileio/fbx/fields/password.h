#pragma once

#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// The password that the token in a section stands for.
FbxUtf8String FbxUnscramblePassword(std::string_view token);

}  // namespace fbxkit
