/// What the readers of FBX 7 objects work with.
///
/// Every kind of object has a reader, a free function that is declared in
/// fbx7_object_readers.h and has a row in the table of fbx7_dispatcher.cpp. It gets
/// an object that is new, with the object's entry as the current block of the file:
///
///     bool ReadNurbsCurve(FbxV7ReadEngine& engine, FbxNurbsCurve& curve) {
///         curve.SetOrder(engine.file.ReadIntField("Order"));
///         engine.ReadObjectProperties(curve);
///         return true;  // false destroys the curve
///     }
///
/// The dispatcher creates the object, with what the file's template for its class
/// says, and registers and connects it when the reader has succeeded.
#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/fileio/fbx/fbx7_options.h"
#include "fbxkit/fileio/fbx/fbx7_property_block.h"
#include "fbxkit/fileio/fbx/field_file.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxDocument;
class FbxImporter;
class FbxKitManager;
class FbxScene;

/// What the "Objects" section says of an object before the object's own block. The texts last as long as
/// that block is open.
struct FbxV7ObjectEntry {
    std::string_view typeName;  // "Geometry"
    std::string_view subType;   // "Mesh"
    std::string_view name;      // without its type
    std::int64_t id = 0;
    FbxObject* reference = nullptr;   // an object of another document that the entry stands for, or null
    FbxDocument* document = nullptr;  // gets the object
};

/// One read of one file into one document.
class FbxV7ReadEngine {
public:
    FbxV7ReadEngine(FbxImporter& importer, FbxFieldFile& file, FbxDocument& document);
    ~FbxV7ReadEngine();
    FbxV7ReadEngine(const FbxV7ReadEngine&) = delete;
    FbxV7ReadEngine& operator=(const FbxV7ReadEngine&) = delete;

    FbxImporter& importer;
    FbxKitManager& manager;
    /// Where readers report what they had to leave out. The code kStatusInvalidFile ends the read.
    FbxResultStatus& status;
    FbxFieldFile& file;
    FbxDocument& document;
    FbxScene* const scene;  // the document when it is a scene, else null
    const FbxV7ReadOptions options;

    /// Reads the "Properties70" of the current block, if there are any.
    void ReadObjectProperties(FbxObject& object) { properties.Read(object); }

    // Objects by the ids that the file gives them.

    /// Null for an unknown id and for an object of another class. In a scene, 0 is the root node.
    template <class T = FbxObject>
    T* FindObject(std::int64_t id) const {
        FbxObject* object = FindObjectOfAnyClass(id);
        return object ? object->As<T>() : nullptr;
    }
    /// The first object with an id keeps it.
    void RegisterObject(std::int64_t id, FbxObject& object) { objectsById.emplace(id, &object); }
    /// Also makes the object a member of the entry's document.
    void AddObject(const FbxV7ObjectEntry& entry, FbxObject& object);

    // Creation, for readers that choose the class themselves. The object has what the file's template for its
    // class says. Null when the class makes no such objects.

    /// As `namedClass` when the manager has a class of that name, which must then derive from T.
    template <class T>
    T* CreateObject(const FbxV7ObjectEntry& entry, std::string_view namedClass = {}) {
        return static_cast<T*>(CreateObjectOf(T::ClassId(), entry, namedClass));
    }
    /// Of the class that the entry's type and subtype stand for. One that nobody knows is declared, with the
    /// parent class. The object may be of any class, so look before casting.
    FbxObject* CreateGenericObject(const FbxV7ObjectEntry& entry, FbxClassHandle parentClass);

    // Files within the file and beside it.

    /// Writes the embedded file in the named field of the current block into the media folder, or hands it to
    /// the host, and changes both paths to where it is now. They stay as they are when there is no such
    /// field, when the import doesn't want embedded files, or on a failure.
    bool ExtractEmbeddedFile(std::string_view field, FbxUtf8String& path, FbxUtf8String& relativePath,
                             FbxClassHandle consumer);
    /// For a path where nothing is: changes it to the file that the relative path leads to from here, if
    /// there is one.
    bool FindFileNearby(FbxUtf8String& path, std::string_view relativePath) const;
    /// The same for media. Hosts that take embedded files themselves keep the path.
    bool FindMediaNearby(FbxUtf8String& path, std::string_view relativePath) const;

    /// Asked before a few bytes of the file fill much memory. False, with the status kStatusOutOfMemory, once
    /// that would be out of proportion to the size of the file.
    bool TakeMemory(std::int64_t bytes);

    // For the sections before the objects.

    /// Takes over an object that has what the file says of all objects of its class. The first one of a class
    /// counts.
    void AddTemplate(FbxObject& fileTemplate);

private:
    FbxObject* FindObjectOfAnyClass(std::int64_t id) const;
    FbxObject* CreateObjectOf(FbxClassHandle baseClass, const FbxV7ObjectEntry& entry,
                              std::string_view namedClass);
    FbxObject* CopyReference(const FbxV7ObjectEntry& entry, FbxClassHandle baseClass) const;
    FbxObject* Create(FbxClassHandle objectClass, const FbxV7ObjectEntry& entry, FbxClassHandle baseClass);

    FbxPropertyBlockReader properties;
    HashMap<std::int64_t, FbxObject*> objectsById;
    struct Template {
        FbxObject* object;
        std::int64_t memory;  // what it adds to an object, roughly
    };
    HashMap<const FbxClassRecord*, Template> templates;  // by the class of the objects that they are for
    std::int64_t freeMemory;
};

}  // namespace fbxkit
