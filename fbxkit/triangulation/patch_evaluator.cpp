#include "fbxkit/triangulation/patch_evaluator.h"

#include <algorithm>

#include "fbxkit/geometry/patch.h"

namespace fbxkit {
namespace {

using Polynomial = FbxPatchBasis::Polynomial;

constexpr FbxPatchBasis kBases[] = {
    {4, 3, {{{-1, 3, -3, 1}, {3, -6, 3, 0}, {-3, 3, 0, 0}, {1, 0, 0, 0}}}},
    {3, 2, {{{0, 1, -2, 1}, {0, -2, 2, 0}, {0, 1, 0, 0}}}},
    FbxCardinalBasis(1),
    {4,
     1,
     {{{-1. / 6, 0.5, -0.5, 1. / 6}, {0.5, -1, 0, 2. / 3}, {-0.5, 0.5, 0.5, 1. / 6}, {1. / 6, 0, 0, 0}}}},
    {2, 1, {{{0, 0, -1, 1}, {0, 0, 1, 0}}}},
};
static_assert(std::size(kBases) == FbxPatchDirection::kLinear + 1);

double Evaluate(const Polynomial& p, double t) {
    return ((p[0] * t + p[1]) * t + p[2]) * t + p[3];
}
double EvaluateDerivative(const Polynomial& p, double t) {
    return (3 * p[0] * t + 2 * p[1]) * t + p[2];
}

}  // namespace

int FbxPatchBasis::CountWindows(int controlCount, bool isClosed) const {
    if (order < 1 || order > 4 || stride < 1 || controlCount < (isClosed ? stride : order)) return 0;
    return isClosed ? controlCount / stride : (controlCount - order) / stride + 1;
}

const FbxPatchBasis& FbxGetPatchBasis(int type) {
    const bool isKnown = type >= 0 && type < static_cast<int>(std::size(kBases));
    return kBases[isKnown ? type : FbxPatchDirection::kLinear];
}

FbxDirectionSamples FbxSamplePatchDirection(int type, int controlCount, int step, bool isClosed) {
    return FbxSamplePatchDirection(FbxGetPatchBasis(type), controlCount, step, isClosed);
}

FbxDirectionSamples FbxSamplePatchDirection(const FbxPatchBasis& basis, int controlCount, int step,
                                            bool isClosed) {
    const int windowCount = basis.CountWindows(controlCount, isClosed);
    const std::int64_t samplesPerWindow = std::int64_t{basis.stride} * std::max(step, 1);
    const std::int64_t sampleCount = windowCount * samplesPerWindow + (isClosed ? 0 : 1);
    if (windowCount == 0 || step < 0 || sampleCount > FbxDirectionSamples::kMost) return {};

    FbxDirectionSamples samples{controlCount, basis.order, isClosed, {}, {}, {}};
    for (std::int64_t sample = 0; sample < sampleCount; ++sample) {
        // The last sample of an open direction ends the last window.
        const std::int64_t window = std::min<std::int64_t>(sample / samplesPerWindow, windowCount - 1);
        const double t =
            static_cast<double>(sample - window * samplesPerWindow) / static_cast<double>(samplesPerWindow);
        samples.windows.push_back(static_cast<int>(window) * basis.stride);
        for (int place = 0; place < basis.order; ++place) {
            const Polynomial& polynomial = basis.polynomials[place];
            samples.weights.push_back(Evaluate(polynomial, t));
            samples.derivatives.push_back(EvaluateDerivative(polynomial, t) * 0.5 /
                                          static_cast<double>(samplesPerWindow));
        }
    }
    return samples;
}

}  // namespace fbxkit
