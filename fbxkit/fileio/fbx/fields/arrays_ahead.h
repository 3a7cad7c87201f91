#pragma once

#include <any>
#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <utility>

#include "fbxkit/fileio/fbx/fields/array.h"
#include "fbxkit/fileio/fbx/fields/array_element.h"
#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// Arrays of a binary file that several threads read together, before readers ask for them. An array is known
/// by the address of its bytes, which must stay in memory.
class FbxArraysAhead {
public:
    /// Plans to read an array into a container of this type. FbxVec4 stands for points of three coordinates.
    template <FbxFieldContainer Container>
    void Plan(const char* bytes, const FbxFieldArray& array) {
        entries.push_back({array, Container(), ReadItems<Container>});
        positions.emplace(KeyOf(bytes), entries.size() - 1);
    }
    /// Reads the planned arrays.
    void Read();
    /// Moves the items of an array into the caller's container; a damaged array has none. False when the
    /// array wasn't planned for this type of container.
    template <FbxFieldContainer Container>
    bool Take(const char* bytes, Container& items) {
        const auto found = positions.find(KeyOf(bytes));
        if (found == positions.end()) return false;
        Container* const read = std::any_cast<Container>(&entries[found->second].items);
        if (!read) return false;
        items = std::move(*read);
        positions.erase(found);
        return true;
    }
    void Clear();
    bool IsEmpty() const { return positions.empty(); }

private:
    struct Entry {
        FbxFieldArray array;
        std::any items;
        void (*read)(Entry& entry, FbxInflater& inflater);
    };
    static std::uintptr_t KeyOf(const char* bytes) { return reinterpret_cast<std::uintptr_t>(bytes); }

    template <FbxFieldContainer Container>
    static void ReadItems(Entry& entry, FbxInflater& inflater) {
        using Item = FbxFieldContainerItem<Container>;
        constexpr bool kArePoints = std::is_same_v<Item, FbxVec4>;
        constexpr std::size_t kComponents = kArePoints ? 3 : FbxFieldElement<Item>::componentCount;
        Container& items = *std::any_cast<Container>(&entry.items);
        FbxResizeContainer(items, entry.array.GetCount() / kComponents);
        bool isRead = false;
        if constexpr (kArePoints) {
            isRead = entry.array.ReadPoints(inflater, items.data(), items.size());
        } else {
            isRead = entry.array.Read(inflater, items.data(), kComponents * items.size());
        }
        if (!isRead) FbxResizeContainer(items, 0);
    }

    Vector<Entry> entries;
    HashMap<std::uintptr_t, std::size_t> positions;  // of the entries that weren't taken yet
};

}  // namespace fbxkit
