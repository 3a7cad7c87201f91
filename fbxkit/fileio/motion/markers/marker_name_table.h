#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// Gives each marker of a file a name of its own.
class FbxMarkerNameTable {
public:
    /// Answers the name without the blanks around it. When another marker has that name, the next free number
    /// is added: a second "Head" becomes "Head 1", a second "Arm7" becomes "Arm8".
    ///
    /// The key is what the caller knows the marker by.
    FbxUtf8String AddUnique(std::string_view name, std::int64_t key);

    /// Answers the name that was made for the key; for several, the last one. Empty for none.
    std::string_view FindName(std::int64_t key) const;
    /// Answers the key of a name as AddUnique made it; null for a name that isn't taken.
    const std::int64_t* FindKey(std::string_view name) const;
    /// Lets other markers have the name. False when it isn't taken.
    bool Remove(std::string_view name);
    void Clear();

private:
    struct Entry {
        std::int64_t key;
        /// With which number to go on when another marker has the name.
        std::int64_t nextNumber;
    };
    FbxUtf8String AddEntry(std::string_view name, std::int64_t key);

    HashMap<FbxUtf8String, Entry> entries;
    HashMap<std::int64_t, FbxUtf8String> names;  // by their keys
};

}  // namespace fbxkit
