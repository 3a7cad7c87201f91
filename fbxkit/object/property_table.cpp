#include "fbxkit/object/property_table.h"

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/foundation/value_convert.h"
#include "fbxkit/mathematics/vectors.h"
#include "fbxkit/object/link_point.h"
#include "fbxkit/object/property_info.h"
#include "fbxkit/object/property_name_index.h"

namespace fbxkit {
namespace {

bool AssignDefault(FbxPropertyValue& value, const FbxPropertyDefault& constant) {
    using Form = FbxPropertyDefault::Form;
    switch (constant.form) {
        case Form::kNone:
            return true;
        case Form::kInteger: {
            if (value.GetTypeCode() != FbxTypeCode::kTime) {
                return value.Assign(&constant.integer, FbxTypeCode::kLongLong);
            }
            const FbxTimeValue time(constant.integer);
            return value.Assign(&time, FbxTypeCode::kTime);
        }
        case Form::kReal:
            return value.Assign(constant.vector, FbxTypeCode::kNumber);
        case Form::kVector: {
            const double* v = constant.vector;
            const FbxVec4 vector(v[0], v[1], v[2], v[3]);
            return value.Assign(&vector, FbxTypeCode::kVector4);
        }
        case Form::kText: {
            const FbxUtf8String text(constant.text);
            return value.Assign(&text, FbxTypeCode::kText);
        }
    }
    return false;
}

}  // namespace

void FbxPropertyTable::Release::operator()(FbxPropertyInfo* info) const noexcept {
    if (--info->shares == 0) OwnedDeleter()(info);
}
void FbxPropertyTable::Release::operator()(FbxLinkPoint* linkPoint) const noexcept {
    OwnedDeleter()(linkPoint);
}
void FbxPropertyTable::Release::operator()(FbxPropertyNameIndex* index) const noexcept {
    OwnedDeleter()(index);
}

// Life

FbxPropertyTable::FbxPropertyTable() = default;

FbxPropertyTable::~FbxPropertyTable() {
    Destroy();
}

void FbxPropertyTable::CreateRoot(FbxStringPool& stringPool, std::string_view name) {
    pool = &stringPool;
    AddProperty(0, -1, name, {});
}

void FbxPropertyTable::InheritFrom(FbxPropertyTable& newBase) {
    base = &newBase;
    pool = newBase.pool;
    previousDerived = std::exchange(newBase.lastDerived, this);
    (previousDerived ? previousDerived->nextDerived : newBase.firstDerived) = this;
}

void FbxPropertyTable::LeaveBase() {
    if (!base) return;
    (previousDerived ? previousDerived->nextDerived : base->firstDerived) = nextDerived;
    (nextDerived ? nextDerived->previousDerived : base->lastDerived) = previousDerived;
    base = previousDerived = nextDerived = nullptr;
}

void FbxPropertyTable::DefineProperties(std::span<const FbxPropertyDefinition> schema) {
    entries.reserve(entries.size() + schema.size());
    for (const FbxPropertyDefinition& definition : schema) {
        FbxPropertyInfo& info =
            AddProperty(definition.id, definition.parent, definition.name, definition.type);
        if (definition.label) info.label = pool->Intern(definition.label);
        Entry& entry = *FindOwn(definition.id);
        entry.flags = definition.flags | FbxPropertyFlag::kFromClass;
        AssignDefault(entry.value, definition.value);

        for (const char* name : definition.enumNames) info.MakeDetails().enumNames.Append(name);
        const auto setLimit = [&](FbxPropertyValue& limit, double value) {
            limit = FbxPropertyValue(info.type.GetTypeCode());
            limit.Assign(&value, FbxTypeCode::kNumber);
        };
        if (definition.minimum) setLimit(info.MakeDetails().minimum, *definition.minimum);
        if (definition.maximum) setLimit(info.MakeDetails().maximum, *definition.maximum);
    }
}

int FbxPropertyTable::GetDerivedCount() const {
    int count = 0;
    for (const FbxPropertyTable* derived = firstDerived; derived; derived = derived->nextDerived) ++count;
    return count;
}

void FbxPropertyTable::Destroy(Heirs heirs) noexcept {
    while (firstDerived) {
        FbxPropertyTable& heir = *firstDerived;
        try {
            if (heirs == Heirs::kKeepValues) heir.CopyInheritance();
        } catch (const std::bad_alloc&) {
            // Objects must be able to end without memory; the heir is left with its own values.
        }
        heir.LeaveBase();
    }
    LeaveBase();
    rootLinks.DropLists();
    entries.clear();
    nameIndex.reset();
    propertyCount = 0;
    pool = nullptr;
    notices = 0;
}

// Makes the table hold all that it inherits. Changes nothing when memory runs out.
void FbxPropertyTable::CopyInheritance() {
    Vector<Entry> all;
    FbxPropertyInfo* info = nullptr;
    for (int id = NextProperty(-1, &info); id != -1; id = NextProperty(id, &info)) {
        Entry& entry = all.emplace_back(id);
        if (const FbxPropertyValue* value = FindValue(id)) entry.value = *value;
        entry.flags = GetFlags(id);
        entry.ownFlags = FbxPropertyFlag::kAll;
        ++info->shares;
        entry.info.reset(info);
    }
    for (Entry& entry : all) {
        if (Entry* own = FindOwn(entry.id)) entry.linkPoint = std::move(own->linkPoint);
    }
    const FbxPropertyTable* last = this;
    while (last->base) last = last->base;
    nextId = last->nextId;
    propertyCount = static_cast<int>(all.size());
    firstProperty = 0;
    nameIndex.reset();
    entries = std::move(all);
}

// Entries

FbxPropertyTable::Entry& FbxPropertyTable::MakeOwn(int id) {
    const std::size_t position = PositionOf(id);
    if (position < entries.size() && entries[position].id == id) return entries[position];
    if (entries.capacity() == 0) entries.reserve(3);
    return *entries.emplace(entries.begin() + static_cast<std::ptrdiff_t>(position), id);
}

void FbxPropertyTable::RemoveWhenEmpty(int id) {
    const std::size_t position = PositionOf(id);
    if (entries[position].IsEmpty()) entries.erase(entries.begin() + static_cast<std::ptrdiff_t>(position));
}

// Values

bool FbxPropertyTable::GetValue(int id, void* destination, FbxTypeCode code) const {
    const FbxPropertyValue* value = FindValue(id);
    return value && FbxValueConvert(destination, code, value->GetData(), value->GetTypeCode());
}

bool FbxPropertyTable::SetValue(int id, const void* source, FbxTypeCode code, bool check) {
    const FbxPropertyValue* current = FindValue(id);
    if (!current) return false;
    FbxPropertyValue converted(current->GetTypeCode());
    if (!converted.Assign(source, code)) return false;

    const Entry* own = FindOwn(id);
    const bool hasOwnValue = own && own->value.Exists();
    if (check && base) {
        const FbxPropertyValue* inherited = hasOwnValue ? base->FindValue(id) : current;
        if (inherited && inherited->IsEqual(converted)) {
            if (hasOwnValue) RevertValue(id);
            return hasOwnValue;
        }
    }
    MakeOwn(id).value = std::move(converted);
    return true;
}

FbxPropertyValue* FbxPropertyTable::MakeOwnValue(int id) {
    const FbxPropertyValue* current = FindValue(id);
    if (!current) return nullptr;
    FbxPropertyValue& own = MakeOwn(id).value;
    if (!own.Exists()) own = *base->FindValue(id);
    return &own;
}

void FbxPropertyTable::RevertValue(int id) {
    Entry* own = FindOwn(id);
    if (!own || !base || !base->FindValue(id)) return;
    own->value.Clear();
    RemoveWhenEmpty(id);
}

FbxInheritance FbxPropertyTable::GetValueInheritance(int id, bool checkChain) const {
    const auto holdsValue = [id](const FbxPropertyTable* table) {
        const Entry* own = table->FindOwn(id);
        return own && own->value.Exists();
    };
    if (holdsValue(this)) return FbxInheritance::kOverride;
    int holders = 0;
    for (const FbxPropertyTable* table = base; checkChain && table; table = table->base) {
        holders += holdsValue(table);
    }
    return holders > 1 ? FbxInheritance::kOverride : FbxInheritance::kInherit;
}

// Flags

std::uint32_t FbxPropertyTable::GetFlags(int id) const {
    std::uint32_t flags = 0;
    std::uint32_t decided = 0;
    for (const FbxPropertyTable* table = this; table; table = table->base) {
        if (const Entry* own = table->FindOwn(id)) {
            flags |= own->flags & ~decided;
            decided |= own->ownFlags;
        }
    }
    return flags;
}

bool FbxPropertyTable::ModifyFlag(int id, std::uint32_t bits, bool on, bool check) {
    if (!Contains(id)) return false;
    const std::uint32_t state = on ? bits : 0;
    const bool isInherited = base && base->Contains(id);
    const std::uint32_t unchanged = check && isInherited ? bits & ~(base->GetFlags(id) ^ state) : 0;
    if (unchanged == bits && !FindOwn(id)) return true;

    Entry& own = MakeOwn(id);
    own.flags = (own.flags & ~bits) | (state & ~unchanged);
    own.ownFlags = (own.ownFlags | bits) & ~unchanged;
    RemoveWhenEmpty(id);
    return true;
}

std::uint32_t FbxPropertyTable::GetOverriddenFlags(int id) const {
    const auto getOwnFlags = [id](const FbxPropertyTable* table) {
        const Entry* own = table->FindOwn(id);
        return own ? own->ownFlags : 0;
    };
    std::uint32_t decidedOnce = 0;
    std::uint32_t decidedAgain = 0;
    for (const FbxPropertyTable* table = base; table; table = table->base) {
        const std::uint32_t bits = getOwnFlags(table);
        decidedAgain |= decidedOnce & bits;
        decidedOnce |= bits;
    }
    return getOwnFlags(this) | decidedAgain;
}

// Connections

const FbxLinkPoint* FbxPropertyTable::FindLinkPoint(int id) const {
    if (id == 0) return rootLinks.IsConnected() ? &rootLinks : nullptr;
    const Entry* own = FindOwn(id);
    return own ? own->linkPoint.get() : nullptr;
}

FbxLinkPoint* FbxPropertyTable::MakeLinkPoint(int id) {
    if (FbxLinkPoint* existing = FindLinkPoint(id)) return existing;
    if (!Contains(id)) return nullptr;
    if (id == 0) return &rootLinks;
    Owned<FbxLinkPoint> linkPoint = MakeOwned<FbxLinkPoint>(*this, id);
    MakeOwn(id).linkPoint.reset(linkPoint.release());
    return FindLinkPoint(id);
}

}  // namespace fbxkit
