#pragma once

#include <cstdint>
#include <cstring>
#include <type_traits>
#include <vector>

#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/foundation/value_convert.h"
#include "fbxkit/object/class_handle.h"
#include "fbxkit/object/link_point.h"
#include "fbxkit/object/property_table.h"

namespace fbxkit {

class FbxObjectFilter;

/// The types that values are read and written as: numbers, enumerations, vectors, texts and so on.
template <class T>
concept FbxStorable = (FbxTypeCodeOf<T>() != FbxTypeCode::kNone &&
                       FbxTypeCodeOf<T>() != FbxTypeCode::kReference);

/// A handle to one property of an object: two words that are copied freely and own nothing.
///
///     FbxPropertyRef size = object.FindProperty("Size");
///     double value = size.Get<double>();                   // 0 when there is no such property
///     size.Set(2.5);                                       // converts into the property's own type
///     if (!size.IsValid()) object.RootProperty().CreateChild("Size", kNumberType).Set(2.5);
///
/// The invalid handle is safe to use: it reads zeros and empty texts, and writing or connecting it answers
/// false. A handle becomes invalid without notice when its object ends. Owners are told of reads, writes and
/// connections that they asked to hear of, and may refuse them.
///
/// Property 0 of an object is its root. It bears the object's name, the object's properties are its children,
/// and connecting two objects means connecting their roots.
class FbxPropertyRef {
public:
    constexpr FbxPropertyRef() = default;
    constexpr FbxPropertyRef(const FbxPropertyTable* table, int id)
        : table(const_cast<FbxPropertyTable*>(table)), id(id) {}

    constexpr bool IsValid() const { return table != nullptr && id != -1; }
    constexpr FbxPropertyTable* GetTable() const { return table; }
    constexpr int GetId() const { return id; }
    bool IsRoot() const { return table != nullptr && id == 0; }
    FbxObject* GetOwner() const { return table ? table->GetOwner() : nullptr; }
    friend constexpr bool operator==(const FbxPropertyRef&, const FbxPropertyRef&) = default;
    friend constexpr auto operator<=>(const FbxPropertyRef&, const FbxPropertyRef&) = default;

    // Values. Other types than the property's own are converted, as far as they can be.

    /// The value converted to T; the zero value of T when the property isn't there or doesn't convert.
    template <FbxStorable T>
    T Get() const;
    /// Writes a value, converted into the property's own type. False when it doesn't convert or the owner
    /// refuses.
    ///
    /// With `check`, a value equal to the inherited one isn't stored; when the property inherited it before,
    /// nothing is written and the answer is false.
    template <FbxStorable T>
    bool Set(const T& value, bool check = true) {
        return SetValue(&value, FbxTypeCodeOf<T>(), check);
    }
    bool Set(FbxTextView text, bool check = true) { return Set(FbxUtf8String(text), check); }

    bool GetValue(void* destination, FbxTypeCode code) const;
    bool SetValue(const void* source, FbxTypeCode code, bool check = true);
    /// Takes over the value of another property. False when the two store different kinds.
    bool CopyValue(const FbxPropertyRef& other);
    /// Whether another property has the same value. References and compounds never do.
    bool CompareValue(const FbxPropertyRef& other) const;

    /// Whether the object, or a prototype of it, has set the value. False for the default of the class.
    bool HasOwnValue() const;
    /// Whether the object itself holds the value, or inherits it.
    FbxInheritance GetValueInheritance() const;
    bool SetValueInheritance(FbxInheritance inheritance);

    // For code that changes what a property stands for without writing a value.

    bool NotifySetRequest() const { return Notify(FbxPropertyTable::kSetRequest); }
    bool NotifySet() const { return Notify(FbxPropertyTable::kSet); }
    bool NotifyGet() const { return Notify(FbxPropertyTable::kGet); }

    // Description. It is shared by all objects that inherit the property.

    /// The property's name; for a root the name of its object.
    const char* GetName() const;
    FbxUtf8String GetNameAsString() const { return FbxUtf8String(GetName()); }
    /// The names from below the root down to this property, joined with "|".
    FbxUtf8String GetHierarchicalName() const;
    FbxUtf8String GetLabel(bool nameWhenEmpty = true) const;
    bool SetLabel(FbxTextView label);
    FbxValueType GetValueType() const;
    FbxTypeCode GetTypeCode() const { return GetValueType().GetTypeCode(); }
    bool SetUserTag(int tag);
    int GetUserTag() const;
    bool SetUserDataPtr(void* data);
    void* GetUserDataPtr() const;

    /// The flags of the property: bits of FbxPropertyFlag.
    std::uint32_t GetFlags() const { return table ? table->GetFlags(id) : 0; }
    bool HasFlag(std::uint32_t bits) const { return (GetFlags() & bits) != 0; }
    bool ModifyFlag(std::uint32_t bits, bool on) { return table && table->ModifyFlag(id, bits, on); }
    /// Sets the flags in the mask to what they are in `flags`.
    void TakeFlags(std::uint32_t flags, std::uint32_t mask) {
        if (mask & flags) ModifyFlag(mask & flags, true);
        if (mask & ~flags) ModifyFlag(mask & ~flags, false);
    }
    /// The flags that the object, or a prototype of it, has set or cleared.
    std::uint32_t GetOverriddenFlags() const { return table ? table->GetOverriddenFlags(id) : 0; }
    bool IsFlagOverridden(std::uint32_t bits) const { return (GetOverriddenFlags() & bits) != 0; }

    /// Whether the property can have limits, as numbers do and texts, matrices and the like don't. A limit
    /// that isn't set reads 0.
    bool SupportsLimits() const;
    bool SetMinLimit(double minimum);
    bool SetMaxLimit(double maximum);
    bool SetLimits(double minimum, double maximum);
    bool HasMinLimit() const;
    bool HasMaxLimit() const;
    double GetMinLimit() const;
    double GetMaxLimit() const;

    /// Adds a name to an enumeration or string list and answers its index. -1 for other types and for a name
    /// that an enumeration already has.
    int AddEnumValue(FbxTextView name);
    int GetEnumCount() const;
    const char* GetEnumValue(int index) const;
    void RemoveEnumValue(int index);

    // The tree of properties.

    FbxPropertyRef GetParent() const { return At(table ? table->GetParent(id) : -1); }
    FbxPropertyRef GetFirstChild() const { return At(table ? table->FirstChild(id) : -1); }
    FbxPropertyRef GetNextSibling() const { return At(table ? table->NextSibling(id) : -1); }
    /// The first of all properties below this one. Parents come before their children:
    ///
    ///     FbxPropertyRef each = parent.GetFirstDescendent();
    ///     for (; each.IsValid(); each = parent.GetNextDescendent(each)) Use(each);
    FbxPropertyRef GetFirstDescendent() const { return GetNextDescendent(*this); }
    FbxPropertyRef GetNextDescendent(const FbxPropertyRef& after) const {
        return At(table ? table->NextDescendent(id, after.id) : -1);
    }
    /// The direct child with this name; invalid when there is none.
    FbxPropertyRef Find(FbxTextView name, bool caseSensitive = true) const;
    FbxPropertyRef FindOfType(FbxTextView name, FbxValueType type, bool caseSensitive = true) const;
    /// The descendant at the end of a path of names, joined with "|"; invalid when there is none.
    FbxPropertyRef FindHierarchical(FbxTextView path, bool caseSensitive = true) const;

    /// Makes a new child, also when there is one of that name already.
    FbxPropertyRef CreateChild(FbxTextView name, FbxValueType type);
    /// The child with this name, whatever its type, or a new one. `findFirst` false makes a new one in any
    /// case.
    static FbxPropertyRef FindOrCreateChild(FbxPropertyRef parent, FbxValueType type, FbxTextView name,
                                            FbxTextView label = {}, bool findFirst = true,
                                            bool* found = nullptr);
    static FbxPropertyRef FindOrCreateOnObject(FbxObject* object, FbxValueType type, FbxTextView name,
                                               FbxTextView label = {}, bool findFirst = true,
                                               bool* found = nullptr);
    /// Makes a child described like another property: everything but its value and its children.
    static FbxPropertyRef CreateFromTemplate(FbxPropertyRef parent, FbxPropertyRef like,
                                             bool findFirst = true);
    /// Copies all values below the source to the target, and creates the properties that the target lacks.
    static void CopyTree(FbxPropertyRef target, FbxPropertyRef source);
    /// Gives an object the values and flags that a file states for all objects of its class, except where the
    /// object has its own. Both handles are roots.
    static void ApplyTemplate(FbxPropertyRef object, FbxPropertyRef fileTemplate);

    /// Disconnects and removes the property; a root goes with all properties of its object. The handle
    /// becomes invalid.
    bool Destroy();
    bool DestroyRecursively();
    void DestroyChildren();

    // Connections between properties. The lists keep the order in which connections were made.

    bool ConnectSrc(FbxPropertyRef source, FbxConnectionType type = 0);
    bool ConnectDst(FbxPropertyRef destination, FbxConnectionType type = 0);
    bool DisconnectSrc(FbxPropertyRef source);
    bool DisconnectDst(FbxPropertyRef destination);
    bool IsConnectedSrc(const FbxPropertyRef& source) const;
    bool IsConnectedDst(const FbxPropertyRef& destination) const { return destination.IsConnectedSrc(*this); }
    /// Disconnects all sources that the filter accepts, from the last to the first. False when one refused.
    bool DisconnectAllSrc(const FbxObjectFilter* filter = nullptr);
    bool DisconnectAllDst(const FbxObjectFilter* filter = nullptr);

    /// The number of sources that the filter accepts; without a filter, of objects and properties alike.
    int GetSrcCount(const FbxObjectFilter* filter = nullptr) const;
    int GetDstCount(const FbxObjectFilter* filter = nullptr) const;
    FbxPropertyRef GetSrc(int index, const FbxObjectFilter* filter = nullptr) const;
    FbxPropertyRef GetDst(int index, const FbxObjectFilter* filter = nullptr) const;
    FbxPropertyRef FindSrc(FbxTextView name, int start = 0, const FbxObjectFilter* filter = nullptr) const;
    FbxPropertyRef FindDst(FbxTextView name, int start = 0, const FbxObjectFilter* filter = nullptr) const;

    /// The number of sources that are properties other than an object's root.
    int GetSrcPropertyCount() const;
    int GetDstPropertyCount() const;
    FbxPropertyRef GetSrcProperty(int index = 0) const;
    FbxPropertyRef GetDstProperty(int index = 0) const;

    // Connections to objects, that is, to their root properties.

    bool ConnectSrcObject(FbxObject* source, FbxConnectionType type = 0);
    bool ConnectDstObject(FbxObject* destination, FbxConnectionType type = 0);
    bool DisconnectSrcObject(FbxObject* source);
    bool DisconnectDstObject(FbxObject* destination);
    bool IsConnectedSrcObject(const FbxObject* source) const;
    bool IsConnectedDstObject(const FbxObject* destination) const;

    /// The number of sources that are objects of class T or of a class derived from it.
    template <class T = FbxObject>
    int GetSrcObjectCount() const {
        return CountSrcObjects(T::ClassId());
    }
    template <class T = FbxObject>
    int GetDstObjectCount() const {
        return CountDstObjects(T::ClassId());
    }
    template <class T = FbxObject>
    T* GetSrcObject(int index = 0) const {
        return static_cast<T*>(SrcObjectAt(T::ClassId(), index));
    }
    template <class T = FbxObject>
    T* GetDstObject(int index = 0) const {
        return static_cast<T*>(DstObjectAt(T::ClassId(), index));
    }
    template <class T = FbxObject>
    T* FindSrcObject(FbxTextView name, int start = 0) const {
        return static_cast<T*>(FindSrcObjectOfClass(T::ClassId(), name, start));
    }
    /// All source objects of class T in one list, which stays as it is while connections change.
    template <class T = FbxObject>
    std::vector<T*> GetSrcObjects() const;
    template <class T = FbxObject>
    std::vector<T*> GetDstObjects() const;
    template <class T = FbxObject>
    bool DisconnectAllSrcObjects() {
        return DisconnectAllSrcObjectsOfClass(T::ClassId());
    }
    template <class T = FbxObject>
    bool DisconnectAllDstObjects() {
        return DisconnectAllDstObjectsOfClass(T::ClassId());
    }

    /// The object that a reference property refers to, its first source; null when that is no T.
    template <class T = FbxObject>
    T* GetReferredObject() const {
        return static_cast<T*>(ReferredObject(T::ClassId()));
    }
    /// Makes an object the only source of a reference property. Null removes all sources and answers false.
    bool SetReferredObject(FbxObject* object);

    int CountSrcObjects(FbxClassHandle ofClass) const;
    int CountDstObjects(FbxClassHandle ofClass) const;
    FbxObject* SrcObjectAt(FbxClassHandle ofClass, int index) const;
    FbxObject* DstObjectAt(FbxClassHandle ofClass, int index) const;
    FbxObject* FindSrcObjectOfClass(FbxClassHandle ofClass, FbxTextView name, int start) const;
    bool DisconnectAllSrcObjectsOfClass(FbxClassHandle ofClass);
    bool DisconnectAllDstObjectsOfClass(FbxClassHandle ofClass);

private:
    FbxPropertyRef At(int otherId) const { return {table, otherId}; }
    bool Notify(FbxPropertyTable::Notice notice) const {
        return !table || !(table->GetNotices() & notice) || AskOwner(notice);
    }
    bool AskOwner(FbxPropertyTable::Notice notice) const;
    FbxObject* ReferredObject(FbxClassHandle ofClass) const;

    FbxPropertyTable* table = nullptr;
    int id = -1;
};

/// The name of FbxPropertyRef where a property is looked at as the pair of a table and an id.
using FbxPropertyTableRef = FbxPropertyRef;

/// A property whose type the code knows: what accessors of scene classes answer.
///
///     node.LclTranslation().Set({0, 10, 0});
///     double watts = light.Intensity().Get();
///
/// An enumeration read from a file may hold a number that has no name.
template <FbxStorable T>
class FbxPropertyT : public FbxPropertyRef {
public:
    constexpr FbxPropertyT() = default;
    using FbxPropertyRef::FbxPropertyRef;
    explicit constexpr FbxPropertyT(const FbxPropertyRef& property) : FbxPropertyRef(property) {}

    T Get() const { return FbxPropertyRef::Get<T>(); }
    bool Set(const T& value, bool check = true) { return FbxPropertyRef::Set(value, check); }
};

/// What happens to a connection. The owners at both ends are told, that of the source first.
struct FbxConnectEvent {
    enum Type {
        kConnectRequest,  // answering false refuses it; so it does for the disconnect request
        kBeforeConnect,
        kAfterConnect,  // only sent when the connection was made
        kDisconnectRequest,
        kBeforeDisconnect,
        kAfterDisconnect,
    };
    /// The end on which the operation was called.
    enum Direction { kCalledOnDestination, kCalledOnSource };

    Type type;
    Direction direction;
    FbxPropertyRef source;
    FbxPropertyRef destination;
};

template <FbxStorable T>
T FbxPropertyRef::Get() const {
    T result{};
    // Some types begin as white, or as the identity.
    if constexpr (FbxValueTypeComponentCount(FbxTypeCodeOf<T>()) > 3)
        std::memset(static_cast<void*>(&result), 0, sizeof result);
    if (table && NotifyGet()) {
        const FbxPropertyValue* value = table->FindValue(id);
        if (value) FbxValueConvertTo(result, value->GetData(), value->GetTypeCode());
    }
    return result;
}

template <class T>
std::vector<T*> FbxPropertyRef::GetSrcObjects() const {
    std::vector<T*> objects(GetSrcObjectCount<T>());
    for (std::size_t i = 0; i < objects.size(); ++i) objects[i] = GetSrcObject<T>(static_cast<int>(i));
    return objects;
}

template <class T>
std::vector<T*> FbxPropertyRef::GetDstObjects() const {
    std::vector<T*> objects(GetDstObjectCount<T>());
    for (std::size_t i = 0; i < objects.size(); ++i) objects[i] = GetDstObject<T>(static_cast<int>(i));
    return objects;
}

}  // namespace fbxkit
