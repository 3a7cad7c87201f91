#include "fbxkit/triangulation/nurbs_evaluator.h"

#include <algorithm>
#include <cmath>

namespace fbxkit {
namespace {

constexpr int kLargestOrder = 24;
constexpr double kShortestInterval = 1e-8;

/// Computes the basis functions, and their derivatives, at a sample. `knots[order - 1]` and the next one hold
/// the interval of the sample; `weights` and `derivatives` get one entry for each of the `order` functions
/// that aren't 0 there.
void EvaluateBasis(std::span<const double> knots, int order, double t, double* weights, double* derivatives) {
    auto interval = [&](int from, int to) { return knots[to] - knots[from]; };
    auto share = [](double part, double whole) { return whole > kShortestInterval ? part / whole : 0; };
    std::fill_n(weights, order, 0.0);
    std::fill_n(derivatives, order, 0.0);
    weights[order - 1] = 1;
    for (int level = 2; level <= order; ++level) {
        // Functions of one level more, each from two of the level before.
        for (int i = order - level; i < order; ++i) {
            const double next = i + 1 < order ? weights[i + 1] : 0;
            if (level == order) {
                derivatives[i] = (order - 1) * (share(weights[i], interval(i, i + level - 1)) -
                                                share(next, interval(i + 1, i + level)));
            }
            weights[i] = share((t - knots[i]) * weights[i], interval(i, i + level - 1)) +
                         share((knots[i + level] - t) * next, interval(i + 1, i + level));
        }
    }
}

/// All knots that a direction needs; none when the given ones can't be used.
Vector<double> CompleteKnots(int order, int controlCount, std::span<const double> given, bool isClosed) {
    const std::size_t least = static_cast<std::size_t>(controlCount) + order;
    const std::size_t needed = isClosed ? least + order - 1 : least;
    if (given.size() < least) return {};
    Vector<double> knots(given.begin(), given.begin() + std::min(given.size(), needed));
    const double period = knots[least - 1] - knots[order - 1];
    while (knots.size() < needed) knots.push_back(knots[knots.size() - controlCount] + period);

    for (std::size_t i = 0; i < knots.size(); ++i) {
        if (!std::isfinite(knots[i]) || (i > 0 && knots[i] < knots[i - 1] - kShortestInterval)) return {};
    }
    return knots;
}

}  // namespace

FbxDirectionSamples FbxSampleNurbsDirection(int order, int controlCount, std::span<const double> givenKnots,
                                            int step, bool isClosed) {
    if (order < 1 || order > kLargestOrder || controlCount < (isClosed ? 1 : order) || step < 0) return {};
    const Vector<double> knots = CompleteKnots(order, controlCount, givenKnots, isClosed);
    if (knots.empty()) return {};

    // The interval of window i lies between knots[i + order - 1] and the next one.
    Vector<int> windows;
    const int intervals = static_cast<int>(knots.size()) - 2 * order + 1;
    for (int i = 0; i < intervals; ++i) {
        if (knots[i + order] - knots[i + order - 1] > kShortestInterval) windows.push_back(i);
    }
    const int perWindow = std::max(step, 1);
    const std::int64_t sampleCount = std::int64_t(windows.size()) * perWindow + (isClosed ? 0 : 1);
    if (windows.empty() || sampleCount > FbxDirectionSamples::kMost) return {};

    FbxDirectionSamples samples{controlCount, order, isClosed, {}, {}, {}};
    samples.weights.resize(sampleCount * order);
    samples.derivatives.resize(sampleCount * order);
    for (int sample = 0; sample < sampleCount; ++sample) {
        // The last sample of an open direction ends the last window, just inside its interval.
        const int number = std::min(sample / perWindow, static_cast<int>(windows.size()) - 1);
        const int window = windows[number];
        const double start = knots[window + order - 1], end = knots[window + order];
        const double t = start + (sample - number * perWindow) * (end - start) / (perWindow + 1e-8);
        EvaluateBasis(std::span(knots).subspan(window), order, t, &samples.weights[sample * order],
                      &samples.derivatives[sample * order]);
        samples.windows.push_back(window);
    }
    return samples;
}

}  // namespace fbxkit
