#pragma once

#include <cmath>
#include <cstdint>
#include <vector>

#include "tests/support/fbx_file_writer.h"

namespace fbxkit::bench {

/// The arrays of hilly ground of a million quads, or another number, as exporters write them: normals for
/// each corner, texture coordinates for each point.
struct Terrain {
    const int side;  // quads

    std::vector<double> vertices, normals, uvs;
    std::vector<std::int32_t> corners, uvIndices;

    explicit Terrain(int side = 1000) : side(side) {
        for (int y = 0; y <= side; ++y) {
            for (int x = 0; x <= side; ++x) {
                vertices.insert(vertices.end(), {x * 0.25, HeightAt(x, y), y * 0.25});
                uvs.insert(uvs.end(), {static_cast<double>(x) / side, static_cast<double>(y) / side});
            }
        }
        for (int y = 0; y < side; ++y) {
            for (int x = 0; x < side; ++x) AddQuad(x, y);
        }
    }

    /// The fields that an FBX file has for the mesh.
    std::vector<test::FbxField> ToFields() const {
        const auto element = [](const char* type, const char* reference, std::vector<test::FbxField> arrays) {
            test::FbxField field = {type,
                                    {0},
                                    {{"Version", {101}},
                                     {"MappingInformationType", {"ByPolygonVertex"}},
                                     {"ReferenceInformationType", {reference}}}};
            field.block.insert(field.block.end(), arrays.begin(), arrays.end());
            return field;
        };
        return {
            {"Vertices", {vertices}},
            {"PolygonVertexIndex", {corners}},
            element("LayerElementNormal", "Direct", {{"Normals", {normals}}}),
            element("LayerElementUV", "IndexToDirect", {{"UV", {uvs}}, {"UVIndex", {uvIndices}}}),
            {"Layer",
             {0},
             {{"LayerElement", {}, {{"Type", {"LayerElementNormal"}}, {"TypedIndex", {0}}}},
              {"LayerElement", {}, {{"Type", {"LayerElementUV"}}, {"TypedIndex", {0}}}}}},
        };
    }

private:
    static double HeightAt(int x, int y) {
        return 8 * std::sin(x * 0.013) * std::cos(y * 0.017) + std::sin(x * 0.11 + y * 0.07) +
               0.05 * std::sin(x * 12.9898 + y * 78.233);
    }

    void AddQuad(int x, int y) {
        constexpr int kOffsets[4][2] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        for (const auto& [dx, dy] : kOffsets) {
            const int point = (y + dy) * (side + 1) + x + dx;
            uvIndices.push_back(point);
            corners.push_back(point);
            const double slopeX = HeightAt(x + dx + 1, y + dy) - HeightAt(x + dx - 1, y + dy);
            const double slopeY = HeightAt(x + dx, y + dy + 1) - HeightAt(x + dx, y + dy - 1);
            const double length = std::sqrt(slopeX * slopeX + slopeY * slopeY + 0.25);
            normals.insert(normals.end(), {-slopeX / length, 0.5 / length, -slopeY / length});
        }
        corners.back() = ~corners.back();
    }
};

}  // namespace fbxkit::bench
