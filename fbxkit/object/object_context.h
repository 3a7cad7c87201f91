#pragma once

#include <cstdint>
#include <deque>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/object/class_handle.h"
#include "fbxkit/object/object_filter.h"
#include "fbxkit/object/property_table.h"
#include "fbxkit/object/string_pool.h"

namespace fbxkit {

class FbxKitManager;

/// The properties of a class with their defaults, which its objects in one context fall back to.
struct FbxClassDefaults {
    FbxClassHandle classHandle;
    FbxPropertyTable table;
    int objectCount = 0;
};

/// The home of a group of objects: it makes them, keeps them, and ends those that are left. Its objects share
/// class defaults, names and filters. Nothing in a context is shared with another one, so loads on several
/// threads don't meet.
///
/// The context of a load is its manager (manager/manager.h), which derives from this class and adds the
/// services of the higher floors.
class FbxObjectContext {
public:
    FbxObjectContext();
    virtual ~FbxObjectContext();
    FbxObjectContext(const FbxObjectContext&) = delete;
    FbxObjectContext& operator=(const FbxObjectContext&) = delete;

    /// The context as a manager; null when it is none.
    virtual FbxKitManager* AsManager() { return nullptr; }

    // Objects.

    struct CreateOptions {
        FbxObject* container = nullptr;  // becomes the first destination of the object
        FbxObject* prototype = nullptr;  // gives the object the values that it doesn't set itself
    };
    /// Makes an object. Null for an abstract class.
    FbxObject* CreateObjectOfClass(FbxClassHandle classHandle, std::string_view name,
                                   const CreateOptions& options);
    FbxObject* CreateObjectOfClass(FbxClassHandle classHandle, std::string_view name) {
        return CreateObjectOfClass(classHandle, name, CreateOptions());
    }
    /// Adds an object to those that end with the context at the latest, and answers its place in their list.
    /// CreateObjectOfClass does this; adding an object again changes nothing.
    int AddObject(FbxObject& object);
    /// Leaves an object to the caller, who has to destroy it.
    void RemoveObject(FbxObject& object);

    /// The number of documents, which are listed apart from other objects.
    int DocumentCount() const { return documents.liveCount; }
    FbxObject* DocumentAt(int index);

    // What objects share.

    FbxStringPool& GetStringPool() { return stringPool; }
    FbxObjectFilterCache& GetFilters() { return filters; }

    /// The defaults of a class; null while the context has no object of exactly this class.
    const FbxClassDefaults* FindClassDefaults(FbxClassHandle classHandle) const;

    /// Switches wipe mode. In this mode an object ends alone and silently: the sources that belong to it
    /// stay, and connected objects aren't told.
    void SetWipeMode(bool on) { wipeMode = on; }
    bool GetWipeMode() const { return wipeMode; }

    // What objects ask of higher floors.

    /// The classes of higher floors that every object has to know.
    struct KnownClasses {
        FbxClassHandle document = {};
        FbxClassHandle scene = {};
        FbxClassHandle implementation = {};
        FbxClassHandle selectionSet = {};
    };
    const KnownClasses& GetKnownClasses() const { return knownClasses; }

    /// Whether a source of an object that is being destroyed goes with it. `otherwise` is the answer where no
    /// rule says so.
    virtual bool CanDestroySourceWithOwner(const FbxObject* owner, const FbxObject* source,
                                           bool otherwise) const;
    /// The translation of the text with this identifier; `otherwise` when there is none.
    virtual const char* Localize(const char* identifier, const char* otherwise) const;

protected:
    /// Ends all objects, in the order in which they were made, documents first.
    void DestroyAllObjects();
    void SetKnownClasses(const KnownClasses& classes) { knownClasses = classes; }

private:
    friend class FbxObject;
    /// A list whose objects know their places. An object that leaves makes a hole; the order stays.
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
    std::deque<FbxObject*, Allocator<FbxObject*>> namedObjects;  // those with handles
    ObjectList documents;
    ObjectList objects;
    bool wipeMode = false;
    bool isEnding = false;
};

}  // namespace fbxkit
