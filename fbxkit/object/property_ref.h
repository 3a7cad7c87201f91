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
concept FbxStorable = FbxTypeCodeOf<T>()
!= FbxTypeCode::None&& FbxTypeCodeOf<T>() != FbxTypeCode::Reference;

/// A handle to one property: two words that are copied freely and own nothing.
///
/// The invalid handle is safe to use: it reads zeros and empty texts, and
/// writing or connecting it answers false. Owners are told of reads, writes and
/// connections that they asked to hear of, and may refuse them.
///
/// Property 0 of an object is its root. It bears the object's name, the
/// object's properties are its children, and connecting two objects means
/// connecting their roots.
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

    /// The zero value of T when the property isn't there or doesn't convert.
    template <FbxStorable T>
    T Get() const;
    /// With `check`, a value equal to the inherited one isn't stored. Where the property inherits it
    /// already, that answers false: nothing was written.
    template <FbxStorable T>
    bool Set(const T& value, bool check = true) {
        return SetValue(&value, FbxTypeCodeOf<T>(), check);
    }
    bool Set(FbxTextView text, bool check = true) { return Set(FbxUtf8String(text), check); }

    bool GetValue(void* destination, FbxTypeCode code) const;
    bool SetValue(const void* source, FbxTypeCode code, bool check = true);
    /// Takes the other's value; false when the two store different kinds.
    bool CopyValue(const FbxPropertyRef& other);
    /// Whether the other holds the same value. References and compounds never do.
    bool CompareValue(const FbxPropertyRef& other) const;

    /// False only when the value is the default that the last table of the chain gives.
    bool HasOwnValue() const;
    /// Whether this very table holds the value, or takes it from elsewhere.
    FbxInheritance GetValueInheritance() const;
    bool SetValueInheritance(FbxInheritance inheritance);

    // For code that changes what a property stands for without writing a value.

    bool NotifySetRequest() const { return Notify(FbxPropertyTable::kSetRequest); }
    bool NotifySet() const { return Notify(FbxPropertyTable::kSet); }
    bool NotifyGet() const { return Notify(FbxPropertyTable::kGet); }

    // Description. It is shared by all objects that inherit the property.

    /// The owner's name for a root.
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

    /// Bits of FbxPropertyFlag.
    std::uint32_t GetFlags() const { return table ? table->GetFlags(id) : 0; }
    bool HasFlag(std::uint32_t bits) const { return (GetFlags() & bits) != 0; }
    bool ModifyFlag(std::uint32_t bits, bool on) { return table && table->ModifyFlag(id, bits, on); }
    /// Makes the bits of the mask what they are in `flags`.
    void TakeFlags(std::uint32_t flags, std::uint32_t mask) {
        if (mask & flags) ModifyFlag(mask & flags, true);
        if (mask & ~flags) ModifyFlag(mask & ~flags, false);
    }
    /// Bits that are not simply those of the class's defaults.
    std::uint32_t GetOverriddenFlags() const { return table ? table->GetOverriddenFlags(id) : 0; }
    bool IsFlagOverridden(std::uint32_t bits) const { return (GetOverriddenFlags() & bits) != 0; }

    /// Numbers have limits; texts, matrices and the like don't. An unset limit reads 0.
    bool SupportsLimits() const;
    bool SetMinLimit(double minimum);
    bool SetMaxLimit(double maximum);
    bool SetLimits(double minimum, double maximum);
    bool HasMinLimit() const;
    bool HasMaxLimit() const;
    double GetMinLimit() const;
    double GetMaxLimit() const;

    /// The names of an enumeration or string list. Adding answers the index; -1 for other types
    /// and for a name that an enumeration already has.
    int AddEnumValue(FbxTextView name);
    int GetEnumCount() const;
    const char* GetEnumValue(int index) const;
    void RemoveEnumValue(int index);

    // The tree of properties.

    FbxPropertyRef GetParent() const { return At(table ? table->GetParent(id) : -1); }
    FbxPropertyRef GetFirstChild() const { return At(table ? table->FirstChild(id) : -1); }
    FbxPropertyRef GetNextSibling() const { return At(table ? table->NextSibling(id) : -1); }
    /// All properties below this one, parents before their children.
    FbxPropertyRef GetFirstDescendent() const { return GetNextDescendent(*this); }
    FbxPropertyRef GetNextDescendent(const FbxPropertyRef& after) const {
        return At(table ? table->NextDescendent(id, after.id) : -1);
    }
    /// A direct child.
    FbxPropertyRef Find(FbxTextView name, bool caseSensitive = true) const;
    FbxPropertyRef FindOfType(FbxTextView name, FbxValueType type, bool caseSensitive = true) const;
    /// A descendant, by the names on the way to it, joined with "|".
    FbxPropertyRef FindHierarchical(FbxTextView path, bool caseSensitive = true) const;

    /// Always makes a new one, also when there is one of that name.
    FbxPropertyRef CreateChild(FbxTextView name, FbxValueType type);
    /// An existing child of that name is answered whatever its type.
    static FbxPropertyRef FindOrCreateChild(FbxPropertyRef parent, FbxValueType type, FbxTextView name,
                                            FbxTextView label = {}, bool findFirst = true,
                                            bool* found = nullptr);
    static FbxPropertyRef FindOrCreateOnObject(FbxObject* object, FbxValueType type, FbxTextView name,
                                               FbxTextView label = {}, bool findFirst = true,
                                               bool* found = nullptr);
    /// A child described like another property: everything but its value and its children.
    static FbxPropertyRef CreateFromTemplate(FbxPropertyRef parent, FbxPropertyRef like,
                                             bool findFirst = true);
    /// Gives the target all values below the source, and the properties that it lacks.
    static void CopyTree(FbxPropertyRef target, FbxPropertyRef source);
    /// Gives an object what its class's property template in a file sets, except where the object
    /// has values or flags of its own. Both are roots.
    static void ApplyTemplate(FbxPropertyRef object, FbxPropertyRef fileTemplate);

    /// Disconnects and removes the property; a root goes with all its table. The handle becomes invalid.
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
    /// From the last to the first; true when every one could be disconnected.
    bool DisconnectAllSrc(const FbxObjectFilter* filter = nullptr);
    bool DisconnectAllDst(const FbxObjectFilter* filter = nullptr);

    /// Without filter: objects and properties alike.
    int GetSrcCount(const FbxObjectFilter* filter = nullptr) const;
    int GetDstCount(const FbxObjectFilter* filter = nullptr) const;
    FbxPropertyRef GetSrc(int index, const FbxObjectFilter* filter = nullptr) const;
    FbxPropertyRef GetDst(int index, const FbxObjectFilter* filter = nullptr) const;
    FbxPropertyRef FindSrc(FbxTextView name, int start = 0, const FbxObjectFilter* filter = nullptr) const;
    FbxPropertyRef FindDst(FbxTextView name, int start = 0, const FbxObjectFilter* filter = nullptr) const;

    /// Only ends that are properties other than an object's root.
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

    /// Objects of class T and of classes derived from it.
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
    /// All at once, in order: the way to walk them while they change.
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

    /// For properties that refer to one object, the first source. Null when it is no T.
    template <class T = FbxObject>
    T* GetReferredObject() const {
        return static_cast<T*>(ReferredObject(T::ClassId()));
    }
    /// Takes the place of all sources. Null leaves none and answers false.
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

/// The pair {table, id} under the name that table-level code knows it by.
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

/// What happens to a connection, told to the owners at both ends: the source's first.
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
    std::vector<T*> objects(static_cast<std::size_t>(GetSrcObjectCount<T>()));
    for (std::size_t i = 0; i < objects.size(); ++i) objects[i] = GetSrcObject<T>(static_cast<int>(i));
    return objects;
}

template <class T>
std::vector<T*> FbxPropertyRef::GetDstObjects() const {
    std::vector<T*> objects(static_cast<std::size_t>(GetDstObjectCount<T>()));
    for (std::size_t i = 0; i < objects.size(); ++i) objects[i] = GetDstObject<T>(static_cast<int>(i));
    return objects;
}

}  // namespace fbxkit
