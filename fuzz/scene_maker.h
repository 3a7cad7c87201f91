#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "fuzz/choices.h"

namespace fbxkit::fuzz {

/// Makes a well-formed FBX file of version 5 to 7 that no exporter would write: objects of all kinds, with
/// odd values and names, connected in any way. The file also says how UseScene uses it.
///
/// What choices stand for changes with each word in the readers' source, and with each new step of a use. The
/// file means the same for good.
std::vector<std::byte> MakeScene(Choices& choices);

/// What UseScene does with the scene of a file that has this text anywhere: the seed of its choices and the
/// names of the steps.
std::string ChooseUse(Choices& choices);

}  // namespace fbxkit::fuzz
