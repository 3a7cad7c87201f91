#pragma once

#include <span>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

class FbxWeightLinkTable;

/// How the control points along one direction of a surface mix into its samples. Each sample sees a window of
/// neighbouring control points; the window of a closed direction can run over the end to the start.
struct FbxDirectionSamples {
    /// More samples than any surface needs along a direction.
    static constexpr int kMost = 1 << 23;

    int controlCount = 0;
    int windowSize = 0;
    bool isClosed = false;

    Vector<int> windows;         // the first control point that each sample sees
    Vector<double> weights;      // of the control points in the windows, one window after another
    Vector<double> derivatives;  // of these weights along the direction

    int GetCount() const { return static_cast<int>(windows.size()); }
    int GetControl(int sample, int place) const { return (windows[sample] + place) % controlCount; }
    double GetWeight(int sample, int place) const { return weights[sample * windowSize + place]; }
    double GetDerivative(int sample, int place) const { return derivatives[sample * windowSize + place]; }
};

/// Turns a grid of control points into a finer grid of vertices with normals. Control point (u, v) is number
/// u + v * U count, and so are the vertices.
class FbxSurfaceEvaluator {
public:
    /// An evaluator for a grid of control points. `controlWeights`, one for each control point, make a
    /// rational surface.
    FbxSurfaceEvaluator(FbxDirectionSamples u, FbxDirectionSamples v, Vector<double> controlWeights = {});

    /// Whether the surface can be evaluated. False when a direction has no samples, a mesh couldn't count the
    /// vertices or weights are missing; nothing else may be asked then.
    bool IsValid() const;

    int GetUVertexCount() const { return u.GetCount(); }
    int GetVVertexCount() const { return v.GetCount(); }
    int GetVertexCount() const { return GetUVertexCount() * GetVVertexCount(); }
    bool IsUClosed() const { return u.isClosed; }
    bool IsVClosed() const { return v.isClosed; }
    /// The number of links between control points and the vertices that they move.
    std::int64_t GetLinkCount() const {
        return std::int64_t{u.GetCount()} * v.GetCount() * u.windowSize * v.windowSize;
    }
    int GetControlPointCount() const { return u.controlCount * v.controlCount; }

    /// Writes x, y and z of all vertices and normals. Normals have any length. Further calls may bring other
    /// control points, such as those of a target shape.
    void Evaluate(std::span<const FbxVec4> controlPoints, std::span<FbxVec4> vertices,
                  std::span<FbxVec4> normals);

    /// Links the control points (sources) with the vertices that they move (destinations).
    void FillLinkTable(FbxWeightLinkTable& table) const;

private:
    /// A point of the surface, and how it moves along both directions.
    struct Sample {
        FbxVec4 position, alongU, alongV;
    };

    void MixRows(std::span<const FbxVec4> controlPoints, int vSample);
    Sample MixColumns(int uSample) const;
    void FixCollapsedNormals(std::span<const FbxVec4> controlPoints, std::span<FbxVec4> normals);

    FbxDirectionSamples u;
    FbxDirectionSamples v;
    Vector<double> controlWeights;
    Vector<int> usedColumns;  // that U samples see; knots can leave out all but a few

    // The curve that the control points form at one V sample.
    Vector<FbxVec4> mixed;
    Vector<FbxVec4> mixedAlongV;
};

}  // namespace fbxkit
