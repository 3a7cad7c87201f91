#pragma once

#include "fbxkit/documents/document.h"
#include "fbxkit/manager/localization.h"

namespace fbxkit {

class FbxProcessor;

/// A document of things to be used again and again: lights, materials, textures and further libraries. Every
/// manager has three: a root library with one for the system and one for the user.
class FbxLibrary : public FbxDocument {
    FBX_OBJECT_CLASS(FbxLibrary, FbxDocument)
public:
    FbxLibrary* GetParentLibrary() const { return GetDstObject<FbxLibrary>(); }
    bool AddSubLibrary(FbxLibrary* library) { return ConnectSrcObject(library); }
    bool RemoveSubLibrary(FbxLibrary* library) { return DisconnectSrcObject(library); }
    int GetSubLibraryCount() const { return GetSrcObjectCount<FbxLibrary>(); }
    FbxLibrary* GetSubLibrary(int index) const { return GetSrcObject<FbxLibrary>(index); }

    // Assets.

    /// False for other things than lights, materials and textures.
    bool AddAsset(FbxObject* object);
    bool RemoveAsset(FbxObject* object) { return DisconnectSrcObject(object); }
    int GetAssetCount() const;
    FbxObject* GetAsset(int index) const;
    /// A clone that goes on taking its values from the asset, with clones of what the asset depends on.
    FbxObject* CloneAsset(FbxObject* asset, FbxObject* container) const;

    /// Moves what a document has into the library, together with what that depends on. Files that belong to
    /// it are copied into the media folder of the library, if the library came from a file. False when
    /// something stayed. The second form moves only what the filter accepts.
    bool ImportAssets(FbxDocument& document);
    bool ImportAssetsFiltered(FbxDocument& document, const FbxObjectFilter& filter);

    // Settings. They are kept with the document information, and only while there is one.

    void SetSystemLibrary(bool on);
    bool IsSystemLibrary() const;
    /// Translation files are named after it: "FBXASSET-fr.xlf" unless another one is set. It may begin with a
    /// folder.
    void SetLocalizationBaseNamePrefix(FbxTextView prefix);
    FbxUtf8String GetLocalizationBaseNamePrefix() const;

    /// The library's own translations. Once asked for, all objects of the manager use them.
    FbxLocalizationManager& GetLocalization() const;
    const char* Localize(const char* identifier, const char* otherwise = nullptr) const override;

protected:
    void Construct(FbxObject* prototype) override;
    void Destruct(bool recursive) override;

private:
    FbxProcessor* MakeFileCopier() const;

    mutable Owned<FbxLocalizationManager> localization;
};

}  // namespace fbxkit
