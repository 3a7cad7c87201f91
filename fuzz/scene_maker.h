#pragma once

#include "fuzz/choices.h"

namespace fbxkit::fuzz {

/// Makes a well-formed FBX file of version 5 to 7 that no exporter would write: objects of all kinds, with
/// odd values and names, connected in any way.
std::vector<std::byte> MakeScene(Choices& choices);

}  // namespace fbxkit::fuzz
