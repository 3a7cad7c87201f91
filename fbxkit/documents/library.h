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

    /// Adds a light, a material or a texture. False for anything else.
    bool AddAsset(FbxObject* object);
    bool RemoveAsset(FbxObject* object) { return DisconnectSrcObject(object); }
    int GetAssetCount() const;
    FbxObject* GetAsset(int index) const;
    /// Clones an asset together with what it depends on, into a container, which may be null. The clone takes
    /// its values from the asset until it is given its own. Null for null.
    FbxObject* CloneAsset(FbxObject* asset, FbxObject* container) const;

    /// Moves the members of a document, and what they depend on, into the library. When the library came from
    /// a file, the media files of the members are copied into its media folder. False when a member couldn't
    /// leave the document.
    bool ImportAssets(FbxDocument& document);
    /// As ImportAssets, for the members that the filter accepts.
    bool ImportAssetsFiltered(FbxDocument& document, const FbxObjectFilter& filter);

    // Settings. They are kept with the document information, and only while there is one.

    void SetSystemLibrary(bool on);
    bool IsSystemLibrary() const;
    /// The beginning of the names of translation files, "FBXASSET" unless set: "FBXASSET-fr.xlf" then holds
    /// the French texts. It may begin with a folder.
    void SetLocalizationBaseNamePrefix(FbxTextView prefix);
    FbxUtf8String GetLocalizationBaseNamePrefix() const;

    /// The translations that the library brings along. From the first call on, all objects of the manager use
    /// them.
    FbxLocalizationManager& GetLocalization() const;
    /// The text for an identifier in the current language; `otherwise` when there is none.
    const char* Localize(const char* identifier, const char* otherwise = nullptr) const override;

protected:
    void Construct(FbxObject* prototype) override;
    void Destruct(bool recursive) override;

private:
    FbxProcessor* MakeFileCopier() const;

    mutable Owned<FbxLocalizationManager> localization;
};

}  // namespace fbxkit
