#pragma once

#include <cstdint>
#include <mutex>
#include <utility>

#include "fbxkit/foundation/balanced_tree_map.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// Gives each pair of texts, a value and its kind, a number that stays the same. Numbers begin at 1. Several
/// threads may share a table.
class FbxSymbolTable {
public:
    /// The number of a pair, which is added when it is new.
    std::int32_t Intern(std::string_view value, std::string_view kind);

private:
    std::mutex mutex;
    FbxBalancedTreeMap<std::pair<FbxUtf8String, FbxUtf8String>, std::int32_t> symbols;  // by kind and value
};

/// The number of a value and its kind in the one table of the process.
std::int32_t FbxSymbolIntern(std::string_view value, std::string_view kind);

}  // namespace fbxkit
