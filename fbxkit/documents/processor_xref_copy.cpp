#include "fbxkit/documents/processor_xref_copy.h"

#include "fbxkit/documents/library.h"
#include "fbxkit/documents/reference_resolver.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/log_sink.h"
#include "fbxkit/manager/manager.h"

namespace fbxkit {
namespace {

using Copy = FbxProcessorXRefCopy;
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = Copy::kOutputDirectory, .name = "OutputDirectory", .type = kKStringType},
    {.id = Copy::kUpdateProperties, .name = "UpdateProperties", .type = kBoolType, .value = true},
    {.id = Copy::kTrackUpdatedProperties, .name = "TrackUpdatedProperties", .type = kBoolType},
    {.id = Copy::kForceCopy, .name = "ForceCopy", .type = kBoolType, .value = true},
    {.id = Copy::kCopyFileTimes, .name = "CopyFileTimes", .type = kBoolType, .value = true},
};

using UserLibrary = FbxProcessorXRefCopyUserLibrary;
constexpr FbxPropertyDefinition kUserLibraryProperties[] = {
    {.id = UserLibrary::kCopyAllAssets, .name = "CopyAllAssets", .type = kBoolType},
    {.id = UserLibrary::kCopyExternalAssets, .name = "CopyExternalAssets", .type = kBoolType, .value = true},
    {.id = UserLibrary::kCopyAbsoluteUrlAssets, .name = "CopyAbsoluteUrlAssets", .type = kBoolType},
};

/// The path of a copy within the output folder. References come from files, so they must not lead out of it.
FbxUtf8String MakeCopyName(std::string_view reference) {
    return FbxPathIsRelative(reference) ? FbxPathJoinInside({}, reference) : FbxPathPlainFileName(reference);
}

bool AreAllRelative(const FbxPropertyRef& property) {
    for (int i = 0; i < FbxReferenceResolver::GetUrlCount(property); ++i) {
        if (!FbxReferenceResolver::IsRelativeUrl(property, i)) return false;
    }
    return true;
}

/// Whether all files that the property refers to lie around the document.
bool HasFiles(const FbxDocument* document, const FbxPropertyRef& property) {
    const FbxReferenceResolver resolver;
    FbxUtf8String path;
    for (int i = 0; i < FbxReferenceResolver::GetUrlCount(property); ++i) {
        const FbxUtf8String reference = FbxReferenceResolver::GetUrl(property, i);
        if (!resolver.GetResolvedUrl(reference, document, path)) return false;
    }
    return true;
}

bool IsInSystemLibrary(const FbxObject& object) {
    const FbxDocument* const document = object.GetDocument();
    const FbxLibrary* const library = document ? document->As<FbxLibrary>() : nullptr;
    return library && library->IsSystemLibrary();
}

}  // namespace

// The job

void FbxProcessorXRefCopy::ConstructProperties(FbxPropertyTable& table) {
    FbxProcessor::ConstructProperties(table);
    table.DefineProperties<FbxProcessorXRefCopy>(kProperties);
}

bool FbxProcessorXRefCopy::ProcessCollectionBegin(FbxCollection&) {
    return FbxFolderCreate(OutputDirectory().Get());
}

bool FbxProcessorXRefCopy::ProcessObject(FbxObject* object) {
    if (!object) return true;
    const FbxPropertyRef root = object->RootProperty();
    for (FbxPropertyRef p = root.GetFirstDescendent(); p.IsValid(); p = root.GetNextDescendent(p)) {
        if (ValidPropertyForXRefCopy(*object, p)) CopyProperty(p);
    }
    return true;
}

bool FbxProcessorXRefCopy::ValidPropertyForXRefCopy(const FbxObject&, const FbxPropertyRef& property) const {
    return property.GetValueType() == kXRefUrlType && !property.Get<FbxUtf8String>().IsEmpty();
}

void FbxProcessorXRefCopy::CopyProperty(FbxPropertyRef property) {
    const FbxUtf8String formerValue = property.Get<FbxUtf8String>();
    FbxUtf8String value;
    for (int i = 0; i < FbxReferenceResolver::GetUrlCount(formerValue); ++i) {
        if (i > 0) value += '|';
        value += CopyReference(property, i);
    }
    if (!UpdateProperties().Get()) return;
    if (TrackUpdatedProperties().Get()) updatedProperties.try_emplace(property, formerValue);
    property.Set(value);
}

/// Copies the file of one reference and answers the new reference; the old one when nothing was copied.
FbxUtf8String FbxProcessorXRefCopy::CopyReference(const FbxPropertyRef& property, int index) const {
    const FbxUtf8String reference = FbxReferenceResolver::GetUrl(property, index);
    const FbxUtf8String name = MakeCopyName(reference);
    FbxUtf8String source;
    if (!GetManager()->GetReferenceResolver().GetResolvedUrl(property, index, source)) {
        if (missingUrlHandler) missingUrlHandler->Handle(reference, property);
        return reference;
    }
    const bool isCopied =
        !name.IsEmpty() && CopyFile(property, FbxPathJoin(OutputDirectory().Get(), name, true), source);
    return isCopied ? name : reference;
}

bool FbxProcessorXRefCopy::CopyFile(const FbxPropertyRef& property, const FbxUtf8String& destination,
                                    const FbxUtf8String& source) const {
    if (!ShouldCopyFile(destination, source)) return true;
    if (FbxFolderCreate(FbxPathGetFolder(destination)) && FbxFileCopy(destination, source)) {
        if (CopyFileTimes().Get()) FbxFileSetTimes(destination, FbxFileGetModifiedTime(source));
        return true;
    }
    FbxLogMsg message(FbxLogKind::kError,
                      "{object}.{property}: Unable to copy copy \"{source}\" to \"{dest}\".");
    message.SetText("object", property.GetOwner()->GetName());
    message.SetText("property", property.GetHierarchicalName());
    message.SetText("source", source);
    message.SetText("dest", destination);
    GetManager()->GetLogSinkList().Send(message);
    return false;
}

bool FbxProcessorXRefCopy::ShouldCopyFile(std::string_view destination, std::string_view source) const {
    return ForceCopy().Get() || !FbxFileExists(destination) ||
           FbxFileGetModifiedTime(destination) != FbxFileGetModifiedTime(source) ||
           FbxFileGetSize(destination) != FbxFileGetSize(source);
}

void FbxProcessorXRefCopy::RevertPropertyChanges() {
    for (const auto& [property, formerValue] : updatedProperties) FbxPropertyRef(property).Set(formerValue);
}

// User libraries

void FbxProcessorXRefCopyUserLibrary::ConstructProperties(FbxPropertyTable& table) {
    FbxProcessorXRefCopy::ConstructProperties(table);
    table.DefineProperties<FbxProcessorXRefCopyUserLibrary>(kUserLibraryProperties);
}

bool FbxProcessorXRefCopyUserLibrary::ValidPropertyForXRefCopy(const FbxObject& object,
                                                               const FbxPropertyRef& property) const {
    if (!FbxProcessorXRefCopy::ValidPropertyForXRefCopy(object, property)) return false;
    if (CopyAllAssets().Get()) return true;
    if (!AreAllRelative(property)) return CopyAbsoluteUrlAssets().Get();
    if (!CopyExternalAssets().Get()) return HasFiles(object.GetDocument(), property);
    if (IsInSystemLibrary(object)) return false;
    // An object made after one of a system library can use that library's files.
    for (const FbxObject* prototype = object.GetPrototype(); prototype;
         prototype = prototype->GetPrototype()) {
        const FbxPropertyRef counterpart =
            prototype->RootProperty().FindOfType(property.GetName(), property.GetValueType());
        if (!counterpart.IsValid()) return true;
        if (IsInSystemLibrary(*prototype) && HasFiles(prototype->GetDocument(), property)) return false;
    }
    return true;
}

}  // namespace fbxkit
