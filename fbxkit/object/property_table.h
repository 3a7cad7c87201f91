#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <memory>
#include <span>
#include <string_view>
#include <utility>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/object/link_point.h"
#include "fbxkit/object/property_schema.h"
#include "fbxkit/object/property_value.h"

namespace fbxkit {

class FbxObject;
class FbxPropertyInfo;
class FbxPropertyNameIndex;
class FbxStringPool;

/// Whether a table holds a value or a flag itself, or takes it from its base.
enum class FbxInheritance { kOverride = 0, kInherit = 1 };

/// The properties of one object, or of a class: a tree of typed values.
///
/// A table inherits from its base whatever it doesn't hold itself. An object's table has the defaults of its
/// class as base, or the table of a prototype object, and stores only what differs: a new object's table is
/// empty. Written values and flags stay in the table, while descriptions (name, type, limits, enumeration
/// names) are shared along the chain.
///
/// A property is known by its id: 0 is the root, children have larger ids than their parents, and -1 is no
/// property. Properties that a class defines have the ids of its schema in every object. Code outside this
/// folder addresses properties through FbxPropertyRef (property_ref.h), which also tells the owner what
/// happens.
class FbxPropertyTable {
public:
    FbxPropertyTable();
    ~FbxPropertyTable();
    FbxPropertyTable(const FbxPropertyTable&) = delete;
    FbxPropertyTable& operator=(const FbxPropertyTable&) = delete;

    // Life. A new table holds nothing until one of the first two is called.

    void CreateRoot(FbxStringPool& pool, std::string_view name);
    void InheritFrom(FbxPropertyTable& base);
    /// Adds the properties that a class has in addition to its parent's. Compiles only when each id of the
    /// class has its row.
    template <class Class>
    void DefineProperties(FbxClassSchema<Class> schema) {
        DefineProperties(schema.rows);
    }
    /// Adds properties under their own ids, which must be free in the whole chain of tables.
    void DefineProperties(std::span<const FbxPropertyDefinition> schema);
    /// What happens to the tables that inherit from one that is destroyed: they get copies of all values that
    /// they see through it, or are about to be destroyed as well.
    enum class Heirs { kKeepValues, kGoToo };
    /// Empties the table and disconnects its properties.
    void Destroy(Heirs heirs = Heirs::kKeepValues) noexcept;

    FbxPropertyTable* GetBase() const { return base; }
    /// The first of the tables that inherit from this one, in the order in which they began to;
    /// GetNextDerived leads from one to the next.
    FbxPropertyTable* GetFirstDerived() const { return firstDerived; }
    FbxPropertyTable* GetNextDerived() const { return nextDerived; }
    int GetDerivedCount() const;

    // The object that the table belongs to, and what it wants to be told. Nothing else costs a call.

    enum Notice : std::uint16_t {
        kSetRequest = 0x1,  // the first three are sent to FbxObject::PropertyNotify
        kSet = 0x2,
        kGet = 0x4,
        kConnectRequest = 0x8,  // the others, in the order of FbxConnectEvent::Type, to ConnectNotify
        kBeforeConnect = 0x10,
        kAfterConnect = 0x20,
        kDisconnectRequest = 0x40,
        kBeforeDisconnect = 0x80,
        kAfterDisconnect = 0x100,
    };
    void SetOwner(FbxObject* object) { owner = object; }
    FbxObject* GetOwner() const { return owner; }
    void SetNotices(unsigned bits) { notices = static_cast<std::uint16_t>(bits); }
    unsigned GetNotices() const { return notices; }

    // Values.

    const FbxPropertyValue* FindValue(int id) const {
        for (const FbxPropertyTable* table = this; table; table = table->base) {
            const Entry* entry = table->FindOwn(id);
            if (entry && entry->value.Exists()) return &entry->value;
        }
        return nullptr;
    }
    bool GetValue(int id, void* destination, FbxTypeCode code) const;
    /// Writes a value, converted into the property's own type. False when it doesn't convert.
    ///
    /// With `check`, a value equal to the inherited one isn't stored: where the table has a value of its own,
    /// that goes, which is a success; otherwise nothing changes, and the answer is false.
    bool SetValue(int id, const void* source, FbxTypeCode code, bool check);
    /// The table's own value of a property, made as a copy of the inherited one if need be. Null when the
    /// property isn't there.
    FbxPropertyValue* MakeOwnValue(int id);
    /// Removes the table's own value, so that the inherited one holds again. Changes nothing when there is
    /// none to inherit.
    void RevertValue(int id);
    /// kOverride when this very table holds the value. With `checkChain` also when a table below it holds the
    /// value and isn't the last one that does: a prototype, not the class.
    FbxInheritance GetValueInheritance(int id, bool checkChain) const;

    // Flags (bits of FbxPropertyFlag). Each table decides the bits that it was given and inherits the rest.

    std::uint32_t GetFlags(int id) const;
    /// Sets or clears flags. With `check`, flags that come to equal the inherited ones are inherited again.
    bool ModifyFlag(int id, std::uint32_t bits, bool on, bool check = true);
    /// The flags that are decided by this table, or by one below it that isn't the last to decide them.
    std::uint32_t GetOverriddenFlags(int id) const;

    // The tree. Ids that don't exist answer -1.

    int CreateChild(int parent, std::string_view name, FbxValueType type);
    /// Removes the property from the nearest table that holds anything of it. Its children stay.
    bool Remove(int id);
    FbxPropertyInfo* FindInfo(int id) const;
    bool Contains(int id) const { return FindInfo(id) != nullptr; }
    int GetParent(int id) const;
    int FirstChild(int id) const;
    int NextSibling(int id) const;
    /// The first of all properties below one, in the order of their ids; -1 when there is none.
    int FirstDescendent(int id) const { return NextDescendent(id, id); }
    int NextDescendent(int id, int after) const;
    /// The next property of which this very table holds anything; -1 after the last.
    int NextOwnId(int after) const;
    /// The child with this name, and with this type if one is given; the smallest id of several. -1 when
    /// there is none.
    int FindChild(int parent, std::string_view name, FbxValueType type = {}) const;
    int FindChildIgnoringCase(int parent, std::string_view name, FbxValueType type = {}) const;

    /// The pool that keeps the names and labels of the table's properties.
    FbxStringPool* GetStringPool() const { return pool; }

    // Connections. They belong to the table that made them and are never inherited.

    /// The connections of a property; null when this table has none for it.
    const FbxLinkPoint* FindLinkPoint(int id) const;
    FbxLinkPoint* FindLinkPoint(int id) {
        return const_cast<FbxLinkPoint*>(std::as_const(*this).FindLinkPoint(id));
    }
    /// The connections of a property, made if need be. Null when the property isn't there.
    FbxLinkPoint* MakeLinkPoint(int id);
    template <class Function>
    void ForEachLinkPoint(Function function) const {
        function(rootLinks);
        for (const Entry& entry : entries) {
            if (entry.linkPoint) function(*entry.linkPoint);
        }
    }

private:
    struct Release {
        void operator()(FbxPropertyInfo* info) const noexcept;  // gives one share back
        void operator()(FbxLinkPoint* linkPoint) const noexcept;
        void operator()(FbxPropertyNameIndex* index) const noexcept;
    };

    /// What the table holds of a property: its description, its value, some of its flags, its connections, or
    /// several of these. An entry that comes to hold nothing is removed.
    struct Entry {
        explicit Entry(int id) : id(id) {}
        bool IsEmpty() const { return !info && !value.Exists() && !linkPoint && !ownFlags; }

        [[no_unique_address]] FbxPropertyValue value;  // leaves its padding to the id
        int id;
        std::uint32_t flags = 0;     // only bits of ownFlags are ever set
        std::uint32_t ownFlags = 0;  // the bits that this table decides
        std::unique_ptr<FbxPropertyInfo, Release> info;
        std::unique_ptr<FbxLinkPoint, Release> linkPoint;
    };

    /// The position of the first entry that has this id or a larger one. Class defaults hold every id from 0
    /// up, so there the id is the position. Properties that were added stand at the end, mostly without gaps.
    std::size_t PositionOf(int id) const {
        const auto isAt = [&](std::size_t guess) {
            return guess < entries.size() && entries[guess].id == id;
        };
        const auto fromBegin = static_cast<std::size_t>(static_cast<unsigned>(id));
        if (isAt(fromBegin)) return fromBegin;
        if (id >= kFirstFreeId && !entries.empty()) {
            const int last = entries.back().id;
            if (id > last) return entries.size();
            const std::size_t fromEnd = entries.size() - 1 - (last - id);
            if (isAt(fromEnd)) return fromEnd;
        }
        const auto isBefore = [id](const Entry& entry) { return entry.id < id; };
        return std::partition_point(entries.begin(), entries.end(), isBefore) - entries.begin();
    }
    const Entry* FindOwn(int id) const {
        const std::size_t position = PositionOf(id);
        return position < entries.size() && entries[position].id == id ? &entries[position] : nullptr;
    }
    Entry* FindOwn(int id) { return const_cast<Entry*>(std::as_const(*this).FindOwn(id)); }
    Entry& MakeOwn(int id);
    void RemoveWhenEmpty(int id);

    int TakeFreeId();
    FbxPropertyInfo& AddProperty(int id, int parent, std::string_view name, FbxValueType type);
    int NextProperty(int after, FbxPropertyInfo** info = nullptr) const;
    int FindOwnChild(int parent, std::string_view name, std::uint64_t hash, FbxValueType type) const;
    template <class Accept>
    int ScanOwnChildren(int parent, Accept accept) const;
    void CopyInheritance();
    void LeaveBase();

    /// The first id for properties that no schema defines.
    static constexpr int kFirstFreeId = 0x10000;

    FbxLinkPoint rootLinks{*this, 0};  // nearly every object has connections, and most have no others
    Vector<Entry> entries;             // by id
    FbxPropertyTable* base = nullptr;
    FbxPropertyTable* firstDerived = nullptr;
    FbxPropertyTable* lastDerived = nullptr;
    FbxPropertyTable* previousDerived = nullptr;  // neighbours in the base's list
    FbxPropertyTable* nextDerived = nullptr;
    FbxObject* owner = nullptr;
    FbxStringPool* pool = nullptr;
    /// Made for large tables.
    mutable std::unique_ptr<FbxPropertyNameIndex, Release> nameIndex;
    /// How many entries have a description, and an id below which none has one.
    int propertyCount = 0;
    int firstProperty = std::numeric_limits<int>::max();
    /// The id for the next new property. Only the last table of a chain counts.
    int nextId = kFirstFreeId;
    std::uint16_t notices = 0;
};

}  // namespace fbxkit
