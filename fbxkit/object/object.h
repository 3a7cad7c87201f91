#pragma once

#include <cstdint>
#include <string_view>
#include <type_traits>
#include <vector>

#include "fbxkit/foundation/string_list.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/object/class_handle.h"
#include "fbxkit/object/object_context.h"
#include "fbxkit/object/object_name.h"
#include "fbxkit/object/property_ref.h"
#include "fbxkit/object/property_schema.h"
#include "fbxkit/object/property_table.h"

namespace fbxkit {

class FbxCloneMap;
class FbxContentStore;
class FbxDocument;
class FbxEventHandlerList;
class FbxImplementation;
class FbxKitManager;
class FbxScene;
template <class T>
struct FbxObjectClass;

/// The base of everything a scene consists of: a name, a class, a tree of typed properties, and a place in
/// the graph of connections.
///
///     auto* light = FbxLight::CreateInContainer(scene, "Lamp");     // made as a member of the scene
///     node->SetNodeAttribute(light);                                // connects it to a node
///     light->FindProperty("Intensity").Set(50.0);                   // or light->Intensity().Set(50.0)
///     for (auto* each : scene->GetSrcObjects<FbxLight>()) Use(*each);
///     light->Destroy();                                             // else it ends with its manager
///
/// Connections have a direction: members are sources of their scene, materials and attributes are sources of
/// their node. An object belongs to one manager and is used by one thread at a time.
///
/// This is a class of objects:
///
///     class FbxLight : public FbxNodeAttribute {
///         FBX_OBJECT_CLASS(FbxLight, FbxNodeAttribute)
///     public:
///         enum PropertyId { kIntensity = FbxNodeAttribute::kPropertyEnd, kCastShadows, kPropertyEnd };
///         FbxPropertyT<double> Intensity() const { return Property<double>(kIntensity); }
///         FbxPropertyT<bool> CastShadows() const { return Property<bool>(kCastShadows); }
///     protected:
///         void ConstructProperties(FbxPropertyTable& table) override;
///     };
///
/// with a table of the properties in its source (property_schema.h):
///
///     constexpr FbxPropertyDefinition kProperties[] = {
///         {.id = FbxLight::kIntensity, .name = "Intensity", .type = kNumberType, .value = 100.0}, ...};
///     void FbxLight::ConstructProperties(FbxPropertyTable& table) {
///         FbxNodeAttribute::ConstructProperties(table);
///         table.DefineProperties<FbxLight>(kProperties);  // compiles only with a row for each id
///     }
///
/// and a row in registration/classes.cpp.
class FbxObject {
public:
    static FbxClassHandle ClassId() { return classHandle; }
    /// Makes an object in a manager. Null for an abstract class.
    static FbxObject* Create(FbxObjectContext* context, std::string_view name);
    /// Makes an object in the manager of the container, as a source of the container.
    static FbxObject* CreateInContainer(FbxObject* container, std::string_view name);
    /// Ends the object. What belongs to it goes as well: a scene's members, a node's attribute, a skin's
    /// clusters. With `recursive` all its sources go.
    ///
    /// Throws when memory runs out; the objects that are left then stay with their manager.
    virtual void Destroy(bool recursive = false);

    // Identity.

    virtual FbxClassHandle GetClassId() const { return classHandle; }
    /// The class that the object was made as. It differs from the class id when a file declared the class.
    FbxClassHandle GetRuntimeClassId() const { return runtimeClass.IsValid() ? runtimeClass : GetClassId(); }
    void SetRuntimeClassId(FbxClassHandle runtimeClassHandle) { runtimeClass = runtimeClassHandle; }
    bool Is(FbxClassHandle ofClass) const { return GetRuntimeClassId().IsSameOrDerivedFrom(ofClass); }
    template <class T>
    bool Is() const {
        return Is(T::ClassId());
    }
    /// The object as a T; null when it is of another class.
    template <class T>
    T* As() {
        return Is(T::ClassId()) ? static_cast<T*>(this) : nullptr;
    }
    template <class T>
    const T* As() const {
        return Is(T::ClassId()) ? static_cast<const T*>(this) : nullptr;
    }
    /// A number that no other object of the process has. Newer objects have larger ones.
    std::int64_t GetUniqueId() const { return uniqueId; }
    FbxObjectContext& GetContext() const { return context; }
    FbxKitManager* GetManager() const { return context.AsManager(); }
    /// What files call the kind of object ("Mesh").
    virtual const char* GetTypeName() const { return GetRuntimeClassId().GetFbxSubTypeName(); }
    /// Further words that files write for the kind of object.
    virtual FbxStringListT GetTypeFlags() const { return {}; }

    // Names.

    const char* GetName() const { return name.GetName(); }
    const FbxUtf8String& GetNameAsString() const { return name.GetNameAsString(); }
    void SetName(std::string_view text) { name.SetName(text); }
    const char* GetInitialName() const { return name.GetInitialName(); }
    void SetInitialName(std::string_view text) { name.SetInitialName(text); }
    const FbxUtf8String& GetNameSpace() const { return name.GetNameSpace(); }
    void SetNameSpace(std::string_view text) { name.SetNameSpace(text); }
    FbxUtf8String GetNameWithoutNameSpace() const { return name.GetNameWithoutNameSpace(); }
    std::vector<FbxUtf8String> GetNameSpaceParts(char separator) const {
        return name.GetNameSpaceParts(separator);
    }
    /// The name as files write it: "Model::Cube".
    FbxUtf8String GetNameWithTypePrefix() const;
    /// The name without the prefix that files put before it: "Cube" for "Model::Cube".
    static std::string_view StripTypePrefix(std::string_view text);

    // Flags.

    enum ObjectFlag : std::uint32_t {
        kConstructed = 0x0001,
        kSystem = 0x0002,  // the manager's own
        kSavable = 0x0004,
        kTag = 0x0008,
        kContentLoaded = 0x0020,
        kCopying = 0x10000,  // for classes whose copying could come round to them again
    };
    /// Sets or clears flags. Setting answers the new flags, clearing the old ones.
    std::uint32_t SetObjectFlags(std::uint32_t bits, bool on);
    bool GetObjectFlags(std::uint32_t bits) const { return (flags & bits) != 0; }
    virtual bool GetTagFlag() const { return GetObjectFlags(kTag); }
    virtual void SetTagFlag(bool on) { SetObjectFlags(kTag, on); }

    // Properties.

    enum PropertyId { kRootProperty = 0, kPropertyEnd };
    FbxPropertyRef RootProperty() const { return {&properties, kRootProperty}; }
    /// The property with this name right below the root; an invalid handle, which is safe to use, when there
    /// is none.
    FbxPropertyRef FindProperty(std::string_view text, bool caseSensitive = true) const {
        return RootProperty().Find(text, caseSensitive);
    }
    /// A property anywhere below the root, by the names on the way to it, joined with "|".
    FbxPropertyRef FindPropertyHierarchical(std::string_view path) const {
        return RootProperty().FindHierarchical(path);
    }
    void ResetPropertiesToClassDefaults();
    /// Whether the other object is of the same class and has equal values in all its properties.
    bool CompareTo(const FbxObject& other) const;

    /// The object from which this one takes the values that it doesn't set itself; null for most objects.
    FbxObject* GetPrototype() const;
    bool HasPrototype() const { return GetPrototype() != nullptr; }
    /// The number of objects that have this one as their prototype.
    int GetDerivedCount() const { return properties.GetDerivedCount(); }
    std::vector<FbxObject*> GetDerivedObjects() const;

    // Connections between objects, that is, between their root properties. Lists keep the order of
    // connecting.

    bool ConnectSrcObject(FbxObject* source, FbxConnectionType type = 0) {
        return RootProperty().ConnectSrcObject(source, type);
    }
    bool ConnectDstObject(FbxObject* destination, FbxConnectionType type = 0) {
        return RootProperty().ConnectDstObject(destination, type);
    }
    bool DisconnectSrcObject(FbxObject* source) { return RootProperty().DisconnectSrcObject(source); }
    bool DisconnectDstObject(FbxObject* destination) {
        return RootProperty().DisconnectDstObject(destination);
    }
    bool IsConnectedSrcObject(const FbxObject* source) const {
        return RootProperty().IsConnectedSrcObject(source);
    }
    bool IsConnectedDstObject(const FbxObject* destination) const {
        return RootProperty().IsConnectedDstObject(destination);
    }
    /// The number of sources of class T or of a class derived from it.
    template <class T = FbxObject>
    int GetSrcObjectCount() const {
        return RootProperty().GetSrcObjectCount<T>();
    }
    template <class T = FbxObject>
    int GetDstObjectCount() const {
        return RootProperty().GetDstObjectCount<T>();
    }
    /// The source at an index among those of class T; null outside of them.
    template <class T = FbxObject>
    T* GetSrcObject(int index = 0) const {
        return RootProperty().GetSrcObject<T>(index);
    }
    template <class T = FbxObject>
    T* GetDstObject(int index = 0) const {
        return RootProperty().GetDstObject<T>(index);
    }
    /// The first source of class T with this name; null when there is none.
    template <class T = FbxObject>
    T* FindSrcObject(std::string_view text) const {
        return RootProperty().FindSrcObject<T>(text);
    }
    /// All sources of class T in one list, which stays as it is while connections change.
    template <class T = FbxObject>
    std::vector<T*> GetSrcObjects() const {
        return RootProperty().GetSrcObjects<T>();
    }
    template <class T = FbxObject>
    std::vector<T*> GetDstObjects() const {
        return RootProperty().GetDstObjects<T>();
    }
    /// Removes all connections of the root property without telling either end.
    void WipeConnections();

    // The document and the scene that the object belongs to. Callers include documents/document.h
    // or scene/scene.h.

    template <class Document = FbxDocument>
    Document* GetDocument() const {
        return static_cast<Document*>(FindDocument());
    }
    /// The outermost document around the object; the object itself when it is a document in no other.
    template <class Document = FbxDocument>
    Document* GetRootDocument() const {
        return static_cast<Document*>(FindRootDocument());
    }
    template <class Scene = FbxScene>
    Scene* GetScene() const {
        return static_cast<Scene*>(FindScene());
    }
    FbxObject* FindDocument() const;
    FbxObject* FindRootDocument() const;
    FbxObject* FindScene() const;
    /// Adds the object to a document, together with the objects connected to it that are in no document yet.
    /// An object stays in the document that it has; null takes it out of that.
    virtual void SetDocument(FbxObject* document);

    // Copying.

    /// Takes over the name and the values of another object of the same class. An object of another class
    /// changes nothing.
    virtual FbxObject& Copy(const FbxObject& other);
    bool IsCopyableFrom(const FbxObject& other) const {
        return &other != this && other.GetClassId() == GetClassId();
    }
    enum CloneKind : int {
        kDeepClone = 0,       // gets copies of all values
        kReferenceClone = 1,  // goes on taking its values from this object until it sets its own
    };
    /// Makes a new object like this one; null for a kind that isn't listed above. Classes whose
    /// clones consist of several objects record them in the map.
    virtual FbxObject* Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap = nullptr) const;
    /// Frees memory that the object has reserved for growing.
    virtual void Compact() {}

    // Bulk content that a document's store can take out of memory and bring back.

    enum class ContentResult { kFailed = 0, kDone = 1, kNoChange = 2 };
    /// Brings the content back into memory. Each successful load needs an unload; the last one lets the
    /// content go.
    ContentResult LoadContent();
    ContentResult UnloadContent();
    bool IsContentLoaded() const { return GetObjectFlags(kContentLoaded); }
    virtual void ContentClear() {}
    virtual FbxContentStore* GetContentStore() const;

    // Further data.

    /// The value of the property "Url"; "" for classes without one.
    virtual FbxUtf8String GetUrl() const;
    virtual bool SetUrl(std::string_view url);
    virtual const char* Localize(const char* identifier, const char* otherwise = nullptr) const {
        return context.Localize(identifier, otherwise);
    }
    /// Keeps a pointer of other code with the object, under a key. Null removes it.
    void SetKeyedPointer(const void* key, void* value);
    void* FindKeyedPointer(const void* key) const;
    /// Where the context keeps the address of this object, and null after its end (object_handle.h).
    FbxObject* const& GetPlace();

    /// Adds a shading implementation. The objects that it shades are its sources.
    bool AddImplementation(FbxObject* implementation) { return ConnectDstObject(implementation); }
    /// Chooses one of the implementations as the default. False for one that wasn't added.
    bool SetDefaultImplementation(FbxObject* implementation);
    template <class Implementation = FbxImplementation>
    Implementation* GetDefaultImplementation() const {
        return static_cast<Implementation*>(FindDefaultImplementation());
    }
    FbxObject* FindDefaultImplementation() const;

    // Notifications. Overriding one is enough to get it, for finished objects; overrides end with a call of
    // their parent's. Neither they nor event handlers may destroy the objects that the notification is about.

    /// The handlers of this object's events: FbxObjectPropertyChanged and those that others send.
    FbxEventHandlerList& GetEventHandlers();
    /// Called on both ends of a connection before and after it is made or removed. False refuses a request.
    virtual bool ConnectNotify(const FbxConnectEvent& event);
    enum class PropertyEvent { kSetRequest, kSet, kGet };
    /// Called before and after a value is written and before it is read. False refuses what is about to
    /// happen; after a write, it is the result of Set.
    virtual bool PropertyNotify(PropertyEvent event, FbxPropertyRef property);

protected:
    FbxObject(FbxObjectContext& context, std::string_view name);
    virtual ~FbxObject();
    FbxObject(const FbxObject&) = delete;
    FbxObject& operator=(const FbxObject&) = delete;
    static void* operator new(std::size_t size) { return FbxAllocate(size); }
    static void operator delete(void* block) { FbxRelease(block); }

    /// The second step of making an object, when it is complete as C++ sees it: connects it to the defaults
    /// of its class or to its prototype. Overrides call their parent's first.
    virtual void Construct(FbxObject* prototype);
    /// Defines the properties of the class. Called for the first object of the class in a manager. Overrides
    /// call their parent's first.
    virtual void ConstructProperties(FbxPropertyTable&) {}
    /// The first step of ending an object, while it is still whole but the sources that go with it are gone.
    /// Overrides call their parent's last.
    virtual void Destruct(bool recursive);

    template <class T>
    FbxPropertyT<T> Property(int id) const {
        return FbxPropertyT<T>(&properties, id);
    }
    /// A property without a type in C++: a reference or a compound, which stores no value.
    FbxPropertyRef Property(int id) const { return {&properties, id}; }

private:
    template <class T>
    friend struct FbxObjectClass;
    friend class FbxObjectContext;
    struct Extras;

    static FbxObject* Finish(FbxObject* object, unsigned notices, FbxObject* prototype);
    FbxObject* NextOwnedSource(int& index, bool recursive) const;
    void End(bool recursive);
    Extras& MakeExtras();

    inline static FbxClassHandle classHandle;

    FbxObjectContext& context;
    FbxPropertyTable properties;
    FbxObjectName name;
    FbxClassHandle runtimeClass;
    FbxClassDefaults* classDefaults = nullptr;
    Owned<Extras> extras;  // what few objects have
    std::int64_t uniqueId;
    std::uint32_t flags = kSavable | kContentLoaded;
    int listIndex = -1;  // in the context's list; -1 when it isn't tracked
    int contentReferences = 1;
    bool isEnding = false;
};

/// The place where a document keeps the content of its objects while it is out of memory.
class FbxContentStore {
public:
    virtual ~FbxContentStore() = default;
    virtual bool LoadContent(FbxObject& object) = 0;
    virtual bool UnloadContent(FbxObject& object) = 0;
};

/// Stands at the head of every class of objects and leaves it in its private section. `Create` makes an
/// object on its own, `CreateInContainer` one that is a source of the container. Fields get their first
/// values where they are declared, or in Construct.
#define FBX_OBJECT_CLASS(Class, Parent)                                                        \
public:                                                                                        \
    using ParentClass = Parent;                                                                \
    static ::fbxkit::FbxClassHandle ClassId() {                                                \
        return classHandle;                                                                    \
    }                                                                                          \
    ::fbxkit::FbxClassHandle GetClassId() const override {                                     \
        return classHandle;                                                                    \
    }                                                                                          \
    static Class* Create(::fbxkit::FbxObjectContext* context, std::string_view name) {         \
        return static_cast<Class*>(::fbxkit::FbxCreateObject(classHandle, context, name));     \
    }                                                                                          \
    static Class* CreateInContainer(::fbxkit::FbxObject* container, std::string_view name) {   \
        return static_cast<Class*>(::fbxkit::FbxCreateObjectIn(classHandle, container, name)); \
    }                                                                                          \
                                                                                               \
protected:                                                                                     \
    using Parent::Parent;                                                                      \
                                                                                               \
private:                                                                                       \
    template <class>                                                                           \
    friend struct ::fbxkit::FbxObjectClass;                                                    \
    inline static ::fbxkit::FbxClassHandle classHandle;

FbxObject* FbxCreateObject(FbxClassHandle classHandle, FbxObjectContext* context, std::string_view name);
FbxObject* FbxCreateObjectIn(FbxClassHandle classHandle, FbxObject* container, std::string_view name);

/// Gives registration access to the private parts of a class.
template <class T>
struct FbxObjectClass {
    static FbxClassHandle& Handle() { return T::classHandle; }

    static FbxObject* Allocate(FbxObjectContext& context, std::string_view name, FbxObject* prototype) {
        return FbxObject::Finish(new T(context, name), GetNotices(), prototype);
    }

private:
    /// The notifications that objects of the class get: those that the class reacts to, since each call costs
    /// more than the read or write that it announces. A class that needs only some of them names these in
    /// `kNotices`.
    static constexpr unsigned GetNotices() {
        using Table = FbxPropertyTable;
        constexpr unsigned kPropertyNotices = Table::kSetRequest | Table::kSet | Table::kGet;
        constexpr unsigned kConnectNotices = Table::kConnectRequest | Table::kBeforeConnect |
                                             Table::kAfterConnect | Table::kDisconnectRequest |
                                             Table::kBeforeDisconnect | Table::kAfterDisconnect;
        if constexpr (requires { T::kNotices; }) return Table::kAfterConnect | T::kNotices;
        unsigned notices = Table::kAfterConnect;
        if (!std::is_same_v<decltype(&T::PropertyNotify), decltype(&FbxObject::PropertyNotify)>) {
            notices |= kPropertyNotices;
        }
        if (!std::is_same_v<decltype(&T::ConnectNotify), decltype(&FbxObject::ConnectNotify)>) {
            notices |= kConnectNotices;
        }
        return notices;
    }
};

}  // namespace fbxkit
