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

#include "fbxkit/fileio/fbx/read_engine.h"

namespace fbxkit {

struct FbxV7ObjectEntry : FbxObjectEntry {
    std::int64_t id = 0;
    FbxDocument* document = nullptr;  // gets the object
};

class FbxV7ReadEngine final : public FbxReadEngine {
public:
    FbxV7ReadEngine(FbxImporter& importer, FbxFieldFile& file, FbxDocument& document)
        : FbxReadEngine(importer, file, document) {}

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

    bool ReadSections(const FbxFileFacts& facts) override;
    void FinishScene() override;

private:
    FbxObject* FindObjectOfAnyClass(std::int64_t id) const;

    HashMap<std::int64_t, FbxObject*> objectsById;
};

}  // namespace fbxkit
