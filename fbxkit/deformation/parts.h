// Copying and cloning objects together with the sources that belong to them: channels of a blend shape,
// clusters of a skin. Plain copies of an object would share these with the original.
#pragma once

#include "fbxkit/object/clone_map.h"

namespace fbxkit {

/// Gives an object copies of another one's sources of class Part.
template <class Part>
void FbxCopyParts(const FbxObject& from, FbxObject& to) {
    for (const Part* part : from.GetSrcObjects<Part>()) {
        Part* copy = Part::Create(&to.GetContext(), {});
        copy->Copy(*part);
        to.ConnectSrcObject(copy);
    }
}

/// A clone of the object without its parts. While it takes over the values it has the flag kCopying, which
/// keeps its Copy from copying the parts.
inline FbxObject* FbxCloneWithoutParts(const FbxObject& object, FbxObject* container) {
    FbxObject* clone = object.GetContext().CreateObjectOfClass(
        object.GetRuntimeClassId(), object.GetNameAsString(), {.container = container});
    if (!clone) return nullptr;
    clone->SetObjectFlags(FbxObject::kCopying, true);
    clone->Copy(object);
    clone->SetObjectFlags(FbxObject::kCopying, false);
    return clone;
}

/// Gives an object clones of another one's sources of class Part, and records them in the map if there is
/// one. Objects that share a part have clones that do.
template <class Part>
void FbxCloneParts(const FbxObject& from, FbxObject& to, FbxObject* container, FbxCloneMap* cloneMap) {
    for (Part* part : from.GetSrcObjects<Part>()) {
        FbxObject* clone = cloneMap ? cloneMap->FindClone(part) : nullptr;
        if (!clone) clone = part->Clone(FbxObject::kDeepClone, container, cloneMap);
        if (!clone) continue;
        to.ConnectSrcObject(clone);
        if (cloneMap) cloneMap->try_emplace(part, FbxCloneEntry{.clone = clone});
    }
}

}  // namespace fbxkit
