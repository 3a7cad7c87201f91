#pragma once

#include <memory>

#include "fbxkit/manager/manager.h"

namespace fbxkit {

/// Makes a manager that knows all classes and file formats of the library: the first step of any program that
/// uses scenes (manager/manager.h). Any thread may call this at any time.
std::unique_ptr<FbxKitManager> FbxCreateKitManager();

}  // namespace fbxkit
