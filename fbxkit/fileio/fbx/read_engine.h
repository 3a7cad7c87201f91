/// What the readers of all FBX versions have in common. Functions that read objects which FBX 6 and 7 state
/// alike take an FbxReadEngine, all others the engine of their version.
#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/options.h"
#include "fbxkit/fileio/fbx/property_block.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxDocument;
class FbxImporter;
class FbxKitManager;
class FbxScene;
struct FbxFileFacts;

/// What the "Objects" section says of an object before the object's own block. The texts last as long as that
/// block is open.
struct FbxObjectEntry {
    std::string_view typeName;       // "Geometry"
    std::string_view subType;        // "Mesh"
    std::string_view name;           // without its type
    FbxObject* reference = nullptr;  // an object of another document that the entry stands for, or null
};

/// One read of one file into one document.
class FbxReadEngine {
public:
    virtual ~FbxReadEngine();
    FbxReadEngine(const FbxReadEngine&) = delete;
    FbxReadEngine& operator=(const FbxReadEngine&) = delete;

    FbxImporter& importer;
    FbxKitManager& manager;
    /// To be asked before a few bytes of the file fill much memory.
    FbxLoadBudget& budget;
    /// Where readers report what they had to leave out. The code kStatusInvalidFile ends the read.
    FbxResultStatus& status;
    FbxFieldFile& file;
    FbxDocument& document;
    FbxScene* const scene;  // the document when it is a scene, else null
    FbxReadOptions options;

    /// Reads the properties in the current block. False when there is no list of them.
    bool ReadObjectProperties(FbxObject& object) { return properties.Read(object); }

    /// Hands the parameters that a plug-in has left in the file to the plug-in of that name and version. The
    /// user is told of a plug-in that isn't there.
    void ReadPluginParameters(const FbxObjectEntry& entry);

    // Creation, for readers that choose the class themselves. The object has what the file's template for its
    // class says. Null when the class makes no such objects.

    /// Makes an object of type T, or of the class `namedClass` when the manager has one, which must derive
    /// from T.
    template <class T>
    T* CreateObject(const FbxObjectEntry& entry, std::string_view namedClass = {}) {
        return static_cast<T*>(CreateObjectOf(T::ClassId(), entry, namedClass));
    }
    /// Makes an object of the class that the entry's type and subtype stand for. An unknown class is
    /// declared, derived from the parent class. The object may be of any class, so look before casting.
    FbxObject* CreateGenericObject(const FbxObjectEntry& entry, FbxClassHandle parentClass);

    /// Counts corners of polygons or control points of surfaces that were read. Those that no honest file of
    /// this size has, however it is packed, are taken from the load. False when it can't afford them; the
    /// content says what is then missing.
    bool SpendCorners(std::int64_t count, const char* content);

    /// Tells the host that a surface isn't all there. The text goes on after the name of the surface.
    void ReportDamage(const FbxObject& surface, std::string_view text);
    /// Destroys an object whose reader refused it. The host is told when that was a surface.
    void Discard(FbxObject& object);

    // Files within the file and beside it.

    /// Writes the embedded file in the named field of the current block into the media folder, or hands it to
    /// the host, and changes both paths to where it is now. They stay as they are when there is no such
    /// field, when the import doesn't want embedded files, or on a failure.
    bool ExtractEmbeddedFile(std::string_view field, FbxUtf8String& path, FbxUtf8String& relativePath,
                             FbxClassHandle consumer);
    /// Changes a path that is relative, or where no file is, to the file that FbxFindFileOfScene finds for
    /// the relative path or else for this one. False when the path stays as it is.
    bool FindFileNearby(FbxUtf8String& path, std::string_view relativePath) const;
    /// Changes the path of a texture or clip as FindFileNearby does, unless the host takes embedded files
    /// itself.
    bool FindMediaNearby(FbxUtf8String& path, std::string_view relativePath) const;

    // For the reader of the file.

    /// Fills the document. False when the read has failed.
    virtual bool ReadSections(const FbxFileFacts& facts) = 0;
    /// Completes a scene that has just been read, and brings what older files state differently up to date.
    virtual void FinishScene() = 0;

    // For the sections before the objects.

    /// Takes over an object with what the file says of all objects of its class. Only the first one of a
    /// class counts.
    void AddTemplate(FbxObject& fileTemplate);

protected:
    FbxReadEngine(FbxImporter& importer, FbxFieldFile& file, FbxDocument& document);

    FbxPropertyBlockReader properties;

private:
    FbxObject* CreateObjectOf(FbxClassHandle baseClass, const FbxObjectEntry& entry,
                              std::string_view namedClass);
    FbxObject* CopyReference(const FbxObjectEntry& entry, FbxClassHandle baseClass) const;
    FbxObject* Create(FbxClassHandle objectClass, const FbxObjectEntry& entry, FbxClassHandle baseClass);

    struct Template {
        FbxObject* object;
        std::int64_t memory;  // what it adds to an object, roughly
    };
    HashMap<const FbxClassRecord*, Template> templates;  // by the class of the objects that they are for
    std::int64_t cornerCount = 0;                        // of all polygons and surfaces so far
};

}  // namespace fbxkit
