#pragma once

#include <map>

#include "fbxkit/documents/processor.h"
#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// Derive from this to hear of references to files that can't be found, and give the object to
/// FbxProcessorXRefCopy::missingUrlHandler.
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
    /// The folder for the copies, made when it isn't there.
    FbxPropertyT<FbxUtf8String> OutputDirectory() const { return Property<FbxUtf8String>(kOutputDirectory); }
    /// Whether objects refer to the copies afterwards. When off, files are copied and objects stay as they
    /// are.
    FbxPropertyT<bool> UpdateProperties() const { return Property<bool>(kUpdateProperties); }
    /// Whether former references are kept for RevertPropertyChanges.
    FbxPropertyT<bool> TrackUpdatedProperties() const { return Property<bool>(kTrackUpdatedProperties); }
    /// Whether every file is copied. When off, copies that have the time and the size of their original are
    /// left as they are.
    FbxPropertyT<bool> ForceCopy() const { return Property<bool>(kForceCopy); }
    /// Whether copies get the time at which their original was last changed.
    FbxPropertyT<bool> CopyFileTimes() const { return Property<bool>(kCopyFileTimes); }

    /// Told of each file that can't be found; null for nobody. The host keeps it.
    FbxMissingUrlHandler* missingUrlHandler = nullptr;

    /// Properties that were changed, with the references they held before. Valid while their objects live.
    using UpdatedProperties = std::map<FbxPropertyRef, FbxUtf8String, std::less<>,
                                       Allocator<std::pair<const FbxPropertyRef, FbxUtf8String>>>;
    const UpdatedProperties& GetUpdatedProperties() const { return updatedProperties; }
    /// Gives all changed properties their former references back.
    void RevertPropertyChanges();

    /// Whether a file has to be copied, by ForceCopy and by what lies at the destination.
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

/// Copies only the files that a user library needs copies of, as its three properties say.
class FbxProcessorXRefCopyUserLibrary : public FbxProcessorXRefCopy {
    FBX_OBJECT_CLASS(FbxProcessorXRefCopyUserLibrary, FbxProcessorXRefCopy)
public:
    enum PropertyId {
        kCopyAllAssets = FbxProcessorXRefCopy::kPropertyEnd,
        kCopyExternalAssets,
        kCopyAbsoluteUrlAssets,
        kPropertyEnd
    };
    /// Whether all files are copied, whatever the other two properties say.
    FbxPropertyT<bool> CopyAllAssets() const { return Property<bool>(kCopyAllAssets); }
    /// Which relative references are copied. When on: all but those to files of a system library. When off:
    /// those to files that lie around the object's own document.
    FbxPropertyT<bool> CopyExternalAssets() const { return Property<bool>(kCopyExternalAssets); }
    /// Whether the files of absolute references are copied.
    FbxPropertyT<bool> CopyAbsoluteUrlAssets() const { return Property<bool>(kCopyAbsoluteUrlAssets); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
    bool ValidPropertyForXRefCopy(const FbxObject& object, const FbxPropertyRef& property) const override;
};

}  // namespace fbxkit
