#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/object/string_pool.h"

namespace fbxkit {

/// Finds the properties of a large table by parent and name.
class FbxPropertyNameIndex {
public:
    /// Adds a property. Of several with one name under one parent, the one with the smallest id is found.
    void Add(int parent, const FbxPooledText& name, int id);
    /// The id of the property with this name, or -1. The hash is that of FbxHashText.
    int Find(int parent, std::string_view name, std::uint64_t hash) const;

private:
    struct Slot {
        const FbxPooledText* name = nullptr;  // null in a free slot
        int parent = 0;
        int id = 0;
    };
    std::size_t PositionOf(int parent, std::string_view name, std::uint64_t hash) const;
    void Grow();

    Vector<Slot> slots;  // a power of two of them
    std::size_t count = 0;
};

}  // namespace fbxkit
