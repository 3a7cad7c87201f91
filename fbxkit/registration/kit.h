#pragma once

#include <memory>

#include "fbxkit/manager/manager.h"

namespace fbxkit {

/// Gives new settings every option of the library and of the manager's file formats.
void FbxFillIOSettings(FbxKitManager& manager, FbxIOSettings& settings);

/// Makes a manager that knows all classes and file formats of the library: the first step of any program that
/// uses scenes (manager/manager.h). Any thread may call this at any time.
/// Its settings have the options that `fillIOSettings` gives them.
std::unique_ptr<FbxKitManager> FbxCreateKitManager(
    void (*fillIOSettings)(FbxKitManager& manager, FbxIOSettings& settings) = &FbxFillIOSettings);

}  // namespace fbxkit
