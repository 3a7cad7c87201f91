// Finding the objects of a class in a scene. Most scenes have none of most classes; to find that out from
// their members would take a look at each of them. Not for classes that others derive from.
#pragma once

#include "fbxkit/scene/scene.h"

namespace fbxkit {

/// Whether there are objects of one of the classes anywhere in the manager that the object belongs to.
template <class... Classes>
bool FbxHasObjectsOf(const FbxObject& object) {
    return (object.GetContext().FindClassDefaults(Classes::ClassId()) || ...);
}

/// All objects of class T in the scene.
template <class T>
std::vector<T*> FbxGetObjectsOf(const FbxScene& scene) {
    return FbxHasObjectsOf<T>(scene) ? scene.GetSrcObjects<T>() : std::vector<T*>();
}

}  // namespace fbxkit
