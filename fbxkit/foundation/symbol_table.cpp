#include "fbxkit/foundation/symbol_table.h"

namespace fbxkit {

std::int32_t FbxSymbolTable::Intern(std::string_view value, std::string_view kind) {
    const std::lock_guard lock(mutex);
    std::int32_t& number = symbols.FindOrInsert({kind, value});
    if (number == 0) number = symbols.GetCount();
    return number;
}

std::int32_t FbxSymbolIntern(std::string_view value, std::string_view kind) {
    static FbxSymbolTable table;
    return table.Intern(value, kind);
}

}  // namespace fbxkit
