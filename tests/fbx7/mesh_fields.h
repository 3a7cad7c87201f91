#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "fbxkit/geometry/mesh.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit::test {

using Ints = std::vector<std::int32_t>;
using Doubles = std::vector<double>;

/// A scene with one mesh, "Part". Unless the fields say otherwise it has four points, which make the
/// triangles (0, 1, 2) and (2, 3, 0), and all five edges.
struct LoadedMesh : LoadedScene {
    explicit LoadedMesh(std::vector<FbxField> fields, const FbxWriteOptions& options = {},
                        const Settings& changeSettings = {})
        : LoadedScene(SceneFields({SceneObject("Geometry", 1, "Part", "Mesh", WithShape(std::move(fields)))}),
                      options, changeSettings),
          mesh(Find<FbxMesh>("Part")) {}

    static std::vector<FbxField> WithShape(std::vector<FbxField> fields) {
        const FbxField shape[] = {
            {"Vertices", {Doubles{0, 0, 0, 1, 0, 0, 1, 1, 0, 0, 1, 0.5}}},
            {"PolygonVertexIndex", {Ints{0, 1, ~2, 2, 3, ~0}}},
            {"Edges", {Ints{0, 1, 2, 3, 4}}},
        };
        for (const FbxField& field : shape) {
            const auto hasName = [&](const FbxField& other) { return other.name == field.name; };
            if (std::ranges::none_of(fields, hasName)) fields.push_back(field);
        }
        return fields;
    }

    FbxMesh* mesh;
};

inline void RelaxChecks(FbxIOSettings& settings) {
    settings.WriteBool("Import|AdvOptGrp|FileFormat|Fbx|RelaxedFbxCheck", true);
}

}  // namespace fbxkit::test
