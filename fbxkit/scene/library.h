#pragma once

#include "fbxkit/scene/document.h"

namespace fbxkit {

/// A document of things to be used again and again. Every manager has three: a
/// root library with one for the system and one for the user.
class FbxLibrary : public FbxDocument {
    FBX_OBJECT_CLASS(FbxLibrary, FbxDocument)
public:
    FbxLibrary* GetParentLibrary() const { return GetDstObject<FbxLibrary>(); }
    bool AddSubLibrary(FbxLibrary* library) { return ConnectSrcObject(library); }
    bool RemoveSubLibrary(FbxLibrary* library) { return DisconnectSrcObject(library); }
    int GetSubLibraryCount() const { return GetSrcObjectCount<FbxLibrary>(); }
    FbxLibrary* GetSubLibrary(int index) const { return GetSrcObject<FbxLibrary>(index); }

    /// Kept with the document information, and only while there is one.
    void SetSystemLibrary(bool on);
    bool IsSystemLibrary() const;

protected:
    void Construct(FbxObject* prototype) override;
};

}  // namespace fbxkit
