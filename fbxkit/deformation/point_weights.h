#pragma once

#include <span>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// Weights of some of the control points of a geometry: always as many indices as weights.
class FbxPointWeights {
public:
    int GetCount() const { return static_cast<int>(indices.size()); }
    std::span<std::int32_t> GetIndices() { return indices; }
    std::span<const std::int32_t> GetIndices() const { return indices; }
    std::span<double> GetWeights() { return weights; }
    std::span<const double> GetWeights() const { return weights; }

    /// Adds a point by its index. Ignores a negative index.
    void Add(int index, double weight) {
        if (index < 0) return;
        indices.push_back(index);
        weights.push_back(weight);
    }
    /// Sets the number of points. New ones have index 0 and weight 0.
    void Resize(int count) {
        indices.resize(count);
        weights.resize(count);
    }
    /// Replaces all points. Missing weights are 0, and weights without an index are dropped.
    void Set(Vector<std::int32_t>&& newIndices, Vector<double>&& newWeights) {
        indices = std::move(newIndices);
        weights = std::move(newWeights);
        weights.resize(indices.size());
    }
    void Compact() {
        indices.shrink_to_fit();
        weights.shrink_to_fit();
    }

private:
    Vector<std::int32_t> indices;
    Vector<double> weights;
};

}  // namespace fbxkit
