#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/object/class_handle.h"
#include "fbxkit/object/object_filter.h"
#include "fbxkit/object/property_table.h"
#include "fbxkit/object/string_pool.h"

namespace fbxkit {

class FbxKitManager;

/// What the objects of a class fall back to: its properties with their defaults.
struct FbxClassDefaults {
    FbxClassHandle classHandle;
    FbxPropertyTable table;
    int objectCount = 0;
};

/// The home of a group of objects: it makes them, keeps them, and ends those
/// that are left. They share its class defaults, names and filters. Nothing of
/// it is shared with another context, so loads on several threads don't meet.
///
/// The context of a load is its manager (manager/manager.h), which derives from
/// this class and adds the services of the higher floors.
class FbxObjectContext {
public:
    FbxObjectContext();
    virtual ~FbxObjectContext();
    FbxObjectContext(const FbxObjectContext&) = delete;
    FbxObjectContext& operator=(const FbxObjectContext&) = delete;

    /// The manager that this context is the base of, if it is one.
    virtual FbxKitManager* AsManager() { return nullptr; }

    // Objects.

    struct CreateOptions {
        FbxObject* container = nullptr;  // becomes the first destination of the object
        FbxObject* prototype = nullptr;  // gives the object the values that it doesn't set itself
    };
    /// Null for an abstract class.
    FbxObject* CreateObjectOfClass(FbxClassHandle classHandle, std::string_view name,
                                   const CreateOptions& options);
    FbxObject* CreateObjectOfClass(FbxClassHandle classHandle, std::string_view name) {
        return CreateObjectOfClass(classHandle, name, CreateOptions());
    }
    /// Tracked objects end with the context at the latest. CreateObjectOfClass tracks what it makes; tracking
    /// an object again changes nothing. Answers the place in the list that the object is in.
    int AddObject(FbxObject& object);
    /// Leaves the object to the caller, who has to destroy it.
    void RemoveObject(FbxObject& object);

    /// Documents are listed apart from other objects.
    int DocumentCount() const { return documents.liveCount; }
    FbxObject* DocumentAt(int index);

    // What objects share.

    FbxStringPool& GetStringPool() { return stringPool; }
    FbxObjectFilterCache& GetFilters() { return filters; }

    /// The defaults of a class exist from its first object to its last.
    const FbxClassDefaults* FindClassDefaults(FbxClassHandle classHandle) const;

    /// In wipe mode an object goes alone and silently: neither the sources that belong to it go
    /// with it, nor are the objects told that it was connected to.
    void SetWipeMode(bool on) { wipeMode = on; }
    bool GetWipeMode() const { return wipeMode; }

    // What objects ask of higher floors.

    /// The classes that every object knows of.
    struct KnownClasses {
        FbxClassHandle document = {};
        FbxClassHandle scene = {};
        FbxClassHandle implementation = {};
        FbxClassHandle selectionSet = {};
    };
    const KnownClasses& GetKnownClasses() const { return knownClasses; }

    /// Whether a source of an object that is being destroyed goes with it.
    virtual bool CanDestroySourceWithOwner(const FbxObject* owner, const FbxObject* source,
                                           bool otherwise) const;
    /// A translation of the text that the identifier stands for.
    virtual const char* Localize(const char* identifier, const char* otherwise) const;

protected:
    /// Ends all objects, in the order in which they were made, documents first.
    void DestroyAllObjects();
    void SetKnownClasses(const KnownClasses& classes) { knownClasses = classes; }

private:
    friend class FbxObject;
    /// Objects know their places here. One that leaves makes a hole; the order stays.
    struct ObjectList {
        Vector<FbxObject*> slots;
        int liveCount = 0;
        void CloseHoles();
    };
    ObjectList& ListOf(const FbxObject& object);
    void DestroyAllOf(ObjectList& list);
    FbxClassDefaults& AcquireClassDefaults(FbxClassHandle classHandle);
    void ReleaseClassDefaults(FbxClassDefaults& defaults);

    FbxStringPool stringPool;
    FbxObjectFilterCache filters;
    HashMap<const FbxClassRecord*, Owned<FbxClassDefaults>> classDefaults;
    KnownClasses knownClasses;
    ObjectList documents;
    ObjectList objects;
    bool wipeMode = false;
    bool isEnding = false;
};

}  // namespace fbxkit
