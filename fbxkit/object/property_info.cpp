#include "fbxkit/object/property_info.h"

namespace fbxkit {

bool FbxEnumNames::Contains(std::string_view name) const {
    constexpr int kFewNames = 16;
    if (GetCount() <= kFewNames) return list.FindText(name) != -1;
    if (set.empty()) {
        for (const FbxStringListItem& item : list) set.insert(item.text.View());
    }
    return set.contains(name);
}

int FbxEnumNames::Append(std::string_view name) {
    const int index = list.Append(name);
    if (!set.empty()) set.insert(list.GetStringAt(index).View());
    return index;
}

void FbxEnumNames::RemoveAt(int index) {
    if (index < 0 || index >= GetCount()) return;
    set.clear();
    list.RemoveAt(index);
}

}  // namespace fbxkit
