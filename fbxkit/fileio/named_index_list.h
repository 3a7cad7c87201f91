/// The class counts that a reader finds in a file.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// Names in order, each with a number.
class FbxNamedIndexList {
public:
    void Add(std::string_view name, std::int32_t value) { entries.push_back({FbxUtf8String(name), value}); }
    void Clear() { entries.clear(); }
    void Fill(const FbxNamedIndexList& other) { entries = other.entries; }

    int Count() const { return static_cast<int>(entries.size()); }
    /// False, with both outputs untouched, for an index that the list doesn't have.
    bool GetAt(int index, FbxUtf8String& name, std::int32_t& value) const;

private:
    struct Entry {
        FbxUtf8String name;
        std::int32_t value;
    };
    std::vector<Entry, Allocator<Entry>> entries;
};

}  // namespace fbxkit
