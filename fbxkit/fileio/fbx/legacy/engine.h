/// What the readers of FBX 5 and 6 objects work with.
///
/// Every kind of object has a reader, a free function with a row in the table of dispatcher.cpp. The
/// dispatcher makes the object and calls the reader with the object's block as the current block of the file:
///
///     bool ReadVideoClip(FbxLegacyReadEngine& engine, FbxVideo& video) {
///         ReadVideo(engine, video);  // what version 7 states alike
///         video.SetOriginalFilename(engine.file.ReadStringField("OriginalFilename"));
///         return true;  // false destroys the video
///     }
///
/// Then the dispatcher registers the object by its full name and makes it a member of the document.
#pragma once

#include <string_view>

#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/fileio/fbx/reference_list.h"

namespace fbxkit {

/// What the "Objects" section says of an object before the object's own block.
struct FbxLegacyObjectEntry : FbxObjectEntry {
    std::string_view fullName;  // "Model::wheel"
};

/// One read of one FBX 5 or 6 file into one document.
class FbxLegacyReadEngine : public FbxReadEngine {
public:
    FbxLegacyReadEngine(FbxImporter& importer, FbxFieldFile& file, FbxDocument& document)
        : FbxReadEngine(importer, file, document) {}

    /// Reads the properties in the current block. False when there is no list of them. Models also list the
    /// properties of their attributes, marked as such; without `hasAttribute` these are left out.
    bool ReadObjectProperties(FbxObject& object, bool hasAttribute = true) {
        return properties.Read(object, hasAttribute);
    }

    // Objects by the full names that the file gives them. In a scene, "Model::Scene" is the root node.

    /// Finds an object by its full name. Null for an unknown name and for an object of another class.
    template <class T = FbxObject>
    T* FindObject(std::string_view fullName) const {
        FbxObject* object = FindObjectOfAnyClass(fullName);
        return object ? object->As<T>() : nullptr;
    }
    /// Lets FindObject find an object by this full name. The first object with a name keeps it.
    void RegisterObject(std::string_view fullName, FbxObject& object);
    /// Registers an object by the full name of its entry and makes it a member of the document.
    void AddObject(const FbxLegacyObjectEntry& entry, FbxObject& object);

    /// The objects that entries can stand for instead of describing one. Filled before the objects are read.
    FbxReaderNameRecordList references;
    /// Finds the object that a reference stands for. Null for an unknown reference, and for an object that
    /// comes later in the file.
    FbxObject* FindReference(std::string_view referenceName) const;

    /// Whether the file has the layout of versions up to 5.7: models stand at the top of the file and have
    /// everything that is theirs inside.
    bool isBefore58 = false;

    bool ReadSections(const FbxFileFacts& facts) override;
    void FinishScene() override;

private:
    FbxObject* FindObjectOfAnyClass(std::string_view fullName) const;

    HashMap<FbxUtf8String, FbxObject*> objectsByName;
};

}  // namespace fbxkit
