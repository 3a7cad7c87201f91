#pragma once

#include <span>

#include "fbxkit/manager/io_settings.h"

namespace fbxkit {

/// A reader's option that is on or off, and where the settings have it.
template <class Options>
struct FbxOptionSwitch {
    bool Options::*option;
    const char* path;
};

/// Options that the settings lack stay as they are.
template <class Options>
void FbxReadSwitches(const FbxIOSettings& settings, std::span<const FbxOptionSwitch<Options>> switches,
                     Options& options) {
    for (const auto& [option, path] : switches) options.*option = settings.ReadBool(path, options.*option);
}

}  // namespace fbxkit
