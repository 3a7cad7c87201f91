#include "fbxkit/object/property_name_index.h"

#include <algorithm>

namespace fbxkit {

void FbxPropertyNameIndex::Add(int parent, const FbxPooledText& name, int id) {
    if (2 * (count + 1) > slots.size()) Grow();
    Slot& slot = slots[PositionOf(parent, name.View(), name.hash)];
    if (slot.name) {
        slot.id = std::min(slot.id, id);
    } else {
        slot = {&name, parent, id};
        ++count;
    }
}

int FbxPropertyNameIndex::Find(int parent, std::string_view name, std::uint64_t hash) const {
    if (slots.empty()) return -1;
    const Slot& slot = slots[PositionOf(parent, name, hash)];
    return slot.name ? slot.id : -1;
}

// Where the name is, or the free slot where it would go.
std::size_t FbxPropertyNameIndex::PositionOf(int parent, std::string_view name, std::uint64_t hash) const {
    const std::size_t mask = slots.size() - 1;
    std::size_t position = (hash + static_cast<std::uint64_t>(parent) * 0x9e3779b97f4a7c15u) & mask;
    const auto isOther = [&](const Slot& slot) {
        return slot.parent != parent || slot.name->hash != hash || slot.name->View() != name;
    };
    while (slots[position].name && isOther(slots[position])) position = (position + 1) & mask;
    return position;
}

void FbxPropertyNameIndex::Grow() {
    Vector<Slot> old(slots.empty() ? 32 : 2 * slots.size());
    old.swap(slots);
    for (const Slot& slot : old) {
        if (slot.name) slots[PositionOf(slot.parent, slot.name->View(), slot.name->hash)] = slot;
    }
}

}  // namespace fbxkit
