#pragma once

#include <cstdint>
#include <span>

namespace fbxkit {

class FbxGeometry;

// Surfaces say how many steps they make between two control points. Where those of a scene ask for more than
// a load can afford, each makes its steps to a common power below 1. Equal steps stay equal, so neighbours
// still fit, and a single huge grid gives up more than all the others.

/// The steps that a surface makes when it asks for so many: from all of them, with a power of 1, to one, with
/// a power of 0.
int FbxReduceSteps(int steps, double power);
/// The highest power, up to 1, with which a load that has so many bytes left can afford all surfaces among
/// the geometries and keep a fifth for the rest of its scene; 0 also when there is none.
double FbxFindStepPower(std::span<FbxGeometry* const> geometries, std::int64_t affordableBytes);

inline constexpr std::int64_t kBytesPerSurfaceVertex = 320;  // with its triangles, in scene and image
/// The bytes that a surface takes beyond its control points, which lie in the file; 0 for geometry
/// that is no surface or makes no sense.
std::int64_t FbxGetSurfaceCost(const FbxGeometry& geometry, double power);

}  // namespace fbxkit
