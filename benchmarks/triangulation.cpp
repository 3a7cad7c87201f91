#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>
#include <numeric>
#include <vector>

#include "benchmarks/ratio.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/triangulation/geometry_reshaper.h"

namespace fbxkit::bench {
namespace {

// Polygons cut into triangles, against cutting each in a fan without a look at its points.

void CutInFan(std::span<const int> polygon, std::span<int> triangles) {
    for (std::size_t i = 2; i < polygon.size(); ++i) {
        const int triangle[] = {0, static_cast<int>(i) - 1, static_cast<int>(i)};
        std::copy_n(triangle, 3, triangles.begin() + 3 * static_cast<std::ptrdiff_t>(i - 2));
    }
}

/// Polygons of equal size side by side, each a little different, with some 200,000 corners in all.
void CutPolygons(benchmark::State& state) {
    const auto size = static_cast<std::size_t>(state.range(0));
    const std::size_t count = 200'000 / size;
    std::vector<FbxVec4> points;
    for (std::size_t polygon = 0; polygon < count; ++polygon) {
        for (std::size_t corner = 0; corner < size; ++corner) {
            const double angle =
                2 * std::numbers::pi * static_cast<double>(corner) / static_cast<double>(size);
            const double radius = 1 + 0.1 * std::sin(static_cast<double>(polygon + corner * corner));
            points.emplace_back(radius * std::cos(angle) + static_cast<double>(polygon % 500),
                                radius * std::sin(angle), 0.1 * angle, 1);
        }
    }
    std::vector<int> corners(points.size());
    std::iota(corners.begin(), corners.end(), 0);
    std::vector<int> triangles(3 * (size - 2));
    auto cutAll = [&](auto&& cut) {
        for (std::size_t polygon = 0; polygon < count; ++polygon) {
            cut(std::span(corners).subspan(polygon * size, size));
            benchmark::DoNotOptimize(triangles.data());
            benchmark::ClobberMemory();
        }
    };
    FbxPolygonCutter cutter;
    MeasureRatio(
        state, [&] { cutAll([&](auto polygon) { cutter.Cut(points, polygon, triangles); }); },
        [&] { cutAll([&](auto polygon) { CutInFan(polygon, triangles); }); });
}
BENCHMARK(CutPolygons)
    ->ArgName("corners")
    ->Arg(4)
    ->Arg(6)
    ->Arg(20)
    ->Arg(100'000)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

// Scenes with a million quads in all, against copying their points and corners.

/// A wavy square on a node of its own.
void AddMesh(FbxScene& scene, int side) {
    FbxMesh& mesh = *FbxMesh::CreateInContainer(&scene, {});
    FbxNode::CreateInContainer(&scene, {})->SetNodeAttribute(&mesh);
    Vector<std::int32_t> corners;
    for (int y = 0; y <= side; ++y) {
        for (int x = 0; x <= side; ++x) {
            mesh.GetControlPointArray().Append(
                {x + 0.2 * std::sin(x * y), 1.0 * y, std::sin(0.1 * (x + y)), 1});
            const int first = y * (side + 1) + x;
            if (x < side && y < side)
                corners.insert(corners.end(), {first, first + 1, first + side + 2, first + side + 1});
        }
    }
    mesh.SetUniformPolygons(std::move(corners), 4);
}

void ReadAsTriangles(benchmark::State& state) {
    const auto manager = FbxCreateKitManager();
    FbxScene& scene = *FbxScene::Create(manager.get(), {});
    const auto meshCount = static_cast<int>(state.range(0));
    const int side = static_cast<int>(std::sqrt(1'000'000 / meshCount));
    for (int i = 0; i < meshCount; ++i) AddMesh(scene, side);
    const auto visitMeshes = [&](auto&& visit) {
        for (const FbxMesh* mesh : scene.GetSrcObjects<FbxMesh>()) visit(*mesh);
    };
    MeasureRatio(
        state,
        [&] {
            FbxGeometryReshaper(manager.get()).TessellateScene(&scene);
            FbxMeshTriangles triangles;
            visitMeshes([&](const FbxMesh& mesh) { triangles.Cut(mesh); });
        },
        [&] {
            visitMeshes([](const FbxMesh& mesh) {
                const auto points = mesh.GetControlPoints();
                const auto corners = mesh.GetPolygonVertices();
                benchmark::DoNotOptimize(std::vector(points.begin(), points.end()).data());
                benchmark::DoNotOptimize(std::vector(corners.begin(), corners.end()).data());
            });
        });
}
BENCHMARK(ReadAsTriangles)
    ->ArgName("meshes")
    ->Arg(1)
    ->Arg(50'000)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
