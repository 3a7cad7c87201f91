#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxThumbnail;

/// What a document says about itself as a file: where it lay, who wrote and who last saved it, a few texts
/// and a preview image.
class FbxDocumentInfo : public FbxObject {
    FBX_OBJECT_CLASS(FbxDocumentInfo, FbxObject)
public:
    FbxUtf8String title;
    FbxUtf8String subject;
    FbxUtf8String author;
    FbxUtf8String keywords;
    FbxUtf8String revision;
    FbxUtf8String comment;

    FbxThumbnail* GetThumbnail() const;
    /// Sets the preview image; null for none. The former image stays alive.
    void SetThumbnail(FbxThumbnail* thumbnail);

    /// Empties all texts and properties but DocumentUrl and SrcDocumentUrl, and lets the preview image go.
    void Reset();
    /// Takes over the texts and properties of another object, but not its preview image.
    FbxObject& Copy(const FbxObject& other) override;

    // Properties.

    enum PropertyId {
        kDocumentUrl = FbxObject::kPropertyEnd,
        kSrcDocumentUrl,
        kOriginal,
        kOriginalApplicationVendor,
        kOriginalApplicationName,
        kOriginalApplicationVersion,
        kOriginalDateTime,
        kOriginalFileName,
        kLastSaved,
        kLastSavedApplicationVendor,
        kLastSavedApplicationName,
        kLastSavedApplicationVersion,
        kLastSavedDateTime,
        kDocumentEmbeddedUrl,
        kSceneThumbnail,
        kPropertyEnd
    };
    /// The path of the file; empty for a document that was never saved.
    FbxPropertyT<FbxUtf8String> DocumentUrl() const { return Text(kDocumentUrl); }
    /// The path of the file that the document was read from.
    FbxPropertyT<FbxUtf8String> SrcDocumentUrl() const { return Text(kSrcDocumentUrl); }
    /// The folder into which the media files were written that the file had within itself.
    FbxPropertyT<FbxUtf8String> DocumentEmbeddedUrl() const { return Text(kDocumentEmbeddedUrl); }

    // The program that first wrote the document, and the one that last saved it. Times are GMT.

    FbxPropertyT<FbxUtf8String> OriginalApplicationVendor() const { return Text(kOriginalApplicationVendor); }
    FbxPropertyT<FbxUtf8String> OriginalApplicationName() const { return Text(kOriginalApplicationName); }
    FbxPropertyT<FbxUtf8String> OriginalApplicationVersion() const {
        return Text(kOriginalApplicationVersion);
    }
    FbxPropertyT<FbxUtf8String> OriginalFileName() const { return Text(kOriginalFileName); }
    FbxPropertyT<FbxDateTimeValue> OriginalDateTime() const {
        return Property<FbxDateTimeValue>(kOriginalDateTime);
    }
    FbxPropertyT<FbxUtf8String> LastSavedApplicationVendor() const {
        return Text(kLastSavedApplicationVendor);
    }
    FbxPropertyT<FbxUtf8String> LastSavedApplicationName() const { return Text(kLastSavedApplicationName); }
    FbxPropertyT<FbxUtf8String> LastSavedApplicationVersion() const {
        return Text(kLastSavedApplicationVersion);
    }
    FbxPropertyT<FbxDateTimeValue> LastSavedDateTime() const {
        return Property<FbxDateTimeValue>(kLastSavedDateTime);
    }
    FbxPropertyRef SceneThumbnail() const { return Property(kSceneThumbnail); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
    void Destruct(bool recursive) override;

private:
    friend class FbxDocument;
    FbxPropertyT<FbxUtf8String> Text(int id) const { return Property<FbxUtf8String>(id); }

    FbxDocument* document = nullptr;  // the one that it describes
};

}  // namespace fbxkit
