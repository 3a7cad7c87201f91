#pragma once

#include <map>

#include "fbxkit/documents/processor.h"
#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// For hosts that want to hear of references to files that can't be found.
class FbxMissingUrlHandler {
public:
    virtual ~FbxMissingUrlHandler() = default;
    virtual void Handle(const FbxUtf8String& url, const FbxPropertyRef& property) = 0;
};

/// Copies the files that objects refer to into a folder, and makes the objects refer to the copies, relative
/// to that folder.
///
/// Relative references keep their sub-folders, absolute ones only their file names; a later file replaces an
/// earlier one of the same name. Files that can't be found or copied keep their references.
class FbxProcessorXRefCopy : public FbxProcessor {
    FBX_OBJECT_CLASS(FbxProcessorXRefCopy, FbxProcessor)
public:
    enum PropertyId {
        kOutputDirectory = FbxProcessor::kPropertyEnd,
        kUpdateProperties,
        kTrackUpdatedProperties,
        kForceCopy,
        kCopyFileTimes,
        kPropertyEnd
    };
    FbxPropertyT<FbxUtf8String> OutputDirectory() const { return Property<FbxUtf8String>(kOutputDirectory); }
    /// Without it, files are copied and the objects stay as they are.
    FbxPropertyT<bool> UpdateProperties() const { return Property<bool>(kUpdateProperties); }
    /// Keeps the former references for RevertPropertyChanges.
    FbxPropertyT<bool> TrackUpdatedProperties() const { return Property<bool>(kTrackUpdatedProperties); }
    /// Without it, copies with the time and the size of the original are left as they are.
    FbxPropertyT<bool> ForceCopy() const { return Property<bool>(kForceCopy); }
    FbxPropertyT<bool> CopyFileTimes() const { return Property<bool>(kCopyFileTimes); }

    /// Stays the host's.
    FbxMissingUrlHandler* missingUrlHandler = nullptr;

    /// What properties said before the first change. Their objects have to live as long as this is used.
    using UpdatedProperties = std::map<FbxPropertyRef, FbxUtf8String, std::less<>,
                                       Allocator<std::pair<const FbxPropertyRef, FbxUtf8String>>>;
    const UpdatedProperties& GetUpdatedProperties() const { return updatedProperties; }
    void RevertPropertyChanges();

    bool ShouldCopyFile(std::string_view destination, std::string_view source) const;

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
    bool ProcessCollectionBegin(FbxCollection& collection) override;
    bool ProcessObject(FbxObject* object) override;
    /// Whether the property refers to files that are to be copied.
    virtual bool ValidPropertyForXRefCopy(const FbxObject& object, const FbxPropertyRef& property) const;

private:
    void CopyProperty(FbxPropertyRef property);
    FbxUtf8String CopyReference(const FbxPropertyRef& property, int index) const;
    bool CopyFile(const FbxPropertyRef& property, const FbxUtf8String& destination,
                  const FbxUtf8String& source) const;

    UpdatedProperties updatedProperties;
};

/// Chooses the references that a user library needs copies of.
class FbxProcessorXRefCopyUserLibrary : public FbxProcessorXRefCopy {
    FBX_OBJECT_CLASS(FbxProcessorXRefCopyUserLibrary, FbxProcessorXRefCopy)
public:
    enum PropertyId {
        kCopyAllAssets = FbxProcessorXRefCopy::kPropertyEnd,
        kCopyExternalAssets,
        kCopyAbsoluteUrlAssets,
        kPropertyEnd
    };
    FbxPropertyT<bool> CopyAllAssets() const { return Property<bool>(kCopyAllAssets); }
    /// With it, relative references are copied unless a system library has the file. Without it, only those
    /// to files around the object's own document.
    FbxPropertyT<bool> CopyExternalAssets() const { return Property<bool>(kCopyExternalAssets); }
    FbxPropertyT<bool> CopyAbsoluteUrlAssets() const { return Property<bool>(kCopyAbsoluteUrlAssets); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
    bool ValidPropertyForXRefCopy(const FbxObject& object, const FbxPropertyRef& property) const override;
};

}  // namespace fbxkit
