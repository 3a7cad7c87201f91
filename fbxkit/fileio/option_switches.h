#pragma once

#include <span>
#include <string_view>

#include "fbxkit/manager/io_settings.h"

namespace fbxkit {

/// A member of a struct of options that is on or off, and the path at which the settings have its value.
template <class Options>
struct FbxOptionSwitch {
    bool Options::*option;
    std::string_view path;
};

/// Reads the values of all switches from the settings. Where these lack an option, the member stays as it is.
template <class Options>
void FbxReadSwitches(const FbxIOSettings& settings, std::span<const FbxOptionSwitch<Options>> switches,
                     Options& options) {
    for (const auto& [option, path] : switches) options.*option = settings.ReadBool(path, options.*option);
}

}  // namespace fbxkit
