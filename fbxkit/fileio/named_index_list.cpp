#include "fbxkit/fileio/named_index_list.h"

namespace fbxkit {

bool FbxNamedIndexList::GetAt(int index, FbxUtf8String& name, std::int32_t& value) const {
    if (index < 0 || index >= Count()) return false;
    const Entry& entry = entries[static_cast<std::size_t>(index)];
    name = entry.name;
    value = entry.value;
    return true;
}

}  // namespace fbxkit
