#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <variant>

#include "fbxkit/object/value_type.h"

namespace fbxkit {

/// The path of an option. It is put together when the library is built, from the path of the group and the
/// option's own name:
///
///     constexpr FbxOptionPath kFormatGroup(kImportFormatsOption, "Obj");
///     constexpr FbxOptionPath kReferenceNode(kFormatGroup, "ReferenceNode");
///
/// Tables of options and whoever reads an option share these constants, so that a typo doesn't compile.
class FbxOptionPath {
public:
    consteval FbxOptionPath(std::string_view groupPath, std::string_view name) {
        for (const char c : groupPath) text[size++] = c;
        if (!groupPath.empty()) text[size++] = '|';
        nameStart = size;
        for (const char c : name) text[size++] = c;
    }
    constexpr operator std::string_view() const { return {text, size}; }
    /// The last part of the path.
    constexpr const char* GetName() const { return text + nameStart; }

private:
    char text[100] = {};
    std::size_t size = 0;
    std::size_t nameStart = 0;
};

// Options of all formats, of which the library needs the paths.

inline constexpr FbxOptionPath kImportExtractFolderOption("Import|IncludeGrp|EmbedTexture", "ExtractFolder");
inline constexpr FbxOptionPath kImportUnitOption("Import|AdvOptGrp|UnitsGrp", "UnitsSelector");
inline constexpr FbxOptionPath kImportCacheSizeOption("Import|AdvOptGrp|Cache", "CacheSize");
/// The group that has a group for each file format.
inline constexpr FbxOptionPath kImportFormatsOption("Import|AdvOptGrp", "FileFormat");
/// Whether nobody will see the scene move: readers then leave out all that only animation needs. It stands
/// among the options of FBX files.
inline constexpr FbxOptionPath kImportOnlyStillOption("Import|AdvOptGrp|FileFormat|Fbx", "OnlyStill");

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
