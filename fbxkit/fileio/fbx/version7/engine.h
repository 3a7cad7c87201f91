/// What the readers of FBX 7 objects work with.
///
/// Every kind of object has a reader, a free function with a row in the table of dispatcher.cpp. The
/// dispatcher makes the object, with what the file's template for its class says, and calls the reader with
/// the object's block as the current block of the file:
///
///     bool ReadNurbsCurve(FbxReadEngine& engine, FbxNurbsCurve& curve) {
///         engine.ReadObjectProperties(curve);
///         curve.order = engine.file.ReadIntField("Order", curve.order);
///         return true;  // false destroys the curve
///     }
///
/// Then the dispatcher registers the object by its id and makes it a member of its document.
#pragma once

#include "fbxkit/fileio/fbx/read_engine.h"

namespace fbxkit {

/// What the "Objects" section says of an object before the object's own block.
struct FbxV7ObjectEntry : FbxObjectEntry {
    std::int64_t id = 0;
    FbxDocument* document = nullptr;  // the object becomes its member
};

/// One read of one FBX 7 file into one document.
class FbxV7ReadEngine final : public FbxReadEngine {
public:
    FbxV7ReadEngine(FbxImporter& importer, FbxFieldFile& file, FbxDocument& document)
        : FbxReadEngine(importer, file, document) {}

    // Objects by the ids that the file gives them.

    /// Finds an object by its id. Null for an unknown id and for an object of another class. In a scene, 0 is
    /// the root node.
    template <class T = FbxObject>
    T* FindObject(std::int64_t id) const {
        FbxObject* object = FindObjectOfAnyClass(id);
        return object ? object->As<T>() : nullptr;
    }
    /// Lets FindObject find an object by this id. The first object with an id keeps it.
    void RegisterObject(std::int64_t id, FbxObject& object) { objectsById.emplace(id, &object); }
    /// Registers an object by the id of its entry and makes it a member of the entry's document.
    void AddObject(const FbxV7ObjectEntry& entry, FbxObject& object);

    bool ReadSections(const FbxFileFacts& facts) override;
    void FinishScene() override;

private:
    FbxObject* FindObjectOfAnyClass(std::int64_t id) const;

    HashMap<std::int64_t, FbxObject*> objectsById;
};

}  // namespace fbxkit
