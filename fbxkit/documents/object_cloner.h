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
    /// Clones an object and all that it depends on. The container, which may be null, gets all new objects.
    ///
    /// Within one document, the clone also becomes a source of whatever the object is a source of, except of
    /// scenes, their root nodes and poses. What is cloned along with it only joins the parent nodes and
    /// collections of the originals, such as animation layers. Null when something can't be cloned, and for
    /// deformers, which only their geometry clones. A node cloned into another scene has no parent there yet.
    static FbxObject* CloneObject(FbxObject* object, FbxObject* container) {
        return CloneWithDependents(object, nullptr, container);
    }
    /// As CloneObject, with a map from originals to clones, which may be null. Clones that the map has before
    /// are used instead of new ones; afterwards it has all of them. To take a skinned node and its skeleton
    /// to another scene, clone the topmost node of each with one map: bones alone would lose the nodes above
    /// them.
    static FbxObject* CloneWithDependents(FbxObject* object, FbxCloneMap* map, FbxObject* container);

    /// Whether the container is, or lies in, a document of the object; true without a container. Call this
    /// for all objects of a set before AddDependents: unless it was true for one of them, the dependents of a
    /// curve node include its animation layers and stacks.
    bool CheckSameDocument(const FbxObject* object, const FbxObject* container);
    /// Adds everything that an object depends on to the map, but not the object itself. The new entries get
    /// the given rules; present ones keep theirs.
    void AddDependents(FbxCloneMap& map, const FbxObject& object, const FbxCloneEntry& rules,
                       const FbxObjectFilter* filter = nullptr, int depth = kDeepestConnection) const;
    /// Adds the characters that an object is a part of, and their inputs, to `found`, unless the map has
    /// them.
    static void AddCharacterDependents(const FbxObject& object, const FbxCloneMap& map, FbxObjectSet& found);
    /// Whether the object is a deformer or a part of one: only its geometry clones it.
    static bool IsBoundToGeometry(const FbxObject& object);
    /// Takes the deformers and their parts out of the map that have no clone yet.
    static void RemoveBoundToGeometry(FbxCloneMap& map);

    /// Makes the clones that the map lacks, and connects all clones as their originals are. False when an
    /// object can't be cloned or connected; the others are cloned all the same.
    static bool CloneSet(FbxCloneMap& map, FbxObject* container);

private:
    bool isSameDocument = false;
};

}  // namespace fbxkit
