#pragma once

#include <cmath>
#include <initializer_list>
#include <numbers>
#include <vector>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/registration/kit.h"

namespace fbxkit::test {

class GeometryTest : public ::testing::Test {
protected:
    /// A mesh whose corners are given as files have them: the last one of each polygon is its complement.
    FbxMesh& MakeMesh(const std::vector<FbxVec3>& points, std::initializer_list<std::int32_t> corners) {
        FbxMesh& mesh = *FbxMesh::Create(manager.get(), "Mesh");
        mesh.GetControlPointArray().Assign(std::vector<FbxVec4>(points.begin(), points.end()));
        mesh.SetPolygonsInFileOrder(Vector<std::int32_t>(corners));
        return mesh;
    }

    /// A cube with edges of length 1. Control point i is at (bit 0, bit 1, bit 2) of i. The corners of the
    /// six quads run counter-clockwise as seen from outside.
    FbxMesh& MakeCube() {
        std::vector<FbxVec3> points;
        for (int i = 0; i < 8; ++i) points.push_back({double(i & 1), double(i >> 1 & 1), double(i >> 2)});
        return MakeMesh(points,
                        {0, 2, 3, ~1, 4, 5, 7, ~6, 0, 1, 5, ~4, 2, 6, 7, ~3, 0, 4, 6, ~2, 1, 3, 7, ~5});
    }

    /// Two quads side by side in the plane z = 0, seen counter-clockwise from above.
    FbxMesh& MakeStrip() {
        return MakeMesh({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {0, 1, 0}, {1, 1, 0}, {2, 1, 0}},
                        {0, 1, 4, ~3, 1, 2, 5, ~4});
    }

    /// A sphere of radius 1 around the origin, with triangles at the poles and quads between them.
    FbxMesh& MakeSphere(int segments, int rings) {
        std::vector<FbxVec3> points{{0, 0, 1}, {0, 0, -1}};
        for (int ring = 1; ring < rings; ++ring) {
            const double latitude = ring * std::numbers::pi / rings;
            for (int segment = 0; segment < segments; ++segment) {
                const double longitude = segment * 2 * std::numbers::pi / segments;
                points.push_back({std::sin(latitude) * std::cos(longitude),
                                  std::sin(latitude) * std::sin(longitude), std::cos(latitude)});
            }
        }
        FbxMesh& mesh = MakeMesh(points, {});
        const auto at = [=](int ring, int segment) {
            return ring == 0 ? 0 : ring == rings ? 1 : 2 + (ring - 1) * segments + segment % segments;
        };
        for (int ring = 0; ring < rings; ++ring) {
            for (int segment = 0; segment < segments; ++segment) {
                mesh.BeginPolygon();
                mesh.AddPolygon(at(ring, segment));
                mesh.AddPolygon(at(ring + 1, segment));
                if (ring + 1 != rings) mesh.AddPolygon(at(ring + 1, segment + 1));
                if (ring != 0) mesh.AddPolygon(at(ring, segment + 1));
            }
        }
        return mesh;
    }

    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
};

/// The numbers of a range as a vector, which gtest prints and compares best.
template <class Range>
std::vector<int> Ints(const Range& range) {
    return {range.begin(), range.end()};
}

}  // namespace fbxkit::test
