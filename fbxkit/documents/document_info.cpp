#include "fbxkit/documents/document_info.h"

#include "fbxkit/documents/document.h"
#include "fbxkit/documents/thumbnail.h"

namespace fbxkit {
namespace {

using Info = FbxDocumentInfo;
constexpr auto kNotSaved = FbxPropertyFlag::kNotSaved;

// clang-format off
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = Info::kDocumentUrl, .name = "DocumentUrl", .type = kUrlType},
    {.id = Info::kSrcDocumentUrl, .name = "SrcDocumentUrl", .type = kUrlType},
    {.id = Info::kOriginal, .name = "Original", .type = kCompoundType},
    {.id = Info::kOriginalApplicationVendor, .name = "ApplicationVendor", .type = kKStringType, .parent = Info::kOriginal},
    {.id = Info::kOriginalApplicationName, .name = "ApplicationName", .type = kKStringType, .parent = Info::kOriginal},
    {.id = Info::kOriginalApplicationVersion, .name = "ApplicationVersion", .type = kKStringType, .parent = Info::kOriginal},
    {.id = Info::kOriginalDateTime, .name = "DateTime_GMT", .type = kDateTimeType, .parent = Info::kOriginal},
    {.id = Info::kOriginalFileName, .name = "FileName", .type = kKStringType, .parent = Info::kOriginal},
    {.id = Info::kLastSaved, .name = "LastSaved", .type = kCompoundType},
    {.id = Info::kLastSavedApplicationVendor, .name = "ApplicationVendor", .type = kKStringType, .parent = Info::kLastSaved},
    {.id = Info::kLastSavedApplicationName, .name = "ApplicationName", .type = kKStringType, .parent = Info::kLastSaved},
    {.id = Info::kLastSavedApplicationVersion, .name = "ApplicationVersion", .type = kKStringType, .parent = Info::kLastSaved},
    {.id = Info::kLastSavedDateTime, .name = "DateTime_GMT", .type = kDateTimeType, .parent = Info::kLastSaved},
    {.id = Info::kDocumentEmbeddedUrl, .name = "DocumentEmbeddedUrl", .type = kUrlType, .flags = kNotSaved},
    {.id = Info::kSceneThumbnail, .name = "SceneThumbnail", .type = kObjectType, .flags = kNotSaved},
};
// clang-format on

constexpr FbxUtf8String Info::*kTexts[] = {&Info::title,    &Info::subject,  &Info::author,
                                           &Info::keywords, &Info::revision, &Info::comment};

}  // namespace

void FbxDocumentInfo::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxDocumentInfo>(kProperties);
}

void FbxDocumentInfo::Destruct(bool recursive) {
    if (document) document->documentInfo = nullptr;
    FbxObject::Destruct(recursive);
}

FbxThumbnail* FbxDocumentInfo::GetThumbnail() const {
    return SceneThumbnail().GetReferredObject<FbxThumbnail>();
}

void FbxDocumentInfo::SetThumbnail(FbxThumbnail* thumbnail) {
    SceneThumbnail().SetReferredObject(thumbnail);
}

void FbxDocumentInfo::Reset() {
    for (FbxUtf8String Info::*text : kTexts) (this->*text).Clear();
    SetThumbnail(nullptr);
    for (FbxPropertyT<FbxUtf8String> text :
         {OriginalApplicationVendor(), OriginalApplicationName(), OriginalApplicationVersion(),
          OriginalFileName(), LastSavedApplicationVendor(), LastSavedApplicationName(),
          LastSavedApplicationVersion(), DocumentEmbeddedUrl()}) {
        text.Set({});
    }
    OriginalDateTime().Set({});
    LastSavedDateTime().Set({});
}

FbxObject& FbxDocumentInfo::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxObject::Copy(other);
    for (FbxUtf8String Info::*text : kTexts) this->*text = static_cast<const Info&>(other).*text;
    return *this;
}

}  // namespace fbxkit
