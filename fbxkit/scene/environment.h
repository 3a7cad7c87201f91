#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

/// The surroundings of a scene, such as a sky that lights it. All its properties come from the file.
class FbxEnvironment : public FbxObject {
    FBX_OBJECT_CLASS(FbxEnvironment, FbxObject)
public:
    /// Whether the environment lights the scene; false when its file doesn't say.
    bool ProvidesLighting() const { return FindProperty("ProvidesLighting").Get<bool>(); }
};

}  // namespace fbxkit
