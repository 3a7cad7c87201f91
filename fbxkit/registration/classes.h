#pragma once

#include "fbxkit/manager/class_registry.h"

namespace fbxkit {

/// Every class of the library, registered once in a process.
const FbxClassRegistry& FbxGetLibraryClasses();

}  // namespace fbxkit
