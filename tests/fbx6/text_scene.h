#pragma once

#include <cstring>
#include <memory>
#include <string>
#include <string_view>

#include "tests/support/loaded_scene.h"

namespace fbxkit::test {

inline constexpr std::string_view kTextHeader =
    "; FBX 6.1.0 project file\n"
    "FBXHeaderExtension: {\n    FBXHeaderVersion: 1003\n    FBXVersion: 6100\n    Creator: \"test\"\n}\n";

/// Loads the sections of an ASCII file of version 6.1, written as the file has them:
///
///     const auto loaded = LoadText(R"(Objects: { Model: "Model::Cube", "Mesh" { ... } })");
inline std::unique_ptr<LoadedScene> LoadText(std::string_view sections,
                                             const LoadedScene::Settings& changeSettings = {}) {
    const std::string text = std::string(kTextHeader).append(sections);
    std::vector<std::byte> bytes(text.size());
    std::memcpy(bytes.data(), text.data(), text.size());
    return std::make_unique<LoadedScene>(std::move(bytes), changeSettings);
}

/// The sections of a file with these objects, each on a line of its own: Model: "Model::Cube", "Mesh" { ... }
inline std::string ObjectSections(std::string_view objects) {
    std::string definitions;
    for (const char* type : {"NodeAttribute", "Model", "Material", "Texture", "LayeredTexture", "Video",
                             "BindingTable", "Pose", "Constraint", "Deformer", "Geometry"}) {
        definitions += std::string("    ObjectType: \"") + type + "\" { Count: 1 }\n";
    }
    return "Definitions: {\n" + definitions + "}\nObjects: {\n" + std::string(objects) + "\n}\n";
}

inline std::unique_ptr<LoadedScene> LoadObjects(std::string_view objects) {
    return LoadText(ObjectSections(objects));
}

}  // namespace fbxkit::test
