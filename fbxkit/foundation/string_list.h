#pragma once

#include <cstdint>
#include <initializer_list>

#include "fbxkit/foundation/dyn_array.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

struct FbxStringListItem {
    FbxUtf8String text;
    std::uint64_t reference = 0;  // a number or address for the list's user

    friend bool operator==(const FbxStringListItem&, const FbxStringListItem&) = default;
};

/// A list of texts, each with a reference, and its one-line form "first~second~third".
class FbxStringListT {
public:
    FbxStringListT() = default;
    FbxStringListT(std::initializer_list<FbxTextView> texts) {
        for (const FbxTextView text : texts) Append(text);
    }

    std::int32_t GetCount() const { return items.ItemCount(); }
    const FbxUtf8String& GetStringAt(std::size_t index) const { return items[index].text; }
    std::uint64_t GetReferenceAt(std::size_t index) const { return items[index].reference; }
    /// The index of the first item with exactly this text, or -1.
    std::int32_t FindText(FbxTextView text) const;

    std::int32_t Append(FbxTextView text, std::uint64_t reference = 0);
    /// Inserts an item and answers its index. An index beyond the end appends; a negative one inserts nothing
    /// and answers -1.
    std::int32_t InsertAt(std::int32_t index, FbxTextView text, std::uint64_t reference = 0);
    /// Replaces the text of an item. False when there is no such item.
    bool SetStringAt(std::int32_t index, FbxTextView text);
    void RemoveAt(std::size_t index) { items.RemoveAt(index); }
    void Clear() { items.Clear(); }

    /// Appends the one-line form of the list to a string.
    void GetJoined(FbxUtf8String& joined) const;
    /// Replaces the list by the pieces of a one-line form. Nothing after the last "~" makes no item. Answers
    /// the index of the last item; 0 for an empty text.
    std::int32_t SetFromJoined(FbxTextView joined);

    const FbxStringListItem* begin() const { return items.begin(); }
    const FbxStringListItem* end() const { return items.end(); }

    friend bool operator==(const FbxStringListT&, const FbxStringListT&) = default;

private:
    FbxDynArray<FbxStringListItem> items;
};

}  // namespace fbxkit
