#include "fbxkit/geometry/index_lists.h"

namespace fbxkit {

FbxIndexLists::FbxIndexLists(int listCount, std::span<const std::int32_t> keys)
    : starts(static_cast<std::size_t>(listCount) + 1) {
    const auto isList = [=](std::int32_t key) { return key >= 0 && key < listCount; };
    for (const std::int32_t key : keys) {
        if (isList(key)) ++starts[key];
    }
    // From the number of items to the end of each list; filling backwards turns the ends into starts.
    std::int32_t end = 0;
    for (std::int32_t& start : starts) start = end += start;
    items.resize(end);
    for (std::size_t i = keys.size(); i-- != 0;) {
        if (isList(keys[i])) {
            items[--starts[keys[i]]] = static_cast<std::int32_t>(i);
        }
    }
}

void FbxIndexLists::Resize(int listCount) {
    starts.assign(static_cast<std::size_t>(listCount) + 1, 0);
    items.clear();
}

void FbxIndexLists::Append(int list, std::int32_t item) {
    items.insert(items.begin() + starts[list + 1], item);
    for (std::size_t next = static_cast<std::size_t>(list) + 1; next < starts.size(); ++next) ++starts[next];
}

}  // namespace fbxkit
