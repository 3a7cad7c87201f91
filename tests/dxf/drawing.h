#pragma once

#include <algorithm>
#include <initializer_list>
#include <string>

#include "tests/support/loaded_scene.h"
#include "tests/support/temporary_folder.h"

/// DXF files for tests, with a blank in place of each line end. An underscore stands for a blank.
namespace fbxkit::test {

inline std::string Section(const std::string& name, const std::string& content) {
    return "0 SECTION 2 " + name + " " + content + "0 ENDSEC ";
}

inline std::string Layers(const std::string& entries) {
    return Section("TABLES", "0 TABLE 2 LAYER 70 9 " + entries + "0 ENDTAB ");
}

/// Corners as "x y z".
inline std::string Face(const std::string& attributes, std::initializer_list<const char*> corners) {
    std::string text = "0 3DFACE " + attributes + " ";
    int number = 0;
    for (const std::string corner : corners) {
        const std::size_t y = corner.find(' ') + 1;
        const std::size_t z = corner.find(' ', y) + 1;
        const std::string digit = std::to_string(number++) + " ";
        text += "1" + digit + corner.substr(0, y) + "2" + digit + corner.substr(y, z - y) + "3" + digit +
                corner.substr(z) + " ";
    }
    return text;
}

inline std::string Vertex(const std::string& position) {
    return "0 VERTEX 70 192 " + position + " ";
}
inline std::string VertexFace(const std::string& corners) {
    return "0 VERTEX 70 128 " + corners + " ";
}

/// Loads the drawing from a file.
struct Drawing {
    explicit Drawing(std::string text, const LoadedScene::Settings& changeSettings = {},
                     const std::string& lineEnd = "\n")
        : loaded(folder.Write("drawing.dxf", ToLines(std::move(text), lineEnd)), changeSettings) {}

    const FbxNode* GetRoot() const { return loaded.Find<FbxNode>("Fbx_Root"); }

    static std::string ToLines(const std::string& text, const std::string& lineEnd) {
        std::string lines;
        for (const char c : text) {
            if (c == ' ') {
                lines += lineEnd;
            } else {
                lines += c == '_' ? ' ' : c;
            }
        }
        return lines;
    }

    TemporaryFolder folder;
    LoadedScene loaded;
};

inline LoadedScene::Settings WithDerivation(int derivation) {
    return [=](FbxIOSettings& settings) {
        settings.WriteEnum("Import|AdvOptGrp|Dxf|ObjectDerivation", derivation);
    };
}

}  // namespace fbxkit::test
