#pragma once

#include <span>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// Many short lists of indices in one block.
class FbxIndexLists {
public:
    FbxIndexLists() = default;
    /// Makes `listCount` lists from keys: list k holds the positions at which `keys` has k, in ascending
    /// order. Keys that are no list's number are left out.
    FbxIndexLists(int listCount, std::span<const std::int32_t> keys);

    int Count() const { return starts.empty() ? 0 : static_cast<int>(starts.size()) - 1; }
    /// The list of that number; empty when there is none.
    std::span<const std::int32_t> ListAt(int list) const {
        if (list < 0 || list >= Count()) return {};
        const std::int32_t* const start = &starts[list];
        return {items.data() + start[0], items.data() + start[1]};
    }
    void Clear() { *this = {}; }
    /// Replaces all lists by empty ones.
    void Resize(int listCount);
    /// Adds an item to the end of a list, which must be there. The items of later lists move: to fill many
    /// lists, make them from keys, or append in their order.
    void Append(int list, std::int32_t item);

    // The lists as one: list k has the items from starts[k] to before starts[k + 1].

    std::span<const std::int32_t> GetStarts() const { return starts; }
    std::span<const std::int32_t> GetItems() const { return items; }
    std::span<std::int32_t> GetItems() { return items; }

private:
    Vector<std::int32_t> starts;
    Vector<std::int32_t> items;
};

}  // namespace fbxkit
