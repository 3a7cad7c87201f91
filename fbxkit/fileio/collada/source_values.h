#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/geometry/layer_data_array.h"

namespace fbxkit {

/// Appends the groups of numbers that a source has, the first `kept` of each. False when it has none where it
/// should have some.
template <class Value>
bool FbxColladaAppendVectors(const _xmlNode* sourceElement, std::size_t kept, const Value& initial,
                             FbxLayerArray<Value>& values) {
    FbxColladaSource source(sourceElement, FbxColladaSource::kNumbers);
    const std::size_t stride = std::max(static_cast<std::size_t>(std::max(source.stride, 0)), kept);
    const std::size_t limit = static_cast<std::size_t>(std::max(source.count, 0)) * stride;
    const auto offset = static_cast<std::size_t>(std::max(source.offset, 0));
    const Vector<double> numbers = source.text.ReadDoubles(offset + std::max<std::size_t>(limit, 1));
    const std::size_t known = std::min(numbers.size() - std::min(offset, numbers.size()), limit);

    const std::size_t first = values.size();
    values.Resize(static_cast<std::int64_t>(first + (known + stride - 1) / stride));
    auto value = values.begin() + first;
    for (std::size_t start = 0; start < known; start += stride) {
        *value = initial;
        std::copy_n(numbers.begin() + static_cast<std::ptrdiff_t>(offset + start),
                    std::min(kept, known - start), &value->x);
        ++value;
    }
    return known > 0 || (limit == 0 && numbers.empty());
}

}  // namespace fbxkit
