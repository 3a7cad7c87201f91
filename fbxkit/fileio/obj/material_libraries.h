#pragma once

#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/text_lines.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxFileTexture;
class FbxKitManager;
class FbxLoadBudget;
class FbxSurfaceLambert;

/// What the faces behind a "usemtl" statement look like.
struct FbxObjLook {
    FbxSurfaceLambert* material = nullptr;
    FbxFileTexture* texture = nullptr;  // its diffuse texture, not connected to it
};

/// The MTL files that an OBJ file names, and the materials that they define.
class FbxObjMaterialLibraries {
public:
    FbxObjMaterialLibraries(FbxKitManager& manager, std::string_view objPath);

    /// Opens the files that an "mtllib" statement names. False when one of them isn't there.
    bool OpenMaterialLibraries(std::string_view names);

    bool HasLibraries() const { return !texts.empty(); }
    bool IsDefined(std::string_view name) const { return definitions.contains(name); }
    /// Creates the material and the texture that the name stands for. Both are null when no library defines
    /// the name; of several definitions the first counts.
    FbxObjLook ReadMaterial(std::string_view name) const;

private:
    struct Definition {
        FbxTextLines lines;    // behind the "newmtl" statement
        FbxUtf8String folder;  // of the library
    };
    bool OpenLibrary(std::string_view name);

    FbxKitManager& manager;
    FbxLoadBudget& budget;
    FbxUtf8String folder;
    HashMap<FbxUtf8String, bool> isOpen;  // of all names that were tried
    Vector<Vector<char>> texts;
    HashMap<FbxUtf8String, Definition> definitions;
};

}  // namespace fbxkit
