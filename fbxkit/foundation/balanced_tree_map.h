#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <utility>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// A map with unique keys, walked in key order: `for (auto& [key, value] : map)`.
///
/// Strings are ordered by unsigned bytes and found by any text; pointers are ordered by address. Values keep
/// their addresses until they are removed. Where no order is needed, HashMap is faster.
template <class Key, class Value, class Less = std::less<>>
class FbxBalancedTreeMap {
public:
    FbxBalancedTreeMap() = default;
    explicit FbxBalancedTreeMap(Less less) : nodes(std::move(less)) {}

    std::int32_t GetCount() const { return static_cast<std::int32_t>(nodes.size()); }
    bool IsEmpty() const { return nodes.empty(); }

    /// The value of a key; null when the key is missing.
    template <class LookupKey>
    Value* Find(const LookupKey& key) {
        const auto found = nodes.find(key);
        return found == nodes.end() ? nullptr : &found->second;
    }
    template <class LookupKey>
    const Value* Find(const LookupKey& key) const {
        const auto found = nodes.find(key);
        return found == nodes.end() ? nullptr : &found->second;
    }

    /// Adds a key with its value. False, and no change, when the key is there already.
    bool InsertUnique(Key key, Value value) {
        return nodes.try_emplace(std::move(key), std::move(value)).second;
    }
    /// The value of a key. A missing key is added with an empty value.
    Value& FindOrInsert(Key key) { return nodes[std::move(key)]; }

    /// Removes a key with its value. False when the key is missing.
    template <class LookupKey>
    bool RemoveKey(const LookupKey& key) {
        const auto found = nodes.find(key);
        if (found == nodes.end()) return false;
        nodes.erase(found);
        return true;
    }
    void Clear() { nodes.clear(); }

    auto begin() { return nodes.begin(); }
    auto end() { return nodes.end(); }
    auto begin() const { return nodes.begin(); }
    auto end() const { return nodes.end(); }

private:
    std::map<Key, Value, Less, Allocator<std::pair<const Key, Value>>> nodes;
};

}  // namespace fbxkit
