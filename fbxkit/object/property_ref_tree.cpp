// Finding, creating, copying and removing properties through their handles.
#include <algorithm>

#include "fbxkit/object/object.h"
#include "fbxkit/object/property_info.h"
#include "fbxkit/object/property_ref.h"

namespace fbxkit {

// Finding

FbxPropertyRef FbxPropertyRef::Find(FbxTextView name, bool caseSensitive) const {
    return FindOfType(name, {}, caseSensitive);
}

FbxPropertyRef FbxPropertyRef::FindOfType(FbxTextView name, FbxValueType type, bool caseSensitive) const {
    if (!IsValid()) return {};
    return At(caseSensitive ? table->FindChild(id, name, type)
                            : table->FindChildIgnoringCase(id, name, type));
}

FbxPropertyRef FbxPropertyRef::FindHierarchical(FbxTextView path, bool caseSensitive) const {
    FbxPropertyRef level = *this;
    std::string_view rest = path;
    for (std::size_t end; level.IsValid() && (end = rest.find('|')) != rest.npos;
         rest.remove_prefix(end + 1)) {
        level = level.Find(rest.substr(0, end), caseSensitive);
    }
    return level.Find(rest, caseSensitive);
}

// Creating

FbxPropertyRef FbxPropertyRef::CreateChild(FbxTextView name, FbxValueType type) {
    return IsValid() ? At(table->CreateChild(id, name, type)) : FbxPropertyRef();
}

FbxPropertyRef FbxPropertyRef::FindOrCreateChild(FbxPropertyRef parent, FbxValueType type, FbxTextView name,
                                                 FbxTextView label, bool findFirst, bool* found) {
    FbxPropertyRef child = findFirst ? parent.Find(name) : FbxPropertyRef();
    if (found) *found = child.IsValid();
    if (child.IsValid()) return child;
    child = parent.CreateChild(name, type);
    if (!label.empty()) child.SetLabel(label);
    return child;
}

FbxPropertyRef FbxPropertyRef::FindOrCreateOnObject(FbxObject* object, FbxValueType type, FbxTextView name,
                                                    FbxTextView label, bool findFirst, bool* found) {
    return FindOrCreateChild(object ? object->RootProperty() : FbxPropertyRef(), type, name, label, findFirst,
                             found);
}

FbxPropertyRef FbxPropertyRef::CreateFromTemplate(FbxPropertyRef parent, FbxPropertyRef like,
                                                  bool findFirst) {
    bool found = false;
    FbxPropertyRef child =
        FindOrCreateChild(parent, like.GetValueType(), like.GetName(), {}, findFirst, &found);
    if (found || !child.IsValid()) return child;

    child.SetLabel(like.GetLabel(false));
    if (like.HasMinLimit()) child.SetMinLimit(like.GetMinLimit());
    if (like.HasMaxLimit()) child.SetMaxLimit(like.GetMaxLimit());
    constexpr std::uint32_t kCopiedFlags = 0x7f;  // the settings tree's own states stay behind
    child.TakeFlags(like.GetFlags(), kCopiedFlags);
    for (int i = 0; i < like.GetEnumCount(); ++i) child.AddEnumValue(like.GetEnumValue(i));
    return child;
}

// Copying

namespace {

/// Leads from the properties of one object to those of another. Most are the same property, inherited by both
/// from one class, with the same id. Only for others it has to look at names, and remembers them for their
/// children.
class Counterparts {
public:
    Counterparts(FbxPropertyRef from, FbxPropertyRef to) : from(from), to(to) {}

    bool IsShared(int id) const {
        const FbxPropertyInfo* info = from.GetTable()->FindInfo(id);
        return from.GetId() == to.GetId() && info && info == to.GetTable()->FindInfo(id);
    }
    /// Notes the counterpart of a property. Properties are asked for and remembered in the order of their
    /// ids.
    void Remember(int id, FbxPropertyRef counterpart) { others.emplace_back(id, counterpart); }

    FbxPropertyRef OfParent(int id) const {
        const int parent = from.GetTable()->GetParent(id);
        if (parent == from.GetId()) return to;
        const auto isBefore = [parent](const auto& other) { return other.first < parent; };
        const auto other = std::partition_point(others.begin(), others.end(), isBefore);
        if (other != others.end() && other->first == parent) return other->second;
        return IsShared(parent) ? FbxPropertyRef(to.GetTable(), parent) : FbxPropertyRef();
    }

private:
    FbxPropertyRef from;
    FbxPropertyRef to;
    Vector<std::pair<int, FbxPropertyRef>> others;
};

}  // namespace

void FbxPropertyRef::CopyTree(FbxPropertyRef target, FbxPropertyRef source) {
    if (!target.IsValid() || !source.IsValid()) return;
    const FbxPropertyTable& sourceTable = *source.table;
    const FbxPropertyTable& targetTable = *target.table;
    // Between objects of one class, only what one of them holds itself can differ.
    const bool areSiblings = source.IsRoot() && target.IsRoot() && sourceTable.GetBase() &&
                             sourceTable.GetBase() == targetTable.GetBase();
    const auto next = [&](int after) {
        if (!areSiblings) return sourceTable.NextDescendent(source.id, after);
        const int first = sourceTable.NextOwnId(after);
        const int second = targetTable.NextOwnId(after);
        return first == -1 || (second != -1 && second < first) ? second : first;
    };

    Counterparts counterparts(source, target);
    for (int id = next(source.id); id != -1; id = next(id)) {
        const FbxPropertyRef property(source.table, id);
        if (!sourceTable.Contains(id) || property.GetTypeCode() == FbxTypeCode::kReference) continue;
        FbxPropertyRef copy(target.table, id);
        if (!counterparts.IsShared(id)) {
            copy = CreateFromTemplate(counterparts.OfParent(id), property);
            counterparts.Remember(id, copy);
        }
        copy.CopyValue(property);
    }
}

void FbxPropertyRef::ApplyTemplate(FbxPropertyRef object, FbxPropertyRef fileTemplate) {
    if (!object.IsRoot() || !fileTemplate.IsRoot()) return;
    const FbxPropertyTable& table = *fileTemplate.table;
    Counterparts counterparts(fileTemplate, object);
    for (int id = table.NextOwnId(0); id != -1; id = table.NextOwnId(id)) {
        if (!table.Contains(id)) continue;
        const FbxPropertyRef property(&table, id);
        FbxPropertyRef target(object.table, id);
        bool isNew = false;
        if (!counterparts.IsShared(id)) {
            const FbxPropertyRef parent = counterparts.OfParent(id);
            target = parent.Find(property.GetName());
            isNew = !target.IsValid();
            if (isNew) target = CreateFromTemplate(parent, property, false);
            counterparts.Remember(id, target);
        }
        const bool hasValue = property.GetValueInheritance() == FbxInheritance::kOverride;
        if (isNew || (hasValue && !target.HasOwnValue())) target.CopyValue(property);
        if (!isNew) {
            target.TakeFlags(property.GetFlags(),
                             property.GetOverriddenFlags() & ~target.GetOverriddenFlags());
        }
    }
}

// Removing

bool FbxPropertyRef::Destroy() {
    if (!IsValid()) return false;
    DisconnectAllSrc();
    DisconnectAllDst();
    bool removed = true;
    if (IsRoot()) {
        table->Destroy();
    } else {
        removed = table->Remove(id);
    }
    if (removed) *this = {};
    return removed;
}

bool FbxPropertyRef::DestroyRecursively() {
    DestroyChildren();
    return Destroy();
}

void FbxPropertyRef::DestroyChildren() {
    FbxPropertyRef level = *this;
    while (level.IsValid()) {
        const FbxPropertyRef child = level.GetFirstChild();
        if (child.IsValid()) {
            level = child;
        } else if (level == *this) {
            return;
        } else {
            const FbxPropertyRef parent = level.GetParent();
            level.Destroy();
            level = parent;
        }
    }
}

}  // namespace fbxkit
