#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <iterator>
#include <string_view>
#include <type_traits>
#include <utility>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// A map that can be read by index, in key order, and may hold equal keys (the newest comes first).
///
/// Entries lie in sorted blocks of limited size, so adding, finding and
/// removing stay cheap in maps of any size. To visit everything, use
/// `for (const auto& [key, value] : map)`; access by index counts blocks.
template <class Key, class Value, class Less>
class FbxSortedMap {
public:
    struct Entry {
        Key key;
        Value value;
    };
    class Iterator;
    /// What the map is searched with: any text for string keys. It ends before its first NUL byte, as the
    /// keys do.
    using LookupKey = std::conditional_t<std::is_same_v<Key, FbxUtf8String>, FbxTextView, Key>;

    FbxSortedMap() = default;
    explicit FbxSortedMap(Less less) : less(less) {}
    FbxSortedMap(const FbxSortedMap&) = default;
    FbxSortedMap(FbxSortedMap&& other) noexcept
        : blocks(std::move(other.blocks)), count(std::exchange(other.count, 0)), less(other.less) {}
    FbxSortedMap& operator=(FbxSortedMap other) noexcept {
        std::swap(blocks, other.blocks);
        std::swap(count, other.count);
        std::swap(less, other.less);
        return *this;
    }

    std::int32_t GetCount() const { return static_cast<std::int32_t>(count); }
    bool IsEmpty() const { return count == 0; }

    void Add(LookupKey key, Value value);

    /// The value of a key, to be changed in place; null when the key is missing. Adding and removing entries
    /// moves values.
    Value* FindSlot(LookupKey key) {
        const Position found = FindPosition(key);
        return found.IsValid() ? &At(found).value : nullptr;
    }
    /// The value of a key and its index; an empty value and -1 when the key is missing.
    Value Find(LookupKey key, std::int32_t* index = nullptr) const {
        const Position found = FindPosition(key);
        if (index) *index = found.IsValid() ? IndexOf(found) : -1;
        return found.IsValid() ? At(found).value : Value{};
    }
    bool Contains(LookupKey key) const { return FindPosition(key).IsValid(); }

    /// The value at an index, and its key. An index outside the map gives an empty value and no key.
    Value GetAt(std::int32_t index, Key* key = nullptr) const {
        if (index < 0 || index >= GetCount()) return Value{};
        const Entry& entry = At(PositionOf(index));
        if (key) *key = entry.key;
        return entry.value;
    }

    // These trust the index.

    const Key& KeyAt(std::int32_t index) const { return At(PositionOf(index)).key; }
    Value& ValueSlotAt(std::int32_t index) { return At(PositionOf(index)).value; }
    void Remove(std::int32_t index);

    void Clear() {
        Vector<Block>().swap(blocks);
        count = 0;
    }

    Iterator begin() const { return Iterator(blocks.data()); }
    Iterator end() const { return Iterator(blocks.data() + blocks.size()); }

private:
    using Block = Vector<Entry>;  // never empty
    static constexpr std::size_t kBlockSize = 512;

    struct Position {
        static constexpr std::size_t kNone = static_cast<std::size_t>(-1);
        std::size_t block = kNone;
        std::size_t offset = 0;
        bool IsValid() const { return block != kNone; }
    };

    Entry& At(Position position) { return blocks[position.block][position.offset]; }
    const Entry& At(Position position) const { return blocks[position.block][position.offset]; }

    Position FirstNotBefore(const LookupKey& key) const;
    Position FindPosition(LookupKey key) const;
    Position PositionOf(std::size_t index) const;
    std::int32_t IndexOf(Position position) const;
    void SplitBlock(std::size_t index);

    Vector<Block> blocks;
    std::size_t count = 0;
    [[no_unique_address]] Less less;
};

enum class FbxTextCase : std::uint8_t { kIgnore, kExact };

struct FbxTextLess {
    constexpr FbxTextLess(FbxTextCase mode = FbxTextCase::kIgnore) : mode(mode) {}
    bool operator()(std::string_view a, std::string_view b) const {
        return mode == FbxTextCase::kExact ? a < b : FbxCompareNoCase(a, b) < 0;
    }
    FbxTextCase mode;
};

/// Text keys, found in any letter case: `FbxStringMap<FbxNode*> nodes;` or only exactly:
/// `FbxStringMap<FbxNode*> nodes{FbxTextCase::kExact};`
template <class Value>
using FbxStringMap = FbxSortedMap<FbxUtf8String, Value, FbxTextLess>;

/// Pointer keys in order of their addresses, or integer keys in numeric order.
template <class Key, class Value>
using FbxPointerMap = FbxSortedMap<Key, Value, std::less<Key>>;

// Implementation

template <class Key, class Value, class Less>
class FbxSortedMap<Key, Value, Less>::Iterator {
public:
    using value_type = Entry;
    using difference_type = std::ptrdiff_t;
    using reference = const Entry&;
    using pointer = const Entry*;
    using iterator_category = std::forward_iterator_tag;

    Iterator() = default;
    explicit Iterator(const Block* block) : block(block) {}

    reference operator*() const { return (*block)[offset]; }
    pointer operator->() const { return &**this; }
    Iterator& operator++() {
        if (++offset == block->size()) {
            ++block;
            offset = 0;
        }
        return *this;
    }
    Iterator operator++(int) {
        const Iterator before = *this;
        ++*this;
        return before;
    }
    friend bool operator==(const Iterator&, const Iterator&) = default;

private:
    const Block* block = nullptr;
    std::size_t offset = 0;
};

/// Points behind the last entry when all keys are smaller.
template <class Key, class Value, class Less>
auto FbxSortedMap<Key, Value, Less>::FirstNotBefore(const LookupKey& key) const -> Position {
    const auto isBefore = [&](const Entry& entry) { return less(entry.key, key); };
    auto block = blocks.begin();
    if (blocks.size() > 1) {
        block = std::partition_point(blocks.begin(), blocks.end() - 1,
                                     [&](const Block& candidate) { return isBefore(candidate.back()); });
    }
    const auto entry = std::partition_point(block->begin(), block->end(), isBefore);
    return {static_cast<std::size_t>(block - blocks.begin()),
            static_cast<std::size_t>(entry - block->begin())};
}

template <class Key, class Value, class Less>
auto FbxSortedMap<Key, Value, Less>::FindPosition(LookupKey key) const -> Position {
    if (count == 0) return {};
    if constexpr (std::is_same_v<Key, FbxUtf8String>) key = key.substr(0, key.find('\0'));
    const Position found = FirstNotBefore(key);
    const bool isThere = found.offset < blocks[found.block].size() && !less(key, At(found).key);
    return isThere ? found : Position{};
}

template <class Key, class Value, class Less>
auto FbxSortedMap<Key, Value, Less>::PositionOf(std::size_t index) const -> Position {
    std::size_t block = 0;
    for (; index >= blocks[block].size(); ++block) index -= blocks[block].size();
    return {block, index};
}

template <class Key, class Value, class Less>
std::int32_t FbxSortedMap<Key, Value, Less>::IndexOf(Position position) const {
    std::size_t index = position.offset;
    for (std::size_t i = 0; i < position.block; ++i) index += blocks[i].size();
    return static_cast<std::int32_t>(index);
}

template <class Key, class Value, class Less>
void FbxSortedMap<Key, Value, Less>::Add(LookupKey key, Value value) {
    Entry entry{Key(key), std::move(value)};
    Position position = blocks.empty() ? Position{0, 0} : FirstNotBefore(entry.key);
    const bool isFull = !blocks.empty() && blocks[position.block].size() == kBlockSize;
    if (blocks.empty() || (isFull && position.offset == kBlockSize)) {
        // Behind everything: keys that come in order fill each block.
        Block last;
        last.reserve(8);
        last.push_back(std::move(entry));
        blocks.push_back(std::move(last));
    } else {
        if (isFull) {
            SplitBlock(position.block);
            const std::size_t lower = blocks[position.block].size();
            if (position.offset > lower) position = {position.block + 1, position.offset - lower};
        }
        Block& block = blocks[position.block];
        block.insert(block.begin() + position.offset, std::move(entry));
    }
    ++count;
}

/// Moves the upper half of a block to a new one behind it.
template <class Key, class Value, class Less>
void FbxSortedMap<Key, Value, Less>::SplitBlock(std::size_t index) {
    Block fresh;
    fresh.reserve(kBlockSize);
    Block& upper = *blocks.insert(blocks.begin() + index + 1, std::move(fresh));
    Block& lower = blocks[index];
    const auto middle = lower.begin() + lower.size() / 2;
    upper.assign(std::move_iterator(middle), std::move_iterator(lower.end()));
    lower.erase(middle, lower.end());
}

template <class Key, class Value, class Less>
void FbxSortedMap<Key, Value, Less>::Remove(std::int32_t index) {
    const Position position = PositionOf(index);
    Block& block = blocks[position.block];
    block.erase(block.begin() + position.offset);
    if (block.empty()) blocks.erase(blocks.begin() + position.block);
    --count;
}

}  // namespace fbxkit
