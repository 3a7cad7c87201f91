#pragma once

#include "fbxkit/documents/connected_objects.h"
#include "fbxkit/object/clone_map.h"

namespace fbxkit {

/// Clones objects together with what they depend on, and connects the clones the way the originals are.
///
///     FbxObject* copy = FbxObjectCloner::CloneObject(tree, scene);
///
/// Step by step, with other rules or for many objects: fill a clone map and clone it as a set.
class FbxObjectCloner {
public:
    /// The clone also gets a place at what the object is a source of, except for scenes and their root nodes.
    /// The container, which may be null, gets all new objects. Null when something can't be cloned, and for
    /// deformers: their geometry clones them.
    static FbxObject* CloneObject(FbxObject* object, FbxObject* container) {
        return CloneWithDependents(object, nullptr, container);
    }
    /// The map, which may be null, tells of all clones afterwards; those that it has already are used.
    static FbxObject* CloneWithDependents(FbxObject* object, FbxCloneMap* map, FbxObject* container);

    /// Whether the clones stay in the object's document. Once they do for one object, they do for all. Curve
    /// nodes that leave take their animation layers and stacks along.
    bool CheckSameDocument(const FbxObject* object, const FbxObject* container);
    /// Not the object itself. The rules are for those that aren't in the map yet.
    void AddDependents(FbxCloneMap& map, const FbxObject& object, const FbxCloneEntry& rules,
                       const FbxObjectFilter* filter = nullptr, int depth = kDeepestConnection) const;
    /// Adds the characters that the object is a part of, and their inputs, unless the map has them.
    static void AddCharacterDependents(const FbxObject& object, const FbxCloneMap& map, FbxObjectSet& found);
    /// Deformers and their parts: their geometry clones them.
    static bool IsBoundToGeometry(const FbxObject& object);
    /// Takes those out that have no clone yet.
    static void RemoveBoundToGeometry(FbxCloneMap& map);

    /// Makes the clones that are missing and connects them. False when something didn't work; the rest is
    /// done all the same.
    static bool CloneSet(FbxCloneMap& map, FbxObject* container);

private:
    bool isSameDocument = false;
};

}  // namespace fbxkit
