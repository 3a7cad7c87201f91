#pragma once

#include "fbxkit/manager/class_registry.h"

namespace fbxkit {

/// All classes of the library. The first call in a process registers them.
const FbxClassRegistry& FbxGetLibraryClasses();

}  // namespace fbxkit
