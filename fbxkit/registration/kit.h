#pragma once

#include <memory>

#include "fbxkit/manager/manager.h"

namespace fbxkit {

/// A manager that knows every class of the library. Any thread may make one at any time.
std::unique_ptr<FbxKitManager> FbxCreateKitManager();

}  // namespace fbxkit
