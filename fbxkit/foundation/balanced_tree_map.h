#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <utility>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// A map with unique keys, walked in key order: `for (auto& [key, value] : map)`.
///
/// Strings order by unsigned bytes and are found by any text, pointers order
/// by address. Values keep their addresses until they are removed. Where no
/// order is needed, HashMap is faster.
template <class Key, class Value, class Less = std::less<>>
class FbxBalancedTreeMap {
public:
    FbxBalancedTreeMap() = default;
    explicit FbxBalancedTreeMap(Less less) : nodes(std::move(less)) {}

    std::int32_t GetCount() const { return static_cast<std::int32_t>(nodes.size()); }
    bool IsEmpty() const { return nodes.empty(); }

    /// Null when the key is missing.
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

    /// Changes nothing and answers false when the key is there already.
    bool InsertUnique(Key key, Value value) {
        return nodes.try_emplace(std::move(key), std::move(value)).second;
    }
    /// A missing key gets an empty value.
    Value& FindOrInsert(Key key) { return nodes[std::move(key)]; }

    /// False when the key is missing.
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
