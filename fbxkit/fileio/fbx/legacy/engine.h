/// What the readers of FBX 5 and 6 objects work with.
///
/// Every kind of object has a reader, a free function that is declared in
/// object_readers.h and has a row in the table of dispatcher.cpp. It gets an object
/// that is new, with the object's entry as the current block of the file:
///
///     bool ReadSkin(FbxLegacyReadEngine& engine, FbxSkin& skin) {
///         engine.ReadObjectProperties(skin);
///         skin.SetDeformAccuracy(engine.file.ReadDoubleField("Link_DeformAcuracy"));
///         return true;  // false destroys the skin
///     }
///
/// Objects that FBX 7 states in the same way share its reader, which then takes an FbxReadEngine.
#pragma once

#include <string_view>

#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/fileio/fbx/reference_list.h"

namespace fbxkit {

struct FbxLegacyObjectEntry : FbxObjectEntry {
    std::string_view fullName;  // "Model::wheel"
};

class FbxLegacyReadEngine : public FbxReadEngine {
public:
    FbxLegacyReadEngine(FbxImporter& importer, FbxFieldFile& file, FbxDocument& document)
        : FbxReadEngine(importer, file, document) {}

    /// Models also have the properties of their attributes, marked as such. Without `hasAttribute` these are
    /// left out.
    bool ReadObjectProperties(FbxObject& object, bool hasAttribute = true) {
        return properties.Read(object, hasAttribute);
    }

    // Objects by the full names that the file gives them. In a scene, "Model::Scene" is the root node.

    /// Null for an unknown name and for an object of another class.
    template <class T = FbxObject>
    T* FindObject(std::string_view fullName) const {
        FbxObject* object = FindObjectOfAnyClass(fullName);
        return object ? object->As<T>() : nullptr;
    }
    /// The first object with a name keeps it.
    void RegisterObject(std::string_view fullName, FbxObject& object);
    /// Also makes the object a member of the document.
    void AddObject(const FbxLegacyObjectEntry& entry, FbxObject& object);

    /// Set before the objects are read.
    FbxReaderNameRecordList references;
    /// The object that one of them stands for; null when there is none or when it comes later in the file.
    FbxObject* FindReference(std::string_view referenceName) const;

    /// Up to version 5.7 models stand at the top of the file and have everything that is theirs inside.
    bool isBefore58 = false;

    bool ReadSections(const FbxFileFacts& facts) override;
    void FinishScene() override;

private:
    FbxObject* FindObjectOfAnyClass(std::string_view fullName) const;

    HashMap<FbxUtf8String, FbxObject*> objectsByName;
};

}  // namespace fbxkit
