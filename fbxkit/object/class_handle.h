#pragma once

#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxClassHandle;
class FbxObject;
class FbxObjectContext;

/// Makes an object of a class in a context and runs its construction. The prototype may be null.
using FbxAllocateFunction = FbxObject* (*)(FbxObjectContext& context, std::string_view name,
                                           FbxObject* prototype);

/// The facts about one class of objects: its names, its ancestors and how objects are made. A record never
/// changes, so threads read it without a lock.
///
/// Whoever declares a class keeps its record: the class registry those of the library, for ever; a manager
/// those that its files needed.
class FbxClassRecord {
public:
    struct Names {
        FbxTextView className;
        FbxTextView fbxTypeName = {};  // how files call objects of the class
        FbxTextView fbxSubTypeName = {};
        FbxTextView objectNamePrefix = {};  // what files put before their names ("Model::")
    };

    /// Records a class. A null allocate function makes it abstract.
    FbxClassRecord(const Names& names, FbxClassHandle parent, FbxAllocateFunction allocate);
    FbxClassRecord(const FbxClassRecord&) = delete;
    FbxClassRecord& operator=(const FbxClassRecord&) = delete;

private:
    friend class FbxClassHandle;
    FbxUtf8String className;
    FbxUtf8String fbxTypeName;
    FbxUtf8String fbxSubTypeName;
    FbxUtf8String objectNamePrefix;
    FbxAllocateFunction allocate;
    Vector<const FbxClassRecord*> lineage;  // from the root class down to this one
};

/// The identity of a registered class: what it is called here and in files, what it derives from, how its
/// objects are made.
///
/// Two handles are equal when they name the same class. The null handle names none: it answers every question
/// with an empty text, false or null.
class FbxClassHandle {
public:
    constexpr FbxClassHandle() = default;
    explicit constexpr FbxClassHandle(const FbxClassRecord* record) : record(record) {}

    constexpr bool IsValid() const { return record != nullptr; }
    bool IsSameOrDerivedFrom(FbxClassHandle other) const {
        if (!record || !other.record) return false;
        const std::size_t depth = other.record->lineage.size();
        return depth <= record->lineage.size() && record->lineage[depth - 1] == other.record;
    }
    FbxClassHandle GetParent() const;

    const char* GetName() const;
    /// What files call objects of the class ("Geometry"). With `inherit`, a class without such a name answers
    /// that of its nearest ancestor with one.
    const char* GetFbxTypeName(bool inherit = false) const;
    const char* GetFbxSubTypeName() const;
    /// What files put before the names of objects ("Model::"): the class's own prefix, or that of its nearest
    /// ancestor with one.
    const char* GetObjectNamePrefix() const;

    bool IsAbstract() const { return !record || !record->allocate; }
    FbxAllocateFunction GetAllocator() const { return record ? record->allocate : nullptr; }
    /// Makes an object without adding it to its context's list; null for an abstract class. Use
    /// FbxObjectContext::CreateObjectOfClass instead.
    FbxObject* CreateInstance(FbxObjectContext& context, std::string_view name, FbxObject* prototype) const {
        return IsAbstract() ? nullptr : record->allocate(context, name, prototype);
    }

    friend constexpr bool operator==(FbxClassHandle, FbxClassHandle) = default;
    constexpr const FbxClassRecord* GetRecord() const { return record; }

private:
    const char* NearestName(FbxUtf8String FbxClassRecord::*name) const;
    const FbxClassRecord* record = nullptr;
};

}  // namespace fbxkit
