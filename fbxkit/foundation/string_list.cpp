#include "fbxkit/foundation/string_list.h"

#include <algorithm>

namespace fbxkit {

constexpr char kSeparator = '~';

std::int32_t FbxStringListT::FindText(FbxTextView text) const {
    const auto found = std::find_if(begin(), end(), [text](const auto& item) { return item.text == text; });
    return found == end() ? -1 : static_cast<std::int32_t>(found - begin());
}

std::int32_t FbxStringListT::Append(FbxTextView text, std::uint64_t reference) {
    return items.Append({text, reference});
}

std::int32_t FbxStringListT::InsertAt(std::int32_t index, FbxTextView text, std::uint64_t reference) {
    return items.InsertAt(index, {text, reference});
}

bool FbxStringListT::SetStringAt(std::int32_t index, FbxTextView text) {
    if (index < 0 || index >= GetCount()) return false;
    items[index].text = text;
    return true;
}

void FbxStringListT::GetJoined(FbxUtf8String& joined) const {
    for (const FbxStringListItem& item : items) {
        if (&item != begin()) joined += kSeparator;
        joined += item.text;
    }
}

std::int32_t FbxStringListT::SetFromJoined(FbxTextView joined) {
    const FbxUtf8String copy = joined;  // the text may belong to an item
    Clear();
    std::string_view rest = copy;
    while (!rest.empty()) {
        const std::size_t length = std::min(rest.find(kSeparator), rest.size());
        Append(rest.substr(0, length));
        rest.remove_prefix(std::min(length + 1, rest.size()));
    }
    return std::max(GetCount() - 1, 0);
}

}  // namespace fbxkit
