#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <variant>

#include "fbxkit/object/value_type.h"

namespace fbxkit {

/// A row in a table of import options, which FbxIOSettings::AddOptions makes into a tree. Each row stands
/// below the last one before it of a lower level.
struct FbxIOOption {
    enum Flag : std::uint32_t {
        kNotSaved = 0x40,  // neither the option nor what is below it goes into settings files

        // How a host shows the option. Nothing here reacts to these.
        kDisabled = 0x8000,
        kGroup = 0x10000,      // has no value
        kBoolGroup = 0x20000,  // a switch at the head of other options
        kExpanded = 0x40000,
        kTopGroup = 0x80000,
        kPresets = 0x100000,
        kAutomatic = 0x200000,  // switches the choice of a unit off
        kHidden = 0x400000,
    };

    int level = 0;
    const char* name;
    FbxValueType type = kKStringType;
    const char* label = nullptr;
    /// The default of the option; without one, the zero value of its type.
    std::variant<std::monostate, int, double, const char*> value = {};
    std::uint32_t flags = 0;
    std::span<const char* const> items = {};  // to choose from; the value is an index
    std::optional<double> minimum = {};
    std::optional<double> maximum = {};
};

constexpr FbxIOOption FbxIOGroup(int level, const char* name, const char* label, std::uint32_t flags = 0) {
    return {.level = level, .name = name, .label = label, .flags = flags | FbxIOOption::kGroup};
}

}  // namespace fbxkit
