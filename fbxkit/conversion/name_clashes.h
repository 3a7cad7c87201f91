#pragma once

#include <span>
#include <string_view>
#include <vector>

namespace fbxkit {

class FbxNode;
class FbxObject;
class FbxScene;
class FbxSurfaceMaterial;
class FbxTexture;
class FbxVideo;

/// The objects whose name belongs to another one of their kind that was met before them.
struct FbxNameClashes {
    std::vector<FbxNode*> nodes;
    std::vector<FbxSurfaceMaterial*> materials;
    std::vector<FbxTexture*> textures;
    std::vector<FbxVideo*> videos;
};

/// Finds equal names among the node, all below it, and what their geometry is painted with. With a reference
/// scene, names that its objects have clash as well: those would be taken when both scenes become one.
FbxNameClashes FbxFindNameClashes(FbxNode& start, const FbxScene* reference = nullptr);

/// Finds the object that a name stands for: a generic node of the reference scene, or else the first
/// candidate with that name. Null when there is none.
FbxObject* FbxFindByName(std::string_view name, std::span<FbxObject* const> candidates,
                         const FbxScene* reference = nullptr);

}  // namespace fbxkit
