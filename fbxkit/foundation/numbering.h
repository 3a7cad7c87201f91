#pragma once

#include <cstddef>
#include <cstdint>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// Numbers values in the order in which they first come: 0, 1, 2 and so on.
template <class Value>
class FbxNumbering {
public:
    /// Answers the value's number. A new value gets the former count.
    std::int32_t Add(const Value& value) {
        // Most often a value comes many times in a row.
        if (last < values.size() && values[last] == value) return static_cast<std::int32_t>(last);
        const auto [found, isNew] = numbers.try_emplace(value, static_cast<std::int32_t>(values.size()));
        if (isNew) values.push_back(value);
        last = found->second;
        return found->second;
    }
    /// All values, each at the place that its number says.
    const Vector<Value>& GetValues() const { return values; }

private:
    Vector<Value> values;
    HashMap<Value, std::int32_t> numbers;
    std::size_t last = 0;
};

/// Numbers indices into a list in the order in which they first come. Faster than FbxNumbering, but takes
/// memory for the whole list.
class FbxIndexNumbering {
public:
    explicit FbxIndexNumbering(std::size_t listSize) : numbers(listSize, -1) {}

    /// Answers the index's number. A new index, which must lie in the list, gets the former count.
    std::int32_t Add(std::int32_t index) {
        std::int32_t& number = numbers[index];
        if (number < 0) {
            number = static_cast<std::int32_t>(indices.size());
            indices.push_back(index);
        }
        return number;
    }
    /// All indices that were added, each at the place that its number says.
    const Vector<std::int32_t>& GetIndices() const { return indices; }
    /// Forgets all numbers, in a time that depends on their count and not on the size of the list.
    void Clear() {
        for (const std::int32_t index : indices) numbers[index] = -1;
        indices.clear();
    }

private:
    Vector<std::int32_t> numbers;  // -1 for an index without one
    Vector<std::int32_t> indices;
};

}  // namespace fbxkit
