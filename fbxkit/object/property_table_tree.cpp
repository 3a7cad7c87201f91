// The structure of a property table: adding, removing, walking and finding properties.
#include <stdexcept>

#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/object/link_point.h"
#include "fbxkit/object/property_info.h"
#include "fbxkit/object/property_name_index.h"
#include "fbxkit/object/property_table.h"

namespace fbxkit {

// Ids are unique along a chain, which the last table sees to.
int FbxPropertyTable::TakeFreeId() {
    FbxPropertyTable* last = this;
    while (last->base) last = last->base;
    if (last->nextId == std::numeric_limits<int>::max()) throw std::length_error("too many properties");
    return last->nextId++;
}

FbxPropertyInfo& FbxPropertyTable::AddProperty(int id, int parent, std::string_view name, FbxValueType type) {
    auto info = MakeOwned<FbxPropertyInfo>(parent, pool->Intern(name), type);
    FbxPropertyValue value(type.GetTypeCode());
    Entry& entry = MakeOwn(id);
    if (nameIndex) nameIndex->Add(parent, *info->name, id);  // the last step that can fail
    entry.value = std::move(value);
    entry.ownFlags = FbxPropertyFlag::kAll;
    info->shares = 1;
    entry.info.reset(info.release());
    ++propertyCount;
    firstProperty = std::min(firstProperty, id);
    return *entry.info;
}

int FbxPropertyTable::CreateChild(int parent, std::string_view name, FbxValueType type) {
    if (!Contains(parent)) return -1;
    const int id = TakeFreeId();
    AddProperty(id, parent, name, type);
    return id;
}

bool FbxPropertyTable::Remove(int id) {
    for (FbxPropertyTable* table = this; table; table = table->base) {
        const std::size_t position = table->PositionOf(id);
        if (position == table->entries.size() || table->entries[position].id != id) continue;
        if (table->entries[position].info) {
            --table->propertyCount;
            table->nameIndex.reset();
        }
        table->entries.erase(table->entries.begin() + static_cast<std::ptrdiff_t>(position));
        return true;
    }
    return false;
}

FbxPropertyInfo* FbxPropertyTable::FindInfo(int id) const {
    for (const FbxPropertyTable* table = this; table; table = table->base) {
        const Entry* own = table->propertyCount ? table->FindOwn(id) : nullptr;
        if (own && own->info) return own->info.get();
    }
    return nullptr;
}

// Walking

// The smallest id above `after` that any table of the chain describes.
int FbxPropertyTable::NextProperty(int after, FbxPropertyInfo** info) const {
    const Entry* next = nullptr;
    for (const FbxPropertyTable* table = this; table; table = table->base) {
        if (!table->propertyCount || after == std::numeric_limits<int>::max()) continue;
        std::size_t position = table->PositionOf(std::max(after + 1, table->firstProperty));
        while (position < table->entries.size() && !table->entries[position].info) ++position;
        if (position == table->entries.size()) continue;
        const Entry& entry = table->entries[position];
        if (!next || entry.id < next->id) next = &entry;
    }
    if (next && info) *info = next->info.get();
    return next ? next->id : -1;
}

int FbxPropertyTable::NextOwnId(int after) const {
    if (after == std::numeric_limits<int>::max()) return -1;
    const std::size_t position = PositionOf(after + 1);
    return position < entries.size() ? entries[position].id : -1;
}

int FbxPropertyTable::GetParent(int id) const {
    const FbxPropertyInfo* info = FindInfo(id);
    return info ? info->parent : -1;
}

int FbxPropertyTable::FirstChild(int id) const {
    if (id == -1) return -1;
    FbxPropertyInfo* info = nullptr;
    int child = NextProperty(id, &info);
    while (child != -1 && info->parent != id) child = NextProperty(child, &info);
    return child;
}

int FbxPropertyTable::NextSibling(int id) const {
    const int parent = GetParent(id);
    if (parent == -1) return -1;
    FbxPropertyInfo* info = nullptr;
    int sibling = NextProperty(id, &info);
    while (sibling != -1 && info->parent != parent) sibling = NextProperty(sibling, &info);
    return sibling;
}

int FbxPropertyTable::NextDescendent(int id, int after) const {
    if (id == -1 || after == -1) return -1;
    FbxPropertyInfo* info = nullptr;
    const auto isBelow = [&] {
        int ancestor = info->parent;
        while (ancestor > id) ancestor = GetParent(ancestor);  // parents have smaller ids
        return ancestor == id;
    };
    int next = NextProperty(after, &info);
    while (next != -1 && id != 0 && !isBelow()) next = NextProperty(next, &info);
    return next;
}

// Finding by name

template <class Accept>
int FbxPropertyTable::ScanOwnChildren(int parent, Accept accept) const {
    if (!propertyCount) return -1;
    for (std::size_t i = PositionOf(firstProperty); i < entries.size(); ++i) {
        const FbxPropertyInfo* info = entries[i].info.get();
        if (info && info->parent == parent && accept(*info)) return entries[i].id;
    }
    return -1;
}

int FbxPropertyTable::FindOwnChild(int parent, std::string_view name, std::uint64_t hash,
                                   FbxValueType type) const {
    constexpr int kFewProperties = 8;
    if (propertyCount > kFewProperties) {
        if (!nameIndex) {
            auto index = MakeOwned<FbxPropertyNameIndex>();
            for (const Entry& entry : entries) {
                if (entry.info) index->Add(entry.info->parent, *entry.info->name, entry.id);
            }
            nameIndex.reset(index.release());
        }
        const int id = nameIndex->Find(parent, name, hash);
        if (id == -1 || !type.IsValid() || FindOwn(id)->info->type == type) return id;
    }
    return ScanOwnChildren(parent, [&](const FbxPropertyInfo& info) {
        return info.name->hash == hash && info.name->View() == name && (!type.IsValid() || info.type == type);
    });
}

int FbxPropertyTable::FindChild(int parent, std::string_view name, FbxValueType type) const {
    const std::uint64_t hash = FbxHashText(name);
    int first = -1;
    for (const FbxPropertyTable* table = this; table; table = table->base) {
        const int id = table->FindOwnChild(parent, name, hash, type);
        if (id != -1 && (first == -1 || id < first)) first = id;
    }
    return first;
}

int FbxPropertyTable::FindChildIgnoringCase(int parent, std::string_view name, FbxValueType type) const {
    int first = -1;
    for (const FbxPropertyTable* table = this; table; table = table->base) {
        const int id = table->ScanOwnChildren(parent, [&](const FbxPropertyInfo& info) {
            return FbxEqualNoCase(info.name->View(), name) && (!type.IsValid() || info.type == type);
        });
        if (id != -1 && (first == -1 || id < first)) first = id;
    }
    return first;
}

}  // namespace fbxkit
