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

/// The base of everything a scene consists of: a name, a class, a tree of
/// typed properties, and a place in the graph of connections.
///
/// Objects are made through `Create` and end through `Destroy` or with their
/// manager. This is a class of objects:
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
///         table.DefineProperties(kProperties);
///     }
///
/// and a row in registration/classes.cpp.
class FbxObject {
public:
    static FbxClassHandle ClassId() { return classHandle; }
    static FbxObject* Create(FbxObjectContext* context, std::string_view name);
    static FbxObject* CreateInContainer(FbxObject* container, std::string_view name);
    /// With `recursive`, the objects connected to this one as sources go as well. Some go in any case:
    /// a scene's members, a node's attribute, a skin's clusters. Throws when memory runs out; what is left
    /// then stays with the context.
    virtual void Destroy(bool recursive = false);

    // Identity.

    virtual FbxClassHandle GetClassId() const { return classHandle; }
    /// The class that the object was made as. It differs from the class id when a file declared it.
    FbxClassHandle GetRuntimeClassId() const { return runtimeClass.IsValid() ? runtimeClass : GetClassId(); }
    void SetRuntimeClassId(FbxClassHandle runtimeClassHandle) { runtimeClass = runtimeClassHandle; }
    bool Is(FbxClassHandle ofClass) const { return GetRuntimeClassId().IsSameOrDerivedFrom(ofClass); }
    template <class T>
    bool Is() const {
        return Is(T::ClassId());
    }
    /// The object as T, or null when it is of another class.
    template <class T>
    T* As() {
        return Is(T::ClassId()) ? static_cast<T*>(this) : nullptr;
    }
    template <class T>
    const T* As() const {
        return Is(T::ClassId()) ? static_cast<const T*>(this) : nullptr;
    }
    /// Counts all objects of the process in the order of their making.
    std::int64_t GetUniqueId() const { return uniqueId; }
    FbxObjectContext& GetContext() const { return context; }
    FbxKitManager* GetManager() const { return context.AsManager(); }
    /// What files call the kind of object ("Mesh"), and further words that they give it.
    virtual const char* GetTypeName() const { return GetRuntimeClassId().GetFbxSubTypeName(); }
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
    /// As files write it: "Model::Cube".
    FbxUtf8String GetNameWithTypePrefix() const;
    /// "Cube" for "Model::Cube".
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
    /// Setting answers the new flags, clearing the old ones.
    std::uint32_t SetObjectFlags(std::uint32_t bits, bool on);
    bool GetObjectFlags(std::uint32_t bits) const { return (flags & bits) != 0; }
    virtual bool GetTagFlag() const { return GetObjectFlags(kTag); }
    virtual void SetTagFlag(bool on) { SetObjectFlags(kTag, on); }

    // Properties.

    enum PropertyId { kRootProperty = 0, kPropertyEnd };
    FbxPropertyRef RootProperty() const { return {&properties, kRootProperty}; }
    FbxPropertyRef FindProperty(std::string_view text, bool caseSensitive = true) const {
        return RootProperty().Find(text, caseSensitive);
    }
    /// By the names on the way to it, joined with "|".
    FbxPropertyRef FindPropertyHierarchical(std::string_view path) const {
        return RootProperty().FindHierarchical(path);
    }
    void ResetPropertiesToClassDefaults();
    /// Whether the other object is of the same class and all its values are equal.
    bool CompareTo(const FbxObject& other) const;

    /// The object that gives this one the values that it doesn't set itself, and those that take theirs from
    /// it.
    FbxObject* GetPrototype() const;
    bool HasPrototype() const { return GetPrototype() != nullptr; }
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
    /// Objects of class T and of classes derived from it.
    template <class T = FbxObject>
    int GetSrcObjectCount() const {
        return RootProperty().GetSrcObjectCount<T>();
    }
    template <class T = FbxObject>
    int GetDstObjectCount() const {
        return RootProperty().GetDstObjectCount<T>();
    }
    template <class T = FbxObject>
    T* GetSrcObject(int index = 0) const {
        return RootProperty().GetSrcObject<T>(index);
    }
    template <class T = FbxObject>
    T* GetDstObject(int index = 0) const {
        return RootProperty().GetDstObject<T>(index);
    }
    /// The first of that name.
    template <class T = FbxObject>
    T* FindSrcObject(std::string_view text) const {
        return RootProperty().FindSrcObject<T>(text);
    }
    /// All at once: the way to walk them while they change.
    template <class T = FbxObject>
    std::vector<T*> GetSrcObjects() const {
        return RootProperty().GetSrcObjects<T>();
    }
    template <class T = FbxObject>
    std::vector<T*> GetDstObjects() const {
        return RootProperty().GetDstObjects<T>();
    }
    /// Takes the object out of all connections of its root property without telling anybody.
    void WipeConnections();

    // The document and the scene that the object belongs to. Callers include scene/document.h or
    // scene/scene.h.

    template <class Document = FbxDocument>
    Document* GetDocument() const {
        return static_cast<Document*>(FindDocument());
    }
    /// The outermost one; the object itself when it is a document in no other.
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
    /// Joins the document, together with the objects connected to this one, unless they are in another
    /// already. Null leaves the current document.
    virtual void SetDocument(FbxObject* document);

    // Copying.

    /// Takes names and values from another object of the same class; anything else changes nothing.
    virtual FbxObject& Copy(const FbxObject& other);
    bool IsCopyableFrom(const FbxObject& other) const {
        return &other != this && other.GetClassId() == GetClassId();
    }
    enum CloneKind : int {
        kDeepClone = 0,       // gets copies of all values
        kReferenceClone = 1,  // goes on taking its values from this object until it sets its own
    };
    /// Null for other kinds. Classes whose clones need more than themselves record it in the map.
    virtual FbxObject* Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap = nullptr) const;
    /// Gives back memory that the object reserved for growing.
    virtual void Compact() {}

    // Bulk content that a document's store can take out of memory and bring back.

    enum class ContentResult { kFailed = 0, kDone = 1, kNoChange = 2 };
    /// Each successful load needs an unload; the last one lets the content go.
    ContentResult LoadContent();
    ContentResult UnloadContent();
    bool IsContentLoaded() const { return GetObjectFlags(kContentLoaded); }
    virtual void ContentClear() {}
    virtual FbxContentStore* GetContentStore() const;

    // Further data.

    /// The property "Url", for classes that have one.
    virtual FbxUtf8String GetUrl() const;
    virtual bool SetUrl(std::string_view url);
    virtual const char* Localize(const char* identifier, const char* otherwise = nullptr) const {
        return context.Localize(identifier, otherwise);
    }
    /// Pointers that other code keeps with the object. Null removes one.
    void SetKeyedPointer(const void* key, void* value);
    void* FindKeyedPointer(const void* key) const;

    /// Shading implementations have the objects that they shade as sources.
    bool AddImplementation(FbxObject* implementation) { return ConnectDstObject(implementation); }
    /// False for one that wasn't added.
    bool SetDefaultImplementation(FbxObject* implementation);
    template <class Implementation = FbxImplementation>
    Implementation* GetDefaultImplementation() const {
        return static_cast<Implementation*>(FindDefaultImplementation());
    }
    FbxObject* FindDefaultImplementation() const;

    // Notifications. Overriding one is enough to get it, for finished objects; overrides end with a call of
    // their parent's. Neither they nor event handlers may destroy the objects that the notification is about.

    /// Handlers bound here get FbxObjectPropertyChanged and what others send to the object.
    FbxEventHandlerList& GetEventHandlers();
    /// Told to both ends of a connection; false refuses a request.
    virtual bool ConnectNotify(const FbxConnectEvent& event);
    enum class PropertyEvent { kSetRequest, kSet, kGet };
    /// False refuses the write or the read that is about to happen; after a write it becomes the answer.
    virtual bool PropertyNotify(PropertyEvent event, FbxPropertyRef property);

protected:
    FbxObject(FbxObjectContext& context, std::string_view name);
    virtual ~FbxObject();
    FbxObject(const FbxObject&) = delete;
    FbxObject& operator=(const FbxObject&) = delete;
    static void* operator new(std::size_t size) { return FbxAllocate(size); }
    static void operator delete(void* block) { FbxRelease(block); }

    /// The second step of making an object, when it is complete as C++ sees it: connects it to its class's
    /// defaults or its prototype. Overrides call their parent's first.
    virtual void Construct(FbxObject* prototype);
    /// Defines the properties of the class, for the first of its objects. Overrides call their parent's
    /// first.
    virtual void ConstructProperties(FbxPropertyTable&) {}
    /// The first step of ending an object, while it is still whole. Sources that go with it are gone by now.
    /// Overrides call their parent's last.
    virtual void Destruct(bool recursive);

    template <class T>
    FbxPropertyT<T> Property(int id) const {
        return FbxPropertyT<T>(&properties, id);
    }
    /// For references and compounds, which store no value.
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

/// What a document asks to take the content of its objects out of memory and to bring it back.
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

/// How registration reaches into a class.
template <class T>
struct FbxObjectClass {
    static FbxClassHandle& Handle() { return T::classHandle; }

    static FbxObject* Allocate(FbxObjectContext& context, std::string_view name, FbxObject* prototype) {
        return FbxObject::Finish(new T(context, name), GetNotices(), prototype);
    }

private:
    /// Objects hear only of what their class reacts to: calls that nobody needs would cost more than the
    /// reads and writes that they announce. A class that needs only some of them names these in `kNotices`.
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
